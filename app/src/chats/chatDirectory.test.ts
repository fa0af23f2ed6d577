import { aBot, aSpace } from '@wemblix/client/testing';

import { captureRequestScope } from '../session/requestScope';
import { clearSessionToken } from '../session/sessionToken';
import {
  addToSearchInbox,
  getSearchInbox,
  setSearchInbox,
  subscribeSearchInbox,
} from './chatDirectory';

test('another session finds nothing, and takes in no chat of the one before', async () => {
  const home = aSpace({ bots: [aBot()], groups: [] });
  const bot = aBot({ id: 'bot-nova' });
  setSearchInbox([home]);
  const scope = captureRequestScope();
  const onChange = jest.fn();
  subscribeSearchInbox(onChange);
  await clearSessionToken();
  expect(onChange).toHaveBeenCalled();
  expect(getSearchInbox()).toEqual([]);
  expect(getSearchInbox()).toBe(getSearchInbox());

  setSearchInbox([home]);
  addToSearchInbox({ kind: 'bot', bot }, scope);
  expect(getSearchInbox()).toEqual([home]);
  addToSearchInbox({ kind: 'bot', bot });
  expect(getSearchInbox()[0]?.bots).toHaveLength(2);
});
