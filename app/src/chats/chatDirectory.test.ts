import type { InboxSpace } from '@wemblix/client/inbox';
import { aBot, aGroup, aSpace } from '@wemblix/client/testing';

import { captureRequestScope } from '../session/requestScope';
import { clearSessionToken } from '../session/sessionToken';
import {
  addToSearchInbox,
  getSearchInbox,
  removeFromSearchInbox,
  setSearchInbox,
  subscribeSearchInbox,
} from './chatDirectory';

const mira = aBot();
const nova = aBot({ id: 'bot-nova', spaceId: 'space-studio' });
const studio = (...bots: InboxSpace['bots']) =>
  aSpace({ id: 'space-studio', isDefault: false, bots: [...bots] });
const home = aSpace({ bots: [mira] });
/** The chats of each space. */
const listed = () =>
  getSearchInbox().map(({ bots, groups }) => [...bots, ...groups].map(({ id }) => id));

test('a new chat is listed until the home screen knows it or its space is gone', () => {
  addToSearchInbox({ kind: 'bot', bot: nova });
  expect(listed()).toEqual([]);
  setSearchInbox([home, studio()]);
  addToSearchInbox({ kind: 'bot', bot: nova });
  addToSearchInbox({ kind: 'group', group: aGroup({ spaceId: 'elsewhere' }) });
  expect(listed()).toEqual([['bot-mira', 'group-launch'], ['bot-nova']]);

  setSearchInbox([home, studio()]);
  expect(listed()).toEqual([['bot-mira'], ['bot-nova']]);
  const known = { ...nova, name: 'Nova' };
  setSearchInbox([home, studio(known)]);
  expect(getSearchInbox()[1]?.bots).toEqual([known]);
  setSearchInbox([home, studio()]);
  expect(listed()).toEqual([['bot-mira'], []]);

  removeFromSearchInbox('bot-mira');
  expect(listed()).toEqual([[], []]);
});

test('another session finds nothing, and takes in no chat of the one before', async () => {
  setSearchInbox([home]);
  const scope = captureRequestScope();
  const onChange = jest.fn();
  subscribeSearchInbox(onChange);
  await clearSessionToken();
  expect(onChange).toHaveBeenCalled();
  expect(getSearchInbox()).toBe(getSearchInbox());
  expect(listed()).toEqual([]);
  setSearchInbox([home]);
  addToSearchInbox({ kind: 'bot', bot: nova }, scope);
  expect(listed()).toEqual([['bot-mira']]);
});
