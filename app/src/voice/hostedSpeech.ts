import {
  errorText,
  readJsonObjectWithin,
  readResponseWithin,
  requestDeadline,
  voiceAccountErrorText,
  withAbort,
} from '@wemblix/client/server';
import { newClientId, truncatePlainText } from '@wemblix/client/text';
import { t } from '@wemblix/i18n';
import type { SettingsScope } from '@wemblix/schema/shared';

import { rpc } from '../server/procedureCall';
import type { ApiRequestContext } from '../server/requestContext';
import { fetchServer } from '../session/serverHeaders';
import { type HostedSession, playSpeechClip } from './speechClip';

/** For one clip, including its download. */
export const VOICE_RESPONSE_TIMEOUT_MS = 70_000;
const MAX_VOICE_AUDIO_BYTES = 16 * 1024 * 1024;
const MAX_ERROR_BYTES = 64 * 1024;
const TOO_LARGE = 'Voice response is too large.';
const MAX_TEXT_LENGTH = 20_000;

/** Selects one of the server's voices. */
export interface HostedVoice {
  voiceId?: string;
  botId?: string;
  /** Whose voice settings apply. */
  scope?: SettingsScope;
  /** "callPreview" is a sample of the bot's voice in calls. Undefined for reading aloud. */
  purpose?: 'call' | 'callPreview';
}

export const readVoiceAudio = (response: Response, signal: AbortSignal): Promise<Uint8Array> =>
  readResponseWithin(response, {
    maxBytes: MAX_VOICE_AUDIO_BYTES,
    tooLargeMessage: TOO_LARGE,
    signal,
  });

export const readVoiceError = (
  response: Response,
  signal: AbortSignal,
): Promise<Record<string, unknown>> =>
  readJsonObjectWithin(response, { maxBytes: MAX_ERROR_BYTES, tooLargeMessage: TOO_LARGE, signal });

/** Splits a text into utterances for `playUtterances`. Resolves to null if the server has no voice ready. */
export async function prepareSpeech(
  text: string,
  { voiceId, botId, scope, purpose }: HostedVoice,
  requestContext: ApiRequestContext,
): Promise<string[] | null> {
  const { ready, utterances } = await rpc(
    'voice/prepare',
    { text: truncatePlainText(text, MAX_TEXT_LENGTH), voiceId, botId, scope, purpose },
    { requestContext },
  );
  return ready ? utterances : null;
}

/** Plays the utterances in order. While one is playing, the next one is requested. */
export async function playUtterances(
  utterances: readonly string[],
  voice: HostedVoice,
  requestContext: ApiRequestContext,
  session: HostedSession,
): Promise<void> {
  const renders = new AbortController();
  // When reading aloud, the user may soon play the same text again, so the server may finish the clip.
  const signal = voice.purpose && renders.signal;
  const render = (text: string | undefined) => {
    if (text === undefined) return undefined;
    const clip = renderUtterance(text, voice, requestContext, signal);
    // Prevents an unhandled rejection if the clip is awaited later or never.
    clip.catch(() => {});
    return clip;
  };
  const stopped = new Promise<void>((resolve) => {
    session.signal.addEventListener('abort', () => {
      renders.abort();
      resolve();
    });
  });
  try {
    let next = render(utterances[0]);
    for (let index = 1; next && !session.signal.aborted; index += 1) {
      const current = next;
      next = render(utterances[index]);
      const clip = await Promise.race([current, stopped]);
      if (clip && !session.signal.aborted) await playSpeechClip(clip, session);
    }
  } finally {
    renders.abort();
  }
}

async function renderUtterance(
  text: string,
  { voiceId, botId, scope, purpose }: HostedVoice,
  { apiBase, headers }: ApiRequestContext,
  stop?: AbortSignal,
): Promise<Uint8Array> {
  const deadline = requestDeadline(VOICE_RESPONSE_TIMEOUT_MS, t('Request timed out'), stop);
  const { signal } = deadline;
  const request = {
    method: 'POST',
    headers: { 'content-type': 'application/json', origin: 'wemblet://', ...headers },
    body: JSON.stringify({
      text,
      voiceId,
      botId,
      scope,
      ...(purpose && { purpose, requestId: newClientId() }),
    }),
    signal,
  };
  const fallback = t('Could not speak that.');
  try {
    const pending = fetchServer(`${apiBase}/api/voice/speak`, request, apiBase);
    const response = await withAbort(pending, signal, 'Voice request aborted.').catch((failure) => {
      throw signal.aborted ? failure : new Error(errorText(failure, fallback), { cause: failure });
    });
    if (response.ok) return await readVoiceAudio(response, signal);
    const refusal = await readVoiceError(response, signal);
    const reason = new Error(typeof refusal.error === 'string' ? refusal.error : '');
    throw new Error(voiceAccountErrorText(refusal) ?? errorText(reason, fallback));
  } finally {
    deadline.dispose();
  }
}
