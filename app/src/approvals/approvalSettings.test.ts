/*
 * Checks how the approval settings of the account load, save and recover from failure, by running
 * the hook against a local server. Held or failing answers create the orders of events that
 * matter: a load that ends after a later save, and a save that is refused.
 */
import { act, renderHook, waitFor } from '@testing-library/react-native';
import { ACCOUNT_SETTINGS } from '@wemblix/client/spaces';

import type { LocalServer } from '../../../localServer/src';
import { presentAlert } from '../platform/alertDialog';
import { clearQueries } from '../server/queryCache';
import { signedInServer } from '../server/testing/realServer';
import { useApprovalSettings } from './approvalSettings';

// The screen counts as focused throughout.
jest.mock('expo-router', () => ({ useIsFocused: () => true }));
jest.mock('../platform/alertDialog', () => ({ presentAlert: jest.fn(async () => 0) }));

let server: LocalServer;
beforeEach(async () => {
  server = await signedInServer();
});
// Cached answers are dropped, so the next test loads from its own new server.
afterEach(() => {
  clearQueries();
  return server.stop();
});

const renderApprovals = async () => {
  const { result, rerender } = await renderHook(
    ({ enabled }: { enabled: boolean }) => useApprovalSettings(ACCOUNT_SETTINGS, enabled),
    { initialProps: { enabled: true } },
  );
  // Waits for the first load, as the tests start from the mode `ask`.
  await waitFor(() =>
    expect(result.current).toMatchObject({ ruleCount: 4, settings: { mode: 'ask' } }),
  );
  // `mode` is a function because `result.current` is replaced with each render.
  return { result, rerender, mode: () => result.current.settings?.mode };
};
test('a stale response does not revert the mode', async () => {
  const { result, mode } = await renderApprovals();
  // From here on, both answers wait until their function is called.
  const [answerLoad, answerSave] = ['autoReview/get', 'autoReview/set'].map(server.holdAnswers);
  await act(async () => {
    // The load starts before the change, so its answer may still hold the old mode.
    result.current.retry();
    result.current.setMode('never');
  });
  await act(async () => result.current.setMode('auto'));
  // `auto` was ignored because the save of `never` is still pending.
  expect([mode(), result.current.pending]).toEqual(['never', true]);
  await act(async () => answerSave!());
  await waitFor(() => expect(result.current.pending).toBe(false));
  // The older load answers last and must not overwrite the saved mode.
  await act(async () => answerLoad!());
  expect(mode()).toBe('never');
  // The server received `never` too, so the display isn't merely optimistic.
  expect(server.world.settings.account.approvalMode).toBe('never');
});

test('reverts a mode that could not be saved, and shows an alert', async () => {
  const { result, mode } = await renderApprovals();
  // Only the next save is refused.
  server.failNext('autoReview/set', { status: 400 });
  await act(async () => result.current.setMode('never'));
  await waitFor(() =>
    expect(presentAlert).toHaveBeenCalledWith(
      expect.objectContaining({ title: 'Could not save that preference' }),
    ),
  );
  // The mode is back at the one loaded at the start.
  expect(mode()).toBe('ask');
});

test('returns no settings for a space that uses those of the account', async () => {
  const { result, rerender, mode } = await renderApprovals();
  // The same hook stays mounted, so what it has already loaded must disappear from its result.
  await rerender({ enabled: false });
  expect([mode(), result.current.ruleCount]).toEqual([undefined, 0]);
});
