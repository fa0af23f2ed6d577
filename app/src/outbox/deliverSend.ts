import type { PendingAttachment } from '@wemblix/client/attachments';
import { isImageInputConfirmation, isModelRequiredSendError } from '@wemblix/client/runs';
import { errorStatus, errorTemplate, errorText, isServerUnreachable } from '@wemblix/client/server';
import { t } from '@wemblix/i18n';
import type { ProcedureInput, ProcedureReply } from '@wemblix/schema/contract';

import type { SendState, UnsentSend } from './unsentSend';

/** What a delivery asks of the server. Every request names itself: sent again, it does nothing anew. */
export type DeliveryRequest = <
  Name extends 'routines/testRun' | 'artifacts/create' | 'threads/send',
>(
  procedure: Name,
  input: ProcedureInput<Name>,
  options?: { timeoutMs: number; signal: AbortSignal },
) => Promise<ProcedureReply<Name>>;

const UPLOAD_TIMEOUT_MS = 60_000;
/** 160 kbit/s: a file on a slower line than that is given up, and begins anew. */
const SLOWEST_BYTES_PER_MS = 20;

/** Some of its files are not on the server yet. They go before the message itself. */
export const hasFilesToUpload = ({ payload, artifactIds }: UnsentSend): boolean =>
  payload.attachments.some(({ id }) => !artifactIds.has(id));

/**
 * Sends a message with all that belongs to it. Gives its place in the conversation, or nothing when
 * it only started routines. `onUpload` hears of each attachment that the server has from then on, and
 * the signal ends the upload of the others.
 */
export async function deliverSend(
  { payload, clientNonce, artifactIds, imageHandling = 'confirm' }: UnsentSend,
  request: DeliveryRequest,
  onUpload: (attachment: PendingAttachment, artifactId: string) => void,
  signal: AbortSignal,
): Promise<number | undefined> {
  const { plan, attachments, botTarget, groupTarget } = payload;
  const receiver = groupTarget ? { groupId: groupTarget } : { botId: botTarget };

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
  for (const [place, attachment] of attachments.entries()) {
    const { id, name, mimeType, contentBase64 } = attachment;
    let artifactId = artifactIds.get(id);
    if (!artifactId) {
      const file = { name, mimeType, contentBase64, clientNonce: `${clientNonce}:${place}` };
      const timeoutMs = UPLOAD_TIMEOUT_MS + contentBase64.length / SLOWEST_BYTES_PER_MS;
      const options = { timeoutMs, signal };
      artifactId = (await request('artifacts/create', { ...receiver, ...file }, options)).id;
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

/** What becomes of a message that did not go out: its next state, and why. */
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

/** Refusals that may end without the user changing anything. */
const PASSING_REFUSALS = [408, 409, 425, 426, 429];

function stateAfter(error: unknown, passwordChanging: boolean): SendState {
  const ownStatus = errorStatus(error);
  const status = ownStatus ?? errorStatus(Object(error).cause);
  const isPassing =
    isServerUnreachable(error) || status === 429 || (status === 401 && passwordChanging);
  if (isPassing) return 'queued';
  if (isModelRequiredSendError(error) || !ownStatus) return 'failed';
  const isRefusal = ownStatus >= 400 && ownStatus < 500 && !PASSING_REFUSALS.includes(ownStatus);
  return isRefusal ? 'refused' : 'failed';
}
