/*
 * Turns an unsent message into requests in a fixed order: routines first, then the missing files
 * one by one, then the message with the resulting artifact ids. The nonces derive from the
 * message's own nonce, so a repeated delivery sends the same ones. Errors pass through to the
 * caller, which uses `failedSend` to turn them into the next state: waiting in the queue, failed
 * but retryable, or refused.
 */
import type { PendingAttachment } from '@wemblix/client/attachments';
import { isImageInputConfirmation, isModelRequiredSendError } from '@wemblix/client/runs';
import {
  errorStatus,
  errorTemplate,
  errorText,
  isServerUnreachable,
  SLOWEST_BYTES_PER_MS,
} from '@wemblix/client/server';
import { t } from '@wemblix/i18n';
import type { ProcedureInput, ProcedureReply } from '@wemblix/schema/contract';

import type { SendState, UnsentSend } from './unsentSend';

/** Sends the requests of a delivery. All of them are idempotent, since each contains a nonce. */
export type DeliveryRequest = <
  Name extends 'routines/testRun' | 'artifacts/create' | 'threads/send',
>(
  procedure: Name,
  input: ProcedureInput<Name>,
  options?: { timeoutMs?: number; signal?: AbortSignal },
) => Promise<ProcedureReply<Name>>;

const UPLOAD_TIMEOUT_MS = 60_000;

/** Attachments are uploaded before the message is sent. */
export const hasFilesToUpload = ({ payload, artifactIds }: UnsentSend): boolean =>
  payload.attachments.some(({ id }) => !artifactIds.has(id));

/**
 * Uploads the attachments and sends the message. Resolves to its `seq` in the conversation, or to
 * undefined if it only starts routines. Calls `onUpload` after each upload.
 */
export async function deliverSend(
  { payload, clientNonce, artifactIds, imageHandling = 'confirm' }: UnsentSend,
  request: DeliveryRequest,
  onUpload: (attachment: PendingAttachment, artifactId: string) => void,
): Promise<number | undefined> {
  const { plan, attachments, botTarget, groupTarget } = payload;
  const receiver = groupTarget ? { groupId: groupTarget } : { botId: botTarget };

  // If one routine can't be started, nothing is uploaded or sent. The next attempt requests all of
  // them again with the same nonces.
  if (plan.shouldRunRoutines) {
    await Promise.all(
      plan.routineIds.map((routineId) => {
        const nonce = `routine-mention:${clientNonce}:${routineId}`;
        return request('routines/testRun', { routineId, clientNonce: nonce });
      }),
    );
  }
  if (!plan.shouldSend) return undefined;

  const uploaded: string[] = [];
  for (const [index, attachment] of attachments.entries()) {
    const { id, name, mimeType, contentBase64 } = attachment;
    let artifactId = artifactIds.get(id);
    if (!artifactId) {
      // The index counts all attachments, also those already uploaded. If only the first of two
      // files arrived, the second keeps the suffix `:1` in the next attempt.
      const file = { name, mimeType, contentBase64, clientNonce: `${clientNonce}:${index}` };
      // The size is measured on the base64 text, which is what travels and is about a third longer
      // than the file.
      const timeoutMs = UPLOAD_TIMEOUT_MS + contentBase64.length / SLOWEST_BYTES_PER_MS;
      artifactId = (await request('artifacts/create', { ...receiver, ...file }, { timeoutMs })).id;
      onUpload(attachment, artifactId);
    }
    uploaded.push(artifactId);
  }

  const reply = payload.reroutedToGroup
    ? {}
    : {
        replyToMessageId: payload.replyTargetId,
        replyQuote: payload.replyQuote ?? undefined,
        fromPage: payload.fromPage,
      };
  const { seq } = await request('threads/send', {
    ...receiver,
    clientNonce,
    imageHandling,
    text: plan.trimmed || undefined,
    mentions: plan.mentionPayload.length ? plan.mentionPayload : undefined,
    artifactIds: uploaded.length ? uploaded : undefined,
    ...reply,
  });
  return seq;
}

/** Returns the next state of a message after an error, with the error texts. */
export function failedSend(
  error: unknown,
  passwordChanging: boolean,
): Pick<UnsentSend, 'state' | 'error' | 'errorTemplate' | 'imageConfirmation'> {
  return {
    state: stateAfter(error, passwordChanging),
    error: errorText(error, t('Failed to send message')),
    errorTemplate: errorTemplate(error),
    imageConfirmation: isImageInputConfirmation(error),
  };
}

const TEMPORARY_ERRORS = [408, 409, 425, 426, 429];

/**
 * The order of the checks matters: a 401 during a password change has to be queued before it can
 * count as a refusal, and a missing model reported with 400 must stay retryable.
 */
function stateAfter(error: unknown, passwordChanging: boolean): SendState {
  const ownStatus = errorStatus(error);
  // The status of a cause can only queue the message. A wrapped 429 is queued, but a wrapped 403
  // has no status of its own and ends as `failed`.
  const status = ownStatus ?? errorStatus(Object(error).cause);
  const isTemporary =
    isServerUnreachable(error) || status === 429 || (status === 401 && passwordChanging);
  if (isTemporary) return 'queued';
  if (isModelRequiredSendError(error) || !ownStatus) return 'failed';
  // For example, 403 and 413 are refused, while 409 and 501 are failures that the user can retry.
  const isRefusal = ownStatus >= 400 && ownStatus < 500 && !TEMPORARY_ERRORS.includes(ownStatus);
  return isRefusal ? 'refused' : 'failed';
}
