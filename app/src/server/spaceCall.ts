import { errorStatus } from '@wemblix/client/server';
import { isIdentityConfirmationRequired } from '@wemblix/schema/account';
import type { ProcedureName, ProcedureReply } from '@wemblix/schema/contract';

import { selectedSpaceId } from '../session/spaceSelection';
import { type CallArguments, type RpcOptions, rpc } from './procedureCall';
import { captureApiRequestContext } from './requestContext';

/** Returns all spaces, the current one first. The request has no space, since that may be deleted. */
export async function listSpaces() {
  const requestContext = await captureApiRequestContext(null);
  const { current, spaces } = await rpc('spaces/list', undefined, { requestContext });
  return [current, ...spaces] as const;
}

/**
 * Returns an `rpc` for one space. A 401 means that the space or the session is gone: refetching all
 * spaces shows which, and updates the directory before the call rejects.
 */
export const rpcAbout =
  (spaceId: string): typeof rpc =>
  async <Name extends ProcedureName>(
    procedure: Name,
    ...[input, options]: CallArguments<Name, RpcOptions>
  ): Promise<ProcedureReply<Name>> => {
    const requestContext = await captureApiRequestContext(spaceId);
    const call = [input, { ...options, requestContext }] as CallArguments<Name, RpcOptions>;
    return rpc(procedure, ...call).catch(async (error) => {
      if (errorStatus(error) === 401 && !isIdentityConfirmationRequired(error))
        await rpc('spaces/list').catch(() => {});
      throw error;
    });
  };

/**
 * Returns an `rpc` for one space, by default the one selected now, even if another one is selected
 * later. While the space is selected, this is the plain `rpc`, with its usual handling of a 401.
 */
export function rpcIn(spaceId?: string | null): typeof rpc {
  const ownSpaceId = spaceId || selectedSpaceId();
  return (procedure, ...call) =>
    ownSpaceId && ownSpaceId !== selectedSpaceId()
      ? rpcAbout(ownSpaceId)(procedure, ...call)
      : rpc(procedure, ...call);
}
