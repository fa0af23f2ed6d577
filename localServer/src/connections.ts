import { randomUUID } from 'node:crypto';
import { connectedAppBlocks } from '@wemblix/client/integrations';
import type { Connection } from '@wemblix/schema/integrations';
import { openAllowPage } from './allowPages';
import type { World } from './world';

/** The accounts that a user has in outside apps. */
export function createConnections() {
  const connections = new Map<string, Connection>();
  return {
    get: (id: string) => connections.get(id),
    list: () => [...connections.values()],
    /** The user signs in to the app on a page of its own, under the address of this server. */
    begin(
      app: Pick<Connection, 'connectorId' | 'provider' | 'displayName'>,
      address: string,
    ): { connectionId: string; authorizationUrl: string } {
      const connection: Connection = {
        ...app,
        id: randomUUID(),
        status: 'pending',
        capabilities: [],
        createdAt: new Date().toISOString(),
      };
      connections.set(connection.id, connection);
      const path = openAllowPage(`May your bots use your ${app.displayName}?`, () => {
        if (connections.has(connection.id))
          connections.set(connection.id, { ...connection, status: 'connected' });
      });
      return { connectionId: connection.id, authorizationUrl: address + path };
    },
    revoke: (id: string) => connections.delete(id),
  };
}

interface ConnectedApp {
  botId: string;
  messageId?: string;
  connectorId?: string;
  provider: string;
}

/** The bot that asked for the app goes on. */
export function appConnected(world: World, spaceId: string, app: ConnectedApp) {
  const { botId, messageId, connectorId = '', provider } = app;
  const { thread } = world.chat({ botId }, spaceId);
  const message = thread.message(messageId);
  if (message) thread.edit(message.id, connectedAppBlocks(message.blocks, connectorId, provider));
  const text = 'Thank you, I have what I need.';
  thread.post({ role: 'bot', botId, blocks: [{ kind: 'text', text }] });
}
