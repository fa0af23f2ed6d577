import { conversationKey } from '@wemblix/client/chats';

import {
  liveSavedChatsScope,
  readSavedThread,
  savedChatsScope,
  writeSavedThread,
} from '../../chats/savedChats';
import type { ThreadHistory } from './threadHistory';

/** A conversation that changes all the time is saved when it has been quiet for so long. */
const SAVE_DELAY_MS = 600;

/** Shows the copy of the device, until there is something newer. */
export async function showSavedThread(history: ThreadHistory): Promise<void> {
  const asked = history.captureScope();
  const scope = await savedChatsScope();
  const saved = scope && readSavedThread(scope, conversationKey(history.target));
  if (saved && asked.isCurrent() && !history.latest()) history.showSaved(saved, asked);
}

/** Saves what the screen shows, if it still belongs to the session that the app is in. */
async function saveThread(history: ThreadHistory): Promise<void> {
  const origin = history.snapshotOrigin();
  const scope = origin.isCurrent() ? await liveSavedChatsScope() : null;
  // The conversation may have been cleared meanwhile: what counts is what it holds now.
  const snapshot = history.latest();
  if (scope && snapshot && origin.isCurrent() && isWhole(history))
    writeSavedThread(scope, conversationKey(history.target), snapshot);
}

/** Around a message that was jumped to, others are missing; and the copy itself needs no copy. */
function isWhole(history: ThreadHistory): boolean {
  const { pinned, showingSaved } = history.view();
  return !pinned && !showingSaved;
}

/** Keeps the copy of the device up to date until the returned function is called. */
export function keepThreadSaved(history: ThreadHistory): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const save = () => {
    timer = undefined;
    void saveThread(history);
  };
  const unsubscribe = history.subscribe(() => {
    if (!history.latest() || !isWhole(history)) return;
    clearTimeout(timer);
    timer = setTimeout(save, SAVE_DELAY_MS);
  });
  return () => {
    unsubscribe();
    if (timer === undefined) return;
    clearTimeout(timer);
    save();
  };
}
