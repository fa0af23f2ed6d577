import type { BotSecretAuth } from '@wemblix/schema/vault';

// On Android, `autoComplete` only turns autofill off: a field that changes needs `importantForAutofill`.
const PASSWORD = {
  textContentType: 'password',
  autoComplete: 'current-password',
  importantForAutofill: 'yes',
} as const;
const ONE_TIME_CODE = {
  textContentType: 'oneTimeCode',
  autoComplete: 'one-time-code',
  importantForAutofill: 'yes',
} as const;
const NOTHING = {
  textContentType: 'none',
  autoComplete: 'off',
  importantForAutofill: 'no',
} as const;

/** Autofill settings of a text field. */
export type SecretFieldTraits = typeof PASSWORD | typeof ONE_TIME_CODE | typeof NOTHING;

/** Autofill settings for the answer to a bot's question for a secret. */
export function secretFieldTraits(
  purpose: 'otp' | 'password' | 'api_key' | undefined,
  destination: { auth: BotSecretAuth } | undefined,
): SecretFieldTraits {
  const use = destination?.auth.type;
  if (use === 'login' || (purpose === 'password' && use !== 'command')) return PASSWORD;
  return destination || purpose === 'api_key' ? NOTHING : ONE_TIME_CODE;
}

export const loginFieldTraits = (hidden: boolean): SecretFieldTraits =>
  hidden ? PASSWORD : NOTHING;
