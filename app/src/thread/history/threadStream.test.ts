/*
 * Runs refreshThread, followThread, message jumps and paging against a local server, then checks
 * which requests were sent and which messages the history holds. Every test starts with 120
 * messages in one chat. The helpers load a snapshot, follow the stream until it is live, and can
 * then simulate an hour away. Tests hold, fail or cut responses to force a certain order of
 * snapshot, page and event. The request log covers the whole test, so expected counts include the
 * requests of the setup.
 */
import { act, renderHook } from '@testing-library/react-native';
import { savedThreadSnapshot } from '@wemblix/client/chats';
import { prependThreadHistoryPage } from '@wemblix/client/thread';

import type { LocalServer } from '../../../../localServer/src';
import { signedInServer } from '../../server/testing/realServer';
import { useThreadPaging } from './historyPaging';
import { applyThreadMessageJump } from './messageJumps';
import { createThreadHistory, type ThreadHistory } from './threadHistory';
import { followThread, refreshThread } from './threadStream';

const CHAT = { botId: 'bot-mira' };
const HOUR_MS = 3_600_000;

let server: LocalServer;
beforeEach(async () => {
  server = await signedInServer();
  server.fillThread(CHAT.botId, 120);
});
afterEach(() => server.stop());

const thread = () => server.world.threads.get(CHAT.botId)!;
const sent = (path: string) =>
  server.requests
    .filter((request) => request.path === path)
    .map(({ body }) => JSON.parse(body).json);

/**
 * Polls with real timers, so it also works while `Date.now` is frozen. It has no limit of its own:
 * a condition that stays false runs into the test's timeout.
 */
async function until(isDone: () => boolean) {
  while (!isDone()) await new Promise((resolve) => setTimeout(resolve, 5));
}

/** Follows the conversation until the returned function is called. */
function follow(history: ThreadHistory) {
  const stop = new AbortController();
  const onEventsSkipped = jest.fn();
  const refresh = () => refreshThread(history);
  // Not awaited, because the promise stays pending while the stream is kept open. Tests end it
  // through `stop`.
  void followThread(history, { refresh, onEvent() {}, onEventsSkipped }, stop.signal);
  return { stop: () => stop.abort(), onEventsSkipped };
}

/** Opens the conversation, and leaves the app for an hour, in which three messages arrive. */
async function leftConversation(prepare = (_history: ThreadHistory): unknown => undefined) {
  const history = createThreadHistory(CHAT);
  await refreshThread(history);
  const { stop } = follow(history);
  // Stopping before this could abort the first subscription before it is sent. The tests rely on
  // it being in the log, which puts the resumed one at index 1.
  await until(history.isLive);
  stop();
  await prepare(history);
  // Read after `prepare`, which may itself make messages arrive. Where the stream is expected to
  // resume, this is the cursor that the history has reached.
  const left = thread().cursor();
  for (const text of ['One', 'Two', 'Three']) server.receive(CHAT.botId, text);
  const now = Date.now();
  // The clock now stands still one hour ahead, far beyond the 10 seconds of `isOutdated`. A
  // snapshot fetched from here on makes the history current again, since `updatedAt` then equals
  // the frozen time.
  jest.spyOn(Date, 'now').mockReturnValue(now + HOUR_MS);
  return { history, left };
}
// Without this, the frozen clock would carry over into the next test.
afterEach(() => jest.restoreAllMocks());

const loadEarlier = async (history: ThreadHistory) => {
  const page = await history.pageBefore(history.latest()?.olderCursor ?? 0);
  history.commitOlder(prependThreadHistoryPage(history.latest()!, page));
};

/**
 * The first message is far from the newest page, so the window has a numeric `newerCursor`, and
 * followThread subscribes without a refresh.
 */
const jumpToFirst = (history: ThreadHistory) =>
  applyThreadMessageJump(history, thread().messages()[0]!.id, () => {});

// The boolean tells whether `skipToSnapshot` moves the cursor. It must not if no snapshot arrived,
// if earlier messages on screen weren't fetched again, or while a recording is open, as the missed
// events are still needed then.
test.each<[string, boolean, (history: ThreadHistory) => unknown]>([
  ['a snapshot', true, () => {}],
  [
    'the stream, if the snapshot fails',
    false,
    () => server.failNext('threads/get', { status: 500 }),
  ],
  ['the stream, if the snapshot takes too long', false, () => server.hold('threads/get')],
  ['the stream, if earlier messages are shown', false, loadEarlier],
  [
    'a snapshot, if earlier messages are shown, but very many events were missed',
    true,
    async (history) => {
      await loadEarlier(history);
      // With the three later messages, at least 203 events are missed, more than
      // MAX_REPEATED_EVENTS. The refresh then fetches the earlier pages too, so the events can be
      // skipped.
      for (let count = 0; count < 200; count += 1) server.receive(CHAT.botId, 'News');
    },
  ],
  ['the stream, if a jump target is far from the latest messages', false, jumpToFirst],
  ['the stream, while a jump is loading', false, (history) => history.recordEvents()],
])('missed messages come from %s', async (_name, isSkipped, prepare) => {
  const { history, left } = await leftConversation(prepare);
  const { stop, onEventsSkipped } = follow(history);
  await until(() => sent('threads/subscribe').length === 2);
  const cursor = isSkipped ? thread().cursor() : left;
  expect(sent('threads/subscribe')[1]).toEqual({ ...CHAT, cursor });
  expect(onEventsSkipped).toHaveBeenCalledTimes(isSkipped ? 1 : 0);

  server.receive(CHAT.botId, 'Four');
  await until(() => history.latest()?.cursor === thread().cursor());
  // Five messages span the seam: the three missed ones, 'Four', and the one before them. A gap or
  // a duplicate there would show up.
  const newest = history
    .latest()
    ?.messages.slice(-5)
    .map(({ id }) => id);
  expect(newest).toEqual(
    thread()
      .messages()
      .slice(-5)
      .map(({ id }) => id),
  );
  stop();
});

test('a short interruption reloads nothing', async () => {
  const history = createThreadHistory(CHAT);
  await refreshThread(history);
  const { stop } = follow(history);
  await until(history.isLive);
  // The last update is less than 10 seconds old, so the stream resumes from its cursor, and the
  // only snapshot request is the first one.
  server.dropStreams();
  const { seq } = server.receive(CHAT.botId, 'News');
  await until(() => history.latest()?.cursor === seq);
  expect(sent('threads/get')).toHaveLength(1);
  stop();
});

test('a chat that was opened offline waits for a slow response', async () => {
  const history = createThreadHistory(CHAT);
  server.failNext('threads/get', 'cutBefore');
  await expect(refreshThread(history)).rejects.toThrow();
  const answer = server.hold('threads/get');
  const { stop } = follow(history);
  await until(() => sent('threads/get').length === 2);
  // Longer than the 4 seconds after which followThread subscribes without a snapshot. That needs a
  // cursor, which this history lacks, so it has to keep waiting for the same request.
  await new Promise((resolve) => setTimeout(resolve, 5000));
  expect(sent('threads/get')).toHaveLength(2);
  answer();
  await until(history.isLive);
  stop();
});

// A fetched page has 50 messages. After 40 missed ones it starts at message 111, inside the saved
// copy, and 100 saved plus 40 new make 140. After 60 it starts at 131, but the copy ends at 120,
// so just the page remains.
test.each([
  ['keeps its earlier messages if it meets the latest ones', 40, 140],
  ['is replaced if messages are missing after it', 60, 50],
])('a saved copy that is scrolled up %s', async (_name, missed, count) => {
  const history = createThreadHistory(CHAT);
  const latest = await history.rpc('threads/get', CHAT);
  const saved = savedThreadSnapshot({ ...latest, messages: [...thread().messages()] });
  history.showSaved(saved, history.captureScope());
  for (let number = 0; number < missed; number += 1) server.receive(CHAT.botId, 'News');

  // No earlier page was loaded, so `isExpanded` is false, and `detached` alone makes the refresh
  // keep the earlier messages.
  await refreshThread(history, { state: () => ({ detached: true, unread: false }) });
  const { messages, olderCursor } = history.latest()!;
  expect(messages).toEqual(thread().messages().slice(-count));
  expect(olderCursor).toBe(messages[0]?.seq);
  expect(sent('threads/messages')).toEqual([]);
});

test('does not subscribe if the app is left again while the snapshot is loading', async () => {
  const { history } = await leftConversation();
  const answer = server.holdAnswers('threads/get');
  const { stop } = follow(history);
  await until(() => sent('threads/get').length === 2);
  // The abort doesn't cancel the refresh, which still commits its snapshot. followThread returns
  // before `skipToSnapshot`, so the event cursor stays behind.
  stop();
  answer();
  await until(() => history.latest()?.cursor === thread().cursor());
  expect(sent('threads/subscribe')).toHaveLength(1);

  // No new refresh is due, but the snapshot is ahead of the cursor, so this run makes the skip and
  // reports it.
  const { onEventsSkipped } = follow(history);
  await until(() => sent('threads/subscribe').length === 2);
  expect(onEventsSkipped).toHaveBeenCalledTimes(1);
});

test('a jump shows an edited message, even if its page was loaded before the edit', async () => {
  const history = createThreadHistory(CHAT);
  await refreshThread(history);
  const { stop } = follow(history);
  await until(history.isLive);
  const { id } = thread().messages().at(-1)!;
  const answer = server.hold('threads/get');
  const page = jest.spyOn(thread(), 'pageAround');
  const jump = applyThreadMessageJump(history, id, () => {});
  await until(() => page.mock.calls.length > 0);
  // The page around the message has been read by now, and `threads/get` is answered only after the
  // stream has delivered the edit. The jump must not bring back the old text.
  thread().edit(id, [{ kind: 'text', text: 'Changed' }]);
  await until(() => history.latest()?.cursor === thread().cursor());
  answer();
  await jump;
  expect(history.latest()?.messages.at(-1)?.blocks).toMatchObject([{ text: 'Changed' }]);
  stop();
});

test('earlier messages show an edit, even if they were loaded before it', async () => {
  const history = createThreadHistory(CHAT);
  await refreshThread(history);
  const { stop } = follow(history);
  await until(history.isLive);
  const { result } = await renderHook(() => useThreadPaging(history, () => {}));
  const answer = server.holdAnswers('threads/messages');
  const page = jest.spyOn(thread(), 'pageBefore');
  await act(async () => {
    const loading = result.current.loadOlderMessages();
    await until(() => page.mock.calls.length > 0);
    // Index 20 is where the second newest page starts: 120 minus two pages of 50. It becomes the
    // first message of the history once that page is added.
    thread().edit(thread().messages()[20]!.id, [{ kind: 'text', text: 'Changed' }]);
    // The event arrives while the history doesn't contain the message yet, so it has to be applied
    // to the page afterwards.
    await until(() => history.latest()?.cursor === thread().cursor());
    answer();
    await loading;
  });
  expect(history.latest()?.messages[0]?.blocks).toMatchObject([{ text: 'Changed' }]);
  stop();
});
