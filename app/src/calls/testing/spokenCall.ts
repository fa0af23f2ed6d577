/*
 * Drives a call by turns in Jest, with fakes in place of the microphone, the speech, the message
 * requests and the reply watch. The fakes keep the handlers they receive in shared variables; the
 * returned actions fire those handlers and then call `pass`, so that the call has reacted before
 * the test goes on. Fake timers must be on before `callByTurns` runs, because it already advances
 * them once.
 */
import type { TurnHandlers } from '../../voice/speechRecognizer';
import { type CallOptions, startCall } from '../callController';
import type { CallOperations } from '../callOperations';
import { getSnapshot } from '../callStore';
import type { ReplyHandlers } from '../replyWatch';

/** Runs pending promises and advances the fake timers. */
export const pass = (ms = 0) => jest.advanceTimersByTimeAsync(ms);

/**
 * Starts a call by turns without audio. The test plays the user and the bot. The log contains what the bot
 * says and which requests are sent.
 */
export async function callByTurns(
  options: Partial<CallOptions> = {},
  replaced: Partial<CallOperations> = {},
) {
  const log: string[] = [];
  let microphone: { handlers: TurnHandlers; signal: AbortSignal } | undefined;
  // Set only while the call watches for replies. Before and after that, replies and ends of runs
  // are dropped silently.
  let bot: ReplyHandlers | undefined;
  // Replaced by each `speak`, so only the latest speech can be finished. Finishing it twice does
  // nothing, since its promise is already resolved.
  let finishSpeaking = () => {};
  let runs = 0;
  let replies = 0;

  const operations: CallOperations = {
    live: async () => undefined,
    async dictate(handlers, signal) {
      microphone = { handlers, signal };
      return true;
    },
    record: async () => null,
    transcribe: async () => '',
    async send(_botId, text) {
      log.push(`sent: ${text}`);
      runs += 1;
      return `run-${runs}`;
    },
    offerUnsent() {},
    endCall: async () => log.push('call end sent'),
    speak(_botId, text) {
      log.push(`said: ${text}`);
      return new Promise((resolve) => {
        finishSpeaking = resolve;
      });
    },
    stopSpeaking: () => finishSpeaking(),
    cue: async () => {},
    waitSound() {},
    watch(_call, handlers) {
      bot = handlers;
      return () => {
        bot = undefined;
      };
    },
    ...replaced,
  };
  const callId = startCall({ botId: 'mira', botName: 'Mira', ...options }, operations);
  await pass();

  return {
    callId: callId!,
    log,
    isHeard: () => microphone !== undefined && !microphone.signal.aborted,
    hasEnded: () => getSnapshot() === undefined,
    /** Recognizes interim words of the user. */
    async mumble(text: string) {
      if (!microphone?.signal.aborted) microphone?.handlers.onInterim(text);
      await pass(300);
    },
    async say(text: string) {
      const { handlers, signal } = microphone!;
      // Cleared before `onFinal`, because that handler can open the next turn at once. Clearing it
      // afterwards would erase the new microphone.
      microphone = undefined;
      if (!signal.aborted) handlers.onFinal(text);
      await pass();
    },
    async giveUp(reason: 'failed' | 'idle') {
      microphone!.handlers.onGiveUp(reason);
      await pass();
    },
    // By default the reply belongs to the latest sent message: after two messages, that is
    // `run-2`.
    async reply(text: string, runId = `run-${runs}`) {
      replies += 1;
      bot?.onReply(`reply-${replies}`, text, runId);
      await pass();
    },
    async finishSpeaking() {
      finishSpeaking();
      await pass();
    },
    async endRun(outcome: 'completed' | 'failed') {
      bot?.onRunEnded(`run-${runs}`, outcome);
      await pass();
    },
    // Pass another `endedId` to imitate the end of a different call.
    async endFromServer(farewell = '', endedId = callId) {
      bot?.onCallEnded({ callId: endedId, farewell });
      await pass();
    },
  };
}
export type SpokenCall = Awaited<ReturnType<typeof callByTurns>>;
