import {
  CALL_FAREWELL_TIMEOUT_MS,
  type CallExchange,
  callClientNonce,
  countWords,
  createInterimBargeIn,
  createOwnVoice,
  isFarewell,
} from '@wemblix/client/calls';
import {
  AiConsentBlocked,
  errorStatus,
  errorText,
  isAiConsentRefused,
  isUnauthorizedError,
} from '@wemblix/client/server';
import { t } from '@wemblix/i18n';

import { reportMobileError } from '../monitoring/errorReports';
import { isAppInForeground, whenInForeground } from '../platform/appForeground';
import type { TurnHandlers } from '../voice/speechRecognizer';
import { type CallSessionSnapshot, getSnapshot, publishCall } from './callStore';
import {
  FAILURE_SHOWN_MS,
  type OngoingCall,
  type SwitchTarget,
  type Talk,
  type TalkStart,
} from './ongoingCall';
import type { ReplyHandlers } from './replyWatch';
import { ExpectedTurnFailure } from './turnFailure';

/** After this many consecutive failures, the call ends. */
const MOST_FAILURES = 3;
/** Shorter last words are usually only thanks: "Okay, great, thank you". */
const MIN_LAST_WORDS = 5;

/**
 * Runs a call by turns: the user speaks, the sentence is sent as a chat message, and the reply is read
 * aloud. If speech can be recognized while it is spoken, the microphone stays on during the reply, so that
 * the user can interrupt it. `refusal` is the error if the user has not consented to the voice services.
 */
export function startTurnLoop(
  call: OngoingCall,
  { callId, greeting }: TalkStart,
  refusal?: unknown,
): Talk {
  const { operations } = call;
  const { botId } = getSnapshot()!;
  let hasStopped = false;

  /** The current turn of the user. Aborting it turns the microphone off. */
  let turn: AbortController | undefined;
  /** True if speech can be recognized while it is spoken; undefined until the first turn. */
  let canDictate: boolean | undefined;
  const ownVoice = createOwnVoice();
  let isStarting = true;
  let isBlocked = false;
  let isSwitching = false;
  let failures = 0;

  /** True if the call ends after the bot's next words. */
  let isLeaving = false;
  let isFarewellSent = false;
  /** Counters of sent sentences and spoken replies, to ignore results of earlier ones. */
  let sentence = 0;
  let speech = 0;
  let isInterrupted = false;
  let lastRunId: string | undefined;
  let lastReplyId: string | undefined;
  const endedRuns = new Map<string, 'completed' | 'failed' | 'cancelled'>();

  const phase = () => getSnapshot()?.phase;
  function publish(changes: Partial<CallSessionSnapshot>) {
    if (phase() === 'thinking' && changes.phase && changes.phase !== 'thinking')
      operations.waitSound('stop');
    publishCall(changes);
  }
  const withLines = (...lines: CallExchange[]) => ({
    exchanges: [...(getSnapshot()?.exchanges ?? []), ...lines],
  });

  function closeMicrophone() {
    turn?.abort();
    turn = undefined;
    bargeIn.clear();
  }
  const bargeIn = createInterimBargeIn(
    () => {
      if (phase() !== 'speaking') return;
      isInterrupted = true;
      operations.stopSpeaking();
      publish({ phase: 'listening', caption: '' });
    },
    () => ownVoice.interrupts(),
  );

  /** Keeps the caption: an error stays visible until the next words. */
  function listen() {
    if (isLeaving) return call.end();
    publish({ phase: 'listening', heard: '' });
    void openMicrophone();
  }

  async function openMicrophone() {
    if (hasStopped || turn || isBlocked || failures >= MOST_FAILURES || getSnapshot()?.muted)
      return;
    const own = new AbortController();
    turn = own;
    ownVoice.beginTurn();
    const isCurrent = () => turn === own;
    let heard: string;
    try {
      if (canDictate !== false) {
        const isDictating = await operations.dictate(dictation(isCurrent), own.signal);
        if (isDictating) canDictate = true;
        if (isDictating || !isCurrent()) return;
        canDictate = false;
      }
      if (!call.mayTranscribe()) {
        turn = undefined;
        publish({
          caption: t(
            'Allow speech recognition in device settings, or set up transcription in Voice.',
          ),
        });
        return;
      }
      const clip = await operations.record(own.signal);
      heard = clip && isCurrent() ? await operations.transcribe(clip, own.signal) : '';
    } catch (failure) {
      if (!isCurrent()) return;
      turn = undefined;
      return fail(failure);
    }
    if (isCurrent()) takeWords(heard);
  }

  const dictation = (isCurrent: () => boolean): TurnHandlers => ({
    onInterim(text) {
      if (!isCurrent()) return;
      ownVoice.hear(text);
      if (phase() === 'speaking') return bargeIn.hear(text);
      bargeIn.clear();
      const heard = ownVoice.text();
      if (heard) publish({ heard, caption: '' });
    },
    hasSpoken: () => phase() === 'speaking' || ownVoice.hasSpoken(),
    onFinal(text) {
      if (isCurrent()) takeWords(text);
    },
    onGiveUp(reason) {
      if (!isCurrent()) return;
      closeMicrophone();
      publish({ heard: '' });
      // In the background, the system may deny the microphone: retry in the foreground.
      if (reason === 'failed' && !isAppInForeground())
        return void whenInForeground().then(openMicrophone);
      if (reason === 'failed') canDictate = false;
      // Without dictation the user can't interrupt the bot: the next turn begins after its reply.
      if (canDictate || phase() !== 'speaking') void openMicrophone();
    },
  });

  function takeWords(heard: string) {
    turn = undefined;
    failures = 0;
    ownVoice.hear(heard);
    if (phase() === 'speaking') {
      if (!ownVoice.interrupts(true)) {
        publish({ heard: '' });
        return void openMicrophone();
      }
      isInterrupted = true;
      bargeIn.clear();
      operations.stopSpeaking();
      publish({ phase: 'thinking', caption: '' });
    } else if (!ownVoice.hasSpoken()) return listen();
    const text = ownVoice.text();
    if (!text) return listen();
    const other = call.switchBot?.(text);
    if (other) void switchTo(other, text);
    else void send(text, isFarewell(text));
  }

  async function send(text: string, isGoodbye: boolean) {
    sentence += 1;
    const own = sentence;
    publish({
      phase: 'thinking',
      heard: text,
      caption: '',
      ...withLines({ role: 'user', text }),
    });
    const startWaiting = () => {
      if (!hasStopped && own === sentence && phase() === 'thinking') operations.waitSound('start');
    };
    operations.cue('end').then(startWaiting, startWaiting);
    if (isGoodbye) {
      isLeaving = true;
      call.endAfter(CALL_FAREWELL_TIMEOUT_MS);
    } else if (!call.hasEndedElsewhere()) stay();

    lastRunId = undefined;
    try {
      const runId = await deliver(text);
      if (hasStopped || own !== sentence) return;
      lastRunId = runId;
      isFarewellSent = isLeaving;
      handleEndedRun();
    } catch (failure) {
      if (hasStopped) return offerUnsent(text, failure);
      if (isUnauthorizedError(failure)) return call.end();
      if (!isAiConsentRefused(failure)) return fail(failure);
      if (call.hasEndedElsewhere()) return call.end();
      stay();
      block(failure);
    }
  }
  function stay() {
    call.endAfter(undefined);
    isLeaving = false;
    isFarewellSent = false;
  }
  function offerUnsent(text: string, failure: unknown) {
    if (!isUnauthorizedError(failure)) operations.offerUnsent(text);
  }
  function deliver(text: string): Promise<string | undefined> {
    const sending = sendWithRetry(text);
    call.track(callId, sending);
    return sending;
  }
  /** Retries once after a lost response. The nonce prevents a duplicate message. */
  async function sendWithRetry(text: string): Promise<string | undefined> {
    const nonce = callClientNonce(callId);
    try {
      return await operations.send(botId, text, nonce);
    } catch (failure) {
      const isResponseLost =
        errorStatus(failure) === undefined && !(failure instanceof AiConsentBlocked);
      if (!isResponseLost) throw failure;
      return operations.send(botId, text, nonce);
    }
  }

  /** Sends what the user has said right before hanging up. The turn would have ended only after a pause. */
  function sendLastWords() {
    if (!turn || phase() !== 'listening' || !ownVoice.hasSpoken()) return;
    const text = ownVoice.text();
    // Without apostrophes, contractions such as "that's" count as one word.
    const isShort = countWords(text.replace(/['’]/g, '')) < MIN_LAST_WORDS;
    if (isShort || call.hasEndedElsewhere() || isFarewell(text)) return;
    deliver(text).catch((failure) => offerUnsent(text, failure));
  }

  /** If a run has ended without a reply, the user's next turn begins. */
  function handleEndedRun() {
    const outcome = lastRunId && endedRuns.get(lastRunId);
    if (!outcome || phase() !== 'thinking') return;
    if (outcome === 'completed') listen();
    else fail(new ExpectedTurnFailure(t('Something went wrong. Try again.')));
  }

  const replies: ReplyHandlers = {
    onReply(messageId, text, runId) {
      if (hasStopped || isSwitching || call.hasEndedElsewhere() || messageId === lastReplyId)
        return;
      if (lastRunId && runId && runId !== lastRunId) return;
      lastReplyId = messageId;
      void speak(text);
    },
    onRunEnded(runId, outcome) {
      if (hasStopped) return;
      endedRuns.set(runId, outcome);
      handleEndedRun();
    },
    onCallEnded(ended) {
      if (hasStopped || isSwitching || ended.callId !== callId || call.hasEndedElsewhere()) return;
      isLeaving = true;
      call.noteEndedElsewhere();
      call.endAfter(CALL_FAREWELL_TIMEOUT_MS);
      const farewell = ended.farewell?.trim();
      if (farewell) void speak(farewell);
      else call.end();
    },
  };

  async function speak(text: string) {
    speech += 1;
    const own = speech;
    isInterrupted = false;
    bargeIn.clear();
    const lines = withLines({ role: 'bot', text });
    if (isBlocked) return publish({ phase: 'listening', heard: '', ...lines });
    if (!canDictate) closeMicrophone();
    const endSaying = ownVoice.beginSaying(text);
    publish({ phase: 'speaking', heard: '', ...lines });
    if (canDictate) void openMicrophone();
    const failure = await operations.speak(botId, text).then(
      () => undefined,
      (reason) => reason ?? new Error(),
    );
    endSaying();
    // An interruption also ends the speech, but is not an error.
    if (hasStopped || own !== speech || isInterrupted) return;
    if (isAiConsentRefused(failure)) {
      if (call.hasEndedElsewhere() || isFarewellSent) call.end();
      else block(failure);
      return;
    }
    if (failure) publish({ caption: errorText(failure, t('Could not speak that.')) });
    listen();
  }

  /** Called if the user has not consented to the AI services. The microphone stays off until they unmute it. */
  function block(failure: unknown) {
    isBlocked = true;
    closeMicrophone();
    const caption = errorText(failure, t('Could not hear that.'));
    publish({ phase: 'listening', muted: true, heard: '', caption });
  }

  async function switchTo({ name, ring }: SwitchTarget, heard: string) {
    isSwitching = true;
    closeMicrophone();
    const text = t('OK, switching to {name}.', { name });
    publish({
      phase: 'speaking',
      heard: '',
      ...withLines({ role: 'user', text: heard }, { role: 'bot', text }),
    });
    await operations.cue('end').catch(() => {});
    if (hasStopped) return;
    try {
      await operations.speak(botId, text);
    } catch (failure) {
      if (!hasStopped && isAiConsentRefused(failure)) {
        isSwitching = false;
        return block(failure);
      }
    }
    if (hasStopped) return;
    call.end();
    ring();
  }

  function fail(failure: unknown) {
    if (isAiConsentRefused(failure)) return block(failure);
    if (!(failure instanceof ExpectedTurnFailure)) reportMobileError(failure, 'voice.turn');
    failures += 1;
    publish({ phase: 'listening', caption: errorText(failure, t('Could not hear that.')) });
    if (failures >= MOST_FAILURES) call.endAfter(FAILURE_SHOWN_MS);
    else listen();
  }

  const stopWatch = operations.watch({ botId, callId }, replies);
  async function begin() {
    operations.waitSound('preload');
    await operations.cue('start').catch(() => {});
    if (hasStopped) return;
    isStarting = false;
    if (greeting) void speak(greeting);
    else listen();
  }
  if (refusal) block(refusal);
  void begin();

  return {
    callId,
    endsWithConnection: () => false,
    setMuted(muted) {
      if (muted) return closeMicrophone();
      isBlocked = false;
      // The user may have granted a missing permission in the meantime.
      canDictate ||= undefined;
      publish({ caption: '' });
      if (phase() === 'listening' && !isStarting) listen();
    },
    listenAgain() {
      if (isStarting || phase() !== 'listening' || turn || getSnapshot()?.muted) return;
      publish({ caption: '' });
      listen();
    },
    hangUp: sendLastWords,
    stop() {
      hasStopped = true;
      closeMicrophone();
      stopWatch();
    },
  };
}
