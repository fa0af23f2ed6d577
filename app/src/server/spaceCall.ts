import type { ProcedureName, ProcedureReply } from '@wemblix/schema/contract';

import { selectedSpaceId } from '../session/spaceSelection';
import { type CallArguments, type RpcOptions, rpc } from './procedureCall';
import { captureApiRequestContext } from './requestContext';

/** Calls procedures about one space. A refusal leaves session and selection alone. */
export const rpcAbout =
  (spaceId: string): typeof rpc =>
  async <Name extends ProcedureName>(
    procedure: Name,
    ...[input, options]: CallArguments<Name, RpcOptions>
  ): Promise<ProcedureReply<Name>> => {
    const requestContext = await captureApiRequestContext(spaceId);
    const call = [input, { ...options, requestContext }] as CallArguments<Name, RpcOptions>;
    return rpc(procedure, ...call);
  };

/**
 * The same, whichever space is selected by then. For the selected one, a refusal is settled as usual,
 * and nothing waits: by then, another one may be selected.
 */
export const rpcIn =
  (spaceId: string | null | undefined): typeof rpc =>
  (procedure, ...call) =>
    spaceId && spaceId !== selectedSpaceId()
      ? rpcAbout(spaceId)(procedure, ...call)
      : rpc(procedure, ...call);
