/*
 * Holds one chat as a growing log of events, with a list of messages kept beside it. The sequence
 * number of an event is its index in the log, and a message takes the number of the event that
 * created it, so cursors, pages and the unread mark all use one scale. Posting, editing and
 * clearing each append an event, which wakes the followers. Clearing empties the messages but not
 * the log, so numbers never start over.
 */
import { randomUUID } from 'node:crypto';
import { EventEmitter, once } from 'node:events';
import { projectMessages } from '@wemblix/client/otherPrograms/thread';
import { isLiveMessage } from '@wemblix/client/thread';
import type { Run } from '@wemblix/schema/routines';
import type {
  MessageBlock,
  ProductEvent,
  ThreadMessage,
  ThreadMessagePage,
} from '@wemblix/schema/thread';

const PAGE_SIZE = 50;
const HEARTBEAT_MS = 15_000;

type Happening = Pick<ProductEvent, 'type'> &
  Partial<Pick<ProductEvent, 'botId' | 'runId' | 'createdAt' | 'payload'>>;
export type NewMessage = Pick<ThreadMessage, 'role' | 'blocks'> &
  Partial<Omit<ThreadMessage, 'id' | 'threadId' | 'seq'>>;

/** The messages and events of one chat. */
export function createThread(owner: { id: string; spaceId: string; botId: string }) {
  const events: ProductEvent[] = [];
  // Each waiting follower adds a listener; 0 lifts the limit above which Node.js prints a warning.
  const news = new EventEmitter().setMaxListeners(0);
  let messages: ThreadMessage[] = [];
  /** Bot messages after this sequence number are unread; null if there are none. */
  let unreadAfter: number | null = null;

  // An empty log gives -1, so following from there starts at index 0.
  const cursor = () => events.length - 1;
  const eventAt = (seq: number, happening: Happening): ProductEvent => ({
    id: `${owner.id}-event-${seq}`,
    spaceId: owner.spaceId,
    threadId: owner.id,
    botId: happening.botId ?? owner.botId,
    seq,
    type: happening.type,
    runId: happening.runId,
    createdAt: happening.createdAt ?? new Date().toISOString(),
    payload: happening.payload ?? {},
  });
  function happen(happening: Happening): ProductEvent {
    const event = eventAt(events.length, happening);
    // Stored before the emitter fires, so that a woken follower finds the event in the log.
    events.push(event);
    news.emit('event');
    return event;
  }

  function post({ role, blocks, botId, runId, createdAt, ...reply }: NewMessage): ThreadMessage {
    const id = randomUUID();
    // `events.length` is the number that `happen` is about to assign. Nothing may be added to the
    // log in between, or the payload and the message would disagree.
    const payload = { messageId: id, seq: events.length, role, blocks, ...reply };
    // Must run before the event is added. With 5 events in the log the mark becomes 4 and the
    // message gets 5. Later bot messages leave the mark alone, so it stays before the first unread
    // one.
    if (role === 'bot') unreadAfter ??= cursor();
    const event = happen({ type: 'thread.message.created', botId, runId, createdAt, payload });
    const message: ThreadMessage = {
      id,
      threadId: owner.id,
      seq: event.seq,
      role,
      blocks,
      botId: event.botId,
      runId,
      createdAt: event.createdAt,
      ...reply,
    };
    messages.push(message);
    return message;
  }

  function edit(id: string, blocks: MessageBlock[]) {
    const index = messages.findIndex((message) => message.id === id);
    const message = messages[index];
    if (!message) return;
    // Replaces the message instead of changing it, so pages that were handed out earlier keep
    // their blocks. The message keeps its original number, while the update event gets a new one.
    messages[index] = { ...message, blocks };
    const { seq, role, botId, runId } = message;
    const payload = { messageId: id, seq, role, blocks };
    happen({ type: 'thread.message.updated', botId, runId, payload });
  }

  /** Returns the messages in a range, with the cursors of the adjacent pages. */
  function page(start: number, end: number): ThreadMessagePage {
    // With 20 messages the newest page would start at -30.
    const from = Math.max(0, start);
    const next = messages[end];
    // `olderCursor` is the number of the first message here, which `pageBefore` excludes. The
    // coverage extends to just before the next message: if that has number 12, the page covers
    // everything through 11. The newest page covers the whole log.
    return {
      threadId: owner.id,
      messages: messages.slice(from, end),
      olderCursor: from > 0 ? (messages[from]?.seq ?? null) : null,
      coveredThroughSeq: Math.max(0, next ? next.seq - 1 : cursor()),
    };
  }
  /** Index of the first matching message, or the number of messages if there is none. */
  const placeOf = (accepts: (message: ThreadMessage) => boolean) => {
    const place = messages.findIndex(accepts);
    return place < 0 ? messages.length : place;
  };

  return {
    ...owner,
    cursor,
    happen,
    post,
    edit,
    messages: () => messages as readonly ThreadMessage[],
    message: (id: string | undefined) => messages.find((message) => message.id === id),
    clear() {
      messages = [];
      unreadAfter = null;
      happen({ type: 'thread.cleared' });
    },

    newestPage: () => page(messages.length - PAGE_SIZE, messages.length),
    pageBefore(before: number) {
      const end = placeOf(({ seq }) => seq >= before);
      return page(end - PAGE_SIZE, end);
    },
    pageAround({ messageId, seq = 0 }: { messageId?: string; seq?: number }) {
      const place = placeOf((message) =>
        messageId ? message.id === messageId : message.seq >= seq,
      );
      // Puts the wanted message in the middle, but keeps the page full near the end: of 120
      // messages, place 110 gives 70 to 120 instead of 85 to 135. An unknown message has place 120
      // and gets the same last page.
      const start = Math.max(0, Math.min(place - PAGE_SIZE / 2, messages.length - PAGE_SIZE));
      return page(start, Math.min(start + PAGE_SIZE, messages.length));
    },
    /** Partial replies of active runs, which are not stored as messages yet. */
    liveMessages(runs: readonly Run[]) {
      const isOfRuns = ({ runId }: ProductEvent) => runs.some(({ id }) => id === runId);
      return projectMessages(events.filter(isOfRuns), runs).filter(isLiveMessage);
    },

    isUnread: () => unreadAfter !== null,
    markRead() {
      const before = unreadAfter;
      unreadAfter = null;
      return before;
    },
    markUnread(messageId: string | undefined) {
      // Without a matching id the last message is used. The mark lies one below its number, so
      // that the message itself is unread. An empty chat gets -1, which still counts as unread.
      const first = messages.find(({ id }) => id === messageId) ?? messages.at(-1);
      unreadAfter = (first?.seq ?? 0) - 1;
    },

    /** Yields the events after the cursor, then new ones as they occur. */
    async *follow(after: number, signal: AbortSignal | undefined): AsyncGenerator<ProductEvent> {
      let next = after + 1;
      while (!signal?.aborted) {
        // Reads the log again after each yield, so events that occur while the consumer is busy
        // are not lost. There is no await between the end of this loop and the registration in
        // `once`, so none can slip through there either.
        for (let event = events[next]; event; event = events[next]) {
          next += 1;
          yield event;
        }
        const silence = AbortSignal.timeout(HEARTBEAT_MS);
        const end = signal ? AbortSignal.any([signal, silence]) : silence;
        // Both an abort and the timeout reject this promise. The rejection is ignored because the
        // next lines and the loop condition tell the cases apart.
        await once(news, 'event', { signal: end }).catch(() => {});
        // The heartbeat is not stored and repeats the latest number, so it doesn't move the
        // reader's position.
        if (silence.aborted) yield eventAt(Math.max(0, cursor()), { type: 'heartbeat' });
      }
    },
  };
}
export type Thread = ReturnType<typeof createThread>;
