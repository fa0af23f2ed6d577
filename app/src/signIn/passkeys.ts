/*
 * Signs in with passkeys, and adds, lists and deletes them. Sign-in and registration share
 * `perform`, which fetches options from the server, opens the device's dialog and sends the result
 * back; a `Ceremony` holds what differs between the two. `oneAtATime` wraps both, so a second
 * attempt ends at once while a dialog is pending. `offerPasskeyOnce` builds on these parts to
 * suggest a passkey to suitable users.
 */
import { errorText } from '@wemblix/client/server';
import {
  hostMatchesPasskeyRpId,
  passkeyOfferDismissedKey,
  shouldOfferPasskey,
} from '@wemblix/client/signIn';
import { t } from '@wemblix/i18n';
import type { AuthCapabilities } from '@wemblix/schema/account';
import Constants from 'expo-constants';

import { confirmInAlert, showAlert } from '../platform/alerts';
import { readStored, writeStored } from '../platform/secureStore';
import { askAuthServer, isAccepted, type JsonReply, refusalText } from '../server/authRequest';
import {
  authHeaders,
  captureApiRequestContext,
  isContextCurrent,
  type RequestHeaders,
} from '../server/requestContext';
import { passwordResetCapabilities } from '../server/signInRequests';
import { currentApiBase } from '../session/serverAddress';
import { tokenFromAuthResponse } from '../session/sessionToken';
import { HAS_EXTERNAL_SIGN_IN } from './externalSignIn';
import {
  acceptedBody,
  authCookie,
  captureFlow,
  couldNotContinue,
  type SignInFlow,
  storeSignIn,
} from './signInFlow';

type Json = Record<string, unknown>;

/** The device's credential manager. Options and results are passed through unchanged. */
interface PasskeyClient {
  isSupported(): boolean | Promise<boolean>;
  create(options: Json): Promise<object | null>;
  get(options: Json): Promise<object | null>;
}

/**
 * Holds the promise, not its result, so parallel callers share one load. A failed load is kept as
 * null too and is not tried again in this run.
 */
let client: Promise<PasskeyClient | null> | undefined;

/** Null if the device has no credential manager. */
function passkeyClient(): Promise<PasskeyClient | null> {
  client ??= loadClient().catch(() => null);
  return client;
}

/**
 * The dynamic import delays loading the native module until a passkey is needed, and turns a
 * failure to load it into a rejection that `passkeyClient` can catch.
 */
async function loadClient(): Promise<PasskeyClient | null> {
  const loaded = (await import('react-native-passkeys')) as unknown as PasskeyClient;
  return (await loaded.isSupported()) ? loaded : null;
}

/** The device only allows the domains that are configured in the build. */
function isOwnRpId(rpId: string): boolean {
  const own: unknown = Constants.expoConfig?.extra?.passkeyRpIds;
  // Only `rpId` is lower-cased, so the configured domains must be written in lower case.
  return Array.isArray(own) && own.includes(rpId.toLowerCase());
}

function serverMatchesRp(apiBase: string, rpId: unknown): boolean {
  if (typeof rpId !== 'string' || !isOwnRpId(rpId)) return false;
  const { protocol, hostname } = new URL(apiBase);
  return protocol === 'https:' && hostMatchesPasskeyRpId(hostname, rpId);
}

/**
 * The device is asked last, since that loads the native module; the checks before it need no
 * waiting.
 */
export async function passkeysAvailable(capabilities: AuthCapabilities): Promise<boolean> {
  return (
    HAS_EXTERNAL_SIGN_IN &&
    serverMatchesRp(currentApiBase(), capabilities.passkeyRpId) &&
    capabilities.nativePasskeys?.android === true &&
    (await passkeyClient()) !== null
  );
}

/**
 * `start` and `finish` are endpoints below `passkey/`. `rpId` reads the domain from the options,
 * which the two kinds of ceremony store in different places.
 */
interface Ceremony {
  start: string;
  finish: string;
  rpId(options: Json): unknown;
  openDialog(client: PasskeyClient, options: Json): Promise<object | null>;
}

const SIGN_IN: Ceremony = {
  start: 'generate-authenticate-options',
  finish: 'verify-authentication',
  rpId: (options) => options.rpId,
  openDialog: (client, options) => client.get(options),
};

const REGISTRATION: Ceremony = {
  start: 'generate-register-options',
  finish: 'verify-registration',
  // `Object` turns a missing `rp` into an empty object. The id is then undefined, which
  // `serverMatchesRp` refuses.
  rpId: (options) => Object(options.rp).id,
  openDialog: (client, options) => client.create(options),
};

/** The device can only show one dialog at a time. */
let isBusy = false;

/**
 * A call made meanwhile is not queued: it resolves to false, just like a cancelled dialog. The
 * flag is set before the first `await`, so two calls can't both pass the check, and `finally`
 * clears it after an error as well.
 */
async function oneAtATime(ceremony: () => Promise<boolean>): Promise<boolean> {
  if (isBusy) return false;
  isBusy = true;
  try {
    return await ceremony();
  } finally {
    isBusy = false;
  }
}

/** Resolves to false if the user cancels or the session changes meanwhile. */
export const signInWithPasskey = (): Promise<boolean> =>
  oneAtATime(async () => {
    const flow = captureFlow();
    // No session headers are needed here, unlike in `addPasskey`, which registers the passkey for
    // the signed-in user.
    const reply = await perform(SIGN_IN, flow, {});
    if (!reply) return false;
    const token = tokenFromAuthResponse(reply.response, reply.body);
    if (!token) throw new Error(t('Sign-in did not return a session'));
    flow.requireCurrent();
    return storeSignIn(flow, token);
  });

/** Resolves to false if the user cancels. */
export const addPasskey = (): Promise<boolean> =>
  oneAtATime(async () => {
    const flow = captureFlow();
    const headers = await authHeaders();
    // Loading the headers takes time, so the flow is checked again before they are used.
    flow.requireCurrent();
    return (await perform(REGISTRATION, flow, headers)) !== null;
  });

/** Resolves to the response that completes the ceremony, or to null if the user cancels. */
async function perform(
  { start, finish, rpId, openDialog }: Ceremony,
  flow: SignInFlow,
  headers: RequestHeaders,
): Promise<JsonReply | null> {
  const device = await passkeyClient();
  if (!device) throw couldNotContinue();
  const begun = await askAuthServer(flow, `passkey/${start}`, headers);
  const options = acceptedBody(begun, passkeyErrorText);
  // The cookie links the two requests of a ceremony: the server sets it with the options and
  // expects it back with the device's response.
  const challenge = authCookie(begun.response, 'better-auth-passkey');
  // The options come from the server, so their domain is checked even if the capabilities were
  // checked before. This has to precede the dialog.
  if (!serverMatchesRp(flow.apiBase, rpId(options)) || !challenge) throw couldNotContinue();

  const response = await openDialog(device, options).catch((error) => {
    if (isCancellation(error)) return null;
    throw couldNotContinue(error);
  });
  if (!response) return null;
  // The dialog may stay open for long, and the session or server may have changed by now.
  flow.requireCurrent();
  const cookie = `${challenge.name}=${challenge.value}`;
  const reply = await askAuthServer(
    flow,
    `passkey/${finish}`,
    { ...headers, cookie },
    { response },
  );
  // Called for its check alone; the caller needs the whole reply, because the token is read from
  // the response and the body.
  acceptedBody(reply, passkeyErrorText);
  return reply;
}

function isCancellation(error: unknown): boolean {
  const { code, message } = Object(error);
  // Devices word a cancellation differently, so code and message are searched together. 'User
  // Cancelled the selector' matches, as case is ignored; 'NoCredential' does not and is reported
  // as an error. A missing code merely adds the text 'undefined'.
  return /cancel|NotAllowedError|AbortError/i.test(`${code} ${message}`);
}

/**
 * The server refuses the request if the sign-in is too long ago; signing in again solves that.
 */
const passkeyErrorText = (reply: JsonReply): string =>
  Object(reply.body).code === 'SESSION_NOT_FRESH' ? t('Sign in again') : refusalText(reply);

export interface Passkey {
  id: string;
  name?: string;
  /** Empty if unknown. */
  createdAt: string;
}

export async function listPasskeys(): Promise<Passkey[]> {
  const reply = await requestPasskeys('list-user-passkeys');
  if (!Array.isArray(reply.body)) throw couldNotContinue();
  // Entries without a text id are left out, since they could not be deleted. A name of '  '
  // becomes undefined, while other names keep their spaces.
  return reply.body.flatMap((entry): Passkey[] => {
    const { id, name, createdAt } = Object(entry);
    if (typeof id !== 'string') return [];
    return [
      {
        id,
        name: typeof name === 'string' && name.trim() ? name : undefined,
        createdAt: typeof createdAt === 'string' ? createdAt : '',
      },
    ];
  });
}

export async function deletePasskey(id: string): Promise<void> {
  await requestPasskeys('delete-passkey', { id });
}

/**
 * Sends the headers of the current session. Without a `body`, as for the list, nothing is passed
 * on as payload.
 */
async function requestPasskeys(endpoint: string, body?: object): Promise<JsonReply> {
  const context = await captureApiRequestContext();
  const reply = await askAuthServer(context, `passkey/${endpoint}`, context.headers, body);
  if (!isAccepted(reply)) throw new Error(passkeyErrorText(reply));
  return reply;
}

/** Users already checked in this run. */
const checkedUsers = new Set<string>();

/** Offers to add a passkey, once per user. `isWanted` is called right before the dialog opens. */
export async function offerPasskeyOnce(userId: string, isWanted: () => boolean): Promise<void> {
  if (checkedUsers.has(userId)) return;
  // Added before the first `await`, so that a second call during the checks doesn't lead to a
  // second dialog.
  checkedUsers.add(userId);
  const context = await captureApiRequestContext().catch(() => null);
  // Three outcomes: true means that the offer is due, false that this user is done for this run,
  // and null that a check failed, for example without a connection. After null, a later call tries
  // again.
  const isDue = context && (await passkeyOfferDue(userId, context).catch(() => null));
  if (isDue === false) return;
  if (!isDue || !isContextCurrent(context) || !isWanted()) {
    // Try again later.
    checkedUsers.delete(userId);
    return;
  }
  const accepted = await confirmInAlert({
    title: t('Add a passkey for faster sign-in?'),
    cancel: t('Not now'),
    confirm: t('Add passkey'),
  });
  // Stored for both answers and before the passkey is added, so a failed registration doesn't
  // bring the question back. If writing fails, it may appear again in the next run.
  await writeStored(passkeyOfferDismissedKey(userId), '1').catch(() => {});
  // The passkey would go to another account if the user had changed while the question was open.
  if (!accepted || !isContextCurrent(context)) return;
  await addPasskey().catch((error) => showAlert(errorText(error, t('Could not continue'))));
}

async function passkeyOfferDue(
  userId: string,
  context: { apiBase: string; headers: RequestHeaders },
): Promise<boolean> {
  // The checks run from cheap to costly: capabilities and the stored answer first, then the
  // session, and the list of passkeys last.
  if (!(await passkeysAvailable(await passwordResetCapabilities()))) return false;
  const dismissed = (await readStored(passkeyOfferDismissedKey(userId))) === '1';
  if (dismissed) return false;
  const reply = await askAuthServer(context, 'get-session', context.headers);
  const { user, session } = acceptedBody(reply);
  const { id, createdAt: userCreatedAt } = Object(user);
  const { createdAt: sessionCreatedAt } = Object(session);
  // The session must belong to the user in question, and both times must be known, or there is no
  // offer.
  if (id !== userId || !userCreatedAt || !sessionCreatedAt) return false;
  // A count of 0 is assumed first. If the other facts already rule out the offer, the request for
  // the real list is saved.
  const facts = { dismissed, passkeyCount: 0, userCreatedAt, sessionCreatedAt };
  if (!shouldOfferPasskey(facts)) return false;
  return shouldOfferPasskey({ ...facts, passkeyCount: (await listPasskeys()).length });
}
