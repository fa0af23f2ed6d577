import {
  newMobileAvatarSnapshotRequest,
  rememberMobileAvatarSnapshot,
  syncMobileAvatarSession,
} from '@wemblix/client/avatars';
import { redactSecrets } from '@wemblix/client/monitoring';
import {
  aiConsentTarget,
  aiDataUsesForProcedure,
  displayIdentityResult,
  ensureAiDataConsent,
  errorText,
  isServerUnreachable,
  listedRecords,
  MAX_MOBILE_RPC_RESPONSE_BYTES,
  mayHaveArrived,
  type RequestDeadline,
  readBoundedJsonResponse,
  requestDeadline,
  SLOWEST_BYTES_PER_MS,
  trackIdempotent,
  withAbort,
} from '@wemblix/client/server';
import { noteServerTime } from '@wemblix/client/state';
import { utf8Length } from '@wemblix/client/text';
import { identityLabels, t } from '@wemblix/i18n';
import { isIdentityConfirmationRequired } from '@wemblix/schema/account';
import type { ProcedureInput, ProcedureName, ProcedureReply } from '@wemblix/schema/contract';
import { TEMPLATE_READER_HEADER } from '@wemblix/schema/server';

import { clientCorrelationHeaders, responseCorrelation } from '../monitoring/correlation';
import { reportMobileError } from '../monitoring/errorReports';
import { currentApiBase } from '../session/serverAddress';
import { fetchServer } from '../session/serverHeaders';
import { currentSessionGeneration, saveVerifiedIntegrationsScope } from '../session/sessionToken';
import { selectedSpaceId, spaceSelectionGeneration } from '../session/spaceSelection';
import { callObserver } from './callObserver';
import { promptAiConsent } from './consentPrompt';
import { noteServerAnswer, noteServerUnreachable } from './reachability';
import { recoverRefusedSpace } from './refusedSpace';
import {
  type ApiRequestContext,
  aiConsentCoalesceKey,
  authHeaders,
  captureApiRequestContext,
  isContextCurrent,
  type RequestHeaders,
  SPACE_HEADER,
} from './requestContext';
import { BAD_GATEWAY, type RpcHttpError, refusalOf } from './rpcHttpError';
import { dropRejectedSession, passwordChangeInFlight } from './sessionRejection';

const CALL_TIMEOUT_MS = 8000;

export interface RpcOptions {
  signal?: AbortSignal;
  /**
   * Fails after this time without data for this request or an earlier one; null disables the timeout. The
   * default depends on the size of the request.
   */
  timeoutMs?: number | null;
  /** Server, session and space of the request; defaults to the current ones. */
  requestContext?: ApiRequestContext;
  /** Keeps the selected space after a 401. */
  skipSpaceAuthRecovery?: boolean;
}

/** Parameters after the procedure name: its input, which is optional for some, and one more. */
export type CallArguments<Name extends ProcedureName, Last> =
  undefined extends ProcedureInput<Name>
    ? [input?: ProcedureInput<Name>, last?: Last]
    : [input: ProcedureInput<Name>, last?: Last];

/**
 * Calls a procedure of the server. Rejects with an `RpcHttpError` if the server responds with an
 * error. All error messages are user-facing. When the response arrives, the app may already have
 * another server, session or space: callers have to check that.
 */
export async function rpc<Name extends ProcedureName>(
  procedure: Name,
  ...[input, options]: CallArguments<Name, RpcOptions>
): Promise<ProcedureReply<Name>> {
  return (await call(procedure, input, options ?? {})) as ProcedureReply<Name>;
}

async function call(
  procedure: ProcedureName,
  input: unknown,
  options: RpcOptions,
): Promise<unknown> {
  const { requestContext } = options;
  const apiBase = requestContext?.apiBase ?? currentApiBase();
  const sessionGeneration = currentSessionGeneration();
  // The caller may select another space right after the call.
  const selectionId = selectedSpaceId();
  const spaceGeneration = spaceSelectionGeneration();
  const isSameSession = () => isContextCurrent({ apiBase, sessionGeneration });
  const isRepeatable = trackIdempotent(procedure, input);
  syncMobileAvatarSession(currentApiBase(), sessionGeneration);
  const snapshotOrder = procedure === 'threads/get' ? newMobileAvatarSnapshotRequest() : null;

  const context = await contextWithConsent(procedure, input, requestContext);
  let headers = context?.headers;
  async function attempt(): Promise<unknown> {
    const body = JSON.stringify({ json: input === undefined ? {} : input });
    // The timeout starts after the consent prompt, which may stay open for any time.
    const { signal, renew, dispose } = callLimit(options, body);
    try {
      headers ??= await withAbort(authHeaders(selectionId), signal);
      if (context && context.sessionGeneration !== currentSessionGeneration())
        throw new Error(t('Something went wrong. Try again.'));
      const address = context?.apiBase ?? currentApiBase();
      const asked = callObserver().begin();
      const response = await send(procedure, body, address, headers, signal);
      const reply = await readReply(response, signal, renew);
      // Only now is it certain that the response comes from the server.
      if (isSameSession()) noteServerAnswer(response.status);
      if (procedure === 'aiConsent/status' && response.status === 404)
        throw new Error(t('Update your server to use AI data sharing in this mobile version.'));

      if (!response.ok) {
        const answer = { status: refusalStatus(response, reply), headers: response.headers };
        const refusal = refusalOf(answer, reply);
        // Providers quote a rejected key in their errors.
        const { apiKey } = Object(input);
        if (apiKey) refusal.message = redactSecrets(refusal.message, [apiKey]);
        // Callers with a context of their own handle a 401 themselves.
        if (refusal.status !== 401 || requestContext || isIdentityConfirmationRequired(refusal))
          throw refusal;
        const refused = { headers, sessionGeneration, spaceGeneration };
        return await handleUnauthorized(procedure, input, { ...options, signal }, refused, refusal);
      }
      const spaceId = headers[SPACE_HEADER] ?? null;
      if (procedure === 'me') keepVerifiedScope(reply, { apiBase, sessionGeneration, spaceId });
      if (snapshotOrder !== null && isSameSession()) showInAvatars(reply, snapshotOrder);
      const records = listedRecords(procedure, reply);
      const shown = displayIdentityResult(procedure.split('/'), records, identityLabels());
      if (isSameSession())
        callObserver().answered(procedure, input as never, shown as never, { asked, spaceId });
      return shown;
    } finally {
      dispose();
    }
  }

  try {
    return await attempt().catch((error) => {
      const isRetried = isRepeatable() && mayHaveArrived(error);
      if (!isRetried || !isSameSession() || options.signal?.aborted) throw error;
      return attempt();
    });
  } catch (error) {
    if (isSameSession() && isServerUnreachable(error)) noteServerUnreachable();
    throw error;
  }
}

/** Requests consent if the call sends data to AI services. Returns the context that it applies to. */
export async function contextWithConsent(
  procedure: ProcedureName,
  input: unknown,
  given: ApiRequestContext | undefined,
): Promise<ApiRequestContext | undefined> {
  const uses = aiDataUsesForProcedure(procedure, input);
  if (uses.length === 0) return given;
  const requestContext = given ?? (await captureApiRequestContext());
  const target = aiConsentTarget(input);
  await ensureAiDataConsent({
    uses,
    status: () => rpc('aiConsent/status', { uses, ...target }, { requestContext }),
    prompt: promptAiConsent,
    allow: (grant) =>
      rpc('aiConsent/allow', { ...grant, settingsScope: target.settingsScope }, { requestContext }),
    coalesceKey: aiConsentCoalesceKey(requestContext),
  });
  return requestContext;
}

/** The time limits of all pending requests, in the order in which they were sent. */
const pendingLimits = new Set<RequestDeadline>();

/**
 * On a slow network, a response waits behind the data for earlier requests. Such data therefore also
 * restarts the time limit of later requests.
 */
function callLimit({ signal, timeoutMs }: RpcOptions, body: string): RequestDeadline {
  if (timeoutMs === null)
    return { signal: signal ?? new AbortController().signal, renew() {}, dispose() {} };
  const ms = timeoutMs ?? CALL_TIMEOUT_MS + utf8Length(body) / SLOWEST_BYTES_PER_MS;
  const limit = requestDeadline(ms, 'Request timed out', signal);
  pendingLimits.add(limit);
  return {
    signal: limit.signal,
    renew() {
      let isLater = false;
      for (const pending of pendingLimits) {
        isLater ||= pending === limit;
        if (isLater) pending.renew();
      }
    },
    dispose() {
      pendingLimits.delete(limit);
      limit.dispose();
    },
  };
}

async function send(
  procedure: ProcedureName,
  body: string,
  apiBase: string,
  headers: RequestHeaders,
  signal: AbortSignal,
): Promise<Response> {
  const ids = clientCorrelationHeaders();
  const request = {
    method: 'POST',
    headers: {
      'content-type': 'application/json',
      origin: 'wemblet://',
      ...headers,
      ...ids,
      [TEMPLATE_READER_HEADER]: '1',
    },
    body,
    signal,
  };
  try {
    const response = await fetchServer(`${apiBase}/rpc/${procedure}`, request, apiBase);
    noteServerTime(response.headers);
    return response;
  } catch (error) {
    if (!signal.aborted) reportMobileError(error, 'rpc.transport', responseCorrelation(ids));
    throw requestFailure(error, signal);
  }
}

/**
 * An error response needs no valid body. A successful one without valid JSON doesn't come from the
 * server as sent: React Native treats an interrupted response as complete, and captive portals
 * respond with a page of their own.
 */
async function readReply(
  response: Response,
  signal: AbortSignal,
  renew: () => void,
): Promise<unknown> {
  try {
    const limit = MAX_MOBILE_RPC_RESPONSE_BYTES;
    const body = await readBoundedJsonResponse(response, limit, signal, renew);
    return Object(body).json;
  } catch (error) {
    if (!(error instanceof SyntaxError)) throw requestFailure(error, signal);
    if (!response.ok) return undefined;
    throw requestFailure(new Error('Network request failed', { cause: error }), signal);
  }
}

/** Returns the abort reason if the request was aborted, otherwise an error with a localized message. */
export function requestFailure(error: unknown, signal: AbortSignal): unknown {
  if (signal.aborted) return signal.reason ?? new Error('Request canceled');
  return new Error(errorText(error), { cause: error });
}

/** Cached data may only be shown for a user and space that the server has confirmed. */
function keepVerifiedScope(
  reply: unknown,
  asked: { apiBase: string; sessionGeneration: number; spaceId: string | null },
) {
  const { userId, spaceId } = Object(reply);
  if (typeof userId !== 'string' || typeof spaceId !== 'string') return;
  // The request may be about another space than the selected one.
  if (asked.spaceId !== selectedSpaceId()) return;
  void saveVerifiedIntegrationsScope(asked.sessionGeneration, {
    apiBase: asked.apiBase,
    userId,
    spaceId: asked.spaceId ?? spaceId,
    selectionId: asked.spaceId,
  });
}

function showInAvatars(reply: unknown, order: number) {
  const { threadId, cursor } = Object(reply);
  if (typeof threadId === 'string' && typeof cursor === 'number')
    rememberMobileAvatarSnapshot(reply as ProcedureReply<'threads/get'>, order);
}

/** A gateway may require a login of its own. Its 401 says nothing about the session. */
const refusalStatus = ({ status }: Response, reply: unknown): number =>
  status === 401 && Object(reply) !== reply ? BAD_GATEWAY : status;

/**
 * Without a space, a 401 means that the session has ended. With one, either the space or the
 * session may be gone: a request without a space shows which.
 */
async function handleUnauthorized(
  procedure: ProcedureName,
  input: unknown,
  options: RpcOptions & { signal: AbortSignal },
  asked: { headers: RequestHeaders; sessionGeneration: number; spaceGeneration: number },
  refusal: RpcHttpError,
): Promise<unknown> {
  const { headers, sessionGeneration, spaceGeneration } = asked;
  // The token may have been replaced by a password change, so that the new one may be valid.
  const isOldToken = passwordChangeInFlight() || sessionGeneration !== currentSessionGeneration();
  // Without a token, any request is rejected.
  if (isOldToken || !headers.authorization) throw refusal;
  const spaceId = headers[SPACE_HEADER];
  if (!spaceId) {
    await dropRejectedSession();
    throw refusal;
  }
  const recovery =
    !options.skipSpaceAuthRecovery &&
    recoverRefusedSpace({ spaceId, spaceGeneration }, () =>
      call('spaces/list', {}, { skipSpaceAuthRecovery: true }),
    );
  if (!recovery) throw refusal;
  await withAbort(recovery, options.signal);
  if (procedure === 'spaces/list' || procedure === 'me')
    return call(procedure, input, { ...options, timeoutMs: null, skipSpaceAuthRecovery: true });
  throw new Error(refusal.message);
}
