import { authErrorText, sessionSaveErrorText } from '@wemblix/client/server';
import { t } from '@wemblix/i18n';

import { askAuthServer, refusalText } from '../server/authRequest';
import { authHeaders, type RequestHeaders } from '../server/requestContext';
import { rotateSessionTokenIfCurrent, tokenFromAuthResponse } from '../session/sessionToken';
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

/** The URL that the browser returns to; undefined while no flow is active. */
let awaitedReturn: string | undefined;

/**
 * Opens the server's identity provider in the system browser. Resolves to false if the user
 * cancels, another flow is active, or the session has changed meanwhile.
 */
export async function continueWithSso(mode: SsoMode = 'sign-in'): Promise<boolean> {
  if (awaitedReturn) return false;
  awaitedReturn = mode === 'sign-in' ? 'wemblet://sign-in' : 'wemblet://account';
  try {
    return await signOn(mode, awaitedReturn);
  } finally {
    awaitedReturn = undefined;
  }
}

/**
 * Whether a link completes a flow in the browser. It may contain a session token, so no screen may
 * open for it or receive it.
 */
export const isSingleSignOnReturn = (link: string): boolean =>
  /[?&]cookie=/.test(link) || (awaitedReturn !== undefined && leadsTo(link, awaitedReturn));

async function signOn(mode: SsoMode, returnAddress: string): Promise<boolean> {
  const flow = captureFlow();
  const headers = mode === 'sign-in' ? {} : await authHeaders();
  flow.requireCurrent();
  const presentUser = mode === 'reauthenticate' ? await sessionUser(flow, headers) : undefined;
  flow.requireCurrent();

  const start = await startAddress(flow, mode, returnAddress, headers);
  const returned = await openBrowser(start, returnAddress);
  if (returned === undefined) return false;
  const answer = returnedAnswer(returned, returnAddress);
  flow.requireCurrent();
  if (mode === 'link') return true;

  const setCookie = (name: string) => (name === 'set-cookie' ? answer.get('cookie') : null);
  const token = tokenFromAuthResponse({ headers: { get: setCookie } }, null);
  if (!token) throw new Error(t('Sign-in did not return a session'));
  const user = await sessionUser(flow, { authorization: `Bearer ${token}` });
  if (presentUser !== undefined && user !== presentUser) throw couldNotContinue();
  flow.requireCurrent();
  return mode === 'sign-in' ? storeSignIn(flow, token) : renewSession(flow, headers, token);
}

/** Resolves to the id of the user that the headers authenticate. */
async function sessionUser(flow: SignInFlow, headers: RequestHeaders): Promise<string> {
  const reply = await askAuthServer(flow, 'get-session', headers);
  const { id } = Object(acceptedBody(reply).user);
  if (typeof id !== 'string') throw new Error(refusalText(reply));
  return id;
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
