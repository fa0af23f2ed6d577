import { isInlineImageMimeType } from '@wemblix/client/artifacts';
import { isModelRequiredSendError } from '@wemblix/client/runs';
import {
  errorStatus,
  isRetryableError,
  isUnauthorizedError,
  retryDelayMs,
} from '@wemblix/client/server';
import { t } from '@wemblix/i18n';
import type { ProcedureInput, ProcedureName, ProcedureReply } from '@wemblix/schema/contract';
import { router } from 'expo-router';

import { confirmInAlert, showAlert } from '../platform/alerts';
import { subscribeAppState } from '../platform/appForeground';
import { type RpcOptions, rpc } from '../server/procedureCall';
import { isServerReachable, subscribeServerReachable } from '../server/reachability';
import { captureApiRequestContext, isContextCurrent } from '../server/requestContext';
import { RpcHttpError } from '../server/rpcHttpError';
import { passwordChangeInFlight } from '../server/sessionRejection';
import { artifactCacheSession } from '../session/fileNamespace';
import { captureRequestScope } from '../session/requestScope';
import { currentApiBase } from '../session/serverAddress';
import {
  currentReadySessionGeneration,
  currentSessionGeneration,
  loadSessionToken,
  loadVerifiedIntegrationsScope,
  subscribeSessionGeneration,
} from '../session/sessionToken';
import { offerCopy } from './offerCopy';
import { createOutbox } from './outbox';
import { outboxDisk } from './outboxDisk';
import type { OutboxScope, UnsentSend } from './unsentSend';
import { keepUploadedPicture } from './uploadedPictures';

// The app's outbox, its session and its retries.

/** The server's own error code: a bare 404 may come from a proxy. */
const NOT_FOUND = 'NOT_FOUND';
const FIRST_RETRY_MS = 5000;
const LONGEST_RETRY_MS = 30_000;

/** Set while `startUnsentSends` is active. */
let retryLater = (_error?: unknown) => {};

let prepared: OutboxScope | null = null;

const currentScope = (): OutboxScope | null =>
  prepared?.generation === currentSessionGeneration() && prepared.apiBase === currentApiBase()
    ? prepared
    : null;

/**
 * Returns an `rpc` for the space of a message. With an explicit request context, an "unauthorized" response
 * ends neither the session nor the selection of the space.
 */
const rpcOf =
  ({ spaceId }: UnsentSend) =>
  async <Name extends ProcedureName>(
    procedure: Name,
    input: ProcedureInput<Name>,
    options?: RpcOptions,
  ): Promise<ProcedureReply<Name>> => {
    const requestContext = await captureApiRequestContext(spaceId);
    return rpc(procedure, input, { ...options, requestContext }).catch(async (error) => {
      // The error may be wrapped by the check for consent to share data with AI services.
      if ([error, error.cause].some(isUnauthorizedError)) await assertSpaceExists(spaceId);
      throw error;
    });
  };

export const outbox = createOutbox({
  disk: outboxDisk,
  request: rpcOf,
  isServerReachable,
  isPasswordChanging: passwordChangeInFlight,
  scope: currentScope,
  notDelivered,
  uploaded({ groupTarget, botTarget = '' }, { mimeType, contentBase64 }, artifactId) {
    const chat = groupTarget ? { groupId: groupTarget } : { botId: botTarget };
    if (isInlineImageMimeType(mimeType))
      keepUploadedPicture(chat, artifactId, mimeType, contentBase64);
  },
  postponed: (error) => retryLater(error),
});

export const { clearUnsentSends, hasUnsentSends, sendWaitingMessages, subscribeDelivered } = outbox;

/**
 * The server responds to a deleted space like to an ended session, so this checks the list of
 * spaces. If the session has ended, this request signs the user out, and the message is moved to
 * its draft.
 */
async function assertSpaceExists(spaceId: string | null) {
  const { current, spaces } = await rpc('spaces/list');
  if (spaceId && ![current, ...spaces].some(({ id }) => id === spaceId))
    throw new RpcHttpError(t("This page isn't available"), 404, NOT_FOUND);
}

function notDelivered(entry: UnsentSend, isOnScreen: boolean) {
  if (isModelRequiredSendError(entry.errorTemplate || entry.error)) void offerModelSettings();
  // The confirmation for images is shown next to the message.
  else if (!entry.imageConfirmation) void reportFailure(entry, isOnScreen);
}

/**
 * If no screen shows the rejected message, offers to copy its text. Deletes the message afterwards if its
 * chat no longer exists, since no screen would show it.
 */
async function reportFailure(entry: UnsentSend, isOnScreen: boolean) {
  const { state, error: message, payload } = entry;
  const title = t('Failed to send message');
  const isRefused = state === 'refused';
  const isGone = isRefused && isChatGone(entry);
  const text = isRefused && !isOnScreen && payload.displayText;
  await (text ? offerCopy(text, { title, message }) : showAlert(title, message));
  if (await isGone) outbox.discard(entry);
}

/**
 * Whether the chat in which the message was written no longer exists. The error of the message doesn't
 * show that: a deleted routine or reply target isn't found, either.
 */
const isChatGone = async (entry: UnsentSend): Promise<boolean> => {
  const { originThreadKey, groupTarget, botTarget } = entry.payload;
  if (originThreadKey !== (groupTarget ?? botTarget)) return false;
  const chat = groupTarget ? { groupId: groupTarget } : { botId: botTarget };
  return rpcOf(entry)('threads/get', chat).then(
    () => false,
    (error) => error.code === NOT_FOUND,
  );
};

async function offerModelSettings() {
  const isWanted = await confirmInAlert({
    title: t('Add an AI model to keep chatting'),
    confirm: t('Add model'),
    cancel: t('Not Now'),
  });
  if (isWanted) openModelSettings();
}

export const openModelSettings = (): void => router.navigate('/(settings)/models');

/** Whether `prepareUnsentSends` has finished for this session. */
export const isOutboxReady = (): boolean => currentScope() !== null && outbox.isRestored();

/** Determines the session that messages are sent with, and restores the unsent ones. */
export async function prepareUnsentSends(): Promise<void> {
  if (!currentScope()) {
    const session = captureRequestScope();
    const { apiBase, sessionGeneration: generation } = session;
    const cacheSession = await artifactCacheSession(await loadSessionToken());
    const verified = await loadVerifiedIntegrationsScope();
    const { userId } = verified?.apiBase === apiBase ? verified : await rpc('me');
    if (!isContextCurrent(session) || !userId) throw new Error(t('Failed to send message'));
    // A concurrent call may have finished first. A new scope would restart pending deliveries.
    prepared = currentScope() ?? { apiBase, userId, cacheSession, generation };
  }
  outbox.restoreUnsentSends();
}

/**
 * Sends unsent messages whenever that may be possible again. Returns the function that stops it.
 */
export function startUnsentSends(): () => void {
  let isStopped = false;
  const deliver = async (force: boolean) => {
    await prepareUnsentSends();
    if (!isStopped) await outbox.sendWaitingMessages(force);
  };
  // Other errors are retried after the next event below; a busy server triggers none.
  const tryToDeliver = (force = false) =>
    void deliver(force).catch((error) => {
      if (errorStatus(error) !== undefined && isRetryableError(error)) retryLater(error);
    });

  // After a failed request there may be no such event for a long time, so retry with a timer.
  let retryMs = FIRST_RETRY_MS;
  let retry: ReturnType<typeof setTimeout> | undefined;
  const retryNow = () => {
    retry = undefined;
    tryToDeliver(true);
  };
  retryLater = (error) => {
    // Keep the current timer if no request was attempted.
    if (error === undefined && retry !== undefined) return;
    clearTimeout(retry);
    retry = setTimeout(retryNow, retryDelayMs(error, retryMs));
    retryMs = Math.min(2 * retryMs, LONGEST_RETRY_MS);
  };

  tryToDeliver();
  const unsubscribers = [
    () => clearTimeout(retry),
    subscribeDelivered(() => {
      retryMs = FIRST_RETRY_MS;
    }),
    subscribeServerReachable(() => isServerReachable() && tryToDeliver()),
    subscribeAppState((state) => state === 'active' && tryToDeliver(true)),
    subscribeSessionGeneration(() => {
      // Also without messages, so that the first one can be sent at once.
      if (currentReadySessionGeneration() === currentSessionGeneration()) tryToDeliver();
    }),
  ];
  return () => {
    isStopped = true;
    retryLater = () => {};
    for (const unsubscribe of unsubscribers) unsubscribe();
  };
}
