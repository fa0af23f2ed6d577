import { type AudioPlayer, createAudioPlayer } from '../platform/audioPlayer';
import { type CallCue, cueFile, waitFile } from './soundFiles';
import { loadCallSoundsEnabled, loadWaitSoundEnabled } from './soundPreferences';
import { nextWaitUnit, WAIT_PATTERNS, type WaitUnit } from './waitUnits';

export {
  CALL_SOUNDS_KEY,
  loadCallSoundsEnabled,
  loadWaitSoundEnabled,
  saveCallSoundsEnabled,
  saveWaitSoundEnabled,
  WAIT_SOUND_KEY,
} from './soundPreferences';
export { nextWaitUnit, WAIT_PATTERNS } from './waitUnits';

const CUE_LIMIT_MS = 1600;
const FADE_STEPS = 6;
const FADE_STEP_MS = 25;

interface WaitPlayer extends AudioPlayer {
  /** Called when the sound has ended. */
  onEnd: () => void;
}

/** Incremented by `releaseWaitSound`, so that sounds that are still loading don't play. */
let epoch = 0;
/** Incremented by every start and stop of the waiting sound, which ends earlier loops. */
let run = 0;
const cues = new Set<() => void>();
const waitPlayers = new Map<string, Promise<WaitPlayer>>();
let lastPattern = 0;
let sounding: WaitPlayer | undefined;
let fade: { timer: ReturnType<typeof setInterval>; player: WaitPlayer } | undefined;

const isOn = (load: () => Promise<boolean>) => load().catch(() => true);

/** Resolves when the cue has ended, or after 1.6 seconds. */
export async function playCallCue(cue: CallCue): Promise<void> {
  const epochBefore = epoch;
  const isReleased = () => epoch !== epochBefore;
  if (!(await isOn(loadCallSoundsEnabled)) || isReleased()) return;
  let end = () => {};
  const ended = new Promise<void>((resolve) => {
    end = resolve;
  });
  const player = await createAudioPlayer(cueFile(cue), (status) => {
    if (status.ended || status.failed) end();
  });
  const limit = setTimeout(end, CUE_LIMIT_MS);
  cues.add(end);
  try {
    if (isReleased()) return;
    // In browsers, `play` waits until the file has loaded.
    await Promise.race([player.play().then(() => ended), ended]);
  } finally {
    clearTimeout(limit);
    cues.delete(end);
    player.release();
  }
}

/** Returns the player of a unit, which is created once per call. */
async function waitPlayer(unit: WaitUnit, epochBefore: number): Promise<WaitPlayer | undefined> {
  const key = `${unit.tone}-${unit.pattern}`;
  if (epoch !== epochBefore) return undefined;
  const made = waitPlayers.get(key) ?? makeWaitPlayer(unit);
  waitPlayers.set(key, made);
  // Allows a retry: failures are not cached.
  made.catch(() => epoch === epochBefore && waitPlayers.delete(key));
  const player = await made;
  return epoch === epochBefore ? player : undefined;
}

async function makeWaitPlayer(unit: WaitUnit): Promise<WaitPlayer> {
  const player: WaitPlayer = {
    ...(await createAudioPlayer(waitFile(unit), ({ ended }) => ended && player.onEnd())),
    onEnd() {},
  };
  return player;
}

/** Loads all units, so that the first one plays without delay. */
export async function preloadWaitSound(): Promise<void> {
  const epochBefore = epoch;
  if (!(await isOn(loadWaitSoundEnabled))) return;
  for (const tone of ['wood', 'hollow'] as const)
    for (let pattern = 1; pattern <= WAIT_PATTERNS; pattern += 1)
      if (!(await waitPlayer({ tone, pattern }, epochBefore))) return;
}

/** Plays one unit after another. Resolves when the sound is stopped or released. */
export async function startWaitSound(): Promise<void> {
  run += 1;
  const [runBefore, epochBefore] = [run, epoch];
  const isOver = () => run !== runBefore || epoch !== epochBefore;
  if (!(await isOn(loadWaitSoundEnabled)) || isOver()) return;
  let unit = nextWaitUnit(lastPattern);
  let player = await waitPlayer(unit, epochBefore);
  while (player && !isOver()) {
    endFade();
    sounding = player;
    player.setVolume(1);
    await player.seekTo(0);
    if (isOver()) return;
    const heard = new Promise<void>((resolve) => {
      player!.onEnd = resolve;
    });
    await player.play();
    lastPattern = unit.pattern;
    unit = nextWaitUnit(lastPattern);
    const next = await waitPlayer(unit, epochBefore);
    await heard;
    player = next;
  }
}

/** Fades out the waiting sound. */
export function stopWaitSound(): void {
  run += 1;
  const player = sounding;
  sounding = undefined;
  if (!player) return;
  player.onEnd();
  endFade();
  let step = 0;
  const timer = setInterval(() => {
    step += 1;
    player.setVolume(Math.max(0, 1 - step / FADE_STEPS));
    if (step >= FADE_STEPS) endFade();
  }, FADE_STEP_MS);
  fade = { timer, player };
}

function endFade() {
  if (!fade) return;
  clearInterval(fade.timer);
  fade.player.pause();
  fade.player.setVolume(1);
  fade = undefined;
}

/** Stops all sounds of a call immediately and releases their players. */
export function releaseWaitSound(): void {
  run += 1;
  epoch += 1;
  for (const end of cues) end();
  sounding?.onEnd();
  sounding = undefined;
  endFade();
  lastPattern = 0;
  for (const made of waitPlayers.values())
    made.then(
      (player) => player.release(),
      () => {},
    );
  waitPlayers.clear();
}
