import {
  beginMobileAvatarFeed,
  mobileLogoAvatarActivity,
  syncMobileAvatarSession,
} from '@wemblix/client/avatars';
import {
  cancelResponseBody,
  createEventFrames,
  displayIdentityEvent,
  isServerUnreachable,
  type RequestDeadline,
  requestDeadline,
  type StreamEvent,
  withAbort,
} from '@wemblix/client/server';
import { noteServerTime } from '@wemblix/client/state';
import { identityLabels } from '@wemblix/i18n';
import { type IncomingBotCall, IncomingBotCallSchema } from '@wemblix/schema/bots';
import type { ProcedureInput, ProcedureName, ThreadTargetInput } from '@wemblix/schema/contract';
import { TEMPLATE_READER_HEADER } from '@wemblix/schema/server';
import type { ProductEvent } from '@wemblix/schema/thread';
import * as v from 'valibot';

import { currentApiBase } from '../session/serverAddress';
import { fetchServer } from '../session/serverHeaders';
import { currentSessionGeneration } from '../session/sessionToken';
import { noteServerAnswer, noteServerUnreachable } from './reachability';
import {
  type ApiRequestContext,
  captureApiRequestContext,
  isContextCurrent,
} from './requestContext';
import { BAD_GATEWAY, refusalOf } from './rpcHttpError';

/** The server is never silent for so long while it is there. */
export const IDLE_TIMEOUT_MS = 45_000;

/**
 * Hands on the events of a stream until it ends, goes silent or is stopped; then it resolves, and the
 * caller may open the next one. It fails when it could not be opened or breaks off. What arrives
 * after a change of server or session is dropped. `onOpen` is called once the server has begun to
 * answer; `onClose` may be called more than once.
 */
export async function subscribeRpcEvents<Name extends ProcedureName>(
  procedure: Name,
  input: ProcedureInput<Name>,
  onEvent: (event: StreamEvent) => void,
  signal: AbortSignal,
  requestContext: ApiRequestContext,
  { onOpen = () => {}, onClose = () => {} } = {},
): Promise<void> {
  const { apiBase, headers } = requestContext;
  const isCurrent = () => isContextCurrent(requestContext);
  if (!isCurrent()) return onClose();
  // The phone itself would wait for an answer for as long as the connection seems to stand.
  const silence = requestDeadline(IDLE_TIMEOUT_MS, 'Request timed out', signal);
  try {
    const request = {
      method: 'POST',
      headers: {
        'content-type': 'application/json',
        accept: 'text/event-stream',
        // The phone would unpack a compressed stream in large pieces, and hold back the last events.
        'accept-encoding': 'identity',
        origin: 'wemblet://',
        ...headers,
        [TEMPLATE_READER_HEADER]: '1',
      },
      body: JSON.stringify({ json: input ?? {} }),
      signal: silence.signal,
    };
    const response = await fetchServer(`${apiBase}/rpc/${procedure}`, request, apiBase);
    noteServerTime(response.headers);
    const status = isLoginPage(response) ? BAD_GATEWAY : response.status;
    if (isCurrent()) noteServerAnswer(status);
    if (!response.ok || !response.body || status === BAD_GATEWAY) {
      void cancelResponseBody(response);
      const { headers } = response;
      throw refusalOf({ status, headers }, null, `rpc ${procedure} failed (${status})`);
    }
    onOpen();
    const takeChunk = createEventFrames((event) => (isCurrent() ? onEvent(event) : onClose()));
    await readChunks(response.body, takeChunk, silence);
  } catch (error) {
    if (isCurrent() && !signal.aborted && isServerUnreachable(error)) noteServerUnreachable();
    throw error;
  } finally {
    silence.dispose();
    onClose();
  }
}

/** Some networks and gateways want a login of their own first: the server has not been asked. */
const isLoginPage = ({ ok, status, headers }: Response): boolean =>
  (ok || status === 401) && /html/i.test(headers.get('content-type') ?? '');

async function readChunks(
  body: ReadableStream<Uint8Array>,
  takeChunk: (chunk: Uint8Array) => void,
  { signal, renew }: RequestDeadline,
) {
  const reader = body.getReader();
  try {
    while (!signal.aborted) {
      renew();
      const { done, value } = await withAbort(reader.read(), signal);
      if (done) return;
      takeChunk(value);
    }
  } catch (error) {
    if (!signal.aborted) throw error;
  } finally {
    reader.cancel().catch(() => {});
    reader.releaseLock();
  }
}

/** Follows a conversation live, from after the event with the number `cursor`. */
export async function subscribeThread(
  target: ThreadTargetInput,
  cursor: number,
  onEvent: (event: ProductEvent) => void,
  signal: AbortSignal,
  requestContext?: ApiRequestContext,
  onOpen?: () => void,
): Promise<void> {
  const context = requestContext ?? (await captureApiRequestContext());
  syncMobileAvatarSession(currentApiBase(), currentSessionGeneration());
  const feed = beginMobileAvatarFeed(target, cursor);
  const takeEvent = (received: StreamEvent) => {
    const event = received as StreamEvent & ProductEvent;
    const threadId = event.threadId ?? feed.threadId;
    if (threadId && event.seq > cursor)
      mobileLogoAvatarActivity.apply(feed.source, {
        ...event,
        threadId,
        payload: event.payload ?? {},
      });
    onEvent(displayIdentityEvent(event, identityLabels()));
  };
  await subscribeRpcEvents('threads/subscribe', { ...target, cursor }, takeEvent, signal, context, {
    onOpen,
    onClose: () => mobileLogoAvatarActivity.resetSource(feed.source),
  });
}

const IncomingCalls = v.object({ calls: v.array(IncomingBotCallSchema) });

/** Hands on the calls of bots that ring, each time their list changes. */
export async function subscribeIncomingCallEvents(
  onCalls: (calls: IncomingBotCall[]) => void,
  signal: AbortSignal,
): Promise<void> {
  // Bots of every space may call.
  const context = await captureApiRequestContext(null);
  const takeEvent = ({ type, payload }: StreamEvent) => {
    const incoming = v.safeParse(IncomingCalls, payload);
    if (type === 'incoming.calls' && incoming.success) onCalls(incoming.output.calls);
  };
  await subscribeRpcEvents('notifications/subscribeCalls', {}, takeEvent, signal, context);
}
