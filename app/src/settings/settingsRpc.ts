import { type SettingsTarget, settingsTarget } from '@wemblix/client/spaces';
import type { ProcedureName, ProcedureReply } from '@wemblix/schema/contract';
import { useState } from 'react';

import { type CallArguments, type RpcOptions, rpc } from '../server/procedureCall';
import { captureApiRequestContext } from '../server/requestContext';
import { shownSpaceId } from '../session/spaceSelection';

/** Calls the server about what a settings screen changes, whichever space is selected meanwhile. */
export const settingsRpc = (target: SettingsTarget): typeof rpc =>
  target.scope === 'account' ? rpc : spaceRpc(target.spaceId);

const spaceRpc =
  (spaceId: string) =>
  async <Name extends ProcedureName>(
    procedure: Name,
    ...[input, options]: CallArguments<Name, RpcOptions>
  ): Promise<ProcedureReply<Name>> => {
    const requestContext = await captureApiRequestContext(spaceId);
    const call = [input, { ...options, requestContext }] as CallArguments<Name, RpcOptions>;
    return rpc(procedure, ...call);
  };

/** Calls the server about the space in which this screen was opened, whichever is selected later. */
export const useOpenedSpaceRpc = (): typeof rpc =>
  useState(() => settingsRpc(settingsTarget(shownSpaceId())))[0];
