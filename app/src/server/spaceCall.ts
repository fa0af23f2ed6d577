import type { ProcedureName, ProcedureReply } from '@wemblix/schema/contract';

import { selectedSpaceId } from '../session/spaceSelection';
import { type CallArguments, type RpcOptions, rpc } from './procedureCall';
import { captureApiRequestContext } from './requestContext';

/**
 * Calls procedures about one space, whichever is selected by then. For another than the selected one
 * a refusal leaves the selection alone.
 */
export const rpcIn =
  (spaceId: string | null | undefined): typeof rpc =>
  async <Name extends ProcedureName>(
    procedure: Name,
    ...[input, options]: CallArguments<Name, RpcOptions>
  ): Promise<ProcedureReply<Name>> => {
    const isOther = spaceId && spaceId !== selectedSpaceId();
    // No wait where it is selected: by then, another one may be.
    const own = isOther
      ? { requestContext: await captureApiRequestContext(spaceId), skipSpaceAuthRecovery: true }
      : undefined;
    const call = [input, { ...options, ...own }];
    return rpc(procedure, ...(call as CallArguments<Name, RpcOptions>));
  };
