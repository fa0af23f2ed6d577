import { errorStatus } from '@wemblix/client/server';
import { isIdentityConfirmationRequired } from '@wemblix/schema/account';
import type { ProcedureName, ProcedureReply } from '@wemblix/schema/contract';

import { selectedSpaceId } from '../session/spaceSelection';
import { type CallArguments, type RpcOptions, rpc } from './procedureCall';
import { captureApiRequestContext } from './requestContext';

/** The current space and all others. None is named in asking: it may be the one that is gone. */
export async function listSpaces() {
  const requestContext = await captureApiRequestContext(null);
  const { current, spaces } = await rpc('spaces/list', undefined, { requestContext });
  return [current, ...spaces] as const;
}

/**
 * Calls procedures about one space. When that is refused, either the space or the session is gone: the
 * list of all spaces tells, and whoever shows them hears of it before the caller fails.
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
 * The same, whichever space is selected by then; by default the one that is selected now. For the selected
 * one, a refusal is settled as usual, and nothing waits: by then, another one may be selected.
 */
export function rpcIn(spaceId?: string | null): typeof rpc {
  const ownSpaceId = spaceId || selectedSpaceId();
  return (procedure, ...call) =>
    ownSpaceId && ownSpaceId !== selectedSpaceId()
      ? rpcAbout(ownSpaceId)(procedure, ...call)
      : rpc(procedure, ...call);
}
