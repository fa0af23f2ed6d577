import type { MessagingLinkedIdentity } from '@wemblix/schema/integrations';

type Identities = readonly MessagingLinkedIdentity[];

/**
 * A code that links a chat app to a bot once the user sends it from there. Whoever sends it can
 * talk to the bot as its owner, so it is a secret.
 */
export interface PendingLink {
  code: string;
  expiresAt: string;
  botId: string;
  provider: string;
  /** The linked bot of each identity id at the time when the code was created. */
  knownIdentityBots: ReadonlyMap<string, string>;
}

export const identityBots = (identities: Identities): PendingLink['knownIdentityBots'] =>
  new Map(identities.map(({ id, botId }) => [id, botId]));

/** Whether the code was used: an identity of its chat app was added to the bot or moved to it. */
export const isLinkUsed = (link: PendingLink, identities: Identities): boolean =>
  identities.some(
    ({ id, provider, botId }) =>
      provider === link.provider &&
      botId === link.botId &&
      link.knownIdentityBots.get(id) !== botId,
  );
