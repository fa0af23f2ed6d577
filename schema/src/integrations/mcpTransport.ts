import * as v from 'valibot';
import {
  DESKTOP_SIGN_IN_FIRST_PORT,
  DESKTOP_SIGN_IN_LAST_PORT,
  desktopSignInCallback,
} from '../server/desktop';
import { text, wholeNumber } from '../shared/fields';
import { HTTP_TOKEN, headerValue } from '../shared/httpHeaders';
import { isOneOf } from '../shared/lists';
import { hasCredentials, parsedUrl } from '../shared/webAddress';

export const McpTransportSchema = v.picklist(['streamable_http', 'sse', 'stdio']);
export type McpTransport = v.InferInput<typeof McpTransportSchema>;

function isRemoteEndpoint(address: string) {
  const url = parsedUrl(address);
  return (
    url !== undefined &&
    /^https?:$/.test(url.protocol) &&
    !hasCredentials(url) &&
    !url.hash &&
    !address.endsWith('#')
  );
}

/** Where a remote MCP server, or the server that authorizes it, is reached. */
export const McpRemoteEndpointSchema = v.config(
  v.pipe(
    text(0, 2048),
    v.url(),
    v.check(
      isRemoteEndpoint,
      'MCP remote endpoint must be an HTTP(S) URL without credentials or a fragment',
    ),
  ),
  { abortPipeEarly: true },
);

export const McpHeadersSchema = v.pipe(
  v.record(v.pipe(v.string(), v.regex(HTTP_TOKEN)), headerValue(4096)),
  v.maxEntries(32, 'At most 32 headers are allowed'),
);
export type McpHeaders = v.InferInput<typeof McpHeadersSchema>;

/** The name of an environment variable. @internal */
export const McpEnvName = v.pipe(v.string(), v.regex(/^[A-Z_][A-Z\d_]*$/));

/** Credential files of a server that is started locally: their texts, by name. */
export const McpStdioFilesSchema = v.pipe(
  v.record(McpEnvName, text(0, 65_536)),
  v.maxEntries(8, 'At most 8 credential files are allowed'),
);
export type McpStdioFiles = v.InferInput<typeof McpStdioFilesSchema>;

// Templates: variables and credential files name OAuth values as "{{oauth.access_token}}".

export const MCP_OAUTH_ENV_FIELDS = [
  'access_token',
  'refresh_token',
  'client_id',
  'client_secret',
  'expires_at',
  'scope',
  'token_type',
] as const;
type McpOAuthField = (typeof MCP_OAUTH_ENV_FIELDS)[number];
export type McpOAuthValues = { readonly [Field in McpOAuthField]?: string | null | undefined };

// The name takes the blanks around it along: matched apart, they make a long file take seconds.
const TEMPLATE = /\{\{\s*oauth\.([^{}]*)\}\}/g;
const isOAuthField = isOneOf(MCP_OAUTH_ENV_FIELDS);

/** The OAuth values that a text asks for, and the names that do not exist. */
export function mcpOAuthEnvReferences(template: string) {
  const names = new Set(Array.from(template.matchAll(TEMPLATE), ([, name = '']) => name.trim()));
  return {
    fields: [...names].filter(isOAuthField),
    unknown: [...names].filter((name) => !isOAuthField(name)),
  };
}

/** Fills a text, or throws: a credential that is missing in part would fail without a trace. */
export const resolveMcpOAuthTemplate = (template: string, values: McpOAuthValues, label: string) =>
  template.replace(TEMPLATE, (_, written: string) => {
    const name = written.trim();
    const value = isOAuthField(name) && values[name];
    if (!value) throw new Error(`MCP OAuth value oauth.${name} is not available for ${label}`);
    return value;
  });

export const resolveMcpOAuthEnv = (env: Readonly<Record<string, string>>, values: McpOAuthValues) =>
  Object.fromEntries(
    Object.entries(env).map(([name, template]) => [
      name,
      resolveMcpOAuthTemplate(template, values, name),
    ]),
  );

function isJsonTemplate(template: string) {
  try {
    JSON.parse(template.replace(TEMPLATE, '0'));
    return true;
  } catch {
    return false;
  }
}

/** Fills a credential file; in a JSON file the values are escaped for its strings. */
export function resolveMcpOAuthFileTemplate(
  template: string,
  values: McpOAuthValues,
  label: string,
) {
  if (!isJsonTemplate(template)) return resolveMcpOAuthTemplate(template, values, label);
  const escaped = Object.fromEntries(
    Object.entries(values).map(([name, value]) => [
      name,
      value && JSON.stringify(value).slice(1, -1),
    ]),
  );
  return resolveMcpOAuthTemplate(template, escaped, label);
}

const FLOW_PARAMETERS = [
  'response_type',
  'client_id',
  'redirect_uri',
  'scope',
  'state',
  'code_challenge',
  'code_challenge_method',
  'resource',
];

/** Reads what a user adds to the authorization address, written as the query of an address. */
export function parseMcpOAuthAuthorizationParams(query: string): Record<string, string> {
  const parameters = [...new URLSearchParams(query.trim())];
  const taken = parameters.find(([name]) => FLOW_PARAMETERS.includes(name));
  if (taken)
    throw new Error(`${taken[0]} is set by the OAuth flow and cannot be an extra parameter`);
  return Object.fromEntries(parameters);
}

// The relay: a sign-in that the desktop app started ends in a browser, which hands it back.

export const MCP_OAUTH_CALLBACK_PATH = '/mcp/oauth/callback';
export const MCP_OAUTH_LAUNCH_PATH = '/api/v1/mcp/oauth/launch';
export const MCP_OAUTH_RELAY_CODE_MAX_LENGTH = 6000;
export const MCP_OAUTH_REFUSAL_PREFIX = 'wemblet-refused.';
export const MCP_OAUTH_REFUSAL_TOO_LONG = 'code_too_long';

const LoopbackPort = wholeNumber(DESKTOP_SIGN_IN_FIRST_PORT, DESKTOP_SIGN_IN_LAST_PORT);

/** Where the desktop app listens for the end of its sign-in. */
export const mcpOauthDeliverySchema = v.object({ loopbackPort: LoopbackPort });
export type McpOauthDelivery = v.InferInput<typeof mcpOauthDeliverySchema>;

const ATTEMPT_ID = /^[\da-f]{8}-(?:[\da-f]{4}-){3}[\da-f]{12}$/;

/** The OAuth state that leads back to an attempt and to the desktop app that waits for it. */
export function mcpOauthRelayState(attemptId: string, port: number) {
  if (!ATTEMPT_ID.test(attemptId)) throw new RangeError('An attempt id is a lowercase UUID');
  if (!v.is(LoopbackPort, port))
    throw new RangeError('The loopback port is outside the allowed range');
  return `${attemptId}.${port}`;
}

export function readMcpOauthRelayState(state?: string | null) {
  const [id = '', digits = '', ...rest] = (state ?? '').split('.');
  const port = Number(digits);
  return !rest.length && ATTEMPT_ID.test(id) && /^\d{5}$/.test(digits) && v.is(LoopbackPort, port)
    ? { id, port }
    : null;
}

export const isMcpOauthLaunchOrigin = (address: string) =>
  parsedUrl(address)?.protocol === 'https:';

/** Where the browser of the desktop app starts a sign-in, or null unless both parts are sound. */
export function mcpOauthLaunchUrl(base: string, state?: string | null): string | null {
  const relay = readMcpOauthRelayState(state);
  if (!state || !relay || !isMcpOauthLaunchOrigin(base)) return null;
  const query = new URLSearchParams({ redirect_uri: desktopSignInCallback(relay.port), state });
  return `${new URL(base).origin}${MCP_OAUTH_LAUNCH_PATH}?${query}`;
}

const REFUSAL_REASON = /^[\w.-]{1,64}$/;

/** What stands in the place of an authorization code when the sign-in was refused. */
export const mcpOauthRefusalCode = (reason?: string | null) =>
  MCP_OAUTH_REFUSAL_PREFIX + (reason && REFUSAL_REASON.test(reason) ? reason : 'unknown');

export function readMcpOauthRefusal(code?: string | null): string | null {
  if (!code?.startsWith(MCP_OAUTH_REFUSAL_PREFIX)) return null;
  const reason = code.slice(MCP_OAUTH_REFUSAL_PREFIX.length);
  return REFUSAL_REASON.test(reason) ? reason : null;
}
