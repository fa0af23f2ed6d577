import type { PendingAttachment } from '@wemblix/client/attachments';
import { errorStatus } from '@wemblix/client/server';
import { createListeners, createObservableStore } from '@wemblix/client/state';

import { type DeliveryRequest, deliverSend, failedSend, hasFilesToUpload } from './deliverSend';
import { createSendList, isWaiting, type OutboxDisk } from './sendList';
import type { OutboxScope, UnsentSend, UnsentSendPayload } from './unsentSend';

// Stores each message until the server has accepted it and the conversation shows it. Messages are
// written to disk before the composer is cleared, and all requests of a delivery are idempotent:
// after a crash or a connection error, the same requests are sent again.

export interface OutboxOptions {
  disk: OutboxDisk;
  /** Returns the request function for the space of a message. */
  request(entry: UnsentSend): DeliveryRequest;
  isServerReachable(): boolean;
  isPasswordChanging(): boolean;
  /** Must keep its identity while nothing changes. Null while no messages can be sent. */
  scope(): OutboxScope | null;
  /** Reports a failed message to the user. An open screen shows the message as well. */
  notDelivered(entry: UnsentSend, isOnScreen: boolean): void;
  /** Called after an attachment was uploaded. */
  uploaded(payload: UnsentSendPayload, attachment: PendingAttachment, artifactId: string): void;
  /**
   * Called when messages have to wait for a temporary problem. `error` is undefined if no request
   * was attempted.
   */
  postponed(error?: unknown): void;
}

/** The user's messages in a conversation, and the last event processed. */
interface SeenThread {
  seqs: ReadonlySet<number>;
  cursor: number;
}

/** The message may already have been unloaded from a long conversation: compare the cursor, too. */
const hasMessage = ({ seqs, cursor }: SeenThread, seq: number) => seqs.has(seq) || seq <= cursor;

export function createOutbox(options: OutboxOptions) {
  const sends = createSendList(options.disk);
  /** Set when another pass is requested; true if that one is forced. */
  let requestedPass: boolean | undefined;
  let pass = Promise.resolve();
  let isPassing = false;
  /** Set while a message uploads its files. This may take minutes, so other chats continue. */
  let upload: Promise<void> | undefined;
  /** Cancel the requests of messages that are being sent, by nonce. */
  const stops = new Map<string, AbortController>();
  /** Whether queued messages wait for the server, not only for their turn. */
  const heldUp = createObservableStore(false);
  const deliveries = createListeners<[entry: UnsentSend]>();
  const openScreens = new Map<string, number>();
  const seenThreads = new Map<string, SeenThread>();

  function isInScope(entry: UnsentSend): boolean {
    const scope = options.scope();
    return (
      entry.apiBase === scope?.apiBase &&
      entry.userId === scope.userId &&
      entry.cacheSession === scope.cacheSession
    );
  }

  function restoreUnsentSends(): void {
    const scope = options.scope();
    if (scope) sends.restore(scope);
  }

  /** Deletes all messages and ignores the results of pending deliveries. */
  function clearUnsentSends(): void {
    requestedPass = undefined;
    seenThreads.clear();
    sends.clear();
    for (const stop of stops.values()) stop.abort();
  }

  /** Adds a message to the queue; call `send` to deliver it. Throws if the queue is full. */
  function sendAttempt(
    payload: UnsentSendPayload,
    clientNonce: string,
    spaceId: string | null,
  ): UnsentSend {
    const scope = options.scope();
    if (!scope || !sends.isRestored()) throw new Error('SESSION_CHANGED');
    const entry = { payload, clientNonce, spaceId, artifactIds: new Map() };
    return sends.add({ ...entry, ...scope, state: 'queued' });
  }

  /**
   * Deletes a message, also while it is being sent: a retry may have started before the user confirmed. If
   * the server has already received it, the conversation shows it.
   */
  function discard({ clientNonce }: UnsentSend): void {
    sends.remove((entry) => entry.clientNonce === clientNonce && isWaiting(entry));
    if (!sends.find(clientNonce)) stops.get(clientNonce)?.abort();
  }

  /**
   * Passes a rejected message with its attachments to `take`, to edit it. Deletes it here if `take`
   * returns true.
   */
  async function takeBack(
    { clientNonce }: UnsentSend,
    take: (payload: UnsentSendPayload) => boolean,
  ): Promise<void> {
    const entry = sends.find(clientNonce);
    if (entry?.state !== 'refused') return;
    const { payload } = await sends.whole({ ...entry, artifactIds: new Map() });
    // A double tap may have removed it already.
    if (sends.find(clientNonce) && take(payload)) discard(entry);
  }

  /**
   * Sends a new message or retries a failed one, with the `imageHandling` of the given entry.
   * Resolves to true if the server has accepted it.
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

  /**
   * Sends all queued messages in order. If forced, attempts one even if the server is considered
   * unreachable.
   */
  async function sendWaitingMessages(force = false): Promise<void> {
    startPass(force);
    while (isPassing || upload) {
      await pass;
      await upload;
    }
  }

  function startPass(force: boolean) {
    requestedPass = requestedPass || force;
    if (!isPassing) pass = runPass();
  }

  async function runPass() {
    isPassing = true;
    try {
      while (requestedPass !== undefined) {
        const force = requestedPass;
        requestedPass = undefined;
        if (force || options.isServerReachable()) await sweep();
        // A single failed request makes the server count as unreachable, and there may be no other
        // request for a long time.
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

  /** Messages to the same chat keep their order, and only one message uploads files at a time. */
  function nextToDeliver(): UnsentSend | undefined {
    const busyChats = new Set<string | undefined>();
    for (const entry of sends.all()) {
      const isPending = entry.state === 'pending' && isWaiting(entry);
      if (!isInScope(entry) || !(isPending || entry.state === 'queued')) continue;
      const chat = entry.payload.groupTarget ?? entry.payload.botTarget;
      const mustWait = isPending || busyChats.has(chat) || (upload && hasFilesToUpload(entry));
      if (!mustWait) return entry;
      busyChats.add(chat);
    }
    return undefined;
  }

  async function sweep() {
    while ((await deliverNext()) && options.isServerReachable());
  }

  /** Resolves to false if nothing is queued, or if the next message would fail as well. */
  async function deliverNext(): Promise<boolean> {
    const entry = nextToDeliver();
    if (!entry) return false;
    const delivery = attempt(entry);
    if (!hasFilesToUpload(entry)) return delivery;
    upload = continueAfter(delivery);
    return true;
  }

  async function continueAfter(delivery: Promise<boolean>) {
    let canContinue = true;
    try {
      canContinue = await delivery;
    } finally {
      upload = undefined;
      if (canContinue) startPass(false);
    }
  }

  /** Resolves to false if the next message would fail with the same error. */
  async function attempt(entry: UnsentSend): Promise<boolean> {
    const { clientNonce } = entry;
    const scope = options.scope();

    const shownBefore = entry.shownBefore ?? newestSeq(entry.payload.originThreadKey);
    sends.update(clientNonce, { state: 'pending', shownBefore });
    heldUp.set(false);
    let failure: unknown;
    const outcome = await deliver(entry).then(
      (acceptedSeq) => ({ acceptedSeq }),
      (error: unknown) => {
        failure = error;
        return failedSend(error, options.isPasswordChanging());
      },
    );
    // The outcome is unknown if the scope has changed. The request is idempotent, so retry it.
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
    // After these errors, the screen of the conversation closes.
    const isOnScreen =
      openScreens.has(entry.payload.originThreadKey) &&
      ![401, 404].includes(errorStatus(failure) ?? 0);
    options.notDelivered({ ...entry, ...outcome }, isOnScreen);
    return true;
  }

  /** `seq` of the user's latest message in an open conversation, including accepted ones. */
  function newestSeq(threadKey: string): number | undefined {
    const shown = seenThreads.get(threadKey)?.seqs;
    const accepted = sends.all().filter(({ payload }) => payload.originThreadKey === threadKey);
    return shown && Math.max(0, ...shown, ...accepted.map(({ acceptedSeq = 0 }) => acceptedSeq));
  }

  async function deliver(entry: UnsentSend): Promise<number | undefined> {
    const { clientNonce } = entry;
    const request = options.request(entry);
    const stop = new AbortController();
    const requestInScope: DeliveryRequest = async (procedure, input, limits) => {
      if (!sends.find(clientNonce) || !isInScope(entry)) throw new Error('Session changed');
      return request(procedure, input, { ...limits, signal: stop.signal });
    };
    // After a status of 500, the server may have processed the request: retry it once.
    const requestWithRetry: DeliveryRequest = (...call) =>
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
    stops.set(clientNonce, stop);
    try {
      return await deliverSend(await sends.whole(entry), requestWithRetry, onUpload);
    } finally {
      stops.delete(clientNonce);
    }
  }

  function accept(entry: UnsentSend) {
    const { clientNonce, acceptedSeq, payload } = entry;
    const { originThreadKey, reroutedToGroup } = payload;
    const seen = seenThreads.get(originThreadKey);
    const isAwaited =
      openScreens.has(originThreadKey) &&
      acceptedSeq !== undefined &&
      !reroutedToGroup &&
      !(seen && hasMessage(seen, acceptedSeq));
    if (isAwaited) sends.update(clientNonce, { acceptedSeq });
    else sends.remove((other) => other.clientNonce === clientNonce);
    deliveries.notify(entry);
  }

  /** Updates what an open conversation shows, and removes messages that it contains. */
  function confirmEchoes(threadKey: string, seen: SeenThread): void {
    seenThreads.set(threadKey, seen);
    sends.remove(
      ({ payload, acceptedSeq }) =>
        payload.originThreadKey === threadKey &&
        acceptedSeq !== undefined &&
        hasMessage(seen, acceptedSeq),
    );
  }

  /** Registers a mounted conversation screen. Returns the function that unregisters it. */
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
    isRestored: sends.isRestored,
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
    subscribeDelivered: deliveries.subscribe,
    confirmEchoes,
    openThread,
  };
}
