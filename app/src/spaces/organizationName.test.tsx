import { act, fireEvent, render, screen, waitFor } from '@testing-library/react-native';

import type { LocalServer } from '../../../localServer/src';
import { signedInServer } from '../server/testing/realServer';
import { OrganizationName } from './organizationName';

let server: LocalServer;
beforeEach(async () => {
  server = await signedInServer();
});
afterEach(() => server.stop());

const organization = {
  id: 'organization-ada',
  name: 'Ada',
  defaultSpaceId: 'space-home',
  spaceIds: ['space-home'],
  canManage: true,
};
const renames = () => server.requests.filter(({ path }) => path === 'organizations/rename').length;

test.each([
  ['was rejected', [{ status: 403 }], 1],
  ['never arrived', ['cutBefore', 'cutBefore'], 3],
] as const)('closing the screen after a new name %s', async (_, faults, calls) => {
  server.failNext('organizations/rename', ...faults);
  let fail = (_error: string) => {};
  const failure = new Promise<string>((resolve) => (fail = resolve));
  const { unmount } = await render(
    <OrganizationName
      organization={organization}
      disabled={false}
      onError={(error) => error && fail(error)}
    />,
  );
  const field = screen.getByLabelText('Name');
  await fireEvent.changeText(field, 'Ada & Co');
  await act(async () => {
    field.props.onEndEditing({ nativeEvent: { text: 'Ada & Co' } });
    await failure;
  });
  await unmount();
  await waitFor(() => expect(renames()).toBe(calls));
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(renames()).toBe(calls);
});

test('a new name whose response was lost is not an error', async () => {
  server.failNext('organizations/rename', 'cutAfter');
  const onError = jest.fn();
  await render(
    <OrganizationName
      organization={{ ...organization, id: server.world.organizations[0]!.id }}
      disabled={false}
      onError={onError}
    />,
  );
  const field = screen.getByLabelText('Name');
  await fireEvent.changeText(field, 'Ada & Co');
  await act(async () => field.props.onEndEditing({ nativeEvent: { text: 'Ada & Co' } }));
  await waitFor(() => expect(server.world.organizations[0]!.name).toBe('Ada & Co'));
  await waitFor(() => expect(screen.getByLabelText('Name').props.value).not.toBe('Ada & Co'));
  expect(onError.mock.calls).toEqual([[undefined]]);
});
