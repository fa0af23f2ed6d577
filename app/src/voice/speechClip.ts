import { base64OfBytes } from '@wemblix/client/text';
import { t } from '@wemblix/i18n';

import { isForegroundState, subscribeAppState } from '../platform/appForeground';
import { CLIP_PREFIX, clearLeftAudio } from '../platform/audioFiles';
import { beginAudioUse } from '../platform/audioMode';
import { type AudioPlayer, type AudioStatus, createAudioPlayer } from '../platform/audioPlayer';
import { deleteAll, fileAddress, writeBase64 } from '../platform/deviceFiles';
import type { FilePath } from '../platform/filePath';
import { isCallAudioBusy } from './callAudioHold';

/** A clip fails if it does not start within this time. */
const START_MS = 15_000;
/** A clip fails if it plays this much longer than its duration, or longer than the maximum. */
const GRACE_MS = 8000;
const MAX_PLAYING_MS = 120_000;
/**
 * Headphones and the system can pause and resume the player, too. Such a change must last this
 * long: a status from before the app's own pause or resumption may arrive after it.
 */
const EXTERNAL_CHANGE_MS = 300;

let playsInBackground = false;

/** Allows the next clips to play in the background, as needed for calls. */
export function setVoiceBackgroundPlayback(enabled: boolean): void {
  playsInBackground = enabled;
}

const textAt = (clip: Uint8Array, from: number, to: number) =>
  String.fromCharCode(...clip.subarray(from, to));

/** Detects WAV or MP3 from the data, since the server's headers may be wrong. */
export const speechClipType = (clip: Uint8Array): { mimeType: string; extension: string } =>
  textAt(clip, 0, 4) === 'RIFF' && textAt(clip, 8, 12) === 'WAVE'
    ? { mimeType: 'audio/wav', extension: 'wav' }
    : { mimeType: 'audio/mpeg', extension: 'mp3' };

interface ClipControls {
  pause(): void;
  resume(): void;
}

/** Pauses and resumes a speech that consists of several clips. */
export interface HostedSession {
  /** Aborted to stop the speech. */
  readonly signal: AbortSignal;
  isPaused(): boolean;
  pause(): void;
  resume(): void;
  /** Sets the current clip, and pauses it if the speech is paused. */
  setPlayer(player: ClipControls | undefined): void;
}

export function createHostedSession(
  signal: AbortSignal,
  onChange: (isPaused: boolean) => void = () => {},
): HostedSession {
  let paused = false;
  let player: ClipControls | undefined;
  const setPaused = (isPaused: boolean) => {
    paused = isPaused;
    onChange(isPaused);
  };
  return {
    signal,
    isPaused: () => paused,
    pause() {
      setPaused(true);
      player?.pause();
    },
    resume() {
      setPaused(false);
      player?.resume();
    },
    setPlayer(next) {
      player = next;
      if (paused) player?.pause();
    },
  };
}

/** Plays a clip until it ends or the session is aborted. Always releases the player and deletes the file. */
export async function playSpeechClip(
  clip: Uint8Array,
  session: HostedSession = createHostedSession(new AbortController().signal),
): Promise<void> {
  if (session.signal.aborted) return;
  const { mimeType, extension } = speechClipType(clip);
  const file: FilePath = ['cache', `${CLIP_PREFIX}${Date.now()}.${extension}`];
  const endUse = await beginAudioUse({ background: playsInBackground });
  try {
    clearLeftAudio();
    writeBase64(file, base64OfBytes(clip));
    await playToEnd(fileAddress(file, mimeType), session);
  } finally {
    deleteQuietly(file);
    await endUse();
  }
}

async function playToEnd(address: string, session: HostedSession): Promise<void> {
  const { signal } = session;
  let player: AudioPlayer | undefined;
  let watchdog: ReturnType<typeof setTimeout> | undefined;
  let finish = () => {};
  let fail = (_failure: unknown) => {};
  const ended = new Promise<void>((resolve, reject) => {
    finish = resolve;
    fail = reject;
  });
  const unplayable = (text?: string) => fail(new Error(text || t('Could not play that clip.')));
  const disarm = () => {
    clearTimeout(watchdog);
    watchdog = undefined;
  };
  const arm = (ms: number) => {
    disarm();
    watchdog = setTimeout(unplayable, ms);
  };

  let hasStarted = false;
  let externalChange: ReturnType<typeof setTimeout> | undefined;
  const forgetExternalChange = () => {
    clearTimeout(externalChange);
    externalChange = undefined;
  };
  const takeExternalChange = () => {
    // Calls have no button to resume the speech.
    if (session.isPaused() || isCallAudioBusy()) session.resume();
    else session.pause();
  };
  const follow = ({ playing, duration, ended: isOver, failed, problem }: AudioStatus) => {
    if (failed) return unplayable(problem);
    if (isOver) return finish();
    hasStarted ||= playing;
    if (!hasStarted || playing !== session.isPaused()) forgetExternalChange();
    else externalChange ??= setTimeout(takeExternalChange, EXTERNAL_CHANGE_MS);
    if (playing && duration > 0 && !session.isPaused())
      arm(Math.min(MAX_PLAYING_MS, Math.ceil(duration * 1000) + GRACE_MS));
  };
  const resume = () => {
    forgetExternalChange();
    if (!watchdog) arm(START_MS);
    player?.play().catch(fail);
  };
  const pause = () => {
    forgetExternalChange();
    player?.pause();
    disarm();
  };

  signal.addEventListener('abort', finish);
  // In the background, the system may suspend both clips and timers: restart the timeout.
  const unfollow = subscribeAppState((state) => {
    if (isForegroundState(state) && watchdog) arm(START_MS);
  });
  try {
    player = await createAudioPlayer(address, follow);
    if (signal.aborted) return;
    session.setPlayer({ pause, resume });
    if (!session.isPaused()) resume();
    await ended;
  } finally {
    signal.removeEventListener('abort', finish);
    unfollow();
    forgetExternalChange();
    disarm();
    session.setPlayer(undefined);
    player?.release();
  }
}

function deleteQuietly(file: FilePath) {
  try {
    deleteAll(file);
  } catch {
    // `clearLeftAudio` deletes the file after the next start.
  }
}
