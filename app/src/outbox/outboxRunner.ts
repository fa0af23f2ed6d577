import { isInlineImageMimeType } from '@wemblix/client/artifacts';
import { isModelRequiredSendError } from '@wemblix/client/runs';
import {
  errorStatus,
  isRetryableError,
  isUnauthorizedError,
  retryDelayMs,
} from '@wemblix/client/server';
import { t } from '@wemblix/i18n';
import { router } from 'expo-router';

import { confirmInAlert, showAlert } from '../platform/alerts';
import { subscribeAppState } from '../platform/appForeground';
import { rpc } from '../server/procedureCall';
import { isServerReachable, subscribeServerReachable } from '../server/reachability';
import { captureApiRequestContext } from '../server/requestContext';
import { RpcHttpError } from '../server/rpcHttpError';
import { passwordChangeInFlight } from '../server/sessionRejection';
import { integrationsCacheScope } from '../server/verifiedScope';
import { artifactCacheSession } from '../session/fileNamespace';
import { captureRequestScope, type RequestScope } from '../session/requestScope';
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

// The app's one outbox: in whose name it sends, and when it tries.

const FIRST_RETRY_MS = 5000;
const LONGEST_RETRY_MS = 30_000;

/** Does nothing while nobody has the messages delivered. */
let retryLater = (_error?: unknown) => {};

let held: { scope: OutboxScope; selectionId: string | null } | undefined;

const currentScope = (): OutboxScope | null =>
  held?.scope.generation === currentSessionGeneration() && held.scope.apiBase === currentApiBase()
    ? held.scope
    : null;

export const outbox = createOutbox({
  disk: outboxDisk,
  // With a context of its own a refusal ends neither the session nor the selection of the space.
  request:
    ({ spaceId }) =>
    async (procedure, input, options) => {
      const requestContext = await captureApiRequestContext(spaceId);
      return rpc(procedure, input, { ...options, requestContext }).catch(async (error) => {
        // The question about AI data comes first, and its failure wraps the refusal.
        if (spaceId && [error, error.cause].some(isUnauthorizedError)) await expectSpace(spaceId);
        throw error;
      });
    },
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
 * A space that is gone is refused as an ended session is: the list of all spaces tells. Asking for it also
 * ends a session that is over, and the message moves to the draft.
 */
async function expectSpace(spaceId: string) {
  const { current, spaces } = await rpc('spaces/list');
  if (![current, ...spaces].some(({ id }) => id === spaceId))
    throw new RpcHttpError(t("This page isn't available"), 404);
}

function notDelivered(entry: UnsentSend, isOnScreen: boolean) {
  if (isModelRequiredSendError(entry.errorTemplate || entry.error)) void offerModelSettings();
  // Whether pictures go as files is asked below the message itself.
  else if (!entry.imageConfirmation) void tellWhy(entry, isOnScreen);
}

/** A conversation that is gone leads nobody to its refused message: the text is offered here. */
async function tellWhy({ state, error: message, payload }: UnsentSend, isOnScreen: boolean) {
  const title = t('Failed to send message');
  const text = state === 'refused' && !isOnScreen && payload.displayText;
  await (text ? offerCopy(text, { title, message }) : showAlert(title, message));
}

async function offerModelSettings() {
  const isWanted = await confirmInAlert({
    title: t('Add an AI model to keep chatting'),
    confirm: t('Add model'),
    cancel: t('Not Now'),
  });
  if (isWanted) openModelSettings();
}

export const openModelSettings = (): void => router.push('/(settings)/models');

/** Settles in whose name messages are sent from now on, and brings back what still waits. */
export async function prepareUnsentSends(): Promise<void> {
  const asked = captureRequestScope();
  const isSettled = () => currentScope() !== null && held?.selectionId === asked.selectionId;
  if (!isSettled()) {
    const cacheSession = await artifactCacheSession(await loadSessionToken());
    const { userId, spaceId } = await ownerOf(asked);
    if (!asked.isCurrent()) throw new Error(t('Failed to send message'));
    const { apiBase, sessionGeneration: generation, selectionId } = asked;
    const scope = { apiBase, spaceId: selectionId ?? spaceId, userId, cacheSession, generation };
    // Another call may have been first; a new scope would have its deliveries start again.
    if (!isSettled()) held = { scope, selectionId };
  }
  outbox.restoreUnsentSends();
}

/** Without asking the server where it has confirmed before who is signed in. */
async function ownerOf({ apiBase, selectionId }: RequestScope) {
  const verified = await loadVerifiedIntegrationsScope();
  const isKnown =
    verified?.apiBase === apiBase && (selectionId !== null || verified.selectionId === null);
  return isKnown ? verified : integrationsCacheScope();
}

/** Delivers what waits whenever that may have become possible, until the returned function is called. */
export function startUnsentSends(): () => void {
  let isStopped = false;
  const deliver = async (force: boolean) => {
    await prepareUnsentSends();
    if (!isStopped) await outbox.sendWaitingMessages(force);
  };
  // What fails is tried again at the next occasion; a server that is merely busy gives none.
  const tryToDeliver = (force = false) =>
    void deliver(force).catch((error) => {
      if (errorStatus(error) !== undefined && isRetryableError(error)) retryLater(error);
    });

  // A lost request or a busy server may be all, and then there is no other occasion for long.
  let retryMs = FIRST_RETRY_MS;
  let retry: ReturnType<typeof setTimeout> | undefined;
  const retryNow = () => {
    retry = undefined;
    tryToDeliver(true);
  };
  retryLater = (error) => {
    // Where nothing was tried, the next attempt keeps its time.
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
      const isReady = currentReadySessionGeneration() === currentSessionGeneration();
      if (isReady && outbox.hasUnsentSends()) tryToDeliver();
    }),
  ];
  return () => {
    isStopped = true;
    retryLater = () => {};
    for (const unsubscribe of unsubscribers) unsubscribe();
  };
}
