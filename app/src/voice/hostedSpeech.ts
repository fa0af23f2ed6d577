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

/** For one clip, the reading of its bytes included. */
export const VOICE_RESPONSE_TIMEOUT_MS = 70_000;
const MAX_VOICE_AUDIO_BYTES = 16 * 1024 * 1024;
const MAX_ERROR_BYTES = 64 * 1024;
const TOO_LARGE = 'Voice response is too large.';
const MAX_TEXT_LENGTH = 20_000;

/** With which of the server's voices a text is spoken. */
export interface HostedVoice {
  voiceId?: string;
  botId?: string;
  /** Whose voice settings apply. */
  scope?: SettingsScope;
  /** A call, or the sample of a bot's voice in calls; nothing for reading aloud. */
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

/** The pieces in which the server speaks a text; null when it has no voice ready. */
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

/** Plays the pieces in order. While one is heard, the next is made. */
export async function playUtterances(
  utterances: readonly string[],
  voice: HostedVoice,
  requestContext: ApiRequestContext,
  session: HostedSession,
): Promise<void> {
  const renders = new AbortController();
  // What is read aloud may be heard again soon, so the server finishes it; a call has no use for it.
  const signal = voice.purpose && renders.signal;
  const render = (text: string | undefined) => {
    if (text === undefined) return undefined;
    const clip = renderUtterance(text, voice, requestContext, signal);
    // It may fail long before its turn, or when nobody waits for it any more.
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
    for (let place = 1; next && !session.signal.aborted; place += 1) {
      const coming = next;
      next = render(utterances[place]);
      const clip = await Promise.race([coming, stopped]);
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
    const asked = fetchServer(`${apiBase}/api/voice/speak`, request, apiBase);
    const response = await withAbort(asked, signal, 'Voice request aborted.').catch((failure) => {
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
