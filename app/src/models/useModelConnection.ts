import {
  createModelConnection,
  isConnectionComplete,
  type ModelCall,
  type ModelConnectionController,
  type ModelConnectionState,
  type SignInState,
} from '@wemblix/client/models';
import { redactSecrets } from '@wemblix/client/monitoring';
import { errorStatus } from '@wemblix/client/server';
import { router, useNavigation } from 'expo-router';
import { useState, useSyncExternalStore } from 'react';

import { useI18n } from '../appearance/language';
import { announce } from '../platform/announce';
import { openExternalAddress } from '../platform/externalAddress';
import { settingsRpc } from '../settings/settingsRpc';
import { useEditor } from '../ui/editor';
import { useLatestActions } from '../ui/latestActions';
import type { ModelConnectionRequest } from './pickerRequests';

/** What every part of the connection's screen is given. */
export interface ConnectionProps {
  controller: ModelConnectionController;
  state: ModelConnectionState;
  signIn: SignInState;
  editor: ReturnType<typeof useEditor>;
  /** Something is being saved or signed in to: the form waits. */
  busy: boolean;
}

export function useModelConnection(request: ModelConnectionRequest): ConnectionProps {
  const { t } = useI18n();
  const navigation = useNavigation();
  const { goOn } = useLatestActions({
    async goOn(modelId: string, credentialId: string): Promise<boolean> {
      const { provider, onConnected } = request;
      if (!onConnected || !modelId) return false;
      // Whoever has left is not taken anywhere.
      if (!navigation.isFocused()) return true;
      const next = await onConnected({ provider, modelId, credentialId });
      editor.leave(next ? () => router.replace(next) : undefined);
      return true;
    },
  });
  const [controller] = useState(() => {
    const { provider, baseUrl, credentialId, makeDefault = false, target } = request;
    return createModelConnection({
      provider,
      baseUrl,
      credentialId,
      makeDefault,
      scope: target.scope,
      call: redactRefusedKey(settingsRpc(target) as ModelCall),
      announce,
      openAddress: openExternalAddress,
      goOn,
    });
  });
  const state = useSyncExternalStore(controller.subscribe, controller.getSnapshot);
  const signIn = useSyncExternalStore(controller.signIn.subscribe, controller.signIn.getSnapshot);
  const editor = useEditor({
    draft: state.form,
    saved: state.savedForm,
    canSave: isConnectionComplete(state) && !signIn.starting,
    save: () => controller.connect(),
    failure: t('Could not connect this provider'),
  });
  return { controller, state, signIn, editor, busy: editor.busy || signIn.starting };
}

/** A refusal may quote the typed key, which the screen otherwise hides. */
const redactRefusedKey =
  (call: ModelCall): ModelCall =>
  (procedure, input, options) =>
    call(procedure, input, options).catch((error) => {
      const { apiKey } = Object(input);
      const isRefusal = errorStatus(error) !== undefined;
      if (apiKey && isRefusal) error.message = redactSecrets(error.message, [apiKey]);
      throw error;
    });
