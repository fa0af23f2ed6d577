import type { IncomingHttpHeaders } from 'node:http';
import { implement, ORPCError } from '@orpc/server';
import { aMe } from '@wemblix/client/testing';
import { appContract } from '@wemblix/schema';
import type { Account, Accounts } from './accounts';
import type { World } from './world';

interface Context {
  account: Account | undefined;
  headers: IncomingHttpHeaders;
}

/** The procedures that this server knows; a call of any other is answered as by an older server. */
export function createProcedures(world: World, _accounts: Accounts) {
  const server = implement(appContract).$context<Context>();
  /** What every procedure but `health` asks first: who is calling, and in which space? */
  const signedIn = server.middleware(({ context, next }) => {
    const { account, headers } = context;
    const spaceId = String(headers['x-wemblet-space-id'] ?? 'space-home');
    if (!account || !world.spaces.has(spaceId)) throw new ORPCError('UNAUTHORIZED');
    return next({ context: { account, spaceId } });
  });
  const { me } = server.use(signedIn);

  return {
    health: server.health.handler(() => ({ ok: true, version: '1.0.0' })),
    me: me.handler(({ context: { account, spaceId } }) =>
      aMe({ userId: account.userId, email: account.email, name: account.name, spaceId }),
    ),
  };
}
