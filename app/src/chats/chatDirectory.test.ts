import { aBot, aSpace } from '@wemblix/client/testing';

import { clearSessionToken } from '../session/sessionToken';
import { getSearchInbox, setSearchInbox, subscribeSearchInbox } from './chatDirectory';

test('is empty after a change of session, and notifies subscribers', async () => {
  setSearchInbox([aSpace({ bots: [aBot()], groups: [] })]);
  expect(getSearchInbox()).toHaveLength(1);
  const onChange = jest.fn();
  subscribeSearchInbox(onChange);
  await clearSessionToken();
  expect(onChange).toHaveBeenCalled();
  expect(getSearchInbox()).toEqual([]);
  expect(getSearchInbox()).toBe(getSearchInbox());
});
