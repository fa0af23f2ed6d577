/*
 * Keeps the user's app accounts in a map in memory and derives the catalog from it. Starting a
 * connection stores it as pending and opens a consent page, whose two answers later set the
 * status; apps without authentication skip the page and are connected at once. Separately,
 * appConnected updates the chat message that asked for the connection and lets the bot reply.
 */
import { randomUUID } from 'node:crypto';
import { connectedAppBlocks } from '@wemblix/client/integrations';
import { anApp, SAMPLE_TIME } from '@wemblix/client/testing';
import type { Connection, ConnectionCatalogItem } from '@wemblix/schema/integrations';
import { openAllowPage } from './allowPages';
import { notFound } from './notFound';
import type { World } from './world';

const APPS = [
  ...['Calendar', 'Mail', 'Notes', 'Gmail', 'Google Calendar', 'Google Drive', 'Slack'],
  ...['Photos', 'Parcels', 'Timesheets'],
];

/** The user's accounts in external apps. */
export function createConnections() {
  const apps = [
    ...APPS.map((name) => anApp({ name })),
    anApp({ name: 'Public holidays', noAuth: true }),
  ];
  const calendar: Connection = {
    id: 'connection-calendar',
    connectorId: 'composio',
    provider: 'calendar',
    displayName: 'Calendar',
    status: 'connected',
    capabilities: [],
    createdAt: SAMPLE_TIME,
  };
  const connections = new Map([[calendar.id, calendar]]);
  // Stores a changed copy under the same id, so objects handed out earlier keep their old values.
  // An unknown id throws.
  const change = (id: string, changes: Partial<Connection>): Connection => {
    const connection = connections.get(id);
    if (!connection) throw notFound('This connection is gone');
    const changed = { ...connection, ...changes };
    connections.set(id, changed);
    return changed;
  };
  // Pending and revoked accounts don't count. The provider of an account is compared with the slug
  // of the app, not with its name.
  const isConnected = ({ connectorId, slug }: ConnectionCatalogItem) =>
    [...connections.values()].some(
      (account) =>
        account.connectorId === connectorId &&
        account.provider === slug &&
        account.status === 'connected',
    );

  return {
    apps,
    // Computed on each call, so the flag follows sign-ins and revocations without being stored.
    catalog: () => apps.map((app) => ({ ...app, connected: isConnected(app) })),
    // The empty change returns the account as it is and reuses the error for unknown ids.
    find: (id: string) => change(id, {}),
    list: () => [...connections.values()],
    rename: (id: string, displayName: string) => change(id, { displayName }),
    /** Starts a sign-in on a consent page at the address of this server. */
    begin(
      app: Pick<Connection, 'connectorId' | 'provider' | 'displayName'>,
      address: string,
    ): { connectionId: string; authorizationUrl: string | null } {
      const isOpen = apps.some(({ slug, noAuth }) => slug === app.provider && noAuth);
      const connection: Connection = {
        ...app,
        id: randomUUID(),
        status: isOpen ? 'connected' : 'pending',
        capabilities: [],
        createdAt: new Date().toISOString(),
      };
      // Stored before the user decides, so that find can already report the pending state.
      connections.set(connection.id, connection);
      if (isOpen) return { connectionId: connection.id, authorizationUrl: null };
      const answer = (status: Connection['status']) => () => {
        // The account may be deleted while the page is still open. Without this check, a late
        // answer would throw in change.
        if (connections.has(connection.id)) change(connection.id, { status });
      };
      const path = openAllowPage(
        `May your bots use your ${app.displayName}?`,
        answer('connected'),
        answer('revoked'),
      );
      return { connectionId: connection.id, authorizationUrl: address + path };
    },
    /** Simulates that the user revokes the access in the external app. */
    revoke: (id: string) => connections.delete(id),
  };
}

interface ConnectedApp {
  botId: string;
  messageId?: string;
  connectorId?: string;
  provider: string;
}

/** Answers the bot that requested the connection. */
export function appConnected(world: World, spaceId: string, app: ConnectedApp) {
  const { botId, messageId, connectorId = '', provider } = app;
  const { thread } = world.chat({ botId }, spaceId);
  const message = thread.message(messageId);
  // With no matching message there is no card to update, but the bot still replies below.
  if (message) thread.edit(message.id, connectedAppBlocks(message.blocks, connectorId, provider));
  const text = 'Thank you, I have what I need.';
  thread.post({ role: 'bot', botId, blocks: [{ kind: 'text', text }] });
}
