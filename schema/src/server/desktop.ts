// Shared by the desktop app and the server: sign-in through a browser, the app's menu, access to
// the local computer, and pairing of devices.
import * as v from 'valibot';
import { text } from '../shared/fields';
import { isOneOf } from '../shared/lists';

export const DESKTOP_SIGN_IN_PATH = '/desktop-sign-in';
/**
 * Both ends of the port range have five digits, which the pattern in desktopSignInRedirect relies
 * on.
 */
export const DESKTOP_SIGN_IN_FIRST_PORT = 49_152;
export const DESKTOP_SIGN_IN_LAST_PORT = 65_535;
export const LOCAL_COMPUTER_HOST_PATH = '/api/desktop-settings/computer-host';
export const LOCAL_SETTINGS_TOKEN_HEADER = 'x-wemblet-local-settings-token';
export const USER_DEVICE_PATH = '/api/devices';
export const USER_DEVICE_PAIR_PATH = '/api/devices/pair';
export const USER_DEVICE_CONNECT_PATH = '/api/devices/connect';
export const USER_DEVICE_SESSION_PATH = '/api/devices/self/session';

/** Address at which the desktop app receives the one-time code of a sign-in. */
export const desktopSignInCallback = (port: number) => `http://127.0.0.1:${port}/callback`;

/** Parses a callback address. Returns null unless it is on the local computer. */
export function desktopSignInRedirect(address: string): URL | null {
  const port = Number(/^http:\/\/127\.0\.0\.1:(\d{5})\/callback$/.exec(address)?.[1]);
  const inRange = port >= DESKTOP_SIGN_IN_FIRST_PORT && port <= DESKTOP_SIGN_IN_LAST_PORT;
  // The URL constructor throws on ports above 65535, so it runs after the range check.
  return inRange ? new URL(address) : null;
}

/**
 * The pattern allows ASCII letters, digits, "_" and "-", the base64url alphabet without padding.
 * It accepts any length, as the limits come from text.
 */
const token = (min: number, max: number) => v.pipe(text(min, max), v.regex(/^[\w-]*$/));

/**
 * The challenge has a fixed length: 32 hash bytes are 256 bits, which take 43 characters of 6 bits
 * each.
 */
export const desktopSignInRequestSchema = v.object({
  redirectUri: v.pipe(
    v.string(),
    v.check((address) => desktopSignInRedirect(address) !== null),
  ),
  state: token(16, 128),
  /** SHA-256 hash of the code verifier, base64url-encoded. */
  challenge: token(43, 43),
});
export type DesktopSignInRequest = v.InferInput<typeof desktopSignInRequestSchema>;

export const desktopSignInIssueSchema = v.object({
  ...desktopSignInRequestSchema.entries,
  newUser: v.optional(v.boolean()),
});
export type DesktopSignInIssue = v.InferInput<typeof desktopSignInIssueSchema>;

/**
 * The verifier is the value whose hash was sent as the challenge. It first appears in this
 * exchange and is not part of the sign-in request.
 */
export const desktopSignInExchangeSchema = v.object({
  code: token(43, 43),
  verifier: token(43, 128),
});
export type DesktopSignInExchange = v.InferInput<typeof desktopSignInExchangeSchema>;

export const desktopSignInExchangeResultSchema = v.object({ newUser: v.boolean() });
export type DesktopSignInExchangeResult = v.InferInput<typeof desktopSignInExchangeResultSchema>;

interface DesktopSignInQuery extends DesktopSignInRequest {
  readonly method?: string;
  readonly newUser?: boolean;
}

/**
 * The parameter names differ from the field names, so a change here must be repeated in
 * readDesktopSignInQuery.
 */
export function desktopSignInQuery(request: DesktopSignInQuery): URLSearchParams {
  const query = new URLSearchParams([
    ['redirect_uri', request.redirectUri],
    ['state', request.state],
    ['challenge', request.challenge],
  ]);
  // An empty method or a newUser of false adds no parameter, and reads back as an absent field.
  if (request.method) query.append('method', request.method);
  if (request.newUser) query.append('new', '1');
  return query;
}

export function readDesktopSignInQuery(query: URLSearchParams): DesktopSignInQuery | null {
  // A missing parameter is null, which the schema rejects, so an incomplete query gives null
  // instead of an exception.
  const result = v.safeParse(desktopSignInRequestSchema, {
    redirectUri: query.get('redirect_uri'),
    state: query.get('state'),
    challenge: query.get('challenge'),
  });
  if (!result.success) return null;
  // Spreading false adds no field. Other values of the optional parameters are ignored rather than
  // rejected: "new=true" leaves newUser absent, as only "1" counts.
  return {
    ...result.output,
    ...(query.get('method') === 'sso' && { method: 'sso' }),
    ...(query.get('new') === '1' && { newUser: true }),
  };
}

export const DESKTOP_MENU_COMMANDS = [
  'new',
  'command-menu',
  'search',
  'toggle-sidebar',
  'back',
  'forward',
  'next-bot',
  'previous-bot',
  'new-group',
  'integrations',
  'chat-panel',
  'shortcuts',
  'find',
] as const;
export type DesktopMenuCommand = (typeof DESKTOP_MENU_COMMANDS)[number];

export const isDesktopMenuCommand = isOneOf(DESKTOP_MENU_COMMANDS);

/** A pairing request of a desktop computer. */
export const userDevicePairRequest = v.object({
  name: text(1, 128),
  platform: v.picklist(['darwin', 'win32', 'linux']),
});
export type UserDevicePairRequest = v.InferInput<typeof userDevicePairRequest>;

export const userDeviceListSchema = v.object({
  devices: v.array(v.object({ deviceId: v.string(), name: v.string(), connected: v.boolean() })),
});
export type UserDeviceList = v.InferInput<typeof userDeviceListSchema>;
