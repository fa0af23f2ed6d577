/*
 * Pins the behaviour of the vault schemas and their helpers with tables of inputs and exact
 * results. Refused inputs go through refusals, which flattens the issues of a schema into one
 * string, so a table compares the whole set of messages and their field paths. Encoders are
 * checked against the exact JSON they produce, and decoders against what they restore. Later
 * sections follow a login, a contact and a card from typed input to stored text, and then the
 * subtitle that a list displays. The tests share constants and small builders but no mutable
 * state, so they can run in any order.
 */
import * as v from 'valibot';
import { issueTexts } from '../shared/fields';
import { isIdentifierLabel } from './identifierLabels';
import {
  type BotSecretAuth,
  BotSecretDestinationInput,
  botSecretDestinationSchema,
  GeneratedSecretRules,
  GenerateSecretInput,
  normalizeOneTimeCode,
  OneTimeCodeTarget,
  SecretHttpRequest,
} from './secretDestination';
import { commandVariableProblem } from './secretNames';
import {
  type BotSecretMetadata,
  LoginRecoveryCredential,
  VaultRevealed,
  vaultItemSubtitle,
} from './vaultItems';
import * as vault from './vaultValues';

/**
 * Returns an empty string for a valid input, which is why '' in the tables below means "accepted".
 * Several issues are joined with "; ", so an unexpected second issue also fails a test.
 */
const refusals = (schema: v.GenericSchema, input: unknown) =>
  issueTexts(v.safeParse(schema, input).issues ?? []).join('; ');

describe('destinations of secrets', () => {
  // Both schemas get the same inputs below, so a difference between the two expected columns comes
  // from allowPrivateHttpOrigin alone.
  const strict = botSecretDestinationSchema();
  const lenient = botSecretDestinationSchema({ allowPrivateHttpOrigin: true });
  const NO_ORIGIN =
    'origin: Expected an HTTPS origin without a path, credentials, query, or fragment';
  const NO_LAN_ORIGIN =
    'origin: Expected an HTTPS origin, or an HTTP origin on a private LAN host, without a path, credentials, query, or fragment';

  test.each([
    ['https://10.0.0.5', '', ''],
    ['https://Shop.Example:8443/', '', ''],
    ['https://10.0.0.5/?', '', ''],
    ['https://10.0.0.5/login', NO_ORIGIN, NO_LAN_ORIGIN],
    ['https://10.0.0.5/#top', NO_ORIGIN, NO_LAN_ORIGIN],
    ['https://10.0.0.5/?a', NO_ORIGIN, NO_LAN_ORIGIN],
    ['https://shop.example@evil.example', NO_ORIGIN, NO_LAN_ORIGIN],
    ['https://:x@evil.example', NO_ORIGIN, NO_LAN_ORIGIN],
    ['https://169.254.169.254/', NO_ORIGIN, NO_LAN_ORIGIN],
    ['https://0xa9fea9fe/', NO_ORIGIN, NO_LAN_ORIGIN],
    ['https://[fd00:ec2::254]/', NO_ORIGIN, NO_LAN_ORIGIN],
    ['https://[::ffff:169.254.169.254]/', NO_ORIGIN, NO_LAN_ORIGIN],
    ['http://192.168.1.20:8080', NO_ORIGIN, ''],
    ['http://localhost:3000', NO_ORIGIN, ''],
    ['http://100.100.100.200', NO_ORIGIN, NO_LAN_ORIGIN],
    ['http://8.8.8.8', NO_ORIGIN, NO_LAN_ORIGIN],
    ['ftp://192.168.1.20', NO_ORIGIN, NO_LAN_ORIGIN],
    ['shop.example', NO_ORIGIN, NO_LAN_ORIGIN],
  ])('a token for %s', (origin, plain, privateHttp) => {
    const destination = { name: 'key', origin, auth: { type: 'bearer' } };
    expect(refusals(strict, destination)).toBe(plain);
    expect(refusals(lenient, destination)).toBe(privateHttp);
    if (!plain) expect(v.parse(strict, destination).origin).toBe(origin);
  });

  // Checks rules that depend on the type of use, with the lenient schema. A login on a private
  // HTTP host is refused even there. The name is judged by the variable it turns into, so
  // "ld-preload" is refused as $LD_PRELOAD. The card named "path" gets only the complaint about
  // its origin, since reserved names matter just for commands.
  test.each<[BotSecretAuth['type'], string, string | undefined, string]>([
    ['login', 'key', 'http://192.168.1.20', 'origin: Website logins require an HTTPS origin'],
    [
      'login',
      'key',
      undefined,
      "origin: Missing. Add the site's address, such as https://shop.example",
    ],
    ['command', 'home2', '', ''],
    [
      'command',
      'path',
      '',
      'name: $PATH is reserved and cannot be used as a command variable; choose another name',
    ],
    [
      'command',
      'ld-preload',
      '',
      'name: $LD_PRELOAD is reserved and cannot be used as a command variable; choose another name',
    ],
    [
      'command',
      'key',
      'https://a.example',
      'origin: A command variable has no site; leave origin empty',
    ],
    ['card', 'path', 'https://a.example', 'origin: A card has no site; leave origin empty'],
  ])('a %s named %s for %s', (type, name, origin, expected) => {
    expect(refusals(lenient, { name, origin, auth: { type } })).toBe(expected);
  });

  // COOKIE in capitals shows that the spelling of a header name in upper or lower case doesn't get
  // it past the check.
  test.each([
    ['Authorization', ''],
    ['X-Api-Key', ''],
    ['X-Forwarded-Host', 'auth.name: Unsupported credential header'],
    ['Proxy-Authorization', 'auth.name: Unsupported credential header'],
    ['COOKIE', 'auth.name: Unsupported credential header'],
  ])('the header %s', (name, expected) => {
    const destination = {
      name: 'key',
      origin: 'https://a.example',
      auth: { type: 'header', name },
    };
    expect(refusals(strict, destination)).toBe(expected);
  });

  test('other invalid uses of secrets', () => {
    // Basic authentication joins the username and password with a colon, so a colon in the
    // username would move the boundary between them. A line break could start another header, as
    // the "Host: evil" case tries to do.
    const basic = (username: string) => ({
      name: 'key',
      origin: 'https://a.example',
      auth: { type: 'basic', username },
    });
    expect(v.is(strict, basic('ada'))).toBe(true);
    expect(v.is(strict, basic('ada:x'))).toBe(false);
    expect(v.is(strict, basic('ada\r\nHost: evil'))).toBe(false);
    expect(refusals(BotSecretDestinationInput, { name: 'key', auth: { type: 'bearer' } })).toBe(
      'origin: A site is required',
    );
    // A target for one-time codes follows the strict rule, so even localhost needs HTTPS.
    expect(refusals(OneTimeCodeTarget, { origin: 'http://localhost' })).toBe(NO_ORIGIN);
    // An empty body still counts as a body: the check looks at whether it is present, not at its
    // length.
    expect(refusals(SecretHttpRequest, { name: 'key', url: 'https://a.example', body: '' })).toBe(
      'input: This method cannot have a body',
    );
    expect(
      refusals(LoginRecoveryCredential, {
        name: 'key',
        origin: 'https://a.example/login',
        auth: { type: 'login' },
      }),
    ).toBe('origin: A website login needs its HTTPS origin');
    // Takes the finished variable name, not the name of the secret. Thus "path" in lower case is
    // invalid, whereas "PATH" is well formed but reserved.
    expect(['path', 'PATH', 'GIT_CONFIG_COUNT', 'TOKEN'].map(commandVariableProblem)).toEqual([
      'invalid',
      'reserved',
      'reserved',
      undefined,
    ]);
  });
});

// The option "command" is refused for a command variable even when it is false, because its
// presence is what counts. The last two rows mark the limit for a login that is also saved as a
// variable: 55 characters pass and 56 don't. Their origin "x" raises no issue, so this schema
// doesn't check the format of the origin.
test.each([
  [
    { type: 'command', command: false },
    'command: Only a login can also be saved as a command variable',
  ],
  [{ type: 'command', username: 'ada' }, 'type: A command variable has no site or username'],
  [{ type: 'login', username: 'ada' }, 'origin: A login needs its site'],
  [{ type: 'login', origin: 'https://a.example' }, 'username: A login needs a username'],
  [{ type: 'login', origin: 'x', username: 'ada', command: true, name: 'a'.repeat(55) }, ''],
  [
    { type: 'login', origin: 'x', username: 'ada', command: true, name: 'a'.repeat(56) },
    'name: Use a name of at most 55 characters to also save a command variable',
  ],
])('generating a secret for %j', (input, expected) => {
  // The row is spread after the default name, so a row with its own name replaces "key".
  expect(refusals(GenerateSecretInput, { name: 'key', ...input })).toBe(expected);
});

test('a generated secret requires at least one character class', () => {
  const none = { lowercase: false, uppercase: false, digits: false, symbols: false };
  expect(refusals(GeneratedSecretRules, none)).toBe('input: Allow at least one kind of character');
  // The letter "a" causes the refusal, as "#" and "$" are punctuation. The character classes are
  // omitted here without an issue, so leaving them out isn't the same as setting all of them to
  // false.
  expect(refusals(GeneratedSecretRules, { allowedSymbols: '#$a' })).toBe(
    'allowedSymbols: Use only punctuation characters',
  );
  // These eight characters are the first and last of the four ASCII punctuation ranges: ! to /, :
  // to @, [ to ` and { to ~. An off-by-one error in a range would refuse one of them.
  expect(v.is(GeneratedSecretRules, { allowedSymbols: '!/:@[`{~' })).toBe(true);
});

// Spaces are removed, but a single hyphen between groups stays part of the code. Hyphens at the
// start or in a row, and underscores, give undefined, as does the last row with its two groups of
// six digits.
test.each([
  ['123 456', '123456'],
  ['AB12-cd34', 'AB12-cd34'],
  ['1234567890ab', '1234567890ab'],
  ['1-2-3', undefined],
  ['-1234', undefined],
  ['12--34', undefined],
  ['12_34', undefined],
  ['123456-789012', undefined],
])('the one-time code "%s"', (typed, code) => {
  expect(normalizeOneTimeCode(typed)).toBe(code);
});

// A label that isn't recognised as an identifier makes loginCardFields mask its field. "Email
// password" therefore has to be false although it contains "Email", and an empty label is false
// too.
test.each([
  ...[
    'E-mail',
    'User ID',
    'Correo electrónico',
    'Número de cliente',
    'Tax ID',
    'ת״ז',
    'הטלפון',
  ].map((label) => [label, true] as const),
  ...['Password', 'Email password', 'PIN', 'Last 4 digits', 'Employee No.', 'Phone (+52)', ''].map(
    (label) => [label, false] as const,
  ),
])('the label "%s" names an identifier: %s', (label, expected) => {
  expect(isIdentifierLabel(label)).toBe(expected);
});

describe('logins', () => {
  const field = (label: string, value: string, hidden = false) => ({ label, value, hidden });

  // Labels lose their surrounding spaces in both cases; only the treatment of the value depends on
  // the hidden flag.
  test('only hidden values keep surrounding spaces', () => {
    const stored = vault.encodeLoginSecret({
      fields: [field(' Email ', ' ada '), field('Password', ' x ', true)],
    });
    expect(stored).toBe(
      '{"fields":[{"label":"Email","value":"ada","hidden":false},{"label":"Password","value":" x ","hidden":true}]}',
    );
  });

  // Labels are compared without case and surrounding spaces, so "Email" and " email " collide. A
  // visible value of two spaces is empty after trimming. In the last row each value has the
  // permitted 4096 characters, but five of them make 20,480, which exceeds the limit for the whole
  // login.
  test.each([
    [[field('Email', 'a'), field(' email ', 'b')], 'input: Give each field a different label'],
    [[field('Email', '  ')], 'fields.0: Enter a value'],
    [
      ['a', 'b', 'c', 'd', 'e'].map((label) => field(label, 'x'.repeat(4096), true)),
      'input: This login is too long',
    ],
  ])('a refused login', (fields, expected) => {
    expect(refusals(vault.LoginSecretValue, { fields })).toBe(expected);
  });

  test('parses the legacy format, and errors contain no secrets', () => {
    const login = vault.decodeLoginSecret('{"username":"ada","password":" x "}');
    expect(login.fields).toEqual([field('Username', 'ada'), field('Password', ' x ', true)]);
    // The first string fails as JSON and the second one fails in the schema, so both sources of
    // errors are covered. The pattern tests at each character that "hunter" doesn't start there,
    // so it matches only a message without that word.
    for (const stored of ['hunter2', '{"fields":"hunter2"}'])
      expect(() => vault.decodeLoginSecret(stored)).toThrow(/^((?!hunter).)*$/);
  });

  test('an answer must match its question', () => {
    const labels = ['Email', 'Password'];
    const fields = [field(' Email ', 'ada'), field('Password', 'x', true)];
    // Shortens a login to "label=value" strings and keeps undefined for an answer that was
    // refused.
    const answers = (...given: Parameters<typeof vault.loginAnswerValue>) =>
      vault.loginAnswerValue(...given)?.fields.map(({ label, value }) => `${label}=${value}`);

    // Undefined labels stand for the default question, whose two fields are answered by the
    // username and the plain answer.
    expect(answers(undefined, { answer: 'x', username: 'ada' })).toEqual([
      'Username=ada',
      'Password=x',
    ]);
    expect(answers(labels, { answer: '', fields })).toEqual(['Email=ada', 'Password=x']);
    // A username with a plain answer always becomes fields named Username and Password, which
    // can't match a question that asks for Email.
    expect(answers(labels, { answer: 'x', username: 'ada' })).toBeUndefined();
    expect(answers(labels, { answer: 'x', fields })).toBeUndefined();
    // The fields must be in the order of the question. The next cases show that the case of a
    // label counts here, unlike in the check for duplicates, and that a missing field refuses the
    // whole answer.
    expect(answers(labels, { answer: '', fields: fields.toReversed() })).toBeUndefined();
    expect(answers(['email', 'Password'], { answer: '', fields })).toBeUndefined();
    expect(answers(labels, { answer: '', fields: fields.slice(1) })).toBeUndefined();
  });

  test('a question masks all fields except identifiers', () => {
    expect(vault.loginCardFields().map(({ hidden }) => hidden)).toEqual([false, true]);
    expect(vault.loginCardFields(['Email', 'PIN']).map(({ hidden }) => hidden)).toEqual([
      false,
      true,
    ]);
    // An empty list is not the same as no list: it gives no fields instead of the two default
    // ones.
    expect(vault.loginCardFields([])).toEqual([]);
  });
});

test('a contact contains only known text fields', () => {
  // The keys follow the order of the schema, not that of the input, and the blank city is left out
  // of the JSON.
  expect(vault.encodeContactSecret({ phone: '1', name: ' Ada ', city: ' ' })).toBe(
    '{"name":"Ada","phone":"1"}',
  );
  expect(refusals(vault.ContactSecretValue, { name: ' ' })).toBe(
    'input: Fill in at least one field',
  );
  // An unknown key refuses the contact instead of being dropped silently.
  expect(v.is(vault.ContactSecretValue, { name: 'Ada', age: '3' })).toBe(false);
});

describe('cards', () => {
  // Mixed separators and a blank security code, as a user might type them.
  const card = { number: '4242-4242 4242 4242', expMonth: 3, expYear: 2031, cvc: ' ' };

  test('are stored without spaces', () => {
    expect(vault.encodeCardSecret(card)).toBe(
      '{"number":"4242424242424242","expMonth":3,"expYear":2031}',
    );
    expect(vault.cardSummary(vault.decodeCardSecret(vault.encodeCardSecret(card)))).toEqual({
      brand: 'Visa',
      last4: '4242',
      expMonth: 3,
      expYear: 2031,
    });
  });

  // With its final 2 the number has a Luhn sum of 80; ending in 1 it has 79 and fails. The rows of
  // zeros have a valid sum of 0, so they are refused for their lengths of 11 and 20 digits alone.
  test.each([
    [{ number: '4242 4242 4242 4241' }, 'number: Check the card number'],
    [{ number: '00000000000' }, 'number: Check the card number'],
    [{ number: '0'.repeat(20) }, 'number: Check the card number'],
    [{ cvc: '12' }, 'cvc: Check the security code'],
  ])('refuses %j', (change, expected) => {
    expect(refusals(vault.CardSecretValue, { ...card, ...change })).toBe(expected);
  });

  // The prefixes lie on both sides of the range limits: 2221 to 2720 is Mastercard, while 2220 and
  // 2721 have no known brand. "6221" also starts with the "62" of UnionPay, so it checks the order
  // of the brands.
  test.each([
    ['6221', 'Discover'],
    ['6200', 'UnionPay'],
    ['2720', 'Mastercard'],
    ['2721', 'Card'],
    ['2220', 'Card'],
    ['2221', 'Mastercard'],
    ['306', 'Card'],
    ['3527', 'Card'],
    ['3589', 'JCB'],
    ['36', 'Diners Club'],
    ['37', 'Amex'],
  ])('the brand of %s is %s', (number, brand) => {
    expect(vault.cardBrand(number)).toBe(brand);
  });

  // Without a separator the year takes the last two or four digits: "125" is month 1 of 25, and
  // "12025" is month 1 of 2025. A year of one or three digits is refused.
  test.each([
    ['12/25', '12/25'],
    ['12 - 25', '12/25'],
    ['1225', '12/25'],
    ['125', '01/25'],
    ['12025', '01/25'],
    ['7/2031', '07/31'],
    ['1 / 2005', '01/05'],
    ['13/25', undefined],
    ['00/25', undefined],
    ['12/5', undefined],
    ['12//25', undefined],
    ['12/025', undefined],
  ])('the expiry "%s"', (typed, expected) => {
    const expiry = vault.parseCardExpiry(typed);
    expect(expiry && vault.cardExpiry(expiry)).toBe(expected);
  });
});

// The first two rows differ in the title alone: a site that equals the title isn't repeated. "my
// shop" isn't a URL, so it appears as it is. The contact has a street, a phone and an email, but
// only the first two parts are displayed.
test.each<[string, Partial<BotSecretMetadata>]>([
  ['ada', { auth: { type: 'login' }, title: 'shop.example', preview: { username: 'ada' } }],
  ['ada · shop.example', { auth: { type: 'login' }, preview: { username: 'ada' } }],
  ['API key · my shop', { auth: { type: 'bearer' }, origin: 'my shop' }],
  [
    'until 03/31 · work',
    {
      auth: { type: 'card' },
      note: 'work',
      preview: { card: { brand: 'Visa', last4: '4242', expMonth: 3, expYear: 2031 } },
    },
  ],
  [
    'Main St 1, Rome · 123',
    {
      auth: { type: 'contact' },
      title: 'Ada',
      preview: {
        contact: {
          name: 'Ada',
          line1: 'Main St 1',
          city: 'Rome',
          phone: '123',
          email: 'a@b.example',
        },
      },
    },
  ],
  ['$API_KEY', { auth: { type: 'command' } }],
  ['', { auth: null }],
])('the subtitle "%s"', (subtitle, change) => {
  const item: BotSecretMetadata = {
    name: 'api-key',
    origin: 'https://www.shop.example',
    auth: null,
    createdAt: '',
    updatedAt: '',
    ...change,
  };
  const labels = { apiKey: 'API key', expires: (date: string) => `until ${date}` };
  expect(vaultItemSubtitle(item, labels)).toBe(subtitle);
});

// Both the login and the plain-value schema would accept this input. The login comes first in the
// union and drops the unknown "value" key.
test('a revealed login is not parsed as a plain value', () => {
  expect(v.parse(VaultRevealed, { fields: [], value: 'x' })).toEqual({ fields: [] });
});
