import { authErrorText, sessionSaveErrorText } from '@wemblix/client/server';
import { t } from '@wemblix/i18n';

import { confirmInAlert } from '../platform/alerts';
import { askAuthServer, refusalText } from '../server/authRequest';
import { authHeaders, type RequestHeaders } from '../server/requestContext';
import { returnRecord } from '../session/returnRecord';
import {
  rotateSessionTokenIfCurrent,
  snapshotSessionToken,
  tokenFromAuthResponse,
} from '../session/sessionToken';
import { resumeNotifications } from '../session/spaceSelection';
import {
  acceptedBody,
  authCookie,
  captureFlow,
  couldNotContinue,
  type SignInFlow,
  storeSignIn,
} from './signInFlow';

/**
 * "link" connects the identity to the current account. "reauthenticate" verifies that the user is
 * present and renews the session.
 */
type SsoMode = 'sign-in' | 'link' | 'reauthenticate';

const SIGN_IN_RETURN = 'wemblet://sign-in';

/**
 * Saved when the browser opens to sign in. Opening the app ends the flow, but the user can still go
 * back to the browser and complete it.
 */
const openSignIn = returnRecord<true>('single sign-on');

/** The URL that the browser returns to; undefined while no flow is active. */
let awaitedReturn: string | undefined;

/**
 * Opens the server's identity provider in the system browser. Resolves to false if the user
 * cancels, another flow is active, or the session has changed meanwhile.
 */
export function continueWithSso(mode: SsoMode = 'sign-in'): Promise<boolean> {
  const returnAddress = mode === 'sign-in' ? SIGN_IN_RETURN : 'wemblet://account';
  return oneAtATime(returnAddress, () => signOn(mode, returnAddress));
}

/**
 * Continues a sign-in with the link from the browser if Android has ended the app meanwhile.
 * Resolves to false if none was started or the user declines.
 *
 * Any web page can open such a link with a session of its own, and nothing in it proves that it
 * belongs to the sign-in of this user. So it never replaces a session, and the user confirms the
 * account.
 */
export const resumeSso = (link: string): Promise<boolean> =>
  oneAtATime(SIGN_IN_RETURN, async () => {
    const wasOpen = await openSignIn.load();
    const flow = captureFlow();
    await openSignIn.forget();
    const session = await snapshotSessionToken();
    if (!wasOpen || !session.ok || session.value !== '') return false;
    const token = returnedToken(returnedAnswer(link, SIGN_IN_RETURN));
    const { email } = await sessionUser(flow, { authorization: `Bearer ${token}` });
    if (typeof email !== 'string') throw couldNotContinue();
    flow.requireCurrent();
    const isOwn = await confirmInAlert({
      title: t('Sign in to Wemblix'),
      message: email,
      confirm: t('Sign in'),
    });
    flow.requireCurrent();
    return isOwn && storeSignIn(flow, token);
  });

async function oneAtATime(returnAddress: string, flow: () => Promise<boolean>): Promise<boolean> {
  if (awaitedReturn) return false;
  awaitedReturn = returnAddress;
  try {
    return await flow();
  } finally {
    awaitedReturn = undefined;
  }
}

/**
 * Whether a link completes a flow in the browser. It may contain a session token, so no screen may
 * open for it or receive it.
 */
export const isSingleSignOnReturn = (link: string): boolean =>
  /[?&]cookie=/.test(link) ||
  (awaitedReturn !== undefined && leadsTo(link, awaitedReturn)) ||
  // Android may have ended the app meanwhile.
  (/[?&]error=/.test(link) && leadsTo(link, SIGN_IN_RETURN));

async function signOn(mode: SsoMode, returnAddress: string): Promise<boolean> {
  const flow = captureFlow();
  const headers = mode === 'sign-in' ? {} : await authHeaders();
  flow.requireCurrent();
  const presentUser = mode === 'reauthenticate' ? await sessionUser(flow, headers) : undefined;
  flow.requireCurrent();

  const start = await startAddress(flow, mode, returnAddress, headers);
  if (mode === 'sign-in') await openSignIn.save(true);
  const returned = await openBrowser(start, returnAddress);
  if (returned === undefined) return false;
  const answer = returnedAnswer(returned, returnAddress);
  flow.requireCurrent();
  if (mode === 'link') return true;

  const token = returnedToken(answer);
  const user = await sessionUser(flow, { authorization: `Bearer ${token}` });
  if (presentUser && user.id !== presentUser.id) throw couldNotContinue();
  flow.requireCurrent();
  return mode === 'sign-in' ? storeSignIn(flow, token) : renewSession(flow, headers, token);
}

function returnedToken(answer: URLSearchParams): string {
  const setCookie = (name: string) => (name === 'set-cookie' ? answer.get('cookie') : null);
  const token = tokenFromAuthResponse({ headers: { get: setCookie } }, null);
  if (!token) throw new Error(t('Sign-in did not return a session'));
  return token;
}

/** Resolves to the user that the headers authenticate. */
async function sessionUser(
  flow: SignInFlow,
  headers: RequestHeaders,
): Promise<{ id: string; email?: unknown }> {
  const reply = await askAuthServer(flow, 'get-session', headers);
  const user = Object(acceptedBody(reply).user);
  if (typeof user.id !== 'string') throw new Error(refusalText(reply));
  return user;
}

/** Resolves to the server's URL that redirects the browser to the identity provider. */
async function startAddress(
  flow: SignInFlow,
  mode: SsoMode,
  returnAddress: string,
  headers: RequestHeaders,
): Promise<string> {
  const reply = await askAuthServer(
    flow,
    mode === 'link' ? 'link-social' : 'sign-in/social',
    { 'x-skip-oauth-proxy': 'true', ...headers },
    {
      provider: 'oidc',
      callbackURL: returnAddress,
      errorCallbackURL: returnAddress,
      disableRedirect: true,
      ...(mode === 'reauthenticate' && { additionalData: { reauthenticate: true } }),
    },
  );
  const { url } = acceptedBody(reply);
  if (!url) throw new Error(refusalText(reply));
  const provider = parseUrl(url);
  if (provider?.protocol !== 'https:' || !provider.searchParams.has('state'))
    throw couldNotContinue();

  const query = new URLSearchParams({ authorizationURL: String(url) });
  const state = authCookie(reply.response, 'oauth_state')?.value;
  if (state) query.set('oauthState', percentDecoded(state));
  return `${flow.apiBase}/api/auth/expo-authorization-proxy?${query}`;
}

/** Resolves to the URL that the browser returned to, or to undefined if it was closed. */
async function openBrowser(start: string, returnAddress: string): Promise<string | undefined> {
  try {
    const browser = await import('expo-web-browser');
    const result = await browser.openAuthSessionAsync(start, returnAddress);
    return result.type === 'success' ? result.url : undefined;
  } catch (error) {
    throw couldNotContinue(error);
  }
}

function returnedAnswer(returned: string, returnAddress: string): URLSearchParams {
  const answer = leadsTo(returned, returnAddress) && parseUrl(returned)?.searchParams;
  if (!answer) throw couldNotContinue();
  const code = answer.get('error');
  if (code !== null) throw new Error(authErrorText({ code }, t('Could not continue')));
  return answer;
}

/** Compares a link with a URL of the app, ignoring its parameters. */
const leadsTo = (link: string, address: string): boolean =>
  link.replace(/\/?(?:[?#].*)?$/s, '').toLowerCase() === address;

function percentDecoded(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}

function parseUrl(text: unknown): URL | undefined {
  try {
    return new URL(String(text));
  } catch {
    return undefined;
  }
}

/** Replaces the session token while keeping the user's files and unsent messages. */
async function renewSession(
  flow: SignInFlow,
  headers: RequestHeaders,
  token: string,
): Promise<boolean> {
  const previousToken = (headers.authorization ?? '').replace('Bearer ', '');
  try {
    return await rotateSessionTokenIfCurrent(flow.sessionGeneration, previousToken, token);
  } catch (error) {
    throw new Error(sessionSaveErrorText(error), { cause: error });
  } finally {
    void resumeNotifications();
  }
}
