/*
 * Resolves server credentials and the content encryption setting from an environment map, and
 * throws with instructions for the operator when a value is unusable. The signing secret and the
 * encryption key share one path, which returns the configured text unchanged. Tokens between
 * services share a stricter path, which trims them and also compares them with the other secrets.
 * Both paths ask the same function whether development leniency applies. Resolved values are not
 * stored here, so each call checks the environment it is given again.
 */
import { type Environment, processEnvironment } from './environment';

// Secrets are read from environment variables. Development and tests fall back to placeholders; any
// other server refuses to start with a missing or publicly known value.

export const DEV_AUTH_SECRET_PLACEHOLDER = 'tmp-signing-value-alter-soon-x35lnq';
export const DEV_ENCRYPTION_KEY_PLACEHOLDER = 'tmp-cipher-seedval';
export const DEV_SUPERVISOR_TOKEN_PLACEHOLDER = 'tmp-overseer-pass-alter-soon-x38lnqwzb';
export const DEV_SCREEN_PROXY_SECRET_PLACEHOLDER = 'tmp-display-relay-value-alter-soon-x41lnq';
export const EXAMPLE_SUPERVISOR_TOKEN_PLACEHOLDER =
  'swap-in-a-long-unguessed-texts-for-overseer-use';
export const EXAMPLE_SCREEN_PROXY_SECRET_PLACEHOLDER =
  'swap-in-a-long-unguessed-texts-for-displayz-relayz';
const EXAMPLE_ENCRYPTION_KEY = 'swap-for-sixtyfour-unknown-base16syms';

/**
 * The list is shared by all dedicated secrets, so a placeholder published for one of them is
 * refused for the others too.
 */
const KNOWN_PLACEHOLDERS: readonly string[] = [
  DEV_SUPERVISOR_TOKEN_PLACEHOLDER,
  DEV_SCREEN_PROXY_SECRET_PLACEHOLDER,
  EXAMPLE_SUPERVISOR_TOKEN_PLACEHOLDER,
  EXAMPLE_SCREEN_PROXY_SECRET_PLACEHOLDER,
];
const MIN_SECRET_LENGTH = 32;

const RUN_MODE = 'NODE_ENV';
/** Set by test runners that don't set NODE_ENV. */
const TEST_RUN = 'TEST_RUN';
const ALLOW_DEV_SECRETS = 'WEMBLET_ALLOW_DEV_SECRETS';

/**
 * One of the three signals is enough. With none of the variables set, the server counts as a real
 * deployment and the strict rules apply.
 */
export const isDevSecretAllowed = (env: Environment = processEnvironment()): boolean =>
  env[ALLOW_DEV_SECRETS] === '1' ||
  ['development', 'test'].includes(env[RUN_MODE] ?? '') ||
  ['true', '1'].includes(env[TEST_RUN] ?? '');

/** Whether chats and memories are encrypted at rest. */
export function resolveContentEncryption(env: Environment = processEnvironment()): boolean {
  const setting = env.CONTENT_ENCRYPTION?.trim().toLowerCase();
  // Without a setting, encryption is off for development and wherever development secrets are
  // explicitly allowed. NODE_ENV "test" is not an exception, so tests run with encryption on.
  if (!setting) return env[RUN_MODE] !== 'development' && env[ALLOW_DEV_SECRETS] !== '1';
  // Other words such as "yes" reach the error below, so a typing mistake cannot silently choose a
  // mode.
  if (setting === 'on' || setting === 'off') return setting === 'on';
  throw new Error('CONTENT_ENCRYPTION must be "on" or "off".');
}

/** Returned untrimmed, since existing data was signed or encrypted with exactly this value. */
function startUpSecret(env: Environment, name: string, placeholder: string): string {
  const value = env[name] ?? '';
  // In development a non-blank value is accepted as it stands, whatever its length; a missing or
  // blank one becomes the placeholder.
  if (isDevSecretAllowed(env)) return value.trim() ? value : placeholder;
  // Trimming is for the comparison alone: the placeholder followed by a space is still refused,
  // while an accepted value keeps its surrounding blanks.
  if (value.trim() && value.trim() !== placeholder) return value;
  throw new Error(
    'Set BETTER_AUTH_SECRET and ENCRYPTION_KEY to long random strings before starting Wemblix outside local development or tests.',
  );
}

export const resolveAuthSecret = (env: Environment = processEnvironment()): string =>
  startUpSecret(env, 'BETTER_AUTH_SECRET', DEV_AUTH_SECRET_PLACEHOLDER);

export const resolveEncryptionKey = (env: Environment = processEnvironment()): string =>
  startUpSecret(env, 'ENCRYPTION_KEY', DEV_ENCRYPTION_KEY_PLACEHOLDER);

/** A warning for the operator about a weak key, which must stay in use to decrypt existing data. */
export function encryptionKeyWarning(env: Environment = processEnvironment()): string | undefined {
  const key = env.ENCRYPTION_KEY?.trim() ?? '';
  // The example value is longer than the minimum, so the length test alone would let it pass as
  // strong.
  const isStrong = key.length >= MIN_SECRET_LENGTH && key !== EXAMPLE_ENCRYPTION_KEY;
  if (isDevSecretAllowed(env) || isStrong) return undefined;
  return 'ENCRYPTION_KEY is shorter than 32 characters or still the example value, so stored credentials are weakly protected. It is still used because changing it makes them unreadable; new installs should use `openssl rand -hex 32` (docs/self-host-secrets.md).';
}

/** A secret between two services, which must not be reused for another purpose. */
interface DedicatedSecret {
  name: string;
  /**
   * Names of environment variables, not their values.
   */
  differsFrom: readonly string[];
  missing: string;
  clash: string;
  /**
   * Without a placeholder the secret is required in development too, as for the updater token.
   */
  placeholder?: string;
}

/**
 * Checks run in a fixed order that decides which message the operator sees: missing, placeholder,
 * clash, then length. A value of "short" that equals another secret is therefore reported as a
 * clash.
 */
function resolveDedicatedSecret(env: Environment, secret: DedicatedSecret): string {
  const { name, differsFrom, missing, clash, placeholder } = secret;
  const isDev = isDevSecretAllowed(env);
  const value = env[name]?.trim() ?? '';
  if (!value) {
    if (placeholder && isDev) return placeholder;
    throw new Error(missing);
  }
  if (!isDev && KNOWN_PLACEHOLDERS.includes(value))
    throw new Error(`Replace the ${name} placeholder with a dedicated random credential.`);
  // Applies in development as well, unlike the checks before and after it. An unset variable
  // cannot clash, because value is not empty at this point.
  if (differsFrom.some((other) => env[other] === value)) throw new Error(clash);
  if (!isDev && value.length < MIN_SECRET_LENGTH)
    throw new Error(`${name} must be at least 32 characters outside local tests.`);
  return value;
}

/**
 * This secret and the screen proxy secret name each other, so a shared value is found whichever of
 * the two is resolved first.
 */
export const resolveSupervisorToken = (env: Environment = processEnvironment()): string =>
  resolveDedicatedSecret(env, {
    name: 'SANDBOX_SUPERVISOR_TOKEN',
    differsFrom: ['BETTER_AUTH_SECRET', 'SCREEN_PROXY_SECRET'],
    missing: 'Set SANDBOX_SUPERVISOR_TOKEN to a dedicated random supervisor credential.',
    clash: 'SANDBOX_SUPERVISOR_TOKEN must differ from BETTER_AUTH_SECRET and SCREEN_PROXY_SECRET.',
    placeholder: DEV_SUPERVISOR_TOKEN_PLACEHOLDER,
  });

export const resolveScreenProxySecret = (env: Environment = processEnvironment()): string =>
  resolveDedicatedSecret(env, {
    name: 'SCREEN_PROXY_SECRET',
    differsFrom: ['BETTER_AUTH_SECRET', 'SANDBOX_SUPERVISOR_TOKEN'],
    missing: 'Set SCREEN_PROXY_SECRET to a dedicated random screen proxy credential.',
    clash: 'SCREEN_PROXY_SECRET must differ from BETTER_AUTH_SECRET and SANDBOX_SUPERVISOR_TOKEN.',
    placeholder: DEV_SCREEN_PROXY_SECRET_PLACEHOLDER,
  });

/**
 * No placeholder is given, so even a development server throws until a token is configured.
 */
export const resolveUpdaterToken = (env: Environment = processEnvironment()): string =>
  resolveDedicatedSecret(env, {
    name: 'WEMBLET_UPDATER_TOKEN',
    differsFrom: ['BETTER_AUTH_SECRET', 'SANDBOX_SUPERVISOR_TOKEN', 'SCREEN_PROXY_SECRET'],
    missing: 'Set WEMBLET_UPDATER_TOKEN to a dedicated random updater credential.',
    clash:
      'WEMBLET_UPDATER_TOKEN must differ from BETTER_AUTH_SECRET, SANDBOX_SUPERVISOR_TOKEN, and SCREEN_PROXY_SECRET.',
  });
