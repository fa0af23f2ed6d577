/*
 * Checks how a thread history merges its three sources: fetched snapshots, streamed events and
 * pages of earlier messages. The first tests feed it handmade threads and events. Those under `a
 * refresh` use a real local server with 120 messages, and compare the history with the server's
 * own thread after edits, new messages or a clear. The snapshot's `cursor` decides which events
 * still count.
 */
import { aMessage, aThread } from '@wemblix/client/testing';
import { prependThreadHistoryPage } from '@wemblix/client/thread';

import type { LocalServer } from '../../../../localServer/src';
import { rpc } from '../../server/procedureCall';
import { signedInServer } from '../../server/testing/realServer';
import { createThreadHistory, type ThreadHistory } from './threadHistory';
import { refreshThread } from './threadStream';

const CHAT = { botId: 'bot-mira' };

test('does not append streamed text that a refresh has already returned', () => {
  const history = createThreadHistory(CHAT);
  const live = aMessage({ id: 'progress:r', blocks: [{ kind: 'progress', text: 'Good mor' }] });
  history.commitFetched(aThread({ cursor: 5, messages: [live] }), history.snapshotOrigin());
  // The snapshot has cursor 5, so the event with `seq` 5 is already part of "Good mor" and is
  // skipped. Only 6 adds its text; applying both would give "Good mormorning".
  for (const [seq, delta] of [
    [5, 'mor'],
    [6, 'ning'],
  ] as const)
    history.applyEvent({ type: 'thread.progress', seq, runId: 'r', payload: { delta } });
  expect(history.latest()?.messages[0]?.blocks).toMatchObject([{ text: 'Good morning' }]);
});

test('has no cursor to resume from if cleared before the first load', () => {
  const history = createThreadHistory(CHAT);
  history.applyEvent({ type: 'thread.cleared' });
  expect(history.resumeCursor()).toBeUndefined();
});

test('keeps a window open if the stream repeats an event that cleared earlier messages', () => {
  const history = createThreadHistory(CHAT);
  const thread = aThread({ cursor: 9, messages: [aMessage({ id: 'm', seq: 7 })] });
  const pinned = { jump: 1, messageId: 'm', newerCursor: 7 };
  // The window's snapshot reaches cursor 9. A clear at 5 is therefore old news and changes
  // nothing, while one at 10 is new and closes the window.
  history.showWindow(thread, pinned, history.snapshotOrigin(), 0);
  history.applyEvent({ type: 'thread.cleared', seq: 5 });
  expect(history.view()).toMatchObject({ pinned, snapshot: thread });
  history.applyEvent({ type: 'thread.cleared', seq: 10 });
  expect(history.view().pinned).toBeUndefined();
});

describe('a refresh', () => {
  let server: LocalServer;
  let history: ThreadHistory;
  beforeEach(async () => {
    server = await signedInServer();
    server.fillThread('bot-mira', 120);
    history = createThreadHistory(CHAT);
    await refreshThread(history);
  });
  afterEach(() => server.stop());

  const thread = () => server.world.threads.get('bot-mira')!;
  const textOf = ({ id }: { id: string }) =>
    history.latest()?.messages.find((message) => message.id === id)?.blocks;
  async function loadEarlier() {
    const page = await history.pageBefore(history.latest()?.olderCursor ?? 0);
    history.commitOlder(prependThreadHistoryPage(history.latest()!, page));
    // The oldest message of the added page, which lies outside the newest page that a refresh
    // fetches.
    return page.messages[0]!;
  }
  const receive = (count: number) => {
    for (let index = 0; index < count; index += 1) server.receive('bot-mira', `News ${index}`);
  };

  test('keeps earlier messages, and applies events to them that it did not cover', async () => {
    const older = await loadEarlier();
    // Follows from the cursor before the edits, so the stream yields four events: older, newest,
    // older again, newest again. The refresh already returns the newest message in its final
    // state, so the second event must not set it back to "Changed". The older message isn't
    // fetched and needs the first and third events.
    const events = thread().follow(thread().cursor(), undefined);
    const newest = thread().messages().at(-1)!;
    for (const text of ['Changed', 'Changed again'])
      for (const { id } of [older, newest]) thread().edit(id, [{ kind: 'text', text }]);
    await refreshThread(history);
    expect(history.latest()?.messages).toHaveLength(100);
    for (const _ of [older, newest]) history.applyEvent((await events.next()).value);
    expect([textOf(older), textOf(newest)]).toMatchObject([
      [{ text: 'Changed' }],
      [{ text: 'Changed again' }],
    ]);
    history.applyEvent((await events.next()).value);
    expect(textOf(older)).toMatchObject([{ text: 'Changed again' }]);
    expect(history.latest()?.cursor).toBe(thread().cursor());
  });

  test('reloads the messages that the user is reading after many events', async () => {
    // The first of the 50 messages shown. With 210 more, a detached list has to reload 260 to keep
    // this one; a list that isn't detached goes back to 50.
    const [first] = history.latest()!.messages;
    const scrolledTo = (detached: boolean) => ({ state: () => ({ detached, unread: false }) });
    thread().edit(first!.id, [{ kind: 'text', text: 'Changed' }]);
    receive(210);
    await refreshThread(history, scrolledTo(true));
    expect(textOf(first!)).toMatchObject([{ text: 'Changed' }]);
    expect(history.latest()?.messages).toEqual(thread().messages().slice(-260));
    await refreshThread(history, scrolledTo(false));
    expect(history.latest()?.messages).toHaveLength(50);
  });

  test('leaves it to the event stream to add very many messages', async () => {
    await loadEarlier();
    const shown = history.latest();
    receive(600);
    await refreshThread(history);
    // `toBe` requires the same snapshot object, so the refresh must not commit even a partial
    // result.
    expect(history.latest()).toBe(shown);
  });

  test('drops earlier messages if the conversation was cleared', async () => {
    await loadEarlier();
    await rpc('threads/clear', CHAT);
    // More messages than the 50 of a newest page, yet all are expected, with a null `olderCursor`
    // because nothing from before the clear is left to load.
    receive(60);
    await refreshThread(history);
    expect(history.latest()?.messages).toEqual(thread().messages());
    expect(history.latest()?.olderCursor).toBeNull();
  });
});
