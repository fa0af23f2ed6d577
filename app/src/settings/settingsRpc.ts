import { type SettingsTarget, settingsTarget } from '@wemblix/client/spaces';
import { useState } from 'react';

import { rpc } from '../server/procedureCall';
import { rpcAbout } from '../server/spaceCall';
import { shownSpaceId } from '../session/spaceSelection';

/** Calls the server about what a settings screen changes, whichever space is selected meanwhile. */
export const settingsRpc = (target: SettingsTarget): typeof rpc =>
  target.scope === 'account' ? rpc : rpcAbout(target.spaceId);

/** Calls the server about the space in which this screen was opened, whichever is selected later. */
export const useOpenedSpaceRpc = (): typeof rpc =>
  useState(() => settingsRpc(settingsTarget(shownSpaceId())))[0];
