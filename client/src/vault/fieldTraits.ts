import type { BotSecretAuth } from '@wemblix/schema/vault';

/** Autofill settings of a text field. */
export type SecretFieldTraits =
  | { textContentType: 'password'; autoComplete: 'current-password' }
  | { textContentType: 'oneTimeCode'; autoComplete: 'one-time-code' }
  | { textContentType: 'none'; autoComplete: 'off' };

const PASSWORD = { textContentType: 'password', autoComplete: 'current-password' } as const;
const ONE_TIME_CODE = { textContentType: 'oneTimeCode', autoComplete: 'one-time-code' } as const;
const NOTHING = { textContentType: 'none', autoComplete: 'off' } as const;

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
