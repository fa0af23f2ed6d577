/*
 * Checks the vault's form, list, row and autofill functions through the index, and the identity
 * confirmation with scripted collaborators. Most tests are tables: a row gives only the typed
 * fields, which are spread over an empty draft and passed to `draftSave` or `draftProblem`. Tests
 * of stored items go from `anItem` through `itemDraft` back to a save. The fixtures at the top are
 * shared, so tests spread them into new objects instead of changing them.
 */
import type { BotSecretAuth, BotSecretMetadata, VaultKind } from '@wemblix/schema/vault';

import {
  billingChoices,
  confirmIdentityOnDevice,
  draftProblem,
  draftSave,
  editableKind,
  emptyDraft,
  filterVaultItems,
  type IdentityAnswer,
  type IdentityCollaborators,
  itemDraft,
  knownSecret,
  NEW_CODE,
  type ReadableVaultItem,
  readableItem,
  secretDestinationLabel,
  secretFieldTraits,
  secretsAreBack,
  typedCardBrand,
  typedSecrets,
  type VaultDraft,
  vaultItemRows,
  vaultItemSubtitle,
  vaultItemTitle,
  vaultKindsPresent,
  withItem,
  withoutSecrets,
} from '.';

/**
 * The spread comes last, so an explicit `auth: undefined` replaces the default too. The cast lets
 * tests build items that `readableItem` rejects, although the return type calls them readable.
 */
const anItem = (own: Partial<BotSecretMetadata> = {}): ReadableVaultItem => ({
  name: 'deploy-token',
  origin: '',
  auth: { type: 'command' },
  createdAt: '',
  updatedAt: '',
  ...(own as Partial<ReadableVaultItem>),
});
const login = (...fields: [label: string, value: string, hidden: boolean][]) => ({
  fields: fields.map(([label, value, hidden], id) => ({ id, label, value, hidden })),
});
const site = { origin: ' https://shop.example ' };
const card = { number: '4242 4242-4242 4242', expiry: '4/27', cvc: '', cardName: ' Ada ' };

// A row ends with the expected request, or undefined if nothing may be saved. Values are compared
// after `JSON.parse`, so plain secrets are typed as JSON: the text 1 is expected as a number, and
// the quoted k as a string that kept its blanks. The key of 16,385 characters is one over the
// limit.
test.each<[string, VaultKind, Partial<VaultDraft>, object | undefined]>([
  [
    'a login: blanks stay around what is hidden',
    'login',
    { ...site, ...login(['User', ' ada ', false], ['PIN', ' 1 ', true]) },
    {
      destination: { origin: 'https://shop.example', auth: { type: 'login' } },
      value: {
        fields: [
          expect.objectContaining({ value: 'ada' }),
          { label: 'PIN', value: ' 1 ', hidden: true },
        ],
      },
    },
  ],
  ['a login without a site', 'login', login(['User', 'ada', false]), undefined],
  [
    'two labels that read alike',
    'login',
    { ...site, ...login(['User', 'a', false], ['user ', 'b', true]) },
    undefined,
  ],
  [
    'a card',
    'card',
    card,
    {
      destination: { auth: { type: 'card' } },
      value: { number: '4242424242424242', expMonth: 4, expYear: 2027, name: 'Ada' },
    },
  ],
  ['a card that expires in month 13', 'card', { ...card, expiry: '13/27' }, undefined],
  ['a card with a wrong digit', 'card', { ...card, number: '4242424242424241' }, undefined],
  ['an empty contact', 'contact', {}, undefined],
  [
    'a contact with one field',
    'contact',
    { contact: { ...emptyDraft().contact, city: ' Oslo ' } },
    { destination: { auth: { type: 'contact' } }, value: { city: 'Oslo' } },
  ],
  [
    'a key in a header',
    'api_key',
    { ...site, value: '" k "', apiAuth: 'header', headerName: ' X-Key ' },
    {
      destination: { origin: 'https://shop.example', auth: { type: 'header', name: 'X-Key' } },
      value: ' k ',
    },
  ],
  ['a key for no site', 'api_key', { value: '1' }, undefined],
  [
    'a key in a header, for no site',
    'api_key',
    { value: '1', apiAuth: 'header', headerName: 'X-Key' },
    undefined,
  ],
  ['a key in no header', 'api_key', { ...site, value: '1', apiAuth: 'header' }, undefined],
  [
    'a key in a header that the server refuses',
    'api_key',
    { ...site, value: '1', apiAuth: 'header', headerName: 'Cookie' },
    undefined,
  ],
  ['a key that is too long', 'api_key', { ...site, value: '1'.repeat(16_385) }, undefined],
  ['a key of nobody', 'api_key', { ...site, value: '1', apiAuth: 'basic' }, undefined],
  [
    'a variable',
    'variable',
    { variable: ' NPM-TOKEN ', value: '1' },
    { destination: { name: 'npm-token', auth: { type: 'command' } }, value: 1 },
  ],
  ['a variable without a name', 'variable', { value: '1' }, undefined],
])('a new item is saved once it is complete: %s', (_, kind, typed, expected) => {
  const save = draftSave(kind, { ...emptyDraft(), ...typed });
  if (!expected) return expect(save).toBeUndefined();
  // The note is sent even when empty. An empty title equals the missing stored one and is left
  // out, so the expected request gets a note but no title.
  expect({ ...save, value: JSON.parse(save!.value!) }).toEqual({ note: '', ...expected });
});

test.each([
  ['mybank.com', 'https://mybank.com'],
  ['localhost:8443/login', 'https://localhost:8443'],
  ['https://shop.example/login?x=1', 'https://shop.example'],
  ['https://shop.example#top', 'https://shop.example'],
  // Invalid addresses are sent unchanged, since the server reports what is wrong.
  ['http://shop.example/login', 'http://shop.example/login'],
  ['https://mybank.com@evil.example/', 'https://mybank.com@evil.example/'],
  ['my bank.com', 'my bank.com'],
  ['https://', 'https://'],
])('the site %s is saved as %s', (origin, expected) => {
  // The login has to be valid, because `draftSave` builds the value before the destination and
  // returns undefined without one.
  const save = draftSave('login', { ...emptyDraft(), ...login(['Name', 'Ada', false]), origin });
  expect(save?.destination.origin).toBe(expected);
});

// `deploy_token` is taken because it becomes the same variable as the used name `deploy-token`,
// `DEPLOY_TOKEN`. `path` isn't in use, but `commandVariableProblem` refuses it. An empty name is
// no problem to report, yet `draftSave` doesn't accept it.
test.each([
  ['path', 'reserved'],
  ['9lives', 'invalid'],
  ['two words', 'invalid'],
  ['deploy_token', 'reserved'],
  ['npm_token', undefined],
  ['', undefined],
])('a new variable may be called %j: %s', (variable, problem) => {
  const draft = { ...emptyDraft(), variable };
  expect(draftProblem('variable', draft, undefined, ['deploy-token'])).toBe(problem);
});

// The length is checked before the header. An empty header name counts as not typed yet, so it
// gives no problem, although it can't be saved.
test.each([
  ['x-api-key', 16_384, undefined],
  ['x-api-key', 16_385, 'long'],
  ['', 1, undefined],
  ['X Api Key', 1, 'header'],
  ['Cookie', 1, 'header'],
])('an API key in the header %j with %i characters: %s', (headerName, length, problem) => {
  const draft = { ...emptyDraft(), headerName, value: '1'.repeat(length) };
  // `apiAuth` is set inside the call to keep its literal type. In the `draft` constant, TypeScript
  // would widen it to a string.
  expect(draftProblem('api_key', { ...draft, apiAuth: 'header' })).toBe(problem);
});

test('updating an item keeps its name, and its secret if none is typed', () => {
  const item = anItem({ title: 'Deploy', note: 'Friday' });
  const draft = itemDraft(item, []);
  const destination = { name: item.name, auth: item.auth };
  expect(draft.variable).toBe('DEPLOY_TOKEN');
  expect(draftSave('variable', draft, item)).toEqual({ destination, note: 'Friday' });
  // The blank title trims to an empty string, which differs from `Deploy` and is therefore sent to
  // clear the stored title.
  expect(draftSave('variable', { ...draft, title: ' ', value: 'new' }, item)).toEqual({
    destination,
    value: 'new',
    title: '',
    note: 'Friday',
  });
});

test('saving a card unchanged keeps all its data', () => {
  const card = {
    number: '4242424242424242',
    expMonth: 4,
    expYear: 2027,
    cvc: '123',
    name: 'Ada',
    billing: 'home',
  };
  const item = anItem({ auth: { type: 'card' } });
  // `valueStarted` is true for any card, so the whole card is encoded again from the draft, and a
  // part that `itemDraft` didn't copy would be lost. The expiry makes the trip as text, from 4 and
  // 2027 to `04/27` and back.
  const save = draftSave('card', itemDraft(item, [], { card }), item);
  expect(JSON.parse(save!.value!)).toEqual(card);
});

test('after a failed save, all removed secrets must be typed again', () => {
  const revealed = { card: { number: '4242424242424242', expMonth: 4, expYear: 2027, cvc: '123' } };
  const sent = itemDraft(anItem({ auth: { type: 'card' } }), [], revealed);
  expect(sent.expiry).toBe('04/27');
  // Gives `number` and `cvc`. The empty `value` isn't listed, so the card doesn't wait for it.
  const places = typedSecrets(sent);
  const left = withoutSecrets(sent);
  expect(JSON.stringify([places, left])).not.toMatch(/4242|123/);
  expect(secretsAreBack(places, { ...left, number: '4242424242424242' })).toBe(false);
  expect(secretsAreBack(places, sent)).toBe(true);

  const twoSecrets = { ...emptyDraft(), ...login(['A', 'a', true], ['B', 'b', true]) };
  const { fields } = withoutSecrets(twoSecrets);
  // The second field was deleted instead of typed again. Its key `field 1` now looks up undefined,
  // which isn't an empty string, so it doesn't block the next save.
  const onlyFirst = { ...emptyDraft(), fields: [{ ...fields[0]!, value: 'a' }] };
  expect(secretsAreBack(typedSecrets(twoSecrets), onlyFirst)).toBe(true);
});

test('a list of items is searched, filtered and updated in place', () => {
  const shop = anItem({
    name: 'shop',
    title: 'Shop',
    origin: 'https://www.shop.example',
    auth: { type: 'login' },
    preview: { username: 'ada' },
  });
  const home = anItem({ name: 'home', title: 'Home', auth: { type: 'contact' } });
  // A contact for which `readableItem` gives null. It is still listed under its kind, but can't be
  // chosen as a billing address.
  const unnamed = anItem({ name: 'Old Home', auth: { type: 'contact' } });
  const broken = anItem({
    name: 'broken',
    title: 'Broken',
    origin: 'https://b.example',
    auth: null,
  });
  const silent = anItem({ name: 'silent', auth: undefined });
  const newer = anItem({ name: 'key', auth: { type: 'passkey' } as unknown as BotSecretAuth });
  const items = [newer, home, broken, shop, unnamed];
  expect(vaultKindsPresent([silent, shop])).toEqual(['login']);

  expect([unnamed, broken, shop].map(readableItem)).toEqual([null, null, shop]);
  expect(items.map(vaultItemTitle)).toEqual(['passkey', 'Home', 'Broken', 'Shop', 'Contact']);
  // Known kinds follow `VAULT_KINDS`, not the list: `passkey` is first in the list but comes last
  // here. `broken` adds no kind.
  expect(vaultKindsPresent(items)).toEqual(['login', 'contact', 'passkey']);
  expect(filterVaultItems(items, 'passkey', '')).toEqual([newer]);
  expect(filterVaultItems(items, 'all', ' ADA ')).toEqual([shop]);
  expect(filterVaultItems(items, 'all', 'b.example')).toEqual([broken]);
  expect(filterVaultItems(items, 'contact', '')).toEqual([home, unnamed]);
  expect(billingChoices(items)).toEqual([{ key: 'home', label: 'Home' }]);

  const renamed = { ...home, title: 'Flat' };
  expect(withItem([home, shop], renamed)).toEqual([renamed, shop]);
  expect(withItem([shop], renamed)).toEqual([shop, renamed]);
});

test('an item of a new kind is shown with the server’s word, and can’t be edited', () => {
  const auth = { type: 'passkey' } as unknown as BotSecretAuth;
  const newer = anItem({ origin: 'https://shop.example', auth });
  expect(vaultItemSubtitle(newer)).toBe('passkey · shop.example');
  // An unknown type falls through to the rows of API keys, where `apiAuthLabel` returns the type
  // itself.
  expect(vaultItemRows(newer)).toContainEqual({ label: 'Type', value: 'passkey' });
  expect(editableKind(newer)).toBeUndefined();
  expect(editableKind({ ...newer, auth: { type: 'bearer' } })).toBe('api_key');
});

test('shows the first known form of a secret', () => {
  const fields = [{ label: 'Password', value: 'x', hidden: true }];
  // Fields win over a value sent along with them, and the result is a new object without that
  // value.
  expect(knownSecret({ value: '{"fields":[]}', fields })).toEqual({ fields });
  expect(knownSecret({ value: '', note: '' })).toEqual({ value: '' });
  for (const newer of [{ passkey: {} }, { value: { key: 'x' } }])
    expect(() => knownSecret(newer)).toThrow('Could not show the item');
});

test('the brand of a card is detected from the second digit on', () => {
  // `4-1` counts as the two digits 41. `99` is long enough, but has no known brand, so it also
  // gives undefined.
  expect(['4', '4-1', '99'].map(typedCardBrand)).toEqual([undefined, 'Visa', undefined]);
});

// A login destination always selects the password settings, and a password purpose does so unless
// the destination is a command. Otherwise, a destination or an API key turns autofill off, even
// for `otp`.
test.each([
  ['otp', undefined, 'one-time-code'],
  [undefined, 'login', 'current-password'],
  ['password', undefined, 'current-password'],
  ['password', 'command', 'off'],
  ['password', 'bearer', 'current-password'],
  ['api_key', undefined, 'off'],
  ['otp', 'bearer', 'off'],
] as const)('a %s for %s is filled in by the device as %s', (purpose, type, autoComplete) => {
  const destination = type && { auth: { type } };
  expect(secretFieldTraits(purpose, destination).autoComplete).toBe(autoComplete);
});

test.each([
  [{ name: 'a-b', auth: { type: 'command' } }, 'Command variable $A_B'],
  [{ origin: 'https://shop.example:8443', auth: { type: 'login' } }, 'shop.example:8443'],
  [{ origin: 'shop', auth: { type: 'login' } }, 'shop'],
  [{ origin: 'https://shop.example', auth: { type: 'bearer' } }, 'https://shop.example'],
] as const)('a destination reads %j', (destination, label) => {
  expect(secretDestinationLabel(destination)).toBe(label);
});

describe('confirming the identity of the user', () => {
  const account = {
    hasPassword: false,
    sso: { name: 'Acme' },
    ssoLinked: true,
    emailDeletion: true,
  };

  /** Runs the confirmation with these answers. Returns the result and all steps. */
  async function play(
    security: Partial<Omit<typeof account, 'sso'>> & { sso?: null },
    answers: IdentityAnswer[],
    refusals: string[] = [],
    method: 'sso' | 'email' | null = 'email',
    hasCode = false,
  ) {
    // Holds only the calls made through `step`, in order. Fetching the account, looking for a code
    // and `reauthenticate` leave no entry.
    const steps: unknown[] = [];
    const step = async (name: string, ...details: unknown[]) => {
      steps.push([name, ...details]);
    };
    const refuseOnce = async () => {
      const refusal = refusals.shift();
      if (refusal) throw new Error(refusal);
    };
    // Each confirmation uses up one refusal, and each question one answer. When no answer is left,
    // `ask` gives null, which ends the confirmation.
    const collaborators: IdentityCollaborators = {
      fetchAccountSecurity: async () => ({ ...account, ...security }),
      confirmIdentity: (proof) => step('confirm', proof).then(refuseOnce),
      requestIdentityCode: () => step('code'),
      hasIdentityCode: async () => hasCode,
      reauthenticate: async () => true,
      choose: (methods) => step('choose', ...methods).then(() => method),
      ask: (kind, error) => step('ask', kind, error).then(() => answers.shift() ?? null),
      errorText: (error) => (error as Error).message,
    };
    const outcome = await confirmIdentityOnDevice(collaborators).catch((error) => error.message);
    return { outcome, steps };
  }

  test('a password is sent as typed, until it is accepted', async () => {
    // The text of the refusal is passed to the second question. With a password, `choose` isn't
    // called.
    expect(await play({ hasPassword: true }, [' a', 'b '], ['Invalid password'])).toEqual({
      outcome: true,
      steps: [
        ['ask', 'password', undefined],
        ['confirm', { password: ' a' }],
        ['ask', 'password', 'Invalid password'],
        ['confirm', { password: 'b ' }],
      ],
    });
  });

  test('a code is sent by e-mail unless there is one, and again on request', async () => {
    // `choose` is called even for a single method. Asking for a new code isn't an error, and the
    // typed code loses its blanks, unlike a password.
    expect(await play({ sso: null }, [NEW_CODE, ' 123 '])).toEqual({
      outcome: true,
      steps: [
        ['choose', 'email'],
        ['code'],
        ['ask', 'code', undefined],
        ['code'],
        ['ask', 'code', undefined],
        ['confirm', { code: '123' }],
      ],
    });
    const { steps } = await play({ sso: null }, ['123'], [], 'email', true);
    expect(steps).not.toContainEqual(['code']);
  });

  // Single sign-on succeeds through `reauthenticate`. A null choice or answer gives false, while
  // an account without any method throws, and `play` returns the error's text as the outcome.
  test.each([
    ['single sign-on', {}, 'sso', true],
    ['nothing chosen', {}, null, false],
    ['no answer', {}, 'email', false],
    ['no way at all', { ssoLinked: false, emailDeletion: false }, 'email', 'Could not continue'],
  ] as const)('%s ends it', async (_, security, method, outcome) => {
    expect((await play(security, [], [], method)).outcome).toBe(outcome);
  });
});
