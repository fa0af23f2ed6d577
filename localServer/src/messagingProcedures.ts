/*
 * Maps the messaging calls of a signed-in client onto the messaging state of the world. The
 * handlers hold no state: they unpack the input, call one method or read one list, and return the
 * record or a plain confirmation. Errors for unknown ids come from the state's own methods and
 * pass through. Names of bots are joined in while listing, so a renamed bot appears under its new
 * name without touching the stored records.
 */
import { done, signedIn } from './context';
import { notFound, type World } from './world';

const { messaging, externalConversations } = signedIn;

/** Adds the current name of the bot. */
const withBotName =
  ({ bots }: World) =>
  <Item extends { botId: string }>(item: Item) => ({
    ...item,
    botName: bots.get(item.botId)?.name ?? '',
  });

/**
 * Unlinking and uninstalling delete the record. Leaving a channel or revoking a connection just
 * sets a status, so those entries stay in their lists.
 */
export const messagingProcedures = {
  messaging: {
    status: messaging.status.handler(({ context: { world } }) => {
      // Only data is taken out of the state here; its methods stay on the object because receive
      // depends on this.
      const { providers, addresses, identities } = world.messaging;
      return {
        enabled: true,
        providers,
        addresses,
        openSignup: false,
        identities: identities.map(withBotName(world)),
      };
    }),
    link: {
      start: messaging.link.start.handler(({ context: { world }, input }) =>
        world.messaging.startLink(input.botId),
      ),
    },
    identities: {
      unlink: messaging.identities.unlink.handler(({ context: { world }, input }) => {
        world.messaging.unlink(input.identityId);
        return done;
      }),
    },
    installations: {
      list: messaging.installations.list.handler(({ context: { world } }) => ({
        available: true,
        personalLinkAvailable: true,
        installations: world.messaging.installations.map(withBotName(world)),
      })),
      start: messaging.installations.start.handler(
        ({ context: { world, spaceId, headers }, input }) => {
          // Without a chosen bot the first one of the space is used; a space without bots is
          // refused before a consent page is opened.
          const botId = input.botId ?? world.botsOf(spaceId)[0]?.id;
          if (!botId) throw notFound('This space has no bot');
          // The address comes from the Host header of the request, so the consent page opens under
          // the same host and port that the client used.
          return { url: world.messaging.install(botId, `http://${headers.host}`) };
        },
      ),
      remove: messaging.installations.remove.handler(({ context: { world }, input }) => {
        world.messaging.uninstall(input.id);
        return done;
      }),
    },
    channels: {
      list: messaging.channels.list.handler(
        ({ context: { world } }) => world.messaging.memberships,
      ),
      respond: messaging.channels.respond.handler(({ context: { world }, input }) =>
        world.messaging.changeMembership(
          input.membershipId,
          input.accept ? 'approved' : 'declined',
        ),
      ),
      leave: messaging.channels.leave.handler(({ context: { world }, input }) => {
        world.messaging.changeMembership(input.membershipId, 'left');
        return done;
      }),
    },
    connections: {
      list: messaging.connections.list.handler(
        ({ context: { world } }) => world.messaging.connections,
      ),
      respond: messaging.connections.respond.handler(({ context: { world }, input }) =>
        world.messaging.changeConnection(
          input.connectionId,
          input.accept ? 'approved' : 'declined',
        ),
      ),
      revoke: messaging.connections.revoke.handler(({ context: { world }, input }) => {
        world.messaging.changeConnection(input.connectionId, 'revoked');
        return done;
      }),
    },
  },
  externalConversations: {
    updatePolicy: externalConversations.updatePolicy.handler(({ context: { world }, input }) => {
      // The id is split off because the remaining fields are assigned to the stored conversation
      // as they are; left in, it would become a field of the record.
      const { externalConversationId, ...policy } = input;
      return world.messaging.changePolicy(externalConversationId, policy);
    }),
  },
};
