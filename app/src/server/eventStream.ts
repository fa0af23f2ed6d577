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

/** The server sends heartbeats more often than this. */
export const IDLE_TIMEOUT_MS = 45_000;

/**
 * Passes on the events of a stream. Resolves when the stream ends, times out or is aborted; the
 * caller may then open the next one. Rejects if the stream can't be opened or the connection is
 * lost. Events that arrive after a change of server or session are dropped. `onOpen` is called when
 * the response begins. `onClose` may be called more than once.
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
  // React Native waits for a response as long as the connection seems to be open.
  const silence = requestDeadline(IDLE_TIMEOUT_MS, 'Request timed out', signal);
  try {
    const request = {
      method: 'POST',
      headers: {
        'content-type': 'application/json',
        accept: 'text/event-stream',
        // React Native decompresses in large blocks, which would delay the latest events.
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

/** Captive portals and gateways may respond with a login page in place of the server. */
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

/** Subscribes to the events of a conversation that follow the sequence number `cursor`. */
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

const IncomingCalls = v.object({
  calls: v.array(
    v.object({
      ...IncomingBotCallSchema.entries,
      // A set that a newer server has added must not silence all calls.
      avatarSet: v.fallback(IncomingBotCallSchema.entries.avatarSet, undefined),
    }),
  ),
});

/** Passes on the list of ringing bot calls whenever it changes. */
export async function subscribeIncomingCallEvents(
  onCalls: (calls: IncomingBotCall[]) => void,
  signal: AbortSignal,
): Promise<void> {
  // Bots of all spaces can call.
  const context = await captureApiRequestContext(null);
  const takeEvent = ({ type, payload }: StreamEvent) => {
    const incoming = v.safeParse(IncomingCalls, payload);
    if (type === 'incoming.calls' && incoming.success) onCalls(incoming.output.calls);
  };
  await subscribeRpcEvents('notifications/subscribeCalls', {}, takeEvent, signal, context);
}
