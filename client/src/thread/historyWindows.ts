import type { ThreadMessage, ThreadMessagePage, ThreadSnapshot } from '@wemblix/schema/thread';
import { isLiveMessage } from '../chats/liveMessage';

// A snapshot ends with the newest messages. A jump to an old message loads a page far below them: the
// snapshot then holds two stretches with a gap between, and the screen shows the older one alone, as a
// window that pages forward until it joins the other. Messages are numbered by `seq` among all events
// of the thread, so a missing number need not be a missing message; a page's coverage tells which
// numbers are known to hold none.

export interface ThreadWindow<Snapshot = ThreadSnapshot> {
  snapshot: Snapshot;
  /** The `seq` at which the window ends; null when nothing is missing up to the newest message. */
  newerCursor: number | null;
}

/** The place of a message in the durable history; live messages have none. */
const durableSeq = (message: ThreadMessage): number | undefined =>
  typeof message.seq === 'number' && !isLiveMessage(message) ? message.seq : undefined;
const durableSeqs = (messages: readonly ThreadMessage[]): number[] =>
  messages.flatMap((message) => durableSeq(message) ?? []);
const lowest = (numbers: readonly number[]): number | undefined =>
  numbers.length ? numbers.reduce((one, other) => Math.min(one, other)) : undefined;
const highest = (numbers: readonly number[]): number | undefined =>
  numbers.length ? numbers.reduce((one, other) => Math.max(one, other)) : undefined;

/** Both lists; a message that is in both stays where it comes first. */
export function mergeMessagesById(
  first: ThreadMessage[],
  second: ThreadMessage[],
): ThreadMessage[] {
  const ids = new Set<string>();
  const merged = [...first, ...second].filter(({ id }) => !ids.has(id) && ids.add(id));
  return merged.length === first.length && merged.at(-1) === first.at(-1) ? first : merged;
}

/** The newest page, behind what is loaded of the history before it. */
export function mergeMessagePages(
  existing: ThreadMessage[],
  page: ThreadMessage[],
): ThreadMessage[] {
  const floor = lowest(durableSeqs(page)) ?? Number.NEGATIVE_INFINITY;
  const older = existing.filter((message) => (durableSeq(message) ?? floor) < floor);
  return mergeMessagesById(older, page);
}

/**
 * Does the newest page begin where the loaded history ends, or before? Else messages lie between. Where
 * that page is all there is, the history was cleared.
 */
export function meetsThreadHistory(previous: ThreadSnapshot, fetched: ThreadSnapshot): boolean {
  if (fetched.olderCursor === null) return false;
  const bottom = lowest(durableSeqs(fetched.messages));
  if (bottom === undefined) return true;
  const top = highest(durableSeqs(previous.messages)) ?? Number.NEGATIVE_INFINITY;
  return Math.max(top, previous.cursor ?? top) >= bottom - 1;
}

/** A fetched snapshot, which can keep the older history that the previous one had loaded. */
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

/** A page put in its place among the messages, before those without a `seq`. */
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

/** What the screen shows: the window, or everything without one. */
export const threadWindowMessages = (
  messages: ThreadMessage[],
  newerCursor: number | null,
): ThreadMessage[] =>
  newerCursor === null
    ? messages
    : messages.filter(
        (message) => (durableSeq(message) ?? Number.POSITIVE_INFINITY) <= newerCursor,
      );

/** A page that begins right behind the cursor, or before, misses nothing up to its end. */
function overlapCoverage(page: ThreadMessage[], cursor: number): number | null {
  const seqs = durableSeqs(page);
  const bottom = lowest(seqs) ?? Number.POSITIVE_INFINITY;
  const top = highest(seqs) ?? Number.NEGATIVE_INFINITY;
  return top > cursor && bottom <= cursor + 1 ? top : null;
}

/** How far the messages reach from `start` without a gap; null when that is to the newest. */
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
  /** The `seq` around which the page was asked for. */
  probe?: number | null;
  /** Where the window ended before the page, and where it ends now. */
  newerCursor: number | null;
  nextCursor?: number | null;
  /** The page's own coverage, and that of the pages before it. */
  reportedCoverage?: number | null;
  carriedCoverage?: number | null;
}

/** Where to ask for the next page of a window; `stalled` when that would bring nothing new. */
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

/** Drops the window: what stays are the newest messages, with their older history to load again. */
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
