import { isOneOf } from '../shared/lists';

/** Error codes of voice requests that the user's provider account has rejected. */
export const VOICE_ACCOUNT_ERROR_CODES = ['VOICE_OUT_OF_CREDIT', 'VOICE_KEY_REJECTED'] as const;
export type VoiceAccountErrorCode = (typeof VOICE_ACCOUNT_ERROR_CODES)[number];

export const isVoiceAccountErrorCode = isOneOf(VOICE_ACCOUNT_ERROR_CODES);
