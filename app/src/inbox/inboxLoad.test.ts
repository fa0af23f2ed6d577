/*
 * Runs the inbox loader against a test server and checks that a space list requested before a chat
 * was marked as read can't make it unread again.
 */
import { findChat } from '@wemblix/client/inbox';

import { getSearchInbox } from '../chats/chatDirectory';
import { rpc } from '../server/procedureCall';
import { queryClient } from '../server/queryCache';
import { signedInServer } from '../server/testing/realServer';
import { createInbox } from './inboxLoad';

test('a stale response does not mark a chat as unread that was read meanwhile', async () => {
  const server = await signedInServer();
  const inbox = createInbox();
  const isUnread = () => findChat(getSearchInbox(), 'bot', 'bot-otto')?.unread;
  await inbox.loadBots();
  expect(isUnread()).toBe(true);

  // Keeps the second load pending, so that the read mark lands between its request and its
  // response.
  const release = server.hold('spaces/list');
  const load = inbox.loadBots();
  await rpc('threads/markRead', { botId: 'bot-otto' });
  expect(isUnread()).toBe(false);
  release();
  await load;
  expect(isUnread()).toBe(false);
  queryClient.clear();
  await server.stop();
});
