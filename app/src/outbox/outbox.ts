import type { PendingAttachment } from '@wemblix/client/attachments';
import { errorStatus } from '@wemblix/client/server';
import { createListeners, createObservableStore } from '@wemblix/client/state';

import { type DeliveryRequest, deliverSend, failedSend, hasFilesToUpload } from './deliverSend';
import { createSendList, isWaiting, type OutboxDisk } from './sendList';
import type { OutboxScope, UnsentSend, UnsentSendPayload } from './unsentSend';

// Every message that the user sends stays here until the server has accepted it and its conversation
// shows it. It is on the disk before the composer lets go of it, and every request of its delivery
// carries a name of its own: whenever the app ends or the connection breaks, the same requests go
// out again, and the server does nothing twice.

export interface OutboxOptions {
  disk: OutboxDisk;
  /** Asks the server in the name of a message's own space. */
  request(entry: UnsentSend): DeliveryRequest;
  isServerReachable(): boolean;
  isPasswordChanging(): boolean;
  /** The same object until the scope is made anew; null while nobody's messages can be sent. */
  scope(): OutboxScope | null;
  /** Tells the user that a message did not go out. An open screen shows the message too. */
  notDelivered(entry: UnsentSend, isOnScreen: boolean): void;
  /** The server has a file of a message, and calls it so. */
  uploaded(payload: UnsentSendPayload, attachment: PendingAttachment, artifactId: string): void;
  /** Messages wait for what stopped one of them to pass; without an error none was tried. */
  postponed(error?: unknown): void;
}

/** The places of the user's own messages, and how far the conversation is known. */
interface SeenThread {
  seqs: ReadonlySet<number>;
  cursor: number;
}

/** A message that the conversation must have by now may be no longer among those it has loaded. */
const holds = ({ seqs, cursor }: SeenThread, seq: number) => seqs.has(seq) || seq <= cursor;

export function createOutbox(options: OutboxOptions) {
  const sends = createSendList(options.disk);
  /** Undefined while nobody asks for another sweep, else whether that one is forced. */
  let wanted: boolean | undefined;
  let pass = Promise.resolve();
  let isPassing = false;
  /** The message whose files go up, which takes minutes on a slow line: those to other chats pass it. */
  let upload: { clientNonce: string; stop: AbortController; end: Promise<void> } | undefined;
  /** What is queued waits for the server, not only for its turn. */
  const heldUp = createObservableStore(false);
  const deliveries = createListeners<[entry: UnsentSend]>();
  /** How many screens show a conversation. */
  const openScreens = new Map<string, number>();
  /** What an open conversation shows. */
  const seenThreads = new Map<string, SeenThread>();

  function isInScope(entry: UnsentSend): boolean {
    const scope = options.scope();
    return (
      entry.apiBase === scope?.apiBase &&
      entry.userId === scope.userId &&
      entry.cacheSession === scope.cacheSession
    );
  }

  /** Brings back what an earlier run of the app has left. */
  function restoreUnsentSends(): void {
    const scope = options.scope();
    if (scope) sends.restore(scope);
  }

  /** Drops every message. What is on its way then ends without a trace. */
  function clearUnsentSends(): void {
    wanted = undefined;
    seenThreads.clear();
    sends.clear();
    upload?.stop.abort();
  }

  /**
   * Takes a message over from the composer; `send` delivers it. Fails when there is no room for it.
   * `spaceId` is that of its conversation: another space may be selected by now.
   */
  function sendAttempt(
    payload: UnsentSendPayload,
    clientNonce: string,
    spaceId?: string | null,
  ): UnsentSend {
    const scope = options.scope();
    if (!scope || !sends.isRestored()) throw new Error('SESSION_CHANGED');
    const entry = { payload, clientNonce, artifactIds: new Map(), state: 'queued' } as const;
    return sends.add({ ...entry, ...scope, spaceId: spaceId ?? scope.spaceId });
  }

  /** Does nothing once the message itself is on its way: the server may have it. */
  function discard({ clientNonce }: UnsentSend): void {
    const entry = sends.find(clientNonce);
    if (!entry || (entry.state === 'pending' && !hasFilesToUpload(entry))) return;
    sends.remove((other) => other === entry);
    if (upload?.clientNonce === clientNonce) upload.stop.abort();
  }

  /**
   * Hands a refused message back to whoever wrote it, attachments with their contents. It stays here
   * unless `take` says that it has a place for it.
   */
  async function takeBack(
    { clientNonce }: UnsentSend,
    take: (payload: UnsentSendPayload) => boolean,
  ): Promise<void> {
    const entry = sends.find(clientNonce);
    if (entry?.state !== 'refused') return;
    const { payload } = await sends.whole({ ...entry, artifactIds: new Map() });
    // A second tap may have been faster.
    if (sends.find(clientNonce) && take(payload)) discard(entry);
  }

  /**
   * Delivers a new message, or tries a failed one again, with pictures handled as the given entry
   * says. True when the server has accepted it.
   */
  async function send({ clientNonce, imageHandling }: UnsentSend, force = false): Promise<boolean> {
    const entry = sends.find(clientNonce);
    if (!entry || !isInScope(entry) || entry.state === 'pending' || entry.state === 'refused')
      return false;
    let isAccepted = false;
    const unsubscribe = deliveries.subscribe((delivered) => {
      if (delivered.clientNonce === clientNonce) isAccepted = !isWaiting(delivered);
    });
    sends.update(clientNonce, { state: 'queued', shownBefore: undefined, imageHandling });
    await sendWaitingMessages(force).finally(unsubscribe);
    return isAccepted;
  }

  /** Delivers what waits, in order. Forced, it tries one message while the server seems unreachable. */
  async function sendWaitingMessages(force = false): Promise<void> {
    startPass(force);
    while (isPassing || upload) {
      await pass;
      await upload?.end;
    }
  }

  function startPass(force: boolean) {
    wanted = wanted || force;
    if (!isPassing) pass = runPass();
  }

  async function runPass() {
    isPassing = true;
    try {
      while (wanted !== undefined) {
        const force = wanted;
        wanted = undefined;
        if (force || options.isServerReachable()) await sweep();
        // Any lost request makes the server seem so, and it may be long until another one is made.
        if (!options.isServerReachable() && nextToDeliver()) postpone();
      }
    } finally {
      isPassing = false;
    }
  }

  function postpone(error?: unknown) {
    heldUp.set(true);
    options.postponed(error);
  }

  /** In each chat the messages keep their order, and only one at a time uploads files. */
  function nextToDeliver(): UnsentSend | undefined {
    const busyChats = new Set<string | undefined>();
    for (const entry of sends.all()) {
      const isUnderWay = entry.state === 'pending' && isWaiting(entry);
      if (!isInScope(entry) || !(isUnderWay || entry.state === 'queued')) continue;
      const chat = entry.payload.groupTarget ?? entry.payload.botTarget;
      const mustWait = isUnderWay || busyChats.has(chat) || (upload && hasFilesToUpload(entry));
      if (!mustWait) return entry;
      busyChats.add(chat);
    }
    return undefined;
  }

  async function sweep() {
    while ((await deliverNext()) && options.isServerReachable());
  }

  /** False when there is nothing to deliver, or no use in trying the next one. */
  async function deliverNext(): Promise<boolean> {
    const entry = nextToDeliver();
    if (!entry) return false;
    const stop = new AbortController();
    const delivery = attempt(entry, stop.signal);
    if (!hasFilesToUpload(entry)) return delivery;
    upload = { clientNonce: entry.clientNonce, stop, end: goOnAfter(delivery) };
    return true;
  }

  async function goOnAfter(delivery: Promise<boolean>) {
    let goesOn = true;
    try {
      goesOn = await delivery;
    } finally {
      upload = undefined;
      if (goesOn) startPass(false);
    }
  }

  /** Delivers one message. False when the next one would fail like it. */
  async function attempt(entry: UnsentSend, signal: AbortSignal): Promise<boolean> {
    const { clientNonce } = entry;
    const scope = options.scope();

    const shownBefore = entry.shownBefore ?? newestSeq(entry.payload.originThreadKey);
    sends.update(clientNonce, { state: 'pending', shownBefore });
    heldUp.set(false);
    let failure: unknown;
    const outcome = await deliver(entry, signal).then(
      (acceptedSeq) => ({ acceptedSeq }),
      (error: unknown) => {
        failure = error;
        return failedSend(error, options.isPasswordChanging());
      },
    );
    // What came of it under another scope is not known for sure; to ask again does no harm.
    if (options.scope() !== scope || !sends.find(clientNonce)) {
      sends.update(clientNonce, { state: 'queued' });
      return true;
    }
    if (!('state' in outcome)) {
      accept({ ...entry, ...outcome });
      return true;
    }
    sends.update(clientNonce, outcome);
    if (outcome.state === 'queued') {
      postpone(failure);
      return false;
    }
    // Where the chat is gone, or the session over, nobody will see it for much longer.
    const isOnScreen =
      openScreens.has(entry.payload.originThreadKey) &&
      ![401, 404].includes(errorStatus(failure) ?? 0);
    options.notDelivered({ ...entry, ...outcome }, isOnScreen);
    return true;
  }

  /** Of the user's messages that an open conversation shows, or is about to. */
  function newestSeq(threadKey: string): number | undefined {
    const shown = seenThreads.get(threadKey)?.seqs;
    const accepted = sends.all().filter(({ payload }) => payload.originThreadKey === threadKey);
    return shown && Math.max(0, ...shown, ...accepted.map(({ acceptedSeq = 0 }) => acceptedSeq));
  }

  async function deliver(entry: UnsentSend, signal: AbortSignal): Promise<number | undefined> {
    const { clientNonce } = entry;
    const request = options.request(entry);
    const requestInScope: DeliveryRequest = async (...call) => {
      if (!sends.find(clientNonce) || !isInScope(entry)) throw new Error('Session changed');
      return request(...call);
    };
    // The server may have failed only after it had done what was asked.
    const requestTwice: DeliveryRequest = (...call) =>
      requestInScope(...call).catch((error) => {
        if (errorStatus(error) !== 500) throw error;
        return requestInScope(...call);
      });
    const onUpload = (attachment: PendingAttachment, artifactId: string) => {
      const known = sends.find(clientNonce)?.artifactIds;
      if (!known) return;
      sends.update(clientNonce, { artifactIds: new Map([...known, [attachment.id, artifactId]]) });
      options.uploaded(entry.payload, attachment, artifactId);
    };
    return deliverSend(await sends.whole(entry), requestTwice, onUpload, signal);
  }

  function accept(entry: UnsentSend) {
    const { clientNonce, acceptedSeq, payload } = entry;
    const { originThreadKey, reroutedToGroup } = payload;
    const seen = seenThreads.get(originThreadKey);
    const isAwaited =
      openScreens.has(originThreadKey) &&
      acceptedSeq !== undefined &&
      !reroutedToGroup &&
      !(seen && holds(seen, acceptedSeq));
    if (isAwaited) sends.update(clientNonce, { acceptedSeq });
    else sends.remove((other) => other.clientNonce === clientNonce);
    deliveries.tell(entry);
  }

  /** Tells what an open conversation shows: the bubbles of the messages that it has can go. */
  function confirmEchoes(threadKey: string, seen: SeenThread): void {
    seenThreads.set(threadKey, seen);
    sends.remove(
      ({ payload, acceptedSeq }) =>
        payload.originThreadKey === threadKey &&
        acceptedSeq !== undefined &&
        holds(seen, acceptedSeq),
    );
  }

  /** Tells that a screen shows a conversation, until the returned function is called. */
  function openThread(threadKey: string): () => void {
    openScreens.set(threadKey, (openScreens.get(threadKey) ?? 0) + 1);
    return () => {
      const others = openScreens.get(threadKey)! - 1;
      if (others > 0) {
        openScreens.set(threadKey, others);
        return;
      }
      openScreens.delete(threadKey);
      seenThreads.delete(threadKey);
      sends.remove((entry) => entry.payload.originThreadKey === threadKey && !isWaiting(entry));
    };
  }

  return {
    restoreUnsentSends,
    clearUnsentSends,
    hasUnsentSends: () => sends.all().length > 0,
    unsentSends: sends.all,
    subscribeUnsentSends: sends.subscribe,
    waitingSends: sends.waiting,
    isHeldUp: heldUp.getSnapshot,
    subscribeHeldUp: heldUp.subscribe,
    sendAttempt,
    send,
    discard,
    takeBack,
    sendWaitingMessages,
    /** Tells of each accepted message. */
    subscribeDelivered: deliveries.subscribe,
    confirmEchoes,
    openThread,
  };
}
