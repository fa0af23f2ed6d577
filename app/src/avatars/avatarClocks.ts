import {
  AVATAR_POKE_SECONDS,
  AVATAR_POKES,
  AVATAR_SETTLE_MS,
  type AvatarClockState,
  type AvatarLifeState,
  type AvatarMotionMode,
  type AvatarPoke,
  type AvatarScheduleSegment,
  avatarClipPool,
  avatarSchedule,
  avatarSchedulePose,
} from '@wemblix/client/avatars';
import { useEffect, useRef, useState } from 'react';
import {
  cancelAnimation,
  Easing,
  ReduceMotion,
  type SharedValue,
  useSharedValue,
  withSpring,
  withTiming,
} from 'react-native-reanimated';

const AWAKE_MS = 600;
const MORPH_SPRING = { duration: 520, dampingRatio: 0.8 };
const DAY_MS = 86_400_000;
/** Time before the end of a schedule at which the next one is created. */
const PLAN_AHEAD_SECONDS = 5;

/** Counts milliseconds between `start` and `stop`. */
function createStopwatch() {
  let total = 0;
  let since: number | undefined;
  const read = () => total + (since === undefined ? 0 : performance.now() - since);
  return {
    read,
    start() {
      since = performance.now();
    },
    stop() {
      total = read();
      since = undefined;
    },
  };
}

/** Animation state of a plain avatar. */
export interface AvatarLife {
  /** Time of the avatar, which pauses with its animation. */
  seconds: SharedValue<number>;
  /** Strength of the scheduled motion, from 0 to 1. */
  awake: SharedValue<number>;
  /** Progress of the transition to typing dots, from 0 to 1. */
  morph: SharedValue<number>;
  schedule: SharedValue<readonly AvatarScheduleSegment[]>;
  /** The last reaction to a tap, and its progress. */
  poke: SharedValue<AvatarPoke | null>;
  pokeProgress: SharedValue<number>;
}

/**
 * Animates a plain avatar: its time, its scheduled motion, and the transitions between its states.
 * Nothing is animated while `clock` is "still".
 */
export function useLife(
  state: AvatarLifeState,
  clock: AvatarClockState,
  size: number,
  motion: AvatarMotionMode,
): AvatarLife {
  const isTicking = clock !== 'still';
  const isRunning = clock === 'running';
  const isTyping = isRunning && state === 'thinking';
  const pool = avatarClipPool(state, size, motion);
  const [stopwatch] = useState(createStopwatch);
  // Stored here too, because reading the shared value would block the JS thread.
  const planned = useRef<readonly AvatarScheduleSegment[]>([]);

  const seconds = useSharedValue(0);
  const awake = useSharedValue(0);
  const morph = useSharedValue(isTyping ? 1 : 0);
  const schedule = useSharedValue<readonly AvatarScheduleSegment[]>([]);
  const poke = useSharedValue<AvatarPoke | null>(null);
  const pokeProgress = useSharedValue(1);

  useEffect(() => {
    const easing = Easing.inOut(Easing.cubic);
    awake.set(withTiming(isRunning ? 1 : 0, { duration: AWAKE_MS, easing }));
  }, [isRunning, awake]);

  useEffect(() => {
    morph.set(withSpring(isTyping ? 1 : 0, MORPH_SPRING));
  }, [isTyping, morph]);

  useEffect(() => {
    if (!isTicking) return;
    stopwatch.start();
    const now = stopwatch.read() / 1000;
    seconds.set(now);
    seconds.set(
      withTiming(now + DAY_MS / 1000, {
        duration: DAY_MS,
        easing: Easing.linear,
        reduceMotion: ReduceMotion.Never,
      }),
    );
    return () => {
      stopwatch.stop();
      cancelAnimation(seconds);
    };
  }, [isTicking, stopwatch, seconds]);

  useEffect(() => {
    if (!isTicking) return;
    let timer: ReturnType<typeof setTimeout>;
    const plan = () => {
      const now = stopwatch.read() / 1000;
      const pose = avatarSchedulePose(planned.current, now);
      planned.current = avatarSchedule(pool, now, pose, Math.random);
      schedule.set(planned.current);
      const last = planned.current.at(-1);
      const left = last ? last.start + last.duration - now : 0;
      timer = setTimeout(plan, Math.max(left - PLAN_AHEAD_SECONDS, 1) * 1000);
    };
    plan();
    return () => clearTimeout(timer);
  }, [isTicking, pool, stopwatch, schedule]);

  return { seconds, awake, morph, schedule, poke, pokeProgress };
}

/** Returns true for a moment after the bot becomes idle, to avoid an abrupt stop. */
export function useSettling(state: AvatarLifeState): boolean {
  const [known, setKnown] = useState({ state, isSettling: false });
  if (known.state !== state) setKnown({ state, isSettling: state === 'idle' });
  useEffect(() => {
    if (!known.isSettling) return;
    const settled = () => setKnown({ state: known.state, isSettling: false });
    const timer = setTimeout(settled, AVATAR_SETTLE_MS);
    return () => clearTimeout(timer);
  }, [known]);
  return known.isSettling;
}

/** Returns a function that plays the next reaction to a tap. */
export function usePoke(
  { poke, pokeProgress }: Pick<AvatarLife, 'poke' | 'pokeProgress'>,
  enabled: boolean,
): () => void {
  const turn = useRef(0);
  return () => {
    if (!enabled) return;
    const reaction = AVATAR_POKES[turn.current % AVATAR_POKES.length]!;
    turn.current += 1;
    poke.set(reaction);
    pokeProgress.set(0);
    const duration = AVATAR_POKE_SECONDS[reaction] * 1000;
    pokeProgress.set(withTiming(1, { duration, easing: Easing.linear }));
  };
}
