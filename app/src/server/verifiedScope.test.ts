/*
 * Drives the integrations scope through a mocked `rpc`, covering a failed request, two
 * simultaneous callers and changes of the selected space.
 */
import { selectSpace } from '../session/spaceSelection';
import { rpc } from './procedureCall';
import { integrationsCacheScope, isIntegrationsScopeCurrent } from './verifiedScope';

jest.mock('./procedureCall');
const me = jest.mocked(rpc);

test('sends one request for the scope until the space changes', async () => {
  me.mockRejectedValueOnce(new Error('Offline'));
  await expect(integrationsCacheScope()).rejects.toThrow('Offline');

  me.mockResolvedValue({ userId: 'u', spaceId: 'own' });
  const [scope] = await Promise.all([integrationsCacheScope(), integrationsCacheScope()]);
  expect(scope).toMatchObject({ userId: 'u', spaceId: 'own', selectionId: null });
  // One call failed and was forgotten, and the two parallel callers shared the second.
  expect(me).toHaveBeenCalledTimes(2);

  await selectSpace('s2');
  expect(isIntegrationsScopeCurrent(scope)).toBe(false);
  // The mock still answers with the space `own`, so `s2` can only come from the selection.
  expect(await integrationsCacheScope()).toMatchObject({ spaceId: 's2', selectionId: 's2' });

  await selectSpace('s3');
  const late = integrationsCacheScope();
  // The request was asked for `s3`, so its reply must not become a scope once `s4` is selected.
  await selectSpace('s4');
  await expect(late).rejects.toThrow('Could not load integrations');
});
