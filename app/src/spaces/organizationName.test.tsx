/*
 * Tests renaming an organization through its text field against a local server that can reject,
 * cut or hold the request. `Screen` passes `runAlongside` to the field and renders the resulting
 * error, so a failure shows inline while mounted and through the mocked `showAlert` after
 * unmounting. The tests compare the number of requests, the alerts and the displayed text.
 */
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import type { Organization } from '@wemblix/client/spaces';

import type { LocalServer } from '../../../localServer/src';
import { showAlert } from '../platform/alerts';
import { signedInServer } from '../server/testing/realServer';
import { useBusyAction } from '../ui/busyAction';
import { FormError } from '../ui/settingsRows';
import { OrganizationName } from './organizationName';

jest.mock('../platform/alerts');

let server: LocalServer;
beforeEach(async () => {
  server = await signedInServer();
});
afterEach(() => server.stop());

const ADA: Organization = {
  id: 'organization-ada',
  name: 'Ada',
  defaultSpaceId: 'space-home',
  spaceIds: ['space-home'],
  canManage: true,
};

function Screen({ organization }: { organization: Organization }) {
  const { error, runAlongside } = useBusyAction();
  return (
    <>
      <OrganizationName organization={organization} disabled={false} run={runAlongside} />
      {error && <FormError>{error}</FormError>}
    </>
  );
}

async function rename() {
  const field = screen.getByLabelText('Name');
  await fireEvent.changeText(field, 'Ada & Co');
  // `act` would wait for the response if the promise was returned.
  await act(async () => void field.props.onEndEditing({ nativeEvent: { text: 'Ada & Co' } }));
}
const renames = () => server.requests.filter(({ path }) => path === 'organizations/rename').length;

// A 403 stores the name as rejected, so unmounting doesn't send it again: one request. A cut
// request may have arrived, so unmounting saves the name once more. The two faults use up two
// requests and the third gets through.
test.each([
  ['was rejected', [{ status: 403 }], 1],
  ['never arrived', ['cutBefore', 'cutBefore'], 3],
] as const)('closing the screen after a new name %s', async (_, faults, calls) => {
  server.failNext('organizations/rename', ...faults);
  const { unmount } = await render(<Screen organization={ADA} />);
  await rename();
  await screen.findByRole('alert');
  await unmount();
  await waitFor(() => expect(renames()).toBe(calls));
  // `waitFor` passes as soon as the count is reached, in the 403 case even at once. The pause lets
  // a surplus request show up.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(renames()).toBe(calls);
});

// Unmounting during the save sends no second request, because `changedName` returns undefined
// while saving. Hence exactly one alert.
test('shows an alert if a new name is rejected after the screen has closed', async () => {
  const respond = server.hold('organizations/rename');
  const { unmount } = await render(<Screen organization={{ ...ADA, id: 'gone' }} />);
  await rename();
  await unmount();
  respond();
  await waitFor(() => expect(showAlert).toHaveBeenCalled());
  expect(jest.mocked(showAlert).mock.calls).toEqual([
    ['Could not update name', 'This organization is gone'],
  ]);
});

test('a new name whose response was lost is not an error', async () => {
  server.failNext('organizations/rename', 'cutAfter');
  const [organization] = server.world.organizations;
  await render(<Screen organization={{ ...ADA, id: organization!.id }} />);
  await rename();
  await waitFor(() => expect(organization!.name).toBe('Ada & Co'));
  // The draft is cleared after a successful save, and the field falls back to the `organization`
  // prop, which is still 'Ada' here.
  await waitFor(() => expect(screen.getByLabelText('Name').props.value).not.toBe('Ada & Co'));
  expect(screen.queryByRole('alert')).toBeNull();
});
