import { createComputerUpdates } from '@wemblix/client/computer';
import { findChat } from '@wemblix/client/inbox';
import { isUnauthorizedError } from '@wemblix/client/server';

import { getSearchInbox } from '../chats/chatDirectory';
import { rpc } from '../server/procedureCall';
import { rpcIn } from '../server/spaceCall';
import { loadSessionToken } from '../session/sessionToken';
import { spaceSelectionSeq } from '../session/spaceSelection';

/** Running updates and recoveries of all computers, shared by all screens. */
export const computerUpdates = createComputerUpdates({
  async list() {
    // The first screen may mount before the app redirects to sign-in.
    if (!(await loadSessionToken())) return [];
    const selections = spaceSelectionSeq();
    try {
      return await rpc('computer/updates');
    } catch (error) {
      // The error belongs to the previous space. Rethrow it as a temporary one, so that polling
      // continues.
      if (isUnauthorizedError(error) && spaceSelectionSeq() !== selections)
        throw new Error('Space changed', { cause: error });
      throw error;
    }
  },
  start: (botId, action) =>
    rpcIn(findChat(getSearchInbox(), 'bot', botId)?.spaceId)(`computer/${action}`, { botId }),
  dismiss: (id) => rpc('computer/dismissUpdate', { id }),
});
