/*
 * Turns the config files of an agent's home into what may be uploaded, and tells whether a file
 * holds keys worth importing. Text is parsed to a record, checked for depth and forbidden keys,
 * and then projected to selected fields. If secrets are included, the projections also fill a
 * shared set of variable names, which later decides what is kept of the environment file. For that
 * reason the config files must be projected before the environment file is reduced.
 */
import JSON5 from 'json5';
import { type Fields, fieldsOf, isRecord } from '../../src/state/fields';
import { openClawVariables, projectHermesConfig, projectOpenClawConfig } from './configProjection';
import { readDotEnv } from './dotEnv';
import { BUNDLED_MANIFEST } from './homePaths';
import { isKnownProvider, isProviderKey, providerKeyVars } from './providers';
import { readUntrustedYaml } from './untrustedYaml';

const OPENCLAW_CONFIG = 'openclaw.json';
const HERMES_CONFIG = 'config.yaml';
const ENVIRONMENT_FILE = '.env';
const CREDENTIAL_FILE = 'auth.json';

/** Paths are relative to the agent's home directory. */
export const AGENT_IMPORT_CONFIG_FILES: readonly string[] = [
  OPENCLAW_CONFIG,
  ENVIRONMENT_FILE,
  HERMES_CONFIG,
  CREDENTIAL_FILE,
  'cron/jobs.json',
  BUNDLED_MANIFEST,
];

export const isAgentImportSecretFile = (name: string): boolean =>
  name === ENVIRONMENT_FILE || name === CREDENTIAL_FILE;

const isConfiguration = (name: string): boolean =>
  name === OPENCLAW_CONFIG || name === HERMES_CONFIG;

const MAX_DEPTH = 32;
const MAX_ALIASES = 20;
/** Enough for a config file of the maximum length. */
const MAX_TOKENS = 100_000;
const FORBIDDEN_KEYS = ['__proto__', 'constructor', 'prototype'];

/** Rejects deep nesting and keys that could cause prototype pollution. */
function safeTree(value: unknown, depth = 0): boolean {
  // The root has depth 0, so a value at depth 32 still passes and one at depth 33 fails, even if
  // it is a scalar. Testing this first also bounds the recursion.
  if (depth > MAX_DEPTH) return false;
  if (typeof value !== 'object' || value === null) return true;
  // Looks at own keys only, because every ordinary object inherits `constructor` and would fail
  // otherwise. Array items are checked as well, since Object.values also lists them.
  return (
    (Array.isArray(value) || !FORBIDDEN_KEYS.some((key) => Object.hasOwn(value, key))) &&
    Object.values(value).every((item) => safeTree(item, depth + 1))
  );
}

function readJson5(text: string): unknown {
  try {
    // The parser logs a warning for each of these separators.
    return JSON5.parse(text.replace(/[\u2028\u2029]/g, ' '));
  } catch {
    // A syntax error becomes undefined, which the caller treats like any other text that is not a
    // record.
    return undefined;
  }
}

/** Parses a config file. Returns undefined if it is invalid or unsafe. */
export function readAgentImportConfig(name: string, text: string): Fields | undefined {
  const config =
    name === HERMES_CONFIG
      ? readUntrustedYaml(text, {
          maxTokens: MAX_TOKENS,
          coreOnly: true,
          maxAliasCount: MAX_ALIASES,
        })
      : readJson5(text);
  return isRecord(config) && safeTree(config) ? config : undefined;
}

/** Keeps only the keys of model providers, and variables that the configuration refers to. */
function reducedEnvironment(text: string, references: ReadonlySet<string>): string {
  const entries = readDotEnv(text);
  const providerKeys = providerKeyVars(entries.keys());
  // Writes the literal instead of the parsed value, so quotes survive and a quoted "a #b" is not
  // cut at the "#" when it is read again. Comments and `export` prefixes are lost.
  return Array.from(entries)
    .filter(([name]) => providerKeys.has(name) || references.has(name))
    .map(([name, { literal }]) => `${name}=${literal}\n`)
    .join('');
}

/** Keeps only manually entered keys of model providers. */
function manualKeys(text: string): string {
  const pool = fieldsOf(readAgentImportConfig(CREDENTIAL_FILE, text)?.credential_pool);
  const kept = Object.entries(pool).flatMap(([provider, credentials]) => {
    if (!isKnownProvider(provider) || !Array.isArray(credentials)) return [];
    // Rebuilds each credential from named fields, so any other field of the entry is dropped. An
    // `access_token` that is not a string is left out, but its entry stays.
    const keys = credentials
      .filter(isRecord)
      .filter(({ auth_type, source }) => auth_type === 'api_key' && source === 'manual')
      .map(({ auth_type, source, access_token }) => ({
        auth_type,
        source,
        ...(typeof access_token === 'string' && { access_token }),
      }));
    // A provider without a remaining credential disappears from the pool instead of leaving an
    // empty list.
    return keys.length ? [[provider, keys] as const] : [];
  });
  return JSON.stringify({ credential_pool: Object.fromEntries(kept) });
}

export interface SecretsOption {
  includeSecrets: boolean;
}

/** Removes secrets before the upload, except for provider keys if `includeSecrets` is set. */
export function prepareAgentImportFiles(
  files: ReadonlyMap<string, string>,
  { includeSecrets }: SecretsOption,
): Map<string, string> {
  // The set is also the switch for the projections: undefined makes them leave out the provider
  // keys.
  const references = includeSecrets ? new Set<string>() : undefined;
  const prepared = new Map<string, string>();
  for (const [name, text] of files) {
    // Secret files wait until the loop is done, since the map may list them before the config
    // files that refer to their variables.
    if (isAgentImportSecretFile(name)) continue;
    if (!isConfiguration(name)) {
      prepared.set(name, text);
      continue;
    }
    const config = readAgentImportConfig(name, text);
    const project = name === HERMES_CONFIG ? projectHermesConfig : projectOpenClawConfig;
    // A config that can't be read becomes empty text. Passing on the original could upload keys
    // that nothing has filtered.
    prepared.set(name, config ? project(config, references) : '');
  }
  if (!references) return prepared;

  const environment = files.get(ENVIRONMENT_FILE);
  const credentials = files.get(CREDENTIAL_FILE);
  // Compares with undefined, so that an empty file still gets an entry in the result.
  if (environment !== undefined)
    prepared.set(ENVIRONMENT_FILE, reducedEnvironment(environment, references));
  if (credentials !== undefined) prepared.set(CREDENTIAL_FILE, manualKeys(credentials));
  return prepared;
}

/**
 * Secret files never reach the map without `includeSecrets`, so the fallback turns them into empty
 * text.
 */
export const stripAgentImportSecrets = (name: string, text: string): string =>
  prepareAgentImportFiles(new Map([[name, text]]), { includeSecrets: false }).get(name) ?? '';

/** Whether the file contains keys that the user may want to import. */
export function hasAgentImportSecrets(name: string, text: string): boolean {
  if (isAgentImportSecretFile(name)) return text.trim() !== '';
  const config = isConfiguration(name) ? readAgentImportConfig(name, text) : undefined;
  if (!config) return false;

  const providers = (value: unknown) =>
    Object.entries(fieldsOf(value)).filter(([provider]) => isKnownProvider(provider));
  // Here the mere presence of `apiKey` counts, whatever its value. The Hermes checks below need a
  // value that is not empty.
  if (name === OPENCLAW_CONFIG)
    return (
      providers(fieldsOf(config.models).providers).some(
        ([, provider]) => isRecord(provider) && Object.hasOwn(provider, 'apiKey'),
      ) || Object.keys(openClawVariables(config)).some(isProviderKey)
    );

  const model = fieldsOf(config.model);
  const custom = Array.isArray(config.custom_providers) ? config.custom_providers : [];
  return (
    (isKnownProvider(model.provider) && Boolean(model.api_key)) ||
    providers(config.providers).some(([, provider]) => Boolean(fieldsOf(provider).api_key)) ||
    custom.some((item) => isKnownProvider(fieldsOf(item).name) && Boolean(fieldsOf(item).api_key))
  );
}
