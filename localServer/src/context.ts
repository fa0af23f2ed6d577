import type { IncomingHttpHeaders } from 'node:http';
import { implement, ORPCError } from '@orpc/server';
import { appContract } from '@wemblix/schema/contract';
import type { Account } from './accounts';
import type { BotWork } from './botWork';
import type { World } from './world';

interface Context {
  headers: IncomingHttpHeaders;
  /** Undefined without a valid session. */
  caller: { account: Account; world: World; work: BotWork } | undefined;
}
/** User and space of a request. */
export interface Place {
  world: World;
  work: BotWork;
  spaceId: string;
}

/** For procedures that require no session. */
export const anybody = implement(appContract).$context<Context>();

/** For all other procedures: requires a session and resolves the space. */
export const signedIn = anybody.use(({ context: { headers, caller }, next }) => {
  const spaceId = headers['x-wemblet-space-id'] ?? [...(caller?.world.spaces.keys() ?? [])][0];
  const space = caller?.world.spaces.get(String(spaceId));
  if (!caller || !space) throw new ORPCError('UNAUTHORIZED');
  return next({ context: { ...caller, space, spaceId: space.id } });
});

export const done = { ok: true } as const;
