/** Whether a server at this host may use passkeys that live under the domain. */
export function hostMatchesPasskeyRpId(host: string, rpId: string | null | undefined): boolean {
  if (!rpId) return false;
  const [own, domain] = [host.toLowerCase(), rpId.toLowerCase()];
  return own === domain || own.endsWith(`.${domain}`);
}

export interface PasskeyOfferFacts {
  /** The user has answered the offer on this device. */
  dismissed: boolean;
  passkeyCount: number;
  userCreatedAt: string;
  sessionCreatedAt: string;
}

const OFFER_WINDOW_MS = 3_600_000;

/** Passkeys are offered once, to those who have just made their account. */
export function shouldOfferPasskey(facts: PasskeyOfferFacts): boolean {
  if (facts.dismissed || facts.passkeyCount > 0) return false;
  const age = Date.parse(facts.sessionCreatedAt) - Date.parse(facts.userCreatedAt);
  return age >= 0 && age < OFFER_WINDOW_MS;
}

/** The record that a user has answered the offer. The device takes no other characters in a name. */
export const passkeyOfferDismissedKey = (userId: string): string =>
  `wemblet.passkey-offer-dismissed.${userId.replace(/[^\w.-]/g, (character) => `_${character.charCodeAt(0).toString(16)}`)}`;
