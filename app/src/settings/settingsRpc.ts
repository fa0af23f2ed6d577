import { type SettingsTarget, settingsTarget } from '@wemblix/client/spaces';
import { useState } from 'react';

import { rpc } from '../server/procedureCall';
import { rpcAbout } from '../server/spaceCall';
import { shownSpaceId } from '../session/spaceSelection';

/** Returns an `rpc` function for the space of a settings screen, whichever one is selected. */
export const settingsRpc = (target: SettingsTarget): typeof rpc =>
  target.scope === 'account' ? rpc : rpcAbout(target.spaceId);

/** Returns an `rpc` function for the space in which this screen was opened. */
export const useOpenedSpaceRpc = (): typeof rpc =>
  useState(() => settingsRpc(settingsTarget(shownSpaceId())))[0];
