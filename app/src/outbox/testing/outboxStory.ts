import { withAbort } from '@wemblix/client/server';

import type { DeliveryRequest } from '../deliverSend';
import { createOutbox } from '../outbox';
import { outboxDisk } from '../outboxDisk';
import type { OutboxDisk } from '../sendList';
import type { OutboxScope, UnsentSendPayload } from '../unsentSend';
import { emptyDisk, isStopped, stopAfter } from './memoryDisk';

// Simulates a user who writes messages while the app crashes and requests fail at any time. The
// server and the files persist; the app is restarted.

/**
 * The connection fails or the app is terminated, before or after the server has processed a
 * request, or the server is busy.
 */
export const FAULTS = ['cutBefore', 'cutAfter', 'endBefore', 'endAfter', 'busy'] as const;
/** The server processes a request, but responds with an error. */
export type Fault = (typeof FAULTS)[number] | 'crashAfter';

export interface Message {
  text: string;
  files: string[];
  routines: string[];
}

export const CHAT = 'bot-mira';
export const SCOPE: OutboxScope = {
  apiBase: 'https://wemblix.example',
  userId: 'user-ada',
  cacheSession: 'session-1',
  generation: 1,
};

export const aPayload = ({ text, files, routines }: Message): UnsentSendPayload => ({
  originThreadKey: CHAT,
  displayText: text,
  replyPreview: null,
  botTarget: CHAT,
  reroutedToGroup: false,
  plan: {
    trimmed: text,
    routineIds: routines,
    mentionPayload: [],
    shouldSend: true,
    shouldRunRoutines: routines.length > 0,
    shouldOpenGroup: false,
    rerouteGroupId: null,
    rerouteGroupName: null,
    isNoOp: false,
  },
  attachments: files.map((contentBase64, index) => ({
    id: `${text}.${index}`,
    name: 'notes.txt',
    mimeType: 'text/plain',
    contentBase64,
    threadKey: CHAT,
  })),
  replyQuote: null,
});

/** A server that ignores requests with a known nonce. */
export function createServer() {
  const answers = new Map<string, object>();
  const files: string[] = [];
  const routines: string[] = [];
  const messages: Omit<Message, 'routines'>[] = [];
  const carryOut = {
    'routines/testRun': ({ routineId }: { routineId: string }) => ({
      runId: `run-${routines.push(routineId)}`,
    }),
    'artifacts/create': ({ contentBase64 }: { contentBase64: string }) => ({
      id: String(files.push(contentBase64) - 1),
    }),
    'threads/send': ({ text, artifactIds = [] }: { text: string; artifactIds?: string[] }) => ({
      seq: messages.push({ text, files: artifactIds.map((id) => files[Number(id)]!) }),
    }),
  };
  return {
    messages,
    files,
    routines,
    answer(procedure: keyof typeof carryOut, input: { clientNonce?: string }) {
      const nonce = `${procedure} ${input.clientNonce}`;
      const answer = answers.get(nonce) ?? carryOut[procedure](input as never);
      answers.set(nonce, answer);
      return answer;
    },
  };
}

/** Sorts by chat, since only messages to the same chat keep their order. */
function byChat({ messages, files, routines }: Omit<ReturnType<typeof createServer>, 'answer'>) {
  const chatOf = ({ text }: { text: string }) => text.replace(/.* to /, '');
  return {
    messages: messages.toSorted((one, other) => chatOf(one).localeCompare(chatOf(other))),
    files: files.toSorted(),
    routines: routines.toSorted(),
  };
}

const NEVER = new Promise<never>(() => {});

export function createStory(network: {
  /** Delay of each request and response. */
  pause(): Promise<void>;
  faultOf(request: number): Fault | undefined;
}) {
  emptyDisk();
  const server = createServer();
  const written: Message[] = [];
  /** Text by nonce. */
  const deleted = new Map<string, string>();
  /** Requests of messages that had been deleted before. */
  const sentAfterDeletion: string[] = [];
  let [requests, attempts] = [0, 0];
  let app = startApp();

  function startApp() {
    const life = { hasEnded: false, isReachable: true, scope: { ...SCOPE } as OutboxScope | null };
    const hasEnded = () => life.hasEnded || isStopped();

    async function answerOf(
      procedure: Parameters<typeof server.answer>[0],
      input: { clientNonce?: string },
    ) {
      if (hasEnded()) return NEVER;
      if (input.clientNonce?.split(':').some((part) => deleted.has(part)))
        sentAfterDeletion.push(`${procedure} ${input.clientNonce}`);
      const fault = network.faultOf(requests++);
      const travel = async (cut: Fault, end: Fault) => {
        await network.pause();
        if (fault === end) life.hasEnded = true;
        if (hasEnded()) return NEVER;
        if (fault !== cut) return;
        life.isReachable = false;
        throw new Error('fetch failed');
      };
      await travel('cutBefore', 'endBefore');
      if (fault === 'busy') throw Object.assign(new Error('Too many requests'), { status: 429 });
      const answer = server.answer(procedure, input);
      if (fault === 'crashAfter') throw Object.assign(new Error('Crashed'), { status: 500 });
      await travel('cutAfter', 'endAfter');
      return answer;
    }

    /** The server may still process an aborted request. */
    const request = (
      procedure: Parameters<typeof answerOf>[0],
      input: { clientNonce?: string },
      { signal }: { signal: AbortSignal },
    ) => withAbort(answerOf(procedure, input), signal);

    /** A terminated app must not write to the files of the next one. */
    const disk = new Proxy(outboxDisk, {
      get(target, name: keyof OutboxDisk) {
        if (life.hasEnded) throw new Error('The app has ended');
        return target[name];
      },
    });
    const outbox = createOutbox({
      disk,
      request: () => request as unknown as DeliveryRequest,
      isServerReachable: () => life.isReachable,
      isPasswordChanging: () => false,
      scope: () => life.scope,
      notDelivered({ error }) {
        if (!hasEnded()) throw new Error(`Given up: ${error}`);
      },
      uploaded() {},
      postponed() {},
    });
    outbox.restoreUnsentSends();
    return Object.assign(life, { outbox });
  }

  /** Terminates and restarts the app, optionally with another crash during the start. */
  function restart(stopAt = Number.POSITIVE_INFINITY) {
    app.hasEnded = true;
    stopAfter(stopAt);
    app = startApp();
    if (isStopped()) restart();
  }

  function runningApp() {
    if (app.hasEnded || isStopped()) restart();
    return app;
  }

  /** Notes which messages have been deleted: a crash may prevent that. */
  function noteDeletion(remove: () => void) {
    const before = runningApp().outbox.unsentSends();
    remove();
    const kept = runningApp()
      .outbox.unsentSends()
      .map(({ clientNonce }) => clientNonce);
    for (const { clientNonce, payload } of before)
      if (!kept.includes(clientNonce)) deleted.set(clientNonce, payload.plan.trimmed);
  }

  return {
    runningApp,
    restart,
    /** Writes a message. If the outbox doesn't accept it, the text stays in the composer. */
    write(fileCount: number, routineCount = 0, chat = CHAT) {
      const { scope, outbox } = runningApp();
      if (!scope) return;
      outbox.restoreUnsentSends();
      const text = `message ${written.length} to ${chat}`;
      const name = (what: string) => (_: unknown, index: number) => `${what} ${index} of ${text}`;
      const message = {
        text,
        files: Array.from({ length: fileCount }, name('file')),
        routines: Array.from({ length: routineCount }, name('routine')),
      };
      attempts += 1;
      const payload = { ...aPayload(message), originThreadKey: chat, botTarget: chat };
      const entry = outbox.sendAttempt(payload, `nonce-${attempts}`, 'space-home');
      if (!isStopped()) void outbox.send(entry);
      const isTaken = runningApp()
        .outbox.unsentSends()
        .some(({ clientNonce }) => clientNonce === entry.clientNonce);
      if (isTaken) written.push(message);
    },
    /** Deletes the message at this position, modulo the number of unsent ones. */
    delete(position: number) {
      const { outbox } = runningApp();
      const unsent = outbox.unsentSends();
      const entry = unsent[position % unsent.length];
      if (entry) noteDeletion(() => outbox.discard(entry));
    },
    /** Ends the session, which deletes all messages. */
    signOut: () => noteDeletion(runningApp().outbox.clearUnsentSends),
    /**
     * Ends all faults and returns the expected and the received messages, without deleted ones: they may
     * have arrived before.
     */
    async end() {
      const life = runningApp();
      stopAfter(Number.POSITIVE_INFINITY);
      Object.assign(life, { isReachable: true, scope: { ...SCOPE } });
      life.outbox.restoreUnsentSends();
      await life.outbox.sendWaitingMessages();
      const isKept = (name: string) => ![...deleted.values()].some((text) => name.endsWith(text));
      const keptOf = ({ messages, files, routines }: Parameters<typeof byChat>[0]) =>
        byChat({
          messages: messages.filter(({ text }) => isKept(text)),
          files: files.filter(isKept),
          routines: routines.filter(isKept),
        });
      return {
        sentAfterDeletion,
        arrived: keptOf(server),
        written: keptOf({
          messages: written.map(({ text, files }) => ({ text, files })),
          files: written.flatMap(({ files }) => files),
          routines: written.flatMap(({ routines }) => routines),
        }),
      };
    },
  };
}
