import { aMessage, aThread } from '@wemblix/client/testing';
import { prependThreadHistoryPage } from '@wemblix/client/thread';

import { rpc } from '../../server/procedureCall';
import { signedInServer } from '../../server/testing/realServer';
import { createThreadHistory } from './threadHistory';
import { refreshThread } from './threadStream';

const CHAT = { botId: 'bot-mira' };

test('does not append streamed text that a refresh has already returned', () => {
  const history = createThreadHistory(CHAT);
  const live = aMessage({ id: 'progress:r', blocks: [{ kind: 'progress', text: 'Good mor' }] });
  history.commitFetched(aThread({ cursor: 5, messages: [live] }), history.snapshotOrigin());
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
  history.showWindow(thread, pinned, history.snapshotOrigin(), 0);
  history.applyEvent({ type: 'thread.cleared', seq: 5 });
  expect(history.view()).toMatchObject({ pinned, snapshot: thread });
  history.applyEvent({ type: 'thread.cleared', seq: 10 });
  expect(history.view().pinned).toBeUndefined();
});

test('keeps earlier messages on refresh', async () => {
  const server = await signedInServer();
  server.fillThread('bot-mira', 120);
  const history = createThreadHistory(CHAT);
  const shown = await refreshThread(history);
  const before = shown?.olderCursor ?? 0;
  const page = await rpc('threads/messages', { ...CHAT, before });
  history.commitOlder(prependThreadHistoryPage(shown!, page));

  server.receive('bot-mira', 'Last');
  await refreshThread(history);
  expect(history.latest()?.messages).toHaveLength(101);
  await server.stop();
});

test('applies events to earlier messages that a refresh did not cover', async () => {
  const server = await signedInServer();
  server.fillThread('bot-mira', 120);
  const thread = server.world.threads.get('bot-mira')!;
  const history = createThreadHistory(CHAT);
  const shown = await refreshThread(history);
  const page = await rpc('threads/messages', { ...CHAT, before: shown?.olderCursor ?? 0 });
  history.commitOlder(prependThreadHistoryPage(shown!, page));

  const events = thread.follow(thread.cursor(), undefined);
  const [older, newest] = [page.messages[0]!, thread.messages().at(-1)!];
  for (const text of ['Changed', 'Changed again'])
    for (const { id } of [older, newest]) thread.edit(id, [{ kind: 'text', text }]);
  await refreshThread(history);
  const textOf = ({ id }: { id: string }) =>
    history.latest()?.messages.find((message) => message.id === id)?.blocks;
  for (const _ of [older, newest]) history.applyEvent((await events.next()).value);
  expect([textOf(older), textOf(newest)]).toMatchObject([
    [{ text: 'Changed' }],
    [{ text: 'Changed again' }],
  ]);
  history.applyEvent((await events.next()).value);
  expect(textOf(older)).toMatchObject([{ text: 'Changed again' }]);
  expect(history.latest()?.cursor).toBe(thread.cursor());
  await server.stop();
});

test('drops earlier messages if a refresh would leave a gap', async () => {
  const server = await signedInServer();
  server.fillThread('bot-mira', 120);
  const history = createThreadHistory(CHAT);
  const shown = await refreshThread(history);
  const page = await rpc('threads/messages', { ...CHAT, before: shown?.olderCursor ?? 0 });
  history.commitOlder(prependThreadHistoryPage(shown!, page));

  for (let count = 0; count < 70; count += 1) server.receive('bot-mira', `News ${count}`);
  await refreshThread(history);
  const texts = JSON.stringify(history.latest()?.messages);
  expect([history.latest()?.messages.length, history.isExpanded()]).toEqual([50, false]);
  expect(texts).toContain('News 69');
  await server.stop();
});

test('drops earlier messages if a refresh shows that the conversation was cleared', async () => {
  const server = await signedInServer();
  server.fillThread('bot-mira', 120);
  const history = createThreadHistory(CHAT);
  const shown = await refreshThread(history);
  const page = await rpc('threads/messages', { ...CHAT, before: shown?.olderCursor ?? 0 });
  history.commitOlder(prependThreadHistoryPage(shown!, page));

  await rpc('threads/clear', CHAT);
  server.receive('bot-mira', 'A new start');
  await refreshThread(history);
  expect(history.latest()?.messages).toHaveLength(1);
  await server.stop();
});
