import { conversationKey } from '@wemblix/client/chats';

import {
  liveSavedChatsScope,
  readSavedThread,
  savedChatsScope,
  writeSavedThread,
} from '../../chats/savedChats';
import type { ThreadHistory } from './threadHistory';

/** Debounce delay for saving. */
const SAVE_DELAY_MS = 600;

/** Shows the saved copy, unless messages have already been loaded. */
export async function showSavedThread(history: ThreadHistory): Promise<void> {
  const asked = history.captureScope();
  const scope = await savedChatsScope();
  const saved = scope && readSavedThread(scope, conversationKey(history.target));
  if (saved && asked.isCurrent() && !history.latest()) history.showSaved(saved, asked);
}

/** Saves the conversation, unless the session or server has changed. */
async function saveThread(history: ThreadHistory): Promise<void> {
  const origin = history.snapshotOrigin();
  const scope = origin.isCurrent() ? await liveSavedChatsScope() : null;
  // Read only now, because the conversation may have been cleared during the wait.
  const snapshot = history.latest();
  if (scope && snapshot && origin.isCurrent() && isWhole(history))
    writeSavedThread(scope, conversationKey(history.target), snapshot);
}

/** False for a page around a jump target, which has gaps, and for the saved copy itself. */
function isWhole(history: ThreadHistory): boolean {
  const { pinned, showingSaved } = history.view();
  return !pinned && !showingSaved;
}

/** Saves the conversation after changes. Returns a function that saves the last ones and stops. */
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
