/*
 * Tests the account deletion flow through a small screen that renders the hook's trigger, error
 * and dialog. Server requests, alerts, single sign-on, navigation and the final departure are
 * mocked, while the session token is real code over the in-memory store. Most tests call `open`
 * with the security settings that the server should report, act in the dialog, and then check
 * which deletion request was sent.
 */
import { render, screen, userEvent } from '@testing-library/react-native';
import { type AccountSecurity, legacyAccountSecurity } from '@wemblix/schema/account';
import { Text } from 'react-native';

import { showAlert } from '../platform/alerts';
import { clearSessionToken, saveSessionToken } from '../session/sessionToken';
import { useAccountDeletion } from './accountDeletion';
// Ends the tasks of a session, which hides their errors.
import '../server/requestContext';

const server: Record<string, jest.Mock> = jest.requireMock('../server/signInRequests');
jest.mock('../server/signInRequests', () => ({
  fetchAccountSecurity: jest.fn(),
  deleteAccount: jest.fn(async () => {}),
  requestAccountDeletionCode: jest.fn(async () => {}),
}));
jest.mock('../platform/alerts');
jest.mock('../signIn/singleSignOn', () => ({ continueWithSso: jest.fn(async () => true) }));
/**
 * One shared object, so that a test can spy on `isFocused`. Jest only lets a hoisted mock factory
 * refer to outer variables whose names start with `mock`.
 */
const mockNavigation = { isFocused: () => true };
jest.mock('expo-router', () => ({ useNavigation: () => mockNavigation }));
/**
 * This can stand before the `jest.mock` call because Jest hoists those calls to the top of the
 * file.
 */
const { leaveAccount } = jest.requireMock('./leaveAccount');
jest.mock('./leaveAccount', () => ({ leaveAccount: jest.fn(async () => {}) }));

function Screen() {
  const { request, error, dialog } = useAccountDeletion();
  // The prefix tells an error on the screen from the same error inside the dialog.
  return (
    <>
      <Text onPress={request}>Start</Text>
      {error && <Text>{`Outside: ${error}`}</Text>}
      {dialog}
    </>
  );
}

const withPassword = legacyAccountSecurity;
const withoutPassword: AccountSecurity = { ...withPassword, hasPassword: false };
const isFresh: AccountSecurity = { ...withoutPassword, freshOidcAuth: true };
const press = (name: string) => userEvent.press(screen.getByRole('button', { name }));

/**
 * The settings stay in place for later requests too, since the flow reads them again on submission
 * if there is no password.
 */
async function open(security: AccountSecurity) {
  server.fetchAccountSecurity!.mockResolvedValue(security);
  await render(<Screen />);
  await userEvent.press(screen.getByText('Start'));
}
// Clears the recorded calls but keeps the implementations, so resolved values carry over from one
// test to the next.
beforeEach(() => jest.clearAllMocks());

const NOTHING = async () => {};
test.each<[proof: string, AccountSecurity, give: () => Promise<void>, sent: unknown[]]>([
  [
    'the untrimmed password',
    withPassword,
    () => userEvent.type(screen.getByLabelText('Current password'), ' secret '),
    [' secret ', undefined],
  ],
  ['a recent single sign-on', isFresh, NOTHING, [undefined, undefined]],
  [
    'a code by e-mail',
    { ...withoutPassword, emailDeletion: true },
    async () => {
      // There is no field until a code has been sent. After the remount below it must be there
      // without a second request, which shows that the sent state was saved. The spaces around the
      // typed code are trimmed, unlike those of a password.
      expect(screen.queryByLabelText('Deletion code')).toBeNull();
      await press('Send deletion code');
      // Android ends the app while the user reads the mail.
      await screen.unmount();
      await render(<Screen />);
      await userEvent.press(screen.getByText('Start'));
      await userEvent.type(screen.getByLabelText('Deletion code'), ' 123456 ');
    },
    [undefined, '123456'],
  ],
])('deletes the account with %s', async (_, security, give, sent) => {
  await open(security);
  await give();
  await press('Delete');
  expect(server.deleteAccount).toHaveBeenCalledWith(...sent);
  expect(leaveAccount).toHaveBeenCalledWith('/sign-in');
});

test('does not open over another screen', async () => {
  const isFocused = jest.spyOn(mockNavigation, 'isFocused').mockReturnValue(false);
  await open(withPassword);
  expect(screen.queryByText('Delete your account?')).toBeNull();
  // The spy isn't restored, so this value also lets the dialog open in the tests that follow.
  isFocused.mockReturnValue(true);
  await userEvent.press(screen.getByText('Start'));
  expect(screen.getByText('Delete your account?')).toBeTruthy();
});

// With neither a password, a recent sign-on nor a code, the proof is undefined and the flow stops
// before the request.
test('requires a proof of identity', async () => {
  await open(withoutPassword);
  await press('Delete');
  expect(server.deleteAccount).not.toHaveBeenCalled();
  await press('Cancel');
  expect(screen.queryByRole('button', { name: 'Delete' })).toBeNull();
});

test('requires the password, not a code, if the account has one by now', async () => {
  await open({ ...withoutPassword, emailDeletion: true });
  await press('Send deletion code');
  await userEvent.type(screen.getByLabelText('Deletion code'), '123456');
  // The account gains a password after the dialog has opened. The second read on submission
  // notices it, rejects the code and empties the draft, so that the code doesn't appear as a
  // password.
  server.fetchAccountSecurity!.mockResolvedValue(withPassword);
  await press('Delete');
  expect(server.deleteAccount).not.toHaveBeenCalled();
  expect(screen.getByLabelText('Current password').props.value).toBe('');
});

test('shows an error in the dialog if it is open, else on the screen', async () => {
  server.fetchAccountSecurity!.mockRejectedValueOnce(new Error('Busy'));
  await render(<Screen />);
  await userEvent.press(screen.getByText('Start'));
  expect(screen.getByText('Outside: Busy')).toBeTruthy();

  server.fetchAccountSecurity!.mockResolvedValue(withPassword);
  await userEvent.press(screen.getByText('Start'));
  await userEvent.type(screen.getByLabelText('Current password'), 'wrong');
  // The dialog stays open after a refusal, so the message appears there without the `Outside:`
  // prefix.
  server.deleteAccount!.mockRejectedValueOnce(new Error('Invalid password'));
  await press('Delete');
  expect(screen.getByText('Invalid password')).toBeTruthy();
  expect(leaveAccount).not.toHaveBeenCalled();
});

test.each<[title: string, request: string, token: string, alerts: string[]]>([
  [
    'reports a session that ends during the deletion',
    'deleteAccount',
    '',
    ['Your session expired'],
  ],
  ['shows no alert to a user who has signed in meanwhile', 'deleteAccount', 'other-token', []],
  ['never deletes the account of that user', 'fetchAccountSecurity', 'other-token', []],
])('%s', async (_, request, token, alerts) => {
  await open(isFresh);
  // Set after `open`, whose own read of the settings would otherwise use it up. The session ends
  // while the chosen request is under way: an empty token leaves nobody signed in, another one
  // stands for a different user.
  server[request]!.mockImplementationOnce(async () => {
    await clearSessionToken();
    if (token) await saveSessionToken(token);
    await screen.unmount();
    if (request === 'deleteAccount') throw new Error('Could not delete account');
    return isFresh;
  });
  await press('Delete');
  expect(jest.mocked(showAlert).mock.calls.flat()).toEqual(alerts);
  // If the user changes during the read of the settings, the flow throws before it sends the
  // deletion, hence zero calls. In the other cases the request was already on its way.
  expect(server.deleteAccount).toHaveBeenCalledTimes(request === 'deleteAccount' ? 1 : 0);
});
