import type { ThreadMessage, ThreadSnapshot } from '@wemblix/schema/thread';
import { shippedRandom } from '../avatars/seededChoice';
import { aMessage, aThread } from '../testing';
import {
  appendNewerThreadPage,
  forwardProbeAfterPage,
  leaveThreadWindow,
  mergeThreadHistory,
  openThreadWindow,
  prependThreadHistoryPage,
  threadWindowMessages,
} from './historyWindows';

const messagesAt = (...seqs: number[]) => seqs.map((seq) => aMessage({ seq }));
const seqsOf = (messages: ThreadMessage[]) => messages.map(({ seq }) => seq);
const { threadId } = aThread();
const live = { ...aMessage({ id: 'progress:run-1' }), seq: undefined } as unknown as ThreadMessage;

test.each([
  ['stops at a gap', [11, 15, 30], 10, undefined, 11],
  ['skips gaps that the coverage of a page rules out', [11, 15, 30], 10, 20, 15],
  ['closes at the newest messages', [11, 15, 30], 10, 29, null],
  ['closes if there is nothing newer', [11, 12, 13], 13, undefined, null],
])('a window %s', (_, seqs, cursor, coverage, expected) => {
  const thread = aThread({ messages: messagesAt(...seqs) });
  const page = { threadId, messages: [], olderCursor: null };
  const next = appendNewerThreadPage(thread, cursor, page, coverage);
  expect(next).toEqual({ snapshot: thread, newerCursor: expected });
  expect(next.snapshot).toBe(thread);
});

/** Returns pages as the server does: `size` messages around a position. */
function pagesOf(history: ThreadMessage[], size: number, reportsCoverage: boolean) {
  return (around: number) => {
    const position = history.findIndex(({ seq }) => seq >= around);
    const start = Math.max(0, position - Math.floor(size / 2));
    const messages = history.slice(start, start + size);
    const next = history[start + size];
    const covered = next ? next.seq - 1 : messages.at(-1)!.seq;
    return {
      threadId,
      messages,
      olderCursor: start ? messages[0]!.seq : null,
      ...(reportsCoverage ? { coveredThroughSeq: covered } : undefined),
    };
  };
}

test('after a jump into the history, paging forward reaches the newest message without gaps', () => {
  for (let seed = 0; seed < 40; seed += 1) {
    const random = shippedRandom(seed);
    const spread = seed % 2 ? 1 : 6;
    let seq = 0;
    const history = Array.from({ length: 60 }, () => {
      seq += 1 + Math.floor(random() * spread);
      return aMessage({ seq });
    });
    const pageAround = pagesOf(history, 4 + Math.floor(random() * 8), spread > 1);
    const newest = aThread({ messages: [...history.slice(-10), live] });
    newest.olderCursor = newest.messages[0]!.seq;

    let target = pageAround(history[Math.floor(random() * 45)]!.seq);
    let { snapshot, newerCursor } = openThreadWindow(newest, target);
    let paging: { probe?: number; coverage?: number; stalled: boolean } = { stalled: false };
    while (newerCursor !== null) {
      const shown = seqsOf(threadWindowMessages(snapshot.messages, newerCursor));
      const first = history.findIndex((message) => message.seq === shown[0]);
      expect(shown).toEqual(seqsOf(history.slice(first, first + shown.length)));

      const probe = paging.probe ?? newerCursor + 1;
      target = pageAround(probe);
      const reportedCoverage = target.coveredThroughSeq;
      const carriedCoverage = paging.coverage;
      const coverage: number | undefined =
        reportedCoverage && Math.max(reportedCoverage, carriedCoverage ?? 0);
      const next = appendNewerThreadPage(snapshot, newerCursor, target, coverage);
      const { newerCursor: nextCursor } = next;
      const asked = { probe, newerCursor, nextCursor, reportedCoverage, carriedCoverage };
      paging = forwardProbeAfterPage(asked);
      expect({ seed, ...paging }).toMatchObject({ seed, stalled: false });
      ({ snapshot, newerCursor } = next);
    }
    const [oldest] = snapshot.messages;
    const reached = history.filter((message) => message.seq >= oldest!.seq);
    expect(snapshot.messages).toEqual([...reached, live]);
  }
});

test('paging that returns nothing new is stalled', () => {
  const page = { probe: 21, newerCursor: 15, nextCursor: 15 };
  const coverage = { reportedCoverage: 20, carriedCoverage: 20 };
  expect(forwardProbeAfterPage({ ...page, ...coverage })).toEqual({ coverage: 20, stalled: true });
  expect(forwardProbeAfterPage(page)).toEqual({ stalled: true });
  expect(forwardProbeAfterPage({ ...page, probe: 11, ...coverage })).toMatchObject({ probe: 21 });
});

test('after closing a window, its history can be loaded again', () => {
  const thread = aThread({ messages: [...messagesAt(5, 10, 50, 60), live], olderCursor: 5 });
  const left = leaveThreadWindow(thread, 10);
  expect([seqsOf(left.messages), left.olderCursor]).toEqual([[50, 60, undefined], 50]);
  expect(leaveThreadWindow({ ...thread, messages: messagesAt(5) }, 10).olderCursor).toBe(11);
  expect(leaveThreadWindow(thread, null)).toBe(thread);
});

test('a refresh keeps older pages that were loaded', () => {
  const page = (messages: ThreadMessage[], olderCursor: number | null) => ({
    threadId,
    messages,
    olderCursor,
  });
  const thread: ThreadSnapshot = aThread({ messages: [...messagesAt(4, 5), live], olderCursor: 4 });
  const longer = prependThreadHistoryPage(thread, page(messagesAt(1, 2, 4), null));
  expect(seqsOf(longer.messages)).toEqual([1, 2, 4, 5, undefined]);
  expect(prependThreadHistoryPage(longer, page(messagesAt(0), null))).toBe(longer);

  const fetched = aThread({ messages: messagesAt(5, 6), olderCursor: 5 });
  const merged = mergeThreadHistory(longer, fetched, true);
  expect([seqsOf(merged.messages), merged.olderCursor]).toEqual([[1, 2, 4, 5, 6], null]);
  expect(mergeThreadHistory(longer, fetched)).toBe(fetched);
  expect(mergeThreadHistory({ ...longer, threadId: 'other' }, fetched, true)).toBe(fetched);
});
