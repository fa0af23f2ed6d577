/** A domain that can never receive mail: people who come from a messaging app have no address. */
export const MESSAGING_EMAIL_SUFFIX = '@messaging.wemblix.invalid';

/** Who may sign up. */
export interface SignupPolicy {
  enabled: boolean;
  /** Whole addresses, and domains behind an "@"; empty for everyone. */
  allowlist: string[];
}

const folded = (text: string): string => text.trim().toLowerCase();

export const parseAllowlist = (text?: string | null): string[] =>
  (text ?? '').split(',').map(folded).filter(Boolean);

export function emailAllowed(email: string, allowlist: readonly string[]): boolean {
  if (!allowlist.length) return true;
  const address = folded(email);
  const [, domain, ...rest] = address.split('@');
  // A second "@" would let a stranger put a listed domain in front of their own.
  const domainEntry = domain !== undefined && !rest.length ? `@${domain}` : undefined;
  return allowlist.some((entry) => entry === (entry.startsWith('@') ? domainEntry : address));
}

export const isMessagingEmail = (email: string): boolean =>
  folded(email).endsWith(MESSAGING_EMAIL_SUFFIX);

export const signupsOpen = (setting?: string | null): boolean =>
  setting !== 'false' && setting !== '0';

export const signupPolicyFromEnv = (settings: {
  signupsEnabled?: string | null;
  signupAllowlist?: string | null;
}): SignupPolicy => ({
  enabled: signupsOpen(settings.signupsEnabled),
  allowlist: parseAllowlist(settings.signupAllowlist),
});
