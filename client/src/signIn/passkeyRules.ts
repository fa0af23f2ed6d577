export function hostMatchesPasskeyRpId(host: string, rpId: string | null | undefined): boolean {
  if (!rpId) return false;
  const [own, domain] = [host.toLowerCase(), rpId.toLowerCase()];
  return own === domain || own.endsWith(`.${domain}`);
}

export interface PasskeyOfferFacts {
  /** The user has responded to the offer on this device. */
  dismissed: boolean;
  passkeyCount: number;
  userCreatedAt: string;
  sessionCreatedAt: string;
}

const OFFER_WINDOW_MS = 3_600_000;

/** Offers a passkey once, in the first session of a new account. */
export function shouldOfferPasskey(facts: PasskeyOfferFacts): boolean {
  if (facts.dismissed || facts.passkeyCount > 0) return false;
  const age = Date.parse(facts.sessionCreatedAt) - Date.parse(facts.userCreatedAt);
  return age >= 0 && age < OFFER_WINDOW_MS;
}

/** The storage key for a dismissed offer. The secure store allows no other characters in keys. */
export const passkeyOfferDismissedKey = (userId: string): string =>
  `wemblet.passkey-offer-dismissed.${userId.replace(/[^\w.-]/g, (character) => `_${character.charCodeAt(0).toString(16)}`)}`;
