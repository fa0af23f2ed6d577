import {
  createModelConnection,
  type ModelCall,
  type ModelConnectionController,
  type ModelConnectionState,
  type SignInState,
} from '@wemblix/client/models';
import { router, useNavigation } from 'expo-router';
import { useState, useSyncExternalStore } from 'react';

import { announce } from '../platform/announce';
import { openExternalAddress } from '../platform/externalAddress';
import { settingsRpc } from '../settings/settingsRpc';
import { useLeaveScreen } from '../ui/leaveScreen';
import type { ModelConnectionRequest } from './pickerRequests';

/** What every part of the connection's screen is given. */
export interface ConnectionProps {
  controller: ModelConnectionController;
  state: ModelConnectionState;
  signIn: SignInState;
  /** Something is being saved or signed in to: the form waits. */
  busy: boolean;
}

export function useModelConnection(request: ModelConnectionRequest): ConnectionProps {
  const navigation = useNavigation();
  const leave = useLeaveScreen();
  const [controller] = useState(() => {
    const { provider, baseUrl, credentialId, makeDefault = false, target, onConnected } = request;
    return createModelConnection({
      provider,
      baseUrl,
      credentialId,
      makeDefault,
      scope: target.scope,
      call: settingsRpc(target) as ModelCall,
      announce,
      openAddress: openExternalAddress,
      async goOn(modelId, id) {
        if (!onConnected || !modelId) return false;
        // Whoever has left is not taken anywhere.
        if (!navigation.isFocused()) return true;
        const next = await onConnected({ provider, modelId, credentialId: id });
        if (!next) leave();
        else if (navigation.isFocused()) router.replace(next);
        return true;
      },
      leave,
    });
  });
  const state = useSyncExternalStore(controller.subscribe, controller.getSnapshot);
  const signIn = useSyncExternalStore(controller.signIn.subscribe, controller.signIn.getSnapshot);
  return { controller, state, signIn, busy: state.action !== null || signIn.starting };
}
