import type { ThreadMessage, ThreadMessagePage, ThreadSnapshot } from '@wemblix/schema/thread';
import { isLiveMessage } from '../chats/liveMessage';

// A snapshot ends with the newest messages. Jumping to an old message loads the page around it,
// which leaves a gap in the snapshot. The screen then renders only the older part, as a window that
// pages forward until both parts meet. `seq` counts all events of a thread, so a missing number
// need not be a missing message: the coverage of a page is the `seq` up to which no message is
// missing.

export interface ThreadWindow<Snapshot = ThreadSnapshot> {
  snapshot: Snapshot;
  /** The `seq` at which the window ends; null if no message is missing up to the newest one. */
  newerCursor: number | null;
}

/** Undefined for live messages, which aren't part of the durable history. */
const durableSeq = (message: ThreadMessage): number | undefined =>
  typeof message.seq === 'number' && !isLiveMessage(message) ? message.seq : undefined;
const durableSeqs = (messages: readonly ThreadMessage[]): number[] =>
  messages.flatMap((message) => durableSeq(message) ?? []);
const lowest = (numbers: readonly number[]): number | undefined =>
  numbers.length ? numbers.reduce((one, other) => Math.min(one, other)) : undefined;
const highest = (numbers: readonly number[]): number | undefined =>
  numbers.length ? numbers.reduce((one, other) => Math.max(one, other)) : undefined;

/** Concatenates two lists. Of duplicates, the first is kept. */
export function mergeMessagesById(
  first: ThreadMessage[],
  second: ThreadMessage[],
): ThreadMessage[] {
  const ids = new Set<string>();
  const merged = [...first, ...second].filter(({ id }) => !ids.has(id) && ids.add(id));
  return merged.length === first.length && merged.at(-1) === first.at(-1) ? first : merged;
}

/** Appends the newest page to the loaded history before it. */
export function mergeMessagePages(
  existing: ThreadMessage[],
  page: ThreadMessage[],
): ThreadMessage[] {
  const floor = lowest(durableSeqs(page)) ?? Number.NEGATIVE_INFINITY;
  const older = existing.filter((message) => (durableSeq(message) ?? floor) < floor);
  return mergeMessagesById(older, page);
}

/** Whether the newest page overlaps or directly follows the loaded history. */
export function meetsThreadHistory(previous: ThreadSnapshot, fetched: ThreadSnapshot): boolean {
  const bottom = lowest(durableSeqs(fetched.messages));
  if (bottom === undefined) return true;
  const top = highest(durableSeqs(previous.messages)) ?? Number.NEGATIVE_INFINITY;
  return Math.max(top, previous.cursor ?? top) >= bottom - 1;
}

/** Returns the fetched snapshot, with `keepsHistory` after the older messages that were loaded. */
export const mergeThreadHistory = (
  previous: ThreadSnapshot | null | undefined,
  fetched: ThreadSnapshot,
  keepsHistory = false,
): ThreadSnapshot =>
  keepsHistory && previous?.threadId === fetched.threadId
    ? {
        ...fetched,
        messages: mergeMessagePages(previous.messages, fetched.messages),
        olderCursor: previous.olderCursor,
      }
    : fetched;

export const prependThreadHistoryPage = <Snapshot extends ThreadSnapshot | null | undefined>(
  snapshot: Snapshot,
  page: ThreadMessagePage,
): Snapshot =>
  snapshot?.threadId === page.threadId && typeof snapshot.olderCursor === 'number'
    ? {
        ...snapshot,
        messages: mergeMessagesById(page.messages, snapshot.messages),
        olderCursor: page.olderCursor,
      }
    : snapshot;

/** Inserts a page by `seq`. Messages without a `seq` stay at the end. */
function withPage(messages: ThreadMessage[], page: ThreadMessage[]): ThreadMessage[] {
  const ids = new Set(page.map(({ id }) => id));
  const merged = [...messages.filter(({ id }) => !ids.has(id)), ...page];
  const placed = merged.filter(({ seq }) => typeof seq === 'number');
  placed.sort((one, other) => one.seq - other.seq);
  return [...placed, ...merged.filter(({ seq }) => typeof seq !== 'number')];
}

/** Opens a window on the page around an old message. */
export function openThreadWindow(snapshot: ThreadSnapshot, page: ThreadMessagePage): ThreadWindow {
  if (snapshot.threadId !== page.threadId) return { snapshot, newerCursor: null };
  const messages = withPage(snapshot.messages, page.messages);
  const top = highest(durableSeqs(page.messages)) ?? Number.POSITIVE_INFINITY;
  const next = lowest(durableSeqs(messages).filter((seq) => seq > top));
  return {
    snapshot: { ...snapshot, messages, olderCursor: page.olderCursor },
    newerCursor: next !== undefined && next > top + 1 ? top : null,
  };
}

/** The messages to render: those of the window, or all if there is none. */
export const threadWindowMessages = (
  messages: ThreadMessage[],
  newerCursor: number | null,
): ThreadMessage[] =>
  newerCursor === null
    ? messages
    : messages.filter(
        (message) => (durableSeq(message) ?? Number.POSITIVE_INFINITY) <= newerCursor,
      );

/** Returns the last `seq` of the page; null if messages may be missing after the cursor. */
function overlapCoverage(page: ThreadMessage[], cursor: number): number | null {
  const seqs = durableSeqs(page);
  const bottom = lowest(seqs) ?? Number.POSITIVE_INFINITY;
  const top = highest(seqs) ?? Number.NEGATIVE_INFINITY;
  return top > cursor && bottom <= cursor + 1 ? top : null;
}

/** The last `seq` that is reachable from `start` without a gap; null if it is the newest. */
function forwardCursor(messages: ThreadMessage[], start: number, coverage: number | null) {
  const newer = durableSeqs(messages).filter((seq) => seq > start);
  let reached = start;
  for (const seq of newer.sort((one, other) => one - other)) {
    const missesNothing = seq <= reached + 1 || (coverage !== null && seq - 1 <= coverage);
    if (!missesNothing) return reached;
    reached = seq;
  }
  return null;
}

export function appendNewerThreadPage(
  snapshot: ThreadSnapshot,
  newerCursor: number,
  page: ThreadMessagePage,
  coverage?: number | null,
): ThreadWindow {
  if (snapshot.threadId !== page.threadId) return { snapshot, newerCursor };
  const top = highest(durableSeqs(page.messages)) ?? Number.NEGATIVE_INFINITY;
  const isNewer = top > newerCursor;
  const messages = isNewer ? withPage(snapshot.messages, page.messages) : snapshot.messages;
  const covered = coverage ?? overlapCoverage(page.messages, newerCursor);
  return {
    snapshot: isNewer ? { ...snapshot, messages } : snapshot,
    newerCursor: forwardCursor(messages, newerCursor, covered),
  };
}

interface ForwardPage {
  /** The `seq` around which the page was requested. */
  probe?: number | null;
  /** The end of the window before this page, and after it. */
  newerCursor: number | null;
  nextCursor?: number | null;
  /** The coverage of this page, and of the pages before it. */
  reportedCoverage?: number | null;
  carriedCoverage?: number | null;
}

/** Returns where to request the next page; `stalled` if that would return nothing new. */
export function forwardProbeAfterPage({
  probe,
  newerCursor,
  nextCursor,
  reportedCoverage,
  carriedCoverage,
}: ForwardPage): { probe?: number; coverage?: number; stalled: boolean } {
  const coverage =
    typeof reportedCoverage === 'number'
      ? Math.max(reportedCoverage, carriedCoverage ?? reportedCoverage)
      : undefined;
  if (typeof nextCursor !== 'number') return { coverage, stalled: false };
  const moved = nextCursor !== newerCursor;
  const next = coverage ?? (moved ? nextCursor : undefined);
  const nextProbe = next === undefined ? (probe ?? undefined) : next + 1;
  const advances = moved || (nextProbe ?? -1) > (probe ?? -1);
  return advances ? { probe: nextProbe, coverage, stalled: false } : { coverage, stalled: true };
}

/** Closes the window. Only the newest messages remain; older history has to be loaded again. */
export function leaveThreadWindow(
  snapshot: ThreadSnapshot,
  newerCursor: number | null,
): ThreadSnapshot {
  if (newerCursor === null) return snapshot;
  const messages = snapshot.messages.filter(
    (message) => (durableSeq(message) ?? Number.POSITIVE_INFINITY) > newerCursor,
  );
  return { ...snapshot, messages, olderCursor: lowest(durableSeqs(messages)) ?? newerCursor + 1 };
}
