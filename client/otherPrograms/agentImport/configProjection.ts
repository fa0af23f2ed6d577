/*
 * Copies the fields that an import needs from a parsed config into a new object and writes it as
 * text again. Because fields are picked rather than removed, an unknown field in the picked parts
 * does not reach the output. Without `references`, providers' keys and addresses are omitted; with
 * it, they are kept for known providers, and the variables they refer to are added to the caller's
 * set as a side effect.
 */
import { stringify } from 'yaml';
import { type Fields, fieldsOf, isRecord } from '../../src/state/fields';
import { projectMcpServer } from './mcpServers';
import { isKnownProvider, providerKeyVars } from './providers';

// Reduces an agent's configuration to the fields that the import uses.

/** Collects the environment variables that key fields refer to. If undefined, keys are removed. */
type References = Set<string> | undefined;

const isFilledText = (value: unknown): value is string =>
  typeof value === 'string' && value.trim() !== '';

const mapFields = (value: unknown, change: (field: unknown) => unknown) =>
  Object.fromEntries(Object.entries(fieldsOf(value)).map(([key, field]) => [key, change(field)]));

const textFields = (fields: Fields, ...keys: string[]) =>
  Object.fromEntries(
    keys.filter((key) => typeof fields[key] === 'string').map((key) => [key, fields[key]]),
  );

/** Returns the key or its environment reference, and adds referenced variables to `references`. */
function noteReferences(value: unknown, references: Set<string>): unknown {
  // An object is accepted only as a reference to an environment variable and is rebuilt from two
  // fields. Any other source gives undefined, which drops the key.
  if (isRecord(value)) {
    if (value.source !== 'env' || typeof value.id !== 'string') return undefined;
    references.add(value.id);
    return { source: 'env', id: value.id };
  }
  if (typeof value !== 'string') return undefined;
  // A text can refer to several variables: "${A}-${B}" adds A and B. The text itself is returned
  // unchanged, so a key written out literally is kept too.
  for (const [, name = ''] of value.matchAll(/\$\{([a-z_]\w*)\}/gi)) references.add(name);
  return value;
}

/** The provider's key and base URL. The field names depend on the config format. */
function providerAccess(
  provider: Fields,
  [keyField, addressField]: readonly [string, string],
  references: Set<string>,
): Fields | undefined {
  const hasKey = Object.hasOwn(provider, keyField);
  const address = provider[addressField];
  // Tests whether the key field exists, not whether it is usable. A provider whose only field is a
  // key with the source "file" therefore yields an empty object and keeps its name in the result.
  if (!hasKey && !isFilledText(address)) return undefined;
  const key = noteReferences(provider[keyField], references);
  return {
    ...(key !== undefined && { [keyField]: key }),
    ...(isFilledText(address) && { [addressField]: address }),
  };
}

function knownProviders(
  value: unknown,
  fields: readonly [string, string],
  references: Set<string>,
): Fields | undefined {
  const providers = Object.entries(fieldsOf(value)).flatMap(([name, provider]) => {
    const access =
      isKnownProvider(name) && isRecord(provider) && providerAccess(provider, fields, references);
    return access ? [[name, access] as const] : [];
  });
  // Returns undefined instead of an empty object, so that callers can omit the whole field.
  return providers.length ? Object.fromEntries(providers) : undefined;
}

// OpenClaw

const OPENCLAW_ACCESS = ['apiKey', 'baseUrl'] as const;

/**
 * The model may be a text or an object with a `primary` text. Other fields of that object are
 * dropped, and any other form yields no `model` field at all.
 */
function modelOf(fields: Fields): Fields {
  const { model } = fields;
  if (typeof model === 'string') return { model };
  const primary = fieldsOf(model).primary;
  return typeof primary === 'string' ? { model: { primary } } : {};
}

function projectAgent(value: unknown): Fields {
  const agent = fieldsOf(value);
  const { workspace } = agent;
  // Reduces the workspace path to its last segment that is not empty, with either kind of slash:
  // "/home/a/work/" becomes "work", and "/" becomes "".
  return {
    ...textFields(agent, 'id'),
    ...modelOf(agent),
    ...(typeof workspace === 'string' && {
      workspace: workspace.split(/[/\\]/).findLast(Boolean) ?? '',
    }),
  };
}

/**
 * Variables may stand directly in `env` or in `env.vars`, and the latter win if both define a
 * name. The `vars` object itself stays in the result as an entry, so values are not always text.
 */
export function openClawVariables(config: Fields): Fields {
  const env = fieldsOf(config.env);
  return { ...env, ...fieldsOf(env.vars) };
}

export function projectOpenClawConfig(config: Fields, references: References): string {
  const agents = fieldsOf(config.agents);
  const projected: Record<string, unknown> = {
    agents: {
      defaults: modelOf(fieldsOf(agents.defaults)),
      entries: mapFields(agents.entries, projectAgent),
      list: Array.isArray(agents.list) ? agents.list.map(projectAgent) : [],
    },
    mcp: { servers: mapFields(fieldsOf(config.mcp).servers, projectMcpServer) },
  };
  if (references) {
    const providers = knownProviders(
      fieldsOf(config.models).providers,
      OPENCLAW_ACCESS,
      references,
    );
    if (providers) projected.models = { providers };
    const variables = openClawVariables(config);
    // Passing the names through `textFields` drops entries that are not text, such as the nested
    // `vars` object.
    const vars = textFields(variables, ...providerKeyVars(Object.keys(variables)));
    if (Object.keys(vars).length) projected.env = { vars };
  }
  return JSON.stringify(projected, null, 2);
}

// Hermes

const HERMES_ACCESS = ['api_key', 'base_url'] as const;

export function projectHermesConfig(config: Fields, references: References): string {
  const model = fieldsOf(config.model);
  // Spreading undefined or false adds nothing, so the key and address appear only if all
  // conditions hold.
  const projected: Record<string, unknown> = {
    model: {
      ...textFields(model, 'default', 'model', 'provider'),
      ...(references &&
        isKnownProvider(model.provider) &&
        providerAccess(model, HERMES_ACCESS, references)),
    },
  };
  if (references) {
    const providers = knownProviders(config.providers, HERMES_ACCESS, references);
    if (providers) projected.providers = providers;
    const custom = Array.isArray(config.custom_providers) ? config.custom_providers : [];
    // Custom providers form a list and carry their name in a field, so they can't go through
    // `knownProviders`. Their order is kept.
    const kept = custom.flatMap((provider) => {
      const access =
        isRecord(provider) &&
        isKnownProvider(provider.name) &&
        providerAccess(provider, HERMES_ACCESS, references);
      return access ? [{ name: provider.name, ...access }] : [];
    });
    if (kept.length) projected.custom_providers = kept;
  }
  // Set with or without `references`, since servers are imported in both cases.
  projected.mcp_servers = mapFields(config.mcp_servers, projectMcpServer);
  return stringify(projected);
}
