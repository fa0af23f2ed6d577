import { toUtterances } from '@wemblix/client/voice';
import { t } from '@wemblix/i18n';

import { type ApiRequestContext, captureApiRequestContext } from '../server/requestContext';
import { subscribeSessionGeneration } from '../session/sessionToken';
import { deviceSpeech, voiceForBot } from './deviceVoices';
import { type HostedVoice, playUtterances, prepareSpeech } from './hostedSpeech';
import { IDLE, playback, type Speaker, type VoicePlaybackState } from './playbackState';
import { createHostedSession, type HostedSession } from './speechClip';
import { loadDeviceVoiceEnabled } from './speechRoute';

export { getVoicePlaybackState, subscribeVoicePlayback } from './playbackState';
export { setVoiceBackgroundPlayback } from './speechClip';

// The app says one thing at a time. A new speech ends the one before it, and whatever that still
// waits for ends quietly: its signal has fired.

/** Lets a caller stop its own speech and nobody else's. */
export type SpeechOwner = symbol;
export const createSpeechOwner = (): SpeechOwner => Symbol('SpeechOwner');

interface SpeechOptions extends HostedVoice {
  /** The message, or the sample button, that is heard. */
  messageId?: string;
  speaker?: Speaker;
  owner?: SpeechOwner;
  /** The speech was stopped or replaced, which is no failure. */
  onStop?: () => void;
  /** The space whose bot speaks; by default the selected one. */
  spaceId?: string | null;
  requestContext?: ApiRequestContext;
  /** The server speaks, whatever the user has chosen. */
  hosted?: boolean;
}
export interface SpeechItem extends SpeechOptions {
  text: string;
}

interface Speech {
  owner?: SpeechOwner;
  ending: AbortController;
  /** There once clips play, which can be paused. */
  session?: HostedSession;
}

/** An engine that has died says nothing of it. An utterance is at most 320 characters long. */
const UTTERANCE_LIMIT_MS = 60_000;

let current: Speech | undefined;
let followsSession = false;

function beginSpeech(owner?: SpeechOwner): Speech {
  stopVoicePlayback();
  if (!followsSession) subscribeSessionGeneration(stopVoicePlayback);
  followsSession = true;
  current = { owner, ending: new AbortController() };
  return current;
}

export function stopVoicePlayback(): void {
  const ending = current?.ending;
  current = undefined;
  ending?.abort();
  playback.set(IDLE);
}

/** Stops the speech of an owner, or whoever speaks. */
export function stopSpeaking(owner?: SpeechOwner): void {
  if (!owner || owner === current?.owner) stopVoicePlayback();
}

export const pauseVoicePlayback = (): void => setPaused(true);
export const resumeVoicePlayback = (): void => setPaused(false);

function setPaused(paused: boolean) {
  const session = current?.session;
  if (!session) return;
  if (paused) session.pause();
  else session.resume();
  playback.update((state) => ({ ...state, status: paused ? 'paused' : 'playing' }));
}

/**
 * Speaks a text. False when there was nothing to say, no voice to say it with, or when it was stopped
 * before anything was heard; on the device also while it was heard.
 */
export function speakText(text: string, options: SpeechOptions = {}): Promise<boolean> {
  const speech = beginSpeech(options.owner);
  if (options.onStop) speech.ending.signal.addEventListener('abort', options.onStop);
  return speakPrepared(speech, { ...options, text });
}

/** Speaks texts one after another, and resolves as the first of them does, or to true once it is stopped. */
export async function speakQueue(items: readonly SpeechItem[]): Promise<boolean> {
  const speech = beginSpeech();
  const { signal } = speech.ending;
  try {
    const requestContext = await captureApiRequestContext(items[0]?.spaceId);
    for (const [place, item] of items.entries()) {
      if (signal.aborted) return true;
      const isLast = place === items.length - 1;
      const isSpoken = await speakPrepared(speech, { requestContext, ...item }, !isLast);
      if (!isSpoken) return signal.aborted || place > 0;
    }
    return items.length > 0;
  } catch (failure) {
    if (signal.aborted) return true;
    throw failure;
  }
}

/** Lets a voice of the server introduce itself. False only when none is ready. */
export async function speakVoiceSample(
  text: string,
  voiceId: string,
  messageId: string,
  callPreview?: { botId: string },
): Promise<boolean> {
  const speech = beginSpeech();
  const purpose = callPreview && ('callPreview' as const);
  const sample = { text, voiceId, messageId, hosted: true, purpose, ...callPreview };
  return (await speakPrepared(speech, sample)) || speech.ending.signal.aborted;
}

function speakPrepared(speech: Speech, item: SpeechItem, moreFollows = false): Promise<boolean> {
  const { text, botId, messageId, speaker, owner, purpose, hosted } = item;
  speech.owner = owner;
  const shown = { botId, messageId, speaker: botId ? speaker : undefined };
  const speak = async () => {
    const forCall = purpose === 'call' ? purpose : undefined;
    const byDevice = !hosted && (await loadDeviceVoiceEnabled(forCall).catch(() => true));
    if (speech.ending.signal.aborted) return false;
    return byDevice
      ? speakOnDevice(text, botId, speech)
      : speakHosted(item, speech, () =>
          playback.set({ ...shown, status: 'playing', canPause: true }),
        );
  };
  return untilEnd(speech, shown, speak, moreFollows);
}

/** Shows a speech for as long as it lasts. One that has been replaced never fails. */
async function untilEnd(
  speech: Speech,
  shown: Partial<VoicePlaybackState>,
  speak: () => Promise<boolean>,
  moreFollows = false,
): Promise<boolean> {
  const { signal } = speech.ending;
  if (signal.aborted) return false;
  playback.set({ ...shown, status: 'playing', canPause: false });
  let goesOn = false;
  try {
    const isSpoken = await speak();
    goesOn = isSpoken && moreFollows;
    return isSpoken;
  } catch (failure) {
    if (signal.aborted) return speech.session !== undefined;
    throw failure;
  } finally {
    if (!signal.aborted) speech.session = undefined;
    // Between two texts of a queue, the bar stays.
    if (!signal.aborted && !goesOn) playback.set(IDLE);
  }
}

async function speakHosted(
  item: SpeechItem,
  speech: Speech,
  showClips: () => void,
): Promise<boolean> {
  const { signal } = speech.ending;
  const context = item.requestContext ?? (await captureApiRequestContext(item.spaceId));
  if (signal.aborted) return false;
  const utterances = await prepareSpeech(item.text, item, context);
  if (signal.aborted || !utterances) return false;
  speech.session = createHostedSession(signal);
  showClips();
  await playUtterances(utterances, item, context, speech.session);
  return true;
}

async function speakOnDevice(
  text: string,
  botId: string | undefined,
  speech: Speech,
): Promise<boolean> {
  const { signal } = speech.ending;
  const utterances = toUtterances(text);
  if (utterances.length === 0) return false;
  const device = await deviceSpeech().catch(() => {
    throw new Error(t('Could not play that clip.'));
  });
  const voice = botId ? await voiceForBot(botId).catch(() => undefined) : undefined;
  if (signal.aborted) return false;
  await device.stop();
  const stop = () => void device.stop().catch(() => {});
  signal.addEventListener('abort', stop);
  try {
    for (const utterance of utterances) {
      if (signal.aborted) return false;
      await withinLimit(device.speak(utterance, voice));
    }
  } catch (failure) {
    stop();
    throw failure;
  } finally {
    signal.removeEventListener('abort', stop);
  }
  return !signal.aborted;
}

async function withinLimit(utterance: Promise<void>): Promise<void> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const limit = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error(t('Could not play that clip.'))), UTTERANCE_LIMIT_MS);
  });
  try {
    await Promise.race([utterance, limit]);
  } finally {
    clearTimeout(timer);
  }
}
