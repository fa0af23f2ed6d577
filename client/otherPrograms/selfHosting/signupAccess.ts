/** For users from messaging apps, who have no email address. ".invalid" never receives mail. */
export const MESSAGING_EMAIL_SUFFIX = '@messaging.wemblix.invalid';

export interface SignupPolicy {
  enabled: boolean;
  /** Email addresses, and domains that start with "@". Empty allows everyone. */
  allowlist: string[];
}

const folded = (text: string): string => text.trim().toLowerCase();

export const parseAllowlist = (text?: string | null): string[] =>
  (text ?? '').split(',').map(folded).filter(Boolean);

export function emailAllowed(email: string, allowlist: readonly string[]): boolean {
  if (!allowlist.length) return true;
  const address = folded(email);
  const [, domain, ...rest] = address.split('@');
  // With a second "@", an attacker could put an allowed domain in front of their own.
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
