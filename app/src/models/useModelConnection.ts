/*
 * Backs the screen on which a model provider is connected. One controller is created per mounted
 * screen and wired to the settings RPC, the clipboard, the external page and navigation. Its two
 * stores, connection and sign-in, are read separately: the first feeds the editor's draft and the
 * second locks saving while a sign-in starts. An open sign-in ticket is also kept in a return
 * record, so that `load` can pick it up again after a restart.
 */
import {
  createModelConnection,
  isConnectionComplete,
  type ModelCall,
  type ModelConnectionController,
  type ModelConnectionState,
  type SignInState,
} from '@wemblix/client/models';
import type { ModelOAuthBegin } from '@wemblix/schema/models';
import { router, useNavigation } from 'expo-router';
import { useEffect, useState, useSyncExternalStore } from 'react';

import { announce } from '../platform/announce';
import { isAppInForeground } from '../platform/appForeground';
import { copyText } from '../platform/clipboard';
import { openExternalAddress } from '../platform/externalAddress';
import { returnRecord } from '../session/returnRecord';
import { settingsRpc } from '../settings/settingsRpc';
import { useEditor } from '../ui/editor';
import { useLatestActions } from '../ui/latestActions';
import type { ModelConnectionRequest } from './pickerRequests';

/** Props of all parts of the connection screen. */
export interface ConnectionProps {
  controller: ModelConnectionController;
  state: ModelConnectionState;
  signIn: SignInState;
  editor: ReturnType<typeof useEditor>;
  /** True while saving or signing in. */
  busy: boolean;
  /** Loads the connection, and continues a sign-in if Android has ended the app meanwhile. */
  load: () => Promise<void>;
}

export function useModelConnection(request: ModelConnectionRequest): ConnectionProps {
  const navigation = useNavigation();
  const { goOn } = useLatestActions({
    async goOn(modelId: string, credentialId: string): Promise<boolean> {
      const { provider, onConnected } = request;
      // False means there is nowhere to go on to: no callback was given, or the model id is empty.
      if (!onConnected || !modelId) return false;
      // The user has left the screen.
      if (!navigation.isFocused()) return true;
      const next = await onConnected({ provider, modelId, credentialId });
      // Without a next route, the editor leaves with no navigation of its own.
      editor.leave(next ? () => router.replace(next) : undefined);
      return true;
    },
  });
  // The initializer runs once per mount, so later changes to these fields of `request` don't reach
  // the controller.
  const [controller] = useState(() => {
    const { provider, baseUrl, credentialId, makeDefault = false, target } = request;
    return createModelConnection({
      provider,
      baseUrl,
      credentialId,
      makeDefault,
      scope: target.scope,
      call: settingsRpc(target) as ModelCall,
      announce,
      async openPage(ticket) {
        // The page covers the code that it asks for.
        if (ticket.mode === 'device-code') await copyText(ticket.userCode).catch(() => {});
        // Runs even if copying failed, since that rejection is swallowed above.
        await openExternalAddress(ticket.verificationUri);
      },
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
  });

  const [openLogin] = useState(() => {
    const { provider, credentialId, target } = request;
    // Part of the record's name, so a ticket is only resumed for the same provider, credential and
    // target. A missing `credentialId` becomes null in the array.
    const connection = JSON.stringify([provider, credentialId, target]);
    return returnRecord<ModelOAuthBegin>(`model sign-in ${connection}`);
  });
  const { ticket } = signIn;
  useEffect(() => {
    if (!ticket) return undefined;
    void openLogin.save(ticket);
    return () => {
      // The cleanup runs when the ticket changes and on unmount. If the screen goes away in the
      // background while this ticket is still current, the record must stay, or `load` could not
      // continue the sign-in.
      const hasEnded = controller.signIn.getSnapshot().ticket !== ticket;
      if (hasEnded || isAppInForeground()) void openLogin.forget();
    };
  }, [controller, openLogin, ticket]);
  const load = async () => {
    // Must come first, because the check of `me` below reads the state that it loads.
    await controller.load();
    const opened = await openLogin.load();
    if (opened && controller.getSnapshot().me && navigation.isFocused())
      void controller.signIn.start(opened);
  };
  return { controller, state, signIn, editor, busy: editor.busy || signIn.starting, load };
}
