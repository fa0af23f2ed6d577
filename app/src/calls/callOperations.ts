import type { LiveCallTarget } from '@wemblix/client/calls';
import { recognitionLocaleTag, toUtterances } from '@wemblix/client/voice';
import { getActiveUiLocale, t } from '@wemblix/i18n';

import { deviceLanguage } from '../appearance/language';
import { offerCopy } from '../outbox/offerCopy';
import type { RecordedClip } from '../platform/audioRecorder';
import { contextWithConsent, rpc } from '../server/procedureCall';
import {
  type ApiRequestContext,
  captureApiRequestContext,
  isContextCurrent,
} from '../server/requestContext';
import { currentSessionGeneration } from '../session/sessionToken';
import {
  playCallCue,
  preloadWaitSound,
  releaseWaitSound,
  startWaitSound,
  stopWaitSound,
} from '../voice/callSounds';
import { nativeLiveAudio } from '../voice/liveAudioUse';
import type { CallCue } from '../voice/soundFiles';
import { createSpeechOwner, speakText, stopSpeaking } from '../voice/speechEngine';
import { speechRecognizer, type TurnHandlers } from '../voice/speechRecognizer';
import { dictateStreamedTurn, streamedDictationAvailable } from '../voice/streamedDictation';
import { recordClip } from './clipRecorder';
import { type LiveCallHandle, type LiveCallHandlers, startLiveCall } from './liveCall';
import { createMicrophoneRequest, type MicrophoneRequest } from './microphoneRequest';
import { type ReplyHandlers, type WatchedCall, watchReplies } from './replyWatch';
import { transcribeClip } from './transcription';

/** The side effects of a call. Tests replace them. */
export interface CallOperations {
  /** Recognizes a turn while it is spoken. Resolves to false if this is not available. */
  dictate(handlers: TurnHandlers, signal: AbortSignal): Promise<boolean>;
  /** Resolves to null if nothing was said. */
  record(signal: AbortSignal): Promise<RecordedClip | null>;
  transcribe(clip: RecordedClip, signal: AbortSignal): Promise<string>;
  /** Resolves to the id of the run that replies. */
  send(botId: string, text: string, clientNonce: string): Promise<string | undefined>;
  /** Offers to copy a sentence that could not be sent, unless the session has ended. */
  offerUnsent(text: string): void;
  endCall(botId: string, callId: string): Promise<unknown>;
  /** Resolves when the speech has finished. */
  speak(botId: string, text: string): Promise<void>;
  stopSpeaking(): void;
  cue(cue: CallCue): Promise<void>;
  waitSound(action: 'start' | 'stop' | 'preload' | 'release'): void;
  /** Returns a function that stops watching. */
  watch(call: WatchedCall, handlers: ReplyHandlers): () => void;
  /** Resolves to undefined if the device does not support live calls. */
  live(target: LiveCallTarget, handlers: LiveCallHandlers): Promise<LiveCallHandle | undefined>;
}

interface CallScope {
  botId: string;
  spaceId: string | null;
  /** The session in which the call was started. */
  session: number;
  requestContext?: ApiRequestContext;
  /** Set if the user may already have been asked for the microphone. */
  mayListen?: MicrophoneRequest;
}

export function defaultOperations(scope: CallScope): CallOperations {
  const { botId: firstBotId, spaceId, session, mayListen = createMicrophoneRequest() } = scope;
  // The call stays in its space, even if the user selects another one.
  const captured = scope.requestContext
    ? Promise.resolve(scope.requestContext)
    : captureApiRequestContext(spaceId);
  captured.catch(() => {});
  const context = async () => {
    const own = await captured;
    if (own.sessionGeneration !== session || !isContextCurrent(own))
      throw new Error(t('Something went wrong. Try again.'));
    return own;
  };
  let consent: Promise<unknown> | undefined;
  /** Resolves to the context once the user has consented to the voice services. */
  async function consented(): Promise<ApiRequestContext> {
    const own = await context();
    consent ??= contextWithConsent('voice/prepare', { purpose: 'call', botId: firstBotId }, own);
    try {
      await consent;
    } catch (refusal) {
      consent = undefined;
      throw refusal;
    }
    return context();
  }

  const owner = createSpeechOwner();
  let mayStream = true;
  async function dictateStreamed(
    handlers: TurnHandlers,
    language: string,
    signal: AbortSignal,
  ): Promise<boolean> {
    if (!mayStream || !streamedDictationAvailable() || !(await mayListen())) return false;
    const { apiBase, headers } = await consented();
    const onGiveUp: TurnHandlers['onGiveUp'] = (reason) => {
      if (reason === 'failed') mayStream = false;
      // Not "failed": the device may still recognize the next turn.
      handlers.onGiveUp('idle');
    };
    const turn = { apiBase, headers, language, handlers: { ...handlers, onGiveUp }, signal };
    mayStream = (await dictateStreamedTurn(turn)) || signal.aborted;
    return mayStream;
  }

  return {
    async dictate(handlers, signal) {
      const language = recognitionLocaleTag(getActiveUiLocale(), deviceLanguage());
      if (await dictateStreamed(handlers, language, signal)) return true;
      if (signal.aborted || !(await speechRecognizer.available(mayListen))) return false;
      await speechRecognizer.listen({ ...handlers, signal, lang: language });
      return true;
    },
    record: (signal) => recordClip(signal, mayListen),
    transcribe: async (clip, signal) => transcribeClip(clip, await consented(), signal),
    async send(botId, text, clientNonce) {
      const requestContext = await context();
      const { runId } = await rpc('threads/send', { botId, clientNonce, text }, { requestContext });
      return runId;
    },
    offerUnsent(text) {
      if (session !== currentSessionGeneration()) return;
      void offerCopy(text, { title: t('Failed to send message'), message: text });
    },
    endCall: async (botId, callId) =>
      rpc('threads/endCall', { botId, callId }, { requestContext: await context() }),
    async speak(botId, text) {
      // Some texts can't be spoken, e.g. a single emoji.
      if (toUtterances(text).length === 0) return;
      const requestContext = await context();
      if (!(await speakText(text, { botId, owner, requestContext, purpose: 'call' })))
        throw new Error(t('Add a voice provider in Voice settings.'));
    },
    stopSpeaking: () => stopSpeaking(owner),
    cue: playCallCue,
    waitSound(action) {
      if (action === 'start') startWaitSound().catch(() => {});
      else if (action === 'preload') preloadWaitSound().catch(() => {});
      else if (action === 'stop') stopWaitSound();
      else releaseWaitSound();
    },
    watch: (call, handlers) => watchReplies(call, handlers, context),
    async live(target, handlers) {
      if (!nativeLiveAudio() || !(await mayListen())) return undefined;
      const { apiBase, headers } = await consented();
      return startLiveCall({ apiBase, headers, target, handlers });
    },
  };
}
