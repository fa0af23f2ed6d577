/** @jest-environment node */
import type { VaultSave } from '@wemblix/client/vault';
import type { BotSecretMetadata } from '@wemblix/schema/vault';

import type { LocalServer } from '../../../localServer/src';
import { rpc } from '../server/procedureCall';
import { signedInServer } from '../server/testing/realServer';
import { createItemSaver } from './savedItem';

let server: LocalServer;
beforeEach(async () => {
  server = await signedInServer();
});
afterEach(() => server.stop());

const scope = 'account';
const newSaver = () =>
  createItemSaver({
    list: (): Promise<BotSecretMetadata[]> => rpc('vault/list', { scope }),
    put: (save) => rpc('vault/put', { scope, ...save }),
  });
const destinations: VaultSave['destination'][] = [
  { origin: 'https://api.example', auth: { type: 'bearer' } },
  { name: 'shop-token', auth: { type: 'command' } },
];
test.each(destinations)(
  'what was typed again is saved once the server has it: %j',
  async (destination) => {
    const save = newSaver();
    const known = await rpc('vault/list', { scope });
    const { items } = server.world.settings.account.vault;
    const send = (value: string) => save({ destination, value, note: '' }, known);
    const values = () => [...items.values()].slice(known.length).map(({ value }) => value);

    server.failNext('vault/put', 'cutAfter');
    server.failNext('vault/list', { status: 503 });
    await expect(send('mistyped')).rejects.toThrow();
    server.failNext('vault/put', 'cutBefore');
    await expect(send('corrected')).rejects.toThrow();
    expect(values()).toEqual(['mistyped']);
    server.failNext('vault/put', 'cutAfter');
    await send('corrected');
    expect(values()).toEqual(['corrected']);
  },
);
