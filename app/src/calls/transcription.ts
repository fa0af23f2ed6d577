/*
 * Uploads a recorded clip as base64 JSON and returns its text. One signal covers both the sending
 * and the reading of the reply, and it ends with the turn or after the timeout. An error reply
 * from the server is thrown as an `ExpectedTurnFailure`.
 */
import {
  errorText,
  readJsonObjectWithin,
  requestDeadline,
  voiceAccountErrorText,
} from '@wemblix/client/server';
import { t } from '@wemblix/i18n';

import type { RecordedClip } from '../platform/audioRecorder';
import { requestFailure } from '../server/procedureCall';
import type { ApiRequestContext } from '../server/requestContext';
import { fetchServer } from '../session/serverHeaders';
import { ExpectedTurnFailure } from './turnFailure';

const MAX_REPLY_BYTES = 65_536;
const TIMEOUT_MS = 70_000;

/** Has the server transcribe a recording. */
export async function transcribeClip(
  { base64, mimeType }: RecordedClip,
  { apiBase, headers }: ApiRequestContext,
  turn: AbortSignal,
): Promise<string> {
  const tooLargeMessage = t('Could not transcribe that.');
  const { signal, dispose } = requestDeadline(TIMEOUT_MS, 'Request timed out', turn);
  const request = {
    method: 'POST',
    headers: { 'content-type': 'application/json', origin: 'wemblet://', ...headers },
    body: JSON.stringify({ audioBase64: base64, mimeType }),
    signal,
  };
  try {
    // Only failures to get a response are converted here. Errors from reading the reply below are
    // thrown as they are.
    const response = await fetchServer(`${apiBase}/api/voice/transcribe`, request, apiBase).catch(
      (failure) => {
        throw requestFailure(failure, signal);
      },
    );
    const bounds = { maxBytes: MAX_REPLY_BYTES, tooLargeMessage, signal };
    const { text, error, code } = await readJsonObjectWithin(response, bounds);
    // A successful reply without text becomes an empty string, which the turn loop treats as
    // silence.
    if (response.ok) return typeof text === 'string' ? text : '';
    const reason = typeof error === 'string' ? error : '';
    // A text for the error code takes precedence over the server's own message.
    throw new ExpectedTurnFailure(
      voiceAccountErrorText({ code }) ?? errorText(new Error(reason), tooLargeMessage),
    );
  } finally {
    dispose();
  }
}
