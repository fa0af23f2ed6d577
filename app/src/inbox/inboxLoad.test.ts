import { lastReadMark } from '../chats/lastReadMark';
import { queryClient } from '../server/queryCache';
import { signedInServer } from '../server/testing/realServer';
import { createInbox } from './inboxLoad';

test('a chat that is read beside the inbox stays read, though an older answer comes after that', async () => {
  const server = await signedInServer();
  const inbox = createInbox();
  const unsubscribe = inbox.subscribe(() => {});
  const isUnread = () => inbox.getSnapshot().bots.find(({ id }) => id === 'bot-otto')?.unread;
  const read = () => lastReadMark.set({ botId: 'bot-otto', unread: false });
  await inbox.loadBots();
  expect(isUnread()).toBe(true);
  read();
  expect(isUnread()).toBe(false);

  const load = inbox.loadBots();
  read();
  await load;
  expect(isUnread()).toBe(false);
  unsubscribe();
  queryClient.clear();
  await server.stop();
});
