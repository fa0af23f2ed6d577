/** @jest-environment node */
import { waitFor } from '@testing-library/react-native';
import type { VaultSave } from '@wemblix/client/vault';
import { encodeCardSecret, encodeContactSecret, encodeLoginSecret } from '@wemblix/schema/vault';

import type { LocalServer } from '../../../localServer/src';
import { rpc } from '../server/procedureCall';
import { signUp } from '../server/signInRequests';
import { signedInServer } from '../server/testing/realServer';
import { saveItem } from './savedItem';

let server: LocalServer;
/**
 * How many items the account has at the start. `newItems` skips that many, which works because new
 * ones are added at the end.
 */
let before: number;
beforeEach(async () => {
  server = await signedInServer();
  before = server.world.settings.account.vault.items.size;
});
afterEach(() => server.stop());

const scope = 'account';
/**
 * A real request to the local server, so that the faults set with `failNext` and `hold` apply to
 * it.
 */
const put = (save: VaultSave) => rpc('vault/put', { scope, ...save });
const list = () => rpc('vault/list', { scope });
const save = (item: VaultSave, isNew = true) => saveItem({ list, put }, item, isNew);
const newItems = () => [...server.world.settings.account.vault.items.values()].slice(before);

/**
 * `own` replaces whole properties, such as the complete `destination`. There is no title by
 * default, which leaves it to the server to generate one.
 */
const login = (username: string, password: string, own: Partial<VaultSave> = {}): VaultSave => ({
  destination: { origin: 'https://shop.example', auth: { type: 'login' } },
  value: encodeLoginSecret({
    fields: [
      { label: 'Username', value: username, hidden: false },
      { label: 'Password', value: password, hidden: true },
    ],
  }),
  note: '',
  ...own,
});
const card = { number: '4242424242424242', expMonth: 3, expYear: 2031, name: 'Ada Berg' };

// The kinds differ in how they are recognized: a login, a card and a contact also by the preview
// of their value, an API key only by its origin, authentication and note.
test.each<[kind: string, item: VaultSave]>([
  ['login', login('ada', 'secret')],
  [
    'API key',
    {
      destination: { origin: 'https://api.example', auth: { type: 'header', name: 'X-Key' } },
      value: 'secret',
      note: 'Invoices',
    },
  ],
  ['card', { destination: { auth: { type: 'card' } }, value: encodeCardSecret(card), note: '' }],
  [
    'contact',
    {
      destination: { auth: { type: 'contact' } },
      value: encodeContactSecret({ name: 'Ada', city: 'Oslo' }),
      title: 'Cabin',
      note: '',
    },
  ],
])('a new %s whose response is lost is recognized in the list', async (_, item) => {
  // The server stores the item, but the answer never arrives. A single new item shows that it was
  // found in the list and not sent again.
  server.failNext('vault/put', 'cutAfter');
  const saved = await save(item);
  expect(newItems()).toEqual([{ metadata: saved, value: item.value }]);
});

test('a retry after an error does not affect other logins', async () => {
  const bank = login('ada', 'bank-secret', {
    destination: { origin: 'https://bank.example', auth: { type: 'login' } },
    title: 'My bank',
  });
  // Each of these shares something with the user's own login: the first has the same username on
  // another site, the second the same site with another username. Neither may be mistaken for it.
  const others = [bank, login('bea', 'secret of bea')];
  const own = login('ada', 'secret');
  // The first fault makes the first attempt fail before anything is stored. The second one is left
  // for the retry, which is stored but loses its response.
  server.failNext('vault/put', 'cutBefore', 'cutAfter');
  await expect(save(own)).rejects.toThrow();

  // Holding the retry at the server makes it possible to store the other logins after it was sent
  // but before it takes effect.
  const release = server.hold('vault/put');
  const saving = save(own);
  await waitFor(() => expect(server.requests.at(-1)?.path).toBe('vault/put'));
  for (const other of others) server.world.settings.account.vault.put(other);
  release();
  expect(await saving).toMatchObject({ title: 'shop.example', preview: { username: 'ada' } });
  // The user's own login is stored once, after the others, and their values are unchanged.
  expect(newItems().map(({ value }) => value)).toEqual([...others, own].map(({ value }) => value));
});

test('a new variable never replaces one that another device has saved', async () => {
  const variable = (name: string, value: string): VaultSave => ({
    destination: { name, auth: { type: 'command' } },
    value,
    note: '',
  });
  // A lost response doesn't count as a conflict: the variable is recognized as the one just saved.
  server.failNext('vault/put', 'cutAfter');
  await save(variable('shop-token', 'first'));
  // Another spelling of the same variable: `shop-token` and `shop_token` both become `SHOP_TOKEN`.
  await expect(save(variable('shop_token', 'second'))).rejects.toThrow('$SHOP_TOKEN is reserved');
  expect(newItems().map(({ value }) => value)).toEqual(['first']);

  // An update may replace the value, and it is sent again after the first request was lost.
  server.failNext('vault/put', 'cutBefore');
  await save(variable('shop-token', 'changed'), false);
  expect(newItems().map(({ value }) => value)).toEqual(['changed']);
});

test('does not repeat a change after the device has slept', async () => {
  const clock = jest.spyOn(Date, 'now');
  // Sets the clock a minute ahead before failing. By then the time for retries is over, so there
  // must be no second call.
  const sleep = jest.fn(async () => {
    clock.mockReturnValue(Date.now() + 60_000);
    throw new Error('Network request failed');
  });
  await expect(saveItem({ list, put: sleep }, login('ada', 'new'), false)).rejects.toThrow();
  clock.mockRestore();
  expect(sleep).toHaveBeenCalledTimes(1);
});

test('does not save a secret in the vault of another user who signs in meanwhile', async () => {
  // The list is requested before the item is created. Holding it leaves time for another user to
  // sign in between the two requests.
  const release = server.hold('vault/list');
  const saving = save(login('ada', 'secret'));
  await waitFor(() => expect(server.requests.at(-1)?.path).toBe('vault/list'));
  await signUp('bea@wemblix.example', 'another-password', 'Bea');
  release();
  await expect(saving).rejects.toThrow('Something went wrong');
  // This is the list of the second user, since the request uses the current session.
  expect(await list()).toEqual([]);
});
