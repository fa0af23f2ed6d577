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

// Only one speech can be active. A new one aborts the previous one, whose pending steps then end without an
// error.

/** Lets a caller stop only its own speech. */
export type SpeechOwner = symbol;
export const createSpeechOwner = (): SpeechOwner => Symbol('SpeechOwner');

interface SpeechOptions extends HostedVoice {
  /** The message or sample button whose text is spoken. */
  messageId?: string;
  speaker?: Speaker;
  owner?: SpeechOwner;
  /** Called if the speech is stopped or replaced, which is not an error. */
  onStop?: () => void;
  /** The bot's space; by default the selected one. */
  spaceId?: string | null;
  requestContext?: ApiRequestContext;
  /** Uses the server's voice, even if the user has chosen the device's. */
  hosted?: boolean;
}
export interface SpeechItem extends SpeechOptions {
  text: string;
}

interface Speech {
  owner?: SpeechOwner;
  ending: AbortController;
  /** Set while clips from the server are playing, which can be paused. */
  session?: HostedSession;
}

/** The device's speech engine may stop without an event. Utterances have at most 320 characters. */
const UTTERANCE_TIMEOUT_MS = 60_000;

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

/** Stops the owner's speech, or any speech if no owner is given. */
export function stopSpeaking(owner?: SpeechOwner): void {
  if (!owner || owner === current?.owner) stopVoicePlayback();
}

export const pauseVoicePlayback = (): void => current?.session?.pause();
export const resumeVoicePlayback = (): void => current?.session?.resume();

/**
 * Speaks a text. Resolves to false if there is nothing to say, no voice is available, or the speech was
 * stopped before it began. If the device itself speaks, also if the speech was stopped later.
 */
export function speakText(text: string, options: SpeechOptions = {}): Promise<boolean> {
  const speech = beginSpeech(options.owner);
  if (options.onStop) speech.ending.signal.addEventListener('abort', options.onStop);
  return speakPrepared(speech, { ...options, text });
}

/** Speaks texts one after another. Resolves to false if the first can't be spoken, to true if it is stopped. */
export async function speakQueue(items: readonly SpeechItem[]): Promise<boolean> {
  const speech = beginSpeech();
  const { signal } = speech.ending;
  try {
    const requestContext = await captureApiRequestContext(items[0]?.spaceId);
    for (const [index, item] of items.entries()) {
      if (signal.aborted) return true;
      const isLast = index === items.length - 1;
      const isSpoken = await speakPrepared(speech, { requestContext, ...item }, !isLast);
      if (!isSpoken) return signal.aborted || index > 0;
    }
    return items.length > 0;
  } catch (failure) {
    if (signal.aborted) return true;
    throw failure;
  }
}

/** Plays a sample of one of the server's voices. Resolves to false only if no voice is ready. */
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
  return withPlaybackState(speech, shown, speak, moreFollows);
}

/** Publishes the playback state during a speech. Does not reject if the speech was stopped or replaced. */
async function withPlaybackState(
  speech: Speech,
  shown: Partial<VoicePlaybackState>,
  speak: () => Promise<boolean>,
  moreFollows = false,
): Promise<boolean> {
  const { signal } = speech.ending;
  if (signal.aborted) return false;
  playback.set({ ...shown, status: 'playing', canPause: false });
  let continues = false;
  try {
    const isSpoken = await speak();
    continues = isSpoken && moreFollows;
    return isSpoken;
  } catch (failure) {
    if (signal.aborted) return speech.session !== undefined;
    throw failure;
  } finally {
    if (!signal.aborted) speech.session = undefined;
    // The bar stays visible between two texts of a queue.
    if (!signal.aborted && !continues) playback.set(IDLE);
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
  speech.session = createHostedSession(signal, (isPaused) =>
    playback.update((state) => ({ ...state, status: isPaused ? 'paused' : 'playing' })),
  );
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
      await withTimeout(device.speak(utterance, voice));
    }
  } catch (failure) {
    stop();
    // Without a speech engine, the user needs a voice of the server.
    if ((await device.voices()).length === 0) return false;
    throw failure;
  } finally {
    signal.removeEventListener('abort', stop);
  }
  return !signal.aborted;
}

async function withTimeout(utterance: Promise<void>): Promise<void> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const timeout = new Promise<never>((_, reject) => {
    const fail = () => reject(new Error(t('Could not play that clip.')));
    timer = setTimeout(fail, UTTERANCE_TIMEOUT_MS);
  });
  try {
    await Promise.race([utterance, timeout]);
  } finally {
    clearTimeout(timer);
  }
}
