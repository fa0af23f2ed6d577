import { appConnected } from './connections';
import { done, signedIn } from './context';
import { notFound } from './world';

const { connections, mcp } = signedIn;

export const connectionProcedures = {
  connections: {
    list: connections.list.handler(({ context: { world } }) => world.connections.list()),
    begin: connections.begin.handler(({ context: { world, headers }, input }) =>
      world.connections.begin(
        { ...input, connectorId: input.connectorId ?? '' },
        `http://${headers.host}`,
      ),
    ),
    complete: connections.complete.handler(({ context: { world }, input }) => {
      const connection = world.connections.get(input.connectionId);
      if (!connection) throw notFound('This connection is gone');
      return connection;
    }),
  },

  mcp: {
    assignments: {
      approve: mcp.assignments.approve.handler(({ input: { botId, serverId } }) => {
        const createdAt = new Date().toISOString();
        return {
          id: `${botId}-${serverId}`,
          botId,
          serverId,
          allowAllTools: true,
          allowedTools: [],
          createdAt,
          updatedAt: createdAt,
        };
      }),
      dismiss: mcp.assignments.dismiss.handler(() => done),
    },
  },
};
