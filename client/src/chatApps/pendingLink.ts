import type { MessagingLinkedIdentity } from '@wemblix/schema/integrations';

type Identities = readonly MessagingLinkedIdentity[];

/** A code that waits to be sent from a chat app. Whoever sends it speaks to the bot as its owner. */
export interface PendingLink {
  code: string;
  expiresAt: string;
  botId: string;
  provider: string;
  /** The bot of each identity when the code was made, by the identity's id. */
  knownIdentityBots: ReadonlyMap<string, string>;
}

export const identityBots = (identities: Identities): PendingLink['knownIdentityBots'] =>
  new Map(identities.map(({ id, botId }) => [id, botId]));

/** Whether the code has done its work: its app has a new identity for the bot, or one moved to it. */
export const isLinkUsed = (link: PendingLink, identities: Identities): boolean =>
  identities.some(
    ({ id, provider, botId }) =>
      provider === link.provider &&
      botId === link.botId &&
      link.knownIdentityBots.get(id) !== botId,
  );
