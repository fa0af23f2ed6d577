import { VOICE_LIVE_WS_PATH } from '@wemblix/schema/voice';
import { socketOrigin } from '../server/socketOrigin';

// Audio is base64-encoded 16-bit mono PCM.

export const LIVE_CALL_INPUT_SAMPLE_RATE = 16_000;
export const LIVE_CALL_OUTPUT_SAMPLE_RATE = 24_000;
export const LIVE_CALL_INPUT_MIME = `audio/pcm;rate=${LIVE_CALL_INPUT_SAMPLE_RATE}`;

/** Errors with which the server reports that live calls are unavailable. */
export const LIVE_CALL_UNAVAILABLE_CODES: ReadonlySet<string> = new Set([
  'VOICE_LIVE_NOT_CONFIGURED',
  'UPSTREAM_CLOSED',
  'UPSTREAM_ERROR',
]);

const MAX_SCREEN_CONTEXT_LENGTH = 300;

/** The bot to call, and what it learns about the user's current screen. */
export interface LiveCallTarget {
  botId: string;
  callId: string;
  spaceId?: string;
  voiceId?: string;
  openingHint?: string;
  /** Null if the editor shows its library or is closed, absent outside of the video workspace. */
  visibleVideoTimelineId?: string | null;
  visibleSaleId?: string;
  screenContext?: string;
  /** Transfers the call from another bot. */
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
