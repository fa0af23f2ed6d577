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

/** Creating a whole team may take long. */
const CREATION_TIMEOUT_MS = 60_000;

export interface MadeSpace {
  id: string;
  /** Empty if unknown. */
  leaderBotId: string;
  leaderName: string;
}

/** Creates a space with its team. Retries with the same `attempts` don't create another one. */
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

/** Selects the new space, and replaces the screen with the leader's chat. */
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
