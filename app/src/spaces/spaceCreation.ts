import {
  createNewSpaceOnce,
  type NewSpaceAttempts,
  type NewSpaceRequest,
} from '@wemblix/client/spaces';
import { t } from '@wemblix/i18n';

import { showAlert } from '../platform/alerts';
import type { rpc } from '../server/procedureCall';
import { selectSpace } from '../session/spaceSelection';
import { returnHome } from '../ui/leaveScreen';

/** A server that makes a whole team may take its time. */
const CREATION_TIMEOUT_MS = 60_000;

export interface MadeSpace {
  id: string;
  /** Empty where it can't be told. */
  leaderBotId: string;
  leaderName: string;
}

/** Makes a space with its team, at most once for all tries of a screen. */
export async function createSpace(
  call: typeof rpc,
  attempts: NewSpaceAttempts,
  request: NewSpaceRequest,
): Promise<MadeSpace> {
  const { id, leaderBotId } = await createNewSpaceOnce(
    attempts,
    {
      list: () => call('spaces/list'),
      create: (input) => call('spaces/createWithTeam', input, { timeoutMs: CREATION_TIMEOUT_MS }),
    },
    request,
  );
  return { id, leaderBotId, leaderName: request.leader.name };
}

/** Goes to the new space, and there to its leader. The screen that made it is gone then. */
export async function enterNewSpace(
  { id, leaderBotId, leaderName }: MadeSpace,
  isStillInFront: () => boolean,
): Promise<void> {
  const isSelected = await selectSpace(id).catch(() => false);
  if (!isStillInFront()) return;
  if (!isSelected)
    void showAlert(t('Space created'), t('It could not be opened. Try again from the sidebar.'));
  const params = { botId: leaderBotId, name: leaderName };
  returnHome(isSelected && leaderBotId ? { pathname: '/thread', params } : undefined);
}
