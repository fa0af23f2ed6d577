/*
 * Manages the MCP servers that bots can use, including sign-in, assignments and the cards that ask
 * for approval. Health is not measured but derived from the host name, which also decides whether
 * a sign-in is needed. Later changes go through `changeServer`, which updates the stored object in
 * place and counts its revision.
 */
import { randomUUID } from 'node:crypto';
import { ORPCError } from '@orpc/server';
import type { ProcedureInput, ProcedureReply } from '@wemblix/schema/contract';
import type { McpServer } from '@wemblix/schema/integrations';
import type { MessageBlock } from '@wemblix/schema/thread';
import { openAllowPage } from './allowPages';
import { notFound } from './notFound';
import type { World } from './world';

/** MCP servers on this host require a sign-in. */
const PRIVATE_TOOLS_HOST = 'private.example';

/**
 * A server without an endpoint never needs a sign-in. Subdomains match too, such as
 * `tools.private.example`. A malformed endpoint makes `new URL` throw.
 */
const wantsSignIn = (endpoint: string | null) =>
  endpoint !== null && new URL(endpoint).hostname.endsWith(PRIVATE_TOOLS_HOST);

export function findServer(world: World, id: string): McpServer {
  const server = world.botContext.servers.find((other) => other.id === id);
  if (!server) throw notFound('This server is gone');
  return server;
}

/**
 * Returns the same object it was given, so callers needn't store it again. The revision is applied
 * after the changes and can't be overridden by them: 4 becomes 5 even if `changes` contains
 * another number.
 */
export function changeServer(server: McpServer, changes: Partial<McpServer>): McpServer {
  const { revision } = server;
  return Object.assign(server, changes, {
    revision: revision + 1,
    updatedAt: new Date().toISOString(),
  });
}

export const healthOf = (endpoint: string | null): McpServer['health'] => ({
  status: wantsSignIn(endpoint) ? 'error' : 'ok',
  message: null,
  toolCount: wantsSignIn(endpoint) ? null : 3,
  checkedAt: new Date().toISOString(),
});

export function createServer(
  world: World,
  spaceId: string,
  input: ProcedureInput<'mcp/servers/create'>,
): McpServer {
  // Compares the slug with all servers, whatever space they belong to.
  if (world.botContext.servers.some(({ slug }) => slug === input.slug))
    throw new ORPCError('CONFLICT', { message: 'There is a server of this name already' });
  const id = randomUUID();
  // A stdio server has a command but no endpoint or headers; for other transports it is the other
  // way round.
  const endpoint = input.transport === 'stdio' ? null : input.endpoint;
  const headers = input.transport === 'stdio' ? {} : (input.headers ?? {});
  // Of the headers only the names go into the record, not the values. Any header counts as a
  // secret. The health is computed before the call, so a malformed endpoint fails before the
  // server is added.
  world.botContext.addServer({
    id,
    spaceId,
    slug: input.slug,
    name: input.name,
    description: input.description,
    transport: input.transport,
    endpoint,
    command: input.transport === 'stdio' ? input.command : null,
    headerKeys: Object.keys(headers),
    hasSecret: Boolean(input.secret || Object.keys(headers).length),
    health: healthOf(endpoint),
    allBots: true,
  });
  return findServer(world, id);
}

/** Starts a sign-in on a consent page. */
export function beginSignIn(
  world: World,
  serverId: string,
  address: string,
): ProcedureReply<'mcp/oauth/begin'> {
  const server = findServer(world, serverId);
  // Checked before the host, so that a connected server isn't asked to sign in again.
  if (server.oauthStatus === 'connected') return { status: 'already_connected' };
  if (!wantsSignIn(server.endpoint)) return { status: 'authorization_not_requested' };
  // The changes are made in the callback, which reads `server.health` when it runs and so keeps
  // the other health fields as they are by then.
  const path = openAllowPage(`May your bots use ${server.name}?`, () =>
    changeServer(server, {
      oauthStatus: 'connected',
      health: { ...server.health, status: 'ok', toolCount: 3 },
    }),
  );
  return {
    status: 'authorization_required',
    sessionId: randomUUID(),
    authorizationUrl: address + path,
  };
}

/** Sets which bots may use the MCP server. */
export function limitServer(world: World, input: ProcedureInput<'mcp/servers/agents'>) {
  const { id, allBots, botIds = [] } = input;
  const server = changeServer(findServer(world, id), { allBots });
  const { assignments } = world.botContext;
  const others = assignments.filter(({ serverId }) => serverId !== id);
  // Replaces the contents of the shared array; assigning a new array to the local name would leave
  // the world unchanged. Old assignments of this server go first, so leaving out `botIds` removes
  // them all.
  assignments.splice(0, assignments.length, ...others);
  for (const botId of botIds) world.botContext.assign(botId, id);
  return { server, assignments: assignments.filter(({ serverId }) => serverId === id) };
}

/** Updates the card in which a bot requested an MCP server. */
export function updateToolRequestCard(
  world: World,
  { serverId, threadId }: ProcedureInput<'mcp/assignments/approve'>,
  status: 'connected' | 'dismissed',
) {
  const thread = world.threadWithId(threadId);
  const isAbout = (block: MessageBlock) =>
    block.kind === 'mcp_approval' && block.serverId === serverId;
  // Does nothing if the thread is gone. Editing during the loop works because `edit` replaces an
  // entry at its own index and never changes the length. Messages without a matching card are
  // skipped, so they cause no update events.
  for (const { id, blocks } of thread?.messages() ?? [])
    if (blocks.some(isAbout))
      thread?.edit(
        id,
        blocks.map((block) => (isAbout(block) ? ({ ...block, status } as MessageBlock) : block)),
      );
}
