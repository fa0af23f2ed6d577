/*
 * Checks that signing out opens the sign-in form once, and not at all if the session ends by other
 * means before or during the request. The push request is held on the server to give each case a
 * moment to act in between.
 */
import { fireEvent, render, screen, waitFor } from '@testing-library/react-native';

import { signedInServer } from '../server/testing/realServer';
import { clearSessionToken } from '../session/sessionToken';
import { replaceWithSignIn } from '../signIn/signInRoutes';
import { SignOutSection } from './signOutSection';

jest.mock('../signIn/signInRoutes', () => ({ replaceWithSignIn: jest.fn() }));

const nothing = async () => true;
// Columns: test name, flush callback, action during the held request, expected number of openings.
test.each([
  ['opens the sign-in form', nothing, nothing, 1],
  ['does not reopen it if the session ends before the request', clearSessionToken, nothing, 0],
  ['does not reopen it if the session ends during the request', nothing, clearSessionToken, 0],
])('%s', async (_, flush, meanwhile, opened) => {
  jest.mocked(replaceWithSignIn).mockClear();
  const server = await signedInServer();
  const release = server.hold('notifications/unregisterPush');
  const run = jest.fn((task: () => Promise<unknown>) => task());
  await render(<SignOutSection action={{ run } as never} disabled={false} flush={flush} />);
  await fireEvent.press(screen.getByRole('button', { name: 'Sign out' }));
  // If the flush has cleared the session, no such request is awaited, since sign-out is skipped.
  if (flush === nothing)
    await waitFor(() => expect(server.requests.at(-1)?.path).toBe('notifications/unregisterPush'));
  await meanwhile();
  release();
  // `run` returned the task's own promise, so the assertion waits for the whole sign-out.
  await run.mock.results[0]?.value;
  expect(replaceWithSignIn).toHaveBeenCalledTimes(opened);
  await server.stop();
});
