/*
 * Checks that the client's paging helpers rebuild a long thread from the pages of a real local
 * server. Both tests read the same thread, filled once with numbered messages, so a gap, duplicate
 * or wrong order shows up as a difference from consecutive numbers. One test pages backwards from
 * the newest message, the other forwards from the middle.
 */
import {
  appendNewerThreadPage,
  forwardProbeAfterPage,
  openThreadWindow,
  prependThreadHistoryPage,
} from '@wemblix/client/thread';
import type { ThreadSnapshot } from '@wemblix/schema/thread';
import { type LocalServer, startLocalServer } from '.';
import { signedInClient, type TestClient } from './testClient';

const MIRA = { botId: 'bot-mira' };
const COUNT = 2000;
let server: LocalServer;
let client: TestClient;
beforeAll(async () => {
  server = await startLocalServer();
  client = await signedInClient(server);
  server.fillThread('bot-mira', COUNT);
});
afterAll(() => server.stop());

/** The text of each message starts with its number. */
const numbersOf = ({ messages }: ThreadSnapshot) =>
  messages.map(({ blocks }) => Number.parseInt((blocks[0] as { text: string }).text, 10));
/**
 * Includes both ends: upTo(5, 3) gives 3, 4, 5.
 */
const upTo = (last: number, first: number) =>
  Array.from({ length: last - first + 1 }, (_, index) => first + index);

test('a long history loads in pages without gaps or duplicates', async () => {
  let thread = await client.call('threads/get', MIRA);
  // Each prepended page moves the cursor back; null means that the oldest message is loaded.
  while (thread.olderCursor !== null) {
    const page = await client.call('threads/messages', { ...MIRA, before: thread.olderCursor });
    thread = prependThreadHistoryPage(thread, page);
  }
  expect(numbersOf(thread)).toEqual(upTo(COUNT, 1));
});

test('pages that start at a message in the middle lead to the newest message', async () => {
  const thread = await client.call('threads/get', MIRA);
  // Index 1500 holds message number 1501, since the numbers start at 1.
  const messageId = server.world.threads.get('bot-mira')!.messages()[1500]!.id;
  let page = await client.call('threads/messages', { ...MIRA, around: { messageId } });
  let { snapshot, newerCursor } = openThreadWindow(thread, page);
  let probe: number | undefined;
  let carriedCoverage: number | undefined;
  while (newerCursor !== null) {
    // Without a probe from the previous round, asks for the first position after the cursor.
    const seq: number = probe ?? newerCursor + 1;
    page = await client.call('threads/messages', { ...MIRA, around: { seq } });
    const reportedCoverage = page.coveredThroughSeq;
    const next = appendNewerThreadPage(snapshot, newerCursor, page, reportedCoverage);
    const ahead = forwardProbeAfterPage({
      probe: seq,
      newerCursor,
      nextCursor: next.newerCursor,
      reportedCoverage,
      carriedCoverage,
    });
    // Fails the test on a round without progress, which could otherwise repeat forever.
    expect(ahead.stalled).toBe(false);
    ({ snapshot, newerCursor } = next);
    probe = ahead.probe;
    carriedCoverage = ahead.coverage;
  }
  const numbers = numbersOf(snapshot);
  expect(numbers).toContain(1501);
  // The window starts wherever its first page began, so only its end is fixed.
  expect(numbers).toEqual(upTo(COUNT, numbers[0]!));
});
