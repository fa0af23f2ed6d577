/*
 * Decides whether a server's settings can be exported and reduces them to a fixed set of fields.
 * projectMcpServer first asks mcpServerImportable, which accepts only names, arguments and
 * addresses of a plain form, and then copies the fields it knows. Settings outside that set are
 * left out, and a few of them are reported by their presence alone.
 */
import { type Fields, fieldsOf, isRecord } from '../../src/state/fields';
import { looksLikeCredential } from './credentialCheck';

// Exports the MCP servers of an agent without credentials. Values of headers and environment
// variables are removed. A server is skipped if its URL or arguments may contain a credential.

const OPTION = /^--?[a-z][a-z\d-]*$/i;
/**
 * Matches anywhere in an option, so harmless ones such as --author are refused as well.
 */
const SECRET_OPTION = /key|token|secret|pass|auth|header|credential|bearer|cookie|sig/i;
const PROGRAM = /^[a-z\d][\w.-]*$/i;
const PACKAGE = /^(?:@[a-z\d][\w.-]*\/)?[a-z\d][\w.-]*(?:@[\w.^~*-]+)?$/i;
const RELATIVE_PATH = /^(?:~|\.\.?)?\/?[\w.-]+(?:\/[\w.-]+)*\/?$/;

const isText = (value: unknown): value is string => typeof value === 'string';

const hasPlainNames = (value: unknown): boolean =>
  value === undefined ||
  (isRecord(value) && Object.keys(value).every((name) => /^[a-z_][\w-]*$/i.test(name)));

/**
 * An option with an attached value, such as --port=80, matches none of the patterns and is
 * refused. Numbers that aren't strings are refused too.
 */
const isPlainArgument = (value: unknown): boolean =>
  isText(value) &&
  (OPTION.test(value)
    ? !SECRET_OPTION.test(value)
    : PACKAGE.test(value) || RELATIVE_PATH.test(value));

const hasPlainArguments = (args: unknown): boolean =>
  args === undefined || (Array.isArray(args) && args.every(isPlainArgument));

function isPlainAddress(address: string): boolean {
  // Queries, fragments and user names can carry credentials, so an address with one of these
  // characters is refused before it is parsed.
  if (/[?#@]/.test(address)) return false;
  try {
    const { protocol, username } = new URL(address);
    return (protocol === 'https:' || protocol === 'http:') && !username;
  } catch {
    // The URL constructor throws for relative or malformed addresses.
    return false;
  }
}

export function mcpServerImportable(server: Fields): boolean {
  const { url, command, args, headers, env, transport, type } = server;
  if (!hasPlainNames(headers) || !hasPlainNames(env) || !hasPlainArguments(args)) return false;
  const hasAddress = isText(url) && url !== '';
  const hasProgram = isText(command) && command !== '';
  // An address takes precedence, and a command is required only without one. An empty string
  // counts as missing for both.
  if (hasAddress ? !isPlainAddress(url) : !hasProgram) return false;
  if (hasProgram && !PROGRAM.test(command)) return false;
  const texts = [url, command, transport, type, ...(Array.isArray(args) ? args : [])];
  return !texts.filter(isText).some(looksLikeCredential);
}

const textsIn = (value: unknown): string[] => (Array.isArray(value) ? value.filter(isText) : []);

/**
 * Keeps the names so that the user can see which values have to be filled in again.
 */
const withoutValues = (value: unknown) =>
  Object.fromEntries(Object.keys(fieldsOf(value)).map((name) => [name, '']));

export function projectMcpServer(value: unknown): Fields {
  const server = fieldsOf(value);
  if (!mcpServerImportable(server)) return { skipped: true };
  const projected: Record<string, unknown> = {};
  for (const key of ['url', 'transport', 'type', 'command'])
    if (isText(server[key])) projected[key] = server[key];
  // Can be copied as it is, because mcpServerImportable has checked each argument.
  if (server.args !== undefined) projected.args = server.args;
  if (typeof server.enabled === 'boolean') projected.enabled = server.enabled;
  for (const key of ['toolFilter', 'tools']) {
    const filter = server[key];
    if (isRecord(filter))
      projected[key] = { include: textsIn(filter.include), exclude: textsIn(filter.exclude) };
  }
  // These settings are reduced to true. Their values may be private or valid only on the old
  // machine, but the importer can still tell that they were set.
  const isPresent = (key: string) => Object.hasOwn(server, key);
  if (isPresent('oauth') || isPresent('auth')) projected.auth = true;
  if (['tls', 'cert', 'clientCert'].some(isPresent)) projected.tls = true;
  if (isPresent('$include')) projected.$include = true;
  if (isPresent('cwd') && server.cwd !== '') projected.cwd = true;
  projected.headers = withoutValues(server.headers);
  projected.env = withoutValues(server.env);
  return projected;
}
