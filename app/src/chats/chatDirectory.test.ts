import { aBot, aSpace } from '@wemblix/client/testing';

import { clearSessionToken } from '../session/sessionToken';
import { getSearchInbox, setSearchInbox, subscribeSearchInbox } from './chatDirectory';

test('another session finds nothing, and whoever looks hears of it', async () => {
  setSearchInbox([aSpace({ bots: [aBot()], groups: [] })]);
  expect(getSearchInbox()).toHaveLength(1);
  const onChange = jest.fn();
  subscribeSearchInbox(onChange);
  await clearSessionToken();
  expect(onChange).toHaveBeenCalled();
  expect(getSearchInbox()).toEqual([]);
  expect(getSearchInbox()).toBe(getSearchInbox());
});
