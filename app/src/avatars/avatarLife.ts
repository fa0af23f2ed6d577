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
  Easing,
  type SharedValue,
  useSharedValue,
  withSpring,
  withTiming,
} from 'react-native-reanimated';

import { avatarStepMs, joinAvatarClock } from './animationClock';

const AWAKE_MS = 600;
const MORPH_SPRING = { duration: 520, dampingRatio: 0.8 };
/** Time before the end of a schedule at which the next one is created. */
const PLAN_AHEAD_SECONDS = 5;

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
  // Stored here too, because reading the shared values would block the JS thread.
  const passed = useRef(0);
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
    let nextPlan = 0;
    const plan = (now: number) => {
      const pose = avatarSchedulePose(planned.current, now);
      planned.current = avatarSchedule(pool, now, pose, Math.random);
      schedule.set(planned.current);
      const last = planned.current.at(-1);
      const end = last ? last.start + last.duration : now;
      nextPlan = Math.max(end - PLAN_AHEAD_SECONDS, now + 1);
    };
    plan(passed.current);
    return joinAvatarClock({
      stepMs: avatarStepMs(size),
      pass(ms) {
        passed.current += ms / 1000;
        seconds.set(passed.current);
        if (passed.current >= nextPlan) plan(passed.current);
      },
    });
  }, [isTicking, pool, size, seconds, schedule]);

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
