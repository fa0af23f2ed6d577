import {
  foldPeerReplies,
  jumpTargetId,
  openThreadWindow,
  threadTranscript,
} from '@wemblix/client/thread';

import type { ThreadListScroll } from '../list/listScroll';
import type { PinnedWindow, ThreadHistory } from './threadHistory';
import { refreshThread } from './threadStream';

/**
 * Shows the messages around one of them, or the latest messages if it no longer exists. Rejects if
 * a request fails, and then leaves the view unchanged.
 */
export async function applyThreadMessageJump(
  history: ThreadHistory,
  messageId: string,
  expandPeerMarker: (messageId: string) => void,
): Promise<void> {
  const { target } = history;
  const scope = history.captureScope();
  const epoch = history.historyEpoch();
  const jump = history.beginJump();
  const meanwhile = history.recordEvents();
  try {
    const [fetched, page] = await Promise.all([
      history.rpc('threads/get', target),
      history.rpc('threads/messages', { ...target, around: { messageId } }),
    ]);
    if (!scope.isCurrent() || history.historyEpoch() !== epoch || history.jumpGeneration() !== jump)
      return;
    const newest = meanwhile.applyTo(fetched);
    if (!page.messages.some(({ id }) => id === messageId)) {
      history.leaveWindow();
      history.commitFetched(newest, scope);
      return;
    }
    // The page was loaded at another time than the newest messages.
    const newestFrom = Math.max(fetched.olderCursor ?? 0, (page.messages.at(-1)?.seq ?? -1) + 1);
    const { snapshot: opened, newerCursor } = openThreadWindow(newest, page);
    const snapshot = meanwhile.applyTo(opened, newestFrom);
    const fold = foldPeerReplies(snapshot.messages, { includePeerReceipts: true });
    const targetId = jumpTargetId(fold, messageId);
    // An exchange between bots is a single row.
    const { lineOf } = threadTranscript(snapshot.messages, Boolean(target.groupId));
    const shownId = lineOf.get(targetId) ?? targetId;
    const marker = fold.markerOf.get(shownId);
    if (marker) expandPeerMarker(marker);
    history.showWindow(snapshot, { jump, messageId: shownId, newerCursor }, scope, newestFrom);
  } finally {
    meanwhile.end();
  }
}

export function showLatestThread(history: ThreadHistory, scroll: ThreadListScroll): void {
  const { pinned } = history.view();
  history.leaveWindow();
  scroll.jumpToLatest();
  // Only a few messages may remain, and the newest page wasn't refreshed in the meantime.
  if (pinned) refreshThread(history, scroll).catch(() => {});
}

/** Hides the run error while older messages are shown, since it belongs below the latest one. */
export const liveEndRunError = <RunError>(
  runError: RunError | undefined,
  pinned: PinnedWindow | undefined,
): RunError | undefined => (typeof pinned?.newerCursor === 'number' ? undefined : runError);
