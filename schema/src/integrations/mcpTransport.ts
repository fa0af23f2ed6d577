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

/** Address of a remote MCP server or its authorization server. */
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

/** Name of an environment variable. @internal */
export const McpEnvName = v.pipe(v.string(), v.regex(/^[A-Z_][A-Z\d_]*$/));

/** Contents of credential files for a local server, by file name. */
export const McpStdioFilesSchema = v.pipe(
  v.record(McpEnvName, text(0, 65_536)),
  v.maxEntries(8, 'At most 8 credential files are allowed'),
);
export type McpStdioFiles = v.InferInput<typeof McpStdioFilesSchema>;

// Variables and credential files can contain OAuth values as templates: "{{oauth.access_token}}".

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

// The group includes surrounding spaces. Matching them separately causes catastrophic backtracking.
const TEMPLATE = /\{\{\s*oauth\.([^{}]*)\}\}/g;
const isOAuthField = isOneOf(MCP_OAUTH_ENV_FIELDS);

/** Returns the OAuth values in a template, and unknown names. */
export function mcpOAuthEnvReferences(template: string) {
  const names = new Set(Array.from(template.matchAll(TEMPLATE), ([, name = '']) => name.trim()));
  return {
    fields: [...names].filter(isOAuthField),
    unknown: [...names].filter((name) => !isOAuthField(name)),
  };
}

/**
 * Fills in a template. Throws if a value is missing, since an incomplete credential would fail
 * silently.
 */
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

/** Fills in a credential file. In a JSON file, values are escaped. */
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

/** Parses additional parameters of the authorization URL, written as a query string. */
export function parseMcpOAuthAuthorizationParams(query: string): Record<string, string> {
  const parameters = [...new URLSearchParams(query.trim())];
  const taken = parameters.find(([name]) => FLOW_PARAMETERS.includes(name));
  if (taken)
    throw new Error(`${taken[0]} is set by the OAuth flow and cannot be an extra parameter`);
  return Object.fromEntries(parameters);
}

// Relay: a sign-in started by the desktop app ends in a browser, which returns the result to the
// app.

export const MCP_OAUTH_CALLBACK_PATH = '/mcp/oauth/callback';
export const MCP_OAUTH_LAUNCH_PATH = '/api/v1/mcp/oauth/launch';
export const MCP_OAUTH_RELAY_CODE_MAX_LENGTH = 6000;
export const MCP_OAUTH_REFUSAL_PREFIX = 'wemblet-refused.';
export const MCP_OAUTH_REFUSAL_TOO_LONG = 'code_too_long';

const LoopbackPort = wholeNumber(DESKTOP_SIGN_IN_FIRST_PORT, DESKTOP_SIGN_IN_LAST_PORT);

/** Local port on which the desktop app receives the result of a sign-in. */
export const mcpOauthDeliverySchema = v.object({ loopbackPort: LoopbackPort });
export type McpOauthDelivery = v.InferInput<typeof mcpOauthDeliverySchema>;

const ATTEMPT_ID = /^[\da-f]{8}-(?:[\da-f]{4}-){3}[\da-f]{12}$/;

/** OAuth state that identifies the attempt and the port of the desktop app. */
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

/**
 * Address at which the browser starts a sign-in of the desktop app, or null if the input is
 * invalid.
 */
export function mcpOauthLaunchUrl(base: string, state?: string | null): string | null {
  const relay = readMcpOauthRelayState(state);
  if (!state || !relay || !isMcpOauthLaunchOrigin(base)) return null;
  const query = new URLSearchParams({ redirect_uri: desktopSignInCallback(relay.port), state });
  return `${new URL(base).origin}${MCP_OAUTH_LAUNCH_PATH}?${query}`;
}

const REFUSAL_REASON = /^[\w.-]{1,64}$/;

/** Replaces the authorization code if the sign-in is rejected. */
export const mcpOauthRefusalCode = (reason?: string | null) =>
  MCP_OAUTH_REFUSAL_PREFIX + (reason && REFUSAL_REASON.test(reason) ? reason : 'unknown');

export function readMcpOauthRefusal(code?: string | null): string | null {
  if (!code?.startsWith(MCP_OAUTH_REFUSAL_PREFIX)) return null;
  const reason = code.slice(MCP_OAUTH_REFUSAL_PREFIX.length);
  return REFUSAL_REASON.test(reason) ? reason : null;
}
