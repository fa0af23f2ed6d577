/*
 * Runs a call over a live connection and hands it to `call.goByTurns` when that connection cannot
 * be had. `open` starts at once; from then on, the handlers turn what the connection reports into
 * store updates and requests to `call`, while the returned object passes the user's choices to
 * `handle`. `handle` is undefined until the connection has opened and again once it is given up,
 * so its users must allow for both. After `stop`, the wrapped handlers do nothing, and code that
 * resumes after a wait checks `hasStopped` itself.
 */
import {
  LIVE_CALL_UNAVAILABLE_CODES,
  mergeLiveTranscript,
  type OpenLines,
} from '@wemblix/client/calls';
import { errorText, isAiConsentRefused, voiceAccountErrorText } from '@wemblix/client/server';
import { newClientId } from '@wemblix/client/text';
import { t } from '@wemblix/i18n';

import { reportMobileError } from '../monitoring/errorReports';
import { getSnapshot, publishCall } from './callStore';
import type { LiveCallError, LiveCallHandle, LiveCallHandlers } from './liveCall';
import { FAILURE_SHOWN_MS, type OngoingCall, type Talk, type TalkStart } from './ongoingCall';

/** The maximum wait for the bot's last words before the call ends. */
const LAST_WORDS_MS = 3500;
/**
 * Counted from the moment the connection has opened, not from the start of the call.
 */
const READY_TIMEOUT_MS = 10_000;
const NOTICE_MS = 4000;

interface LiveTalkStart extends TalkStart {
  /** Set if the call is transferred from another bot. */
  transfer?: { token: string; voiceId?: string };
}

/**
 * These failures lead to turns even after the server was ready, unlike those of `isUnavailable`.
 */
const isMicrophoneFailure = (code: string) =>
  code === 'AUDIO_SILENT' || code === 'AUDIO_INIT_FAILED';

/** True if live calls are not available. 1006 can come from a proxy without WebSocket support. */
const isUnavailable = ({ code, beforeReady }: LiveCallError) =>
  beforeReady &&
  (['AUDIO_UNAVAILABLE', 'CLOSED_4503', 'CLOSED_1006'].includes(code) ||
    LIVE_CALL_UNAVAILABLE_CODES.has(code));

/** Starts the call in live mode, and falls back to turns if that fails. */
export function startLiveTalk(
  call: OngoingCall,
  { callId, greeting, transfer }: LiveTalkStart,
): Talk {
  const { botId } = getSnapshot()!;
  let hasStopped = false;
  let handle: LiveCallHandle | undefined;
  /** True once the server was ready. It then detects the end of the call from the closed socket. */
  let isUp = false;
  // Set by the first report of outputs, even one without a computer. Only that report applies the
  // stored preference, so later ones do not override the user's choice.
  let hasOutputs = false;
  let openLines: OpenLines = {};
  let readyTimer: ReturnType<typeof setTimeout> | undefined;
  let noticeTimer: ReturnType<typeof setTimeout> | undefined;

  function goByTurns(ownCallId = callId, refusal?: unknown) {
    publishCall({ speaker: undefined, computerAvailable: false, onComputer: false });
    call.goByTurns({ callId: ownCallId, greeting }, refusal);
  }

  const handlers: LiveCallHandlers = {
    onReady() {
      isUp = true;
      clearTimeout(readyTimer);
      publishCall({ phase: 'listening', caption: '' });
    },
    onPhase(phase) {
      if (getSnapshot()?.phase !== phase) publishCall({ phase });
    },
    // An unfinished piece such as " hello " from the user sets `heard` to "hello"; the next merged
    // piece that is final or from the bot clears it.
    onTranscript(piece) {
      const exchanges = mergeLiveTranscript(getSnapshot()?.exchanges ?? [], openLines, piece);
      const isUnfinished = piece.role === 'user' && !piece.final;
      if (exchanges) publishCall({ exchanges, heard: isUnfinished ? piece.text.trim() : '' });
    },
    onTurnComplete() {
      openLines = {};
      // Clears the status of the bot's last task.
      publishCall({ heard: '', caption: '' });
    },
    onToolStatus: (caption) => publishCall({ caption }),
    async onTransfer(to) {
      // During the wait, the user may hang up or `onError` may drop the handle. Comparing with the
      // handle from before the wait prevents a transfer from a call that is already gone.
      const own = handle;
      await own?.drained(LAST_WORDS_MS);
      if (hasStopped || handle !== own) return;
      own?.dispose();
      handle = undefined;
      call.transfer(to);
    },
    async onOutputs({ computer }) {
      publishCall({ computerAvailable: computer });
      const isFirst = !hasOutputs;
      hasOutputs = true;
      if (!isFirst || !computer || !(await call.prefersComputer())) return;
      if (!hasStopped) handle?.setOutput('computer');
    },
    onReplyOutput({ output, reason }) {
      if (output === 'computer') return publishCall({ onComputer: true, notice: undefined });
      publishCall({ onComputer: false });
      if (!reason) return;
      if (getSnapshot()?.speaker !== undefined) setSpeaker(true);
      const notice =
        reason === 'released'
          ? t('Back on the phone speaker.')
          : t('Computer disconnected. Back on the phone speaker.');
      publishCall({ notice });
      // Without this, a notice shown 3 seconds after another would disappear after 1 second, when
      // the earlier timer fires.
      clearTimeout(noticeTimer);
      noticeTimer = setTimeout(() => publishCall({ notice: undefined }), NOTICE_MS);
    },
    async onEnded() {
      // Noted before the wait, so that it already holds if the user hangs up during the bot's last
      // words.
      call.noteEndedElsewhere();
      await handle?.drained(LAST_WORDS_MS);
      if (!hasStopped) call.end();
    },
    onError(error) {
      handle = undefined;
      clearTimeout(readyTimer);
      const { code, message, beforeReady } = error;
      if (isMicrophoneFailure(code)) {
        reportMobileError(new Error(`Live call ${code}`), 'voice.live');
        // The call with the first id may still be active on the server.
        return goByTurns(newClientId());
      }
      // A CLOSED_1006 before the server was ready continues by turns under the same id. After
      // `onReady`, the same code counts as a lost connection and ends the call.
      if (isUnavailable(error) && !isUp) return goByTurns();
      reportMobileError(new Error(`Live call ${code}: ${message}`), 'voice.live');
      call.noteEndedElsewhere();
      const lost = t('The call lost its connection. Call again to reconnect.');
      const reason = beforeReady && message ? errorText(new Error(message), lost) : lost;
      publishCall({ caption: voiceAccountErrorText({ code }) ?? reason });
      call.endAfter(FAILURE_SHOWN_MS);
    },
  };

  // Before the connection has opened, this only stores the choice, which `open` then applies.
  function setSpeaker(speaker: boolean) {
    publishCall({ speaker });
    handle?.setSpeaker?.(speaker);
  }

  async function open() {
    const target = {
      botId,
      callId,
      ...(transfer && { transferToken: transfer.token, voiceId: transfer.voiceId }),
    };
    let refusal: unknown;
    const opened = await call.operations
      .live(
        target,
        whileOn(handlers, () => !hasStopped),
      )
      .catch((failure) => {
        // A refused consent is an answer, not a fault: it is not reported, but passed on to
        // `goByTurns`.
        if (isAiConsentRefused(failure)) refusal = failure;
        else reportMobileError(failure, 'voice.live');
        return undefined;
      });
    // `stop` had no handle to hang up while the connection was opening, so the late connection is
    // closed here.
    if (hasStopped) return opened?.dispose();
    if (!opened) return goByTurns(callId, refusal);
    handle = opened;
    // The user may have muted the call while it was opening, when `setMuted` had no handle to
    // reach.
    const { muted, speaker = true } = getSnapshot()!;
    if (muted) handle.setMuted(true);
    if (handle.setSpeaker) setSpeaker(speaker);
    // `onReady` can come before `live` resolves. A timer started then would never be cleared by it
    // and would end a working connection.
    if (isUp) return;
    readyTimer = setTimeout(() => {
      handle?.dispose();
      handle = undefined;
      goByTurns();
    }, READY_TIMEOUT_MS);
  }
  void open();

  return {
    callId,
    endsWithConnection: () => isUp,
    setMuted: (muted) => handle?.setMuted(muted),
    setSpeaker,
    chooseOutput(output) {
      if (!handle) return;
      const { computerAvailable, onComputer, speaker } = getSnapshot()!;
      if (output === 'computer') {
        if (!computerAvailable) return;
        // `onComputer` is not published here: it changes when `onReplyOutput` reports the move.
        call.preferComputer(true);
        handle.setOutput('computer');
        return;
      }
      call.preferComputer(false);
      if (onComputer) handle.setOutput('caller');
      // `speaker` is undefined if the connection cannot switch between speaker and earpiece.
      if (speaker === undefined) return;
      publishCall({ notice: undefined });
      setSpeaker(output === 'speaker');
    },
    stop() {
      // Set before `hangUp`, so that events caused by hanging up are ignored.
      hasStopped = true;
      clearTimeout(readyTimer);
      clearTimeout(noticeTimer);
      publishCall({ notice: undefined });
      handle?.hangUp();
      handle = undefined;
    },
  };
}

/** Wraps handlers so that they do nothing once `isOn` returns false. */
function whileOn(handlers: LiveCallHandlers, isOn: () => boolean): LiveCallHandlers {
  // `isOn` is checked when an event arrives. An async handler that has already started continues
  // after `stop`, which is why those handlers check again after waiting.
  const guarded = Object.entries(handlers).map(([name, handle]) => [
    name,
    (event: never) => (isOn() ? handle(event) : undefined),
  ]);
  return Object.fromEntries(guarded);
}
