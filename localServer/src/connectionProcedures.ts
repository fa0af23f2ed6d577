/*
 * Binds the contract's procedures for connections, tool servers and integration setup to the state
 * in the request's world. The handlers build on signedIn, so they run with a valid session and a
 * resolved space. They mostly pass the input on and return the result; done stands in where there
 * is nothing to report. Completing a connection changes nothing here: it reads the state that the
 * consent page has set.
 */
import { done, signedIn } from './context';
import { beginSignIn, createServer, limitServer, updateToolRequestCard } from './toolServers';

const { connections, integrationSetup, mcp } = signedIn;

const addressOf = ({ host }: { host?: string }) => `http://${host}`;

export const connectionProcedures = {
  connections: {
    catalog: connections.catalog.handler(({ context: { world } }) => world.connections.catalog()),
    list: connections.list.handler(({ context: { world } }) => world.connections.list()),
    begin: connections.begin.handler(({ context: { world, headers }, input }) =>
      world.connections.begin(
        { ...input, connectorId: input.connectorId ?? '' },
        addressOf(headers),
      ),
    ),
    complete: connections.complete.handler(({ context: { world }, input }) =>
      world.connections.find(input.connectionId),
    ),
    rename: connections.rename.handler(({ context: { world }, input }) =>
      world.connections.rename(input.connectionId, input.displayName),
    ),
    revoke: connections.revoke.handler(({ context: { world }, input }) => {
      // The result is dropped, so revoking an id that is already gone also answers with done.
      world.connections.revoke(input.connectionId);
      return done;
    }),
    tools: connections.tools.handler(({ input }) =>
      ['list', 'read', 'create'].map((action) => ({
        name: `${input.provider}_${action}_item`,
        description: '',
      })),
    ),
  },

  mcp: {
    servers: {
      list: mcp.servers.list.handler(({ context: { world, spaceId } }) =>
        world.botContext.servers.filter((server) => server.spaceId === spaceId),
      ),
      create: mcp.servers.create.handler(({ context: { world, spaceId }, input }) =>
        createServer(world, spaceId, input),
      ),
      agents: mcp.servers.agents.handler(({ context: { world }, input }) =>
        limitServer(world, input),
      ),
    },
    assignments: {
      list: mcp.assignments.list.handler(({ context: { world }, input }) =>
        world.botContext.assignments.filter(({ botId }) => botId === input.botId),
      ),
      approve: mcp.assignments.approve.handler(({ context: { world }, input }) => {
        // Approving does two things: it marks the request as connected and assigns the server to
        // the bot.
        updateToolRequestCard(world, input, 'connected');
        return world.botContext.assign(input.botId, input.serverId);
      }),
      dismiss: mcp.assignments.dismiss.handler(({ context: { world }, input }) => {
        // Unlike approve, this makes no assignment.
        updateToolRequestCard(world, input, 'dismissed');
        return done;
      }),
    },
    oauth: {
      begin: mcp.oauth.begin.handler(({ context: { world, headers }, input }) =>
        beginSignIn(world, input.serverId, addressOf(headers)),
      ),
    },
  },
  integrationSetup: {
    get: integrationSetup.get.handler(({ context: { headers } }) => ({
      canConfigure: true,
      needsSetup: false,
      webUrl: addressOf(headers),
      providers: [],
    })),
  },
};
