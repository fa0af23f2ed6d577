import { isOneOf } from '../shared/lists';

/** The codes with which a voice request fails when the user's own provider account refused it. */
export const VOICE_ACCOUNT_ERROR_CODES = ['VOICE_OUT_OF_CREDIT', 'VOICE_KEY_REJECTED'] as const;
export type VoiceAccountErrorCode = (typeof VOICE_ACCOUNT_ERROR_CODES)[number];

export const isVoiceAccountErrorCode = isOneOf(VOICE_ACCOUNT_ERROR_CODES);
