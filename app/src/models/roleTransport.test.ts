/** @jest-environment node */
import { DEMO_LOGIN } from '../../../localServer/src';
import { changePassword } from '../server/passwordChange';
import { rpc } from '../server/procedureCall';
import { signUp } from '../server/signInRequests';
import { signedInServer } from '../server/testing/realServer';
import { selectSpace } from '../session/spaceSelection';
import { modelRoleCalls } from './roleTransport';

// Follows one set of bound calls through a change of space, of password and finally of user.
test('keeps its space and works with a new password, but not for another user', async () => {
  const server = await signedInServer();
  const { userId, spaceId } = await rpc('me');
  // Bound before the other space is selected, so the load has to use the first space even after
  // the switch.
  const { load } = modelRoleCalls({ role: 'main', scope: 'account', userId, spaceId });
  await selectSpace('space-studio');
  await changePassword(DEMO_LOGIN.password, 'secret-2');
  await load();
  await signUp('new@wemblix.example', 'secret-1', 'New');
  await expect(load()).rejects.toThrow('Something went wrong. Try again.');
  // Two loads were started, but one request is expected: the second is refused on the device
  // before anything is sent.
  const sent = server.requests.filter(({ path }) => path === 'models/role');
  expect(sent.map(({ headers }) => headers['x-wemblet-space-id'])).toEqual([spaceId]);
  await server.stop();
});
