import type { ProcedureName, ProcedureReply } from '@wemblix/schema/contract';

import { selectedSpaceId } from '../session/spaceSelection';
import { type CallArguments, type RpcOptions, rpc } from './procedureCall';
import { captureApiRequestContext } from './requestContext';

/** What makes a call go to a space other than the selected one, which stays selected all the same. */
export async function optionsForSpace(
  spaceId: string | null | undefined,
): Promise<RpcOptions | undefined> {
  if (!spaceId || spaceId === selectedSpaceId()) return undefined;
  return {
    requestContext: await captureApiRequestContext(spaceId),
    skipSpaceAuthRecovery: true,
  };
}

/** Calls procedures about one space, whichever is selected by then. */
export const rpcIn =
  (spaceId: string | null | undefined): typeof rpc =>
  async <Name extends ProcedureName>(
    procedure: Name,
    ...[input, options]: CallArguments<Name, RpcOptions>
  ): Promise<ProcedureReply<Name>> => {
    const call = [input, { ...options, ...(await optionsForSpace(spaceId)) }];
    return rpc(procedure, ...(call as CallArguments<Name, RpcOptions>));
  };
