/*
 * Checks the rules for server secrets, bearer headers and sign-ups with tables of inputs and
 * expected results. The secret resolvers take the environment as an argument, so each row passes a
 * small object and the real process environment is left alone. Returned values and thrown messages
 * share one expected column, which a helper makes possible by catching errors. The sign-up cases
 * build their policy from raw settings, so parsing and matching are tested together.
 */
import { hasValidBearerToken } from './bearerToken';
import type { Environment } from './environment';
import {
  DEV_AUTH_SECRET_PLACEHOLDER,
  DEV_SCREEN_PROXY_SECRET_PLACEHOLDER,
  EXAMPLE_SUPERVISOR_TOKEN_PLACEHOLDER,
  encryptionKeyWarning,
  resolveAuthSecret,
  resolveContentEncryption,
  resolveEncryptionKey,
  resolveScreenProxySecret,
  resolveSupervisorToken,
  resolveUpdaterToken,
} from './serverSecrets';
import { emailAllowed, isMessagingEmail, signupPolicyFromEnv } from './signupAccess';

/**
 * Gives exactly 32 characters, the minimum length, so a check that demanded more would fail these
 * rows.
 */
const secret = (letter: string) => letter.repeat(32);
const dev = { WEMBLET_ALLOW_DEV_SECRETS: '1' };
const START_UP = 'Set BETTER_AUTH_SECRET and ENCRYPTION_KEY to long random strings';

/**
 * Returns the message of a thrown error in place of a result, so a row can expect a failure in the
 * same way as a value.
 */
const outcome = (resolve: (env: Environment) => unknown, env: Environment) => {
  try {
    return resolve(env);
  } catch (error) {
    return (error as Error).message;
  }
};

// Several rows pin the order of checks or the treatment of blanks. ' own ' comes back with its
// spaces, yet the placeholder plus a space is still recognized and refused. The value 'same' is
// refused even with development secrets allowed, because the clash check does not depend on the
// mode.
test.each<[(env: Environment) => unknown, Environment, unknown]>([
  [resolveAuthSecret, { BETTER_AUTH_SECRET: ' own ' }, ' own '],
  [resolveAuthSecret, { NODE_ENV: 'test' }, DEV_AUTH_SECRET_PLACEHOLDER],
  [resolveAuthSecret, {}, expect.stringContaining(START_UP)],
  [
    resolveAuthSecret,
    { BETTER_AUTH_SECRET: `${DEV_AUTH_SECRET_PLACEHOLDER} ` },
    expect.stringContaining(START_UP),
  ],
  [resolveEncryptionKey, { ENCRYPTION_KEY: 'short' }, 'short'],
  [encryptionKeyWarning, { ENCRYPTION_KEY: 'short' }, expect.stringContaining('weakly protected')],
  [encryptionKeyWarning, { ENCRYPTION_KEY: secret('a') }, undefined],
  [encryptionKeyWarning, dev, undefined],
  [resolveContentEncryption, { CONTENT_ENCRYPTION: ' ON ' }, true],
  [
    resolveContentEncryption,
    { CONTENT_ENCRYPTION: 'yes' },
    'CONTENT_ENCRYPTION must be "on" or "off".',
  ],
  [resolveContentEncryption, { NODE_ENV: 'test' }, true],
  [resolveContentEncryption, dev, false],
  [resolveScreenProxySecret, { SCREEN_PROXY_SECRET: ` ${secret('a')}` }, secret('a')],
  [
    resolveScreenProxySecret,
    { SCREEN_PROXY_SECRET: EXAMPLE_SUPERVISOR_TOKEN_PLACEHOLDER },
    'Replace the SCREEN_PROXY_SECRET placeholder with a dedicated random credential.',
  ],
  [resolveScreenProxySecret, { ...dev, SCREEN_PROXY_SECRET: 'short' }, 'short'],
  [
    resolveScreenProxySecret,
    { SCREEN_PROXY_SECRET: 'short' },
    'SCREEN_PROXY_SECRET must be at least 32 characters outside local tests.',
  ],
  [
    resolveScreenProxySecret,
    { ...dev, SCREEN_PROXY_SECRET: 'same', BETTER_AUTH_SECRET: 'same' },
    'SCREEN_PROXY_SECRET must differ from BETTER_AUTH_SECRET and SANDBOX_SUPERVISOR_TOKEN.',
  ],
  [resolveScreenProxySecret, dev, DEV_SCREEN_PROXY_SECRET_PLACEHOLDER],
  [
    resolveSupervisorToken,
    {},
    'Set SANDBOX_SUPERVISOR_TOKEN to a dedicated random supervisor credential.',
  ],
  [resolveUpdaterToken, dev, 'Set WEMBLET_UPDATER_TOKEN to a dedicated random updater credential.'],
])('%p with %j gives %j', (resolve, env, expected) => {
  // toEqual also accepts matchers such as stringContaining, so long messages can be checked by a
  // fragment.
  expect(outcome(resolve, env)).toEqual(expected);
});

// The scheme may be in any case, but exactly one space must follow it. An empty token is refused
// even when the header holds an empty token too, so an unset credential cannot match.
test.each([
  ['BEARER token', 'token', true],
  ['Bearer  token', 'token', false],
  ['Bearer tokem', 'token', false],
  ['Basic token', 'token', false],
  [undefined, 'token', false],
  [undefined, '', false],
  ['Bearer ', '', false],
])('the header %j contains the token %j: %s', (header, token, isValid) => {
  expect(hasValidBearerToken(header, token)).toBe(isValid);
});

test.each([
  ['Ann@Example.com', true],
  ['bob@Company.com ', true],
  ['bob@mail.company.com', false],
  ['bob@company.com@evil.example', false],
  ['company.com', false],
])('%s can sign up: %s', (email, isAllowed) => {
  // The entries are trimmed and lowercased, and the empty one after the last comma is dropped. A
  // domain entry covers that exact domain and not its subdomains.
  const { allowlist } = signupPolicyFromEnv({ signupAllowlist: 'ann@example.com, @COMPANY.com,' });
  expect(emailAllowed(email, allowlist)).toBe(isAllowed);
  // An empty allowlist admits every address in the table, even "company.com", which has no "@".
  expect(emailAllowed(email, [])).toBe(true);
});

test('sign-ups are open by default', () => {
  const settings = [undefined, '', 'FALSE', 'false', '0'];
  expect(settings.map((signupsEnabled) => signupPolicyFromEnv({ signupsEnabled }).enabled)).toEqual(
    [true, true, true, false, false],
  );
  expect(isMessagingEmail('1@Messaging.wemblix.invalid ')).toBe(true);
});
