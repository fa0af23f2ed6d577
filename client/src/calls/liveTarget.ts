import { VOICE_LIVE_WS_PATH } from '@wemblix/schema/voice';
import { socketOrigin } from '../server/socketOrigin';

/** Sound is mono PCM of 16 bits, in base64. */
export const LIVE_CALL_INPUT_SAMPLE_RATE = 16_000;
export const LIVE_CALL_OUTPUT_SAMPLE_RATE = 24_000;
export const LIVE_CALL_INPUT_MIME = `audio/pcm;rate=${LIVE_CALL_INPUT_SAMPLE_RATE}`;

/** What the server says when it has no live voice for a call. */
export const LIVE_CALL_UNAVAILABLE_CODES: ReadonlySet<string> = new Set([
  'VOICE_LIVE_NOT_CONFIGURED',
  'UPSTREAM_CLOSED',
  'UPSTREAM_ERROR',
]);

const MAX_SCREEN_CONTEXT_LENGTH = 300;

/** Who is called, and what the bot is told of where the user is. */
export interface LiveCallTarget {
  botId: string;
  callId: string;
  spaceId?: string;
  voiceId?: string;
  openingHint?: string;
  /** Null says that no video is in view. */
  visibleVideoTimelineId?: string | null;
  visibleSaleId?: string;
  screenContext?: string;
  /** Takes over the call of another bot. */
  transferToken?: string;
  voiceChannel?: string;
}

export function liveCallQuery(target: LiveCallTarget): string {
  const { visibleVideoTimelineId } = target;
  const fields: [string, string | undefined][] = [
    ['spaceId', target.spaceId?.trim()],
    ['voiceId', target.voiceId?.trim()],
    ['openingHint', target.openingHint?.trim()],
    ['visibleVideoTimelineId', visibleVideoTimelineId ?? undefined],
    ['visibleSaleId', target.visibleSaleId],
    ['screenContext', target.screenContext?.trim().slice(0, MAX_SCREEN_CONTEXT_LENGTH)],
    ['transferToken', target.transferToken?.trim()],
    ['voiceChannel', target.voiceChannel],
  ];
  const query = new URLSearchParams({ botId: target.botId, callId: target.callId });
  for (const [name, value = ''] of fields)
    if (value || (name === 'visibleVideoTimelineId' && visibleVideoTimelineId !== undefined))
      query.append(name, value);
  return query.toString();
}

export const liveCallUrl = (apiBase: string, target: LiveCallTarget): string =>
  `${socketOrigin(apiBase)}${VOICE_LIVE_WS_PATH}?${liveCallQuery(target)}`;
