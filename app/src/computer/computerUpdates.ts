import { createComputerUpdates } from '@wemblix/client/computer';
import { findChat } from '@wemblix/client/inbox';
import { isUnauthorizedError } from '@wemblix/client/server';

import { getSearchInbox } from '../chats/chatDirectory';
import { rpc } from '../server/procedureCall';
import { rpcIn } from '../server/spaceCall';
import { loadSessionToken } from '../session/sessionToken';
import { spaceSelectionSeq } from '../session/spaceSelection';

/** The updates and recoveries of computers that run now, followed from every screen. */
export const computerUpdates = createComputerUpdates({
  async list() {
    // The first screen is open before it is known that somebody has to sign in.
    if (!(await loadSessionToken())) return [];
    const selections = spaceSelectionSeq();
    try {
      return await rpc('computer/updates');
    } catch (error) {
      // Refused for the space that was just left: the next look is at the new one.
      if (isUnauthorizedError(error) && spaceSelectionSeq() !== selections)
        throw new Error('Space changed', { cause: error });
      throw error;
    }
  },
  start: (botId, action) =>
    rpcIn(findChat(getSearchInbox(), 'bot', botId)?.spaceId)(`computer/${action}`, { botId }),
  dismiss: (id) => rpc('computer/dismissUpdate', { id }),
});
