import {
  foldPeerReplies,
  jumpTargetId,
  openThreadWindow,
  peerExchangeLines,
} from '@wemblix/client/thread';
import type { ThreadMessage } from '@wemblix/schema/thread';

import type { ThreadListScroll } from '../list/listScroll';
import type { PinnedWindow, ThreadHistory } from './threadHistory';
import { refreshThread } from './threadStream';

const foldOf = (messages: ThreadMessage[]) =>
  foldPeerReplies(messages, { includePeerReceipts: true });

/**
 * Shows the messages around one of them. A message that is gone leads to the newest ones. Fails when
 * the server does not answer; what was shown then stays.
 */
export async function applyThreadMessageJump(
  history: ThreadHistory,
  messageId: string,
  expandPeerMarker: (messageId: string) => void,
): Promise<void> {
  const { target } = history;
  const asked = history.captureScope();
  const epoch = history.historyEpoch();
  const jump = history.beginJump();
  const meanwhile = history.recordEvents();
  try {
    const [fetched, page] = await Promise.all([
      history.rpc('threads/get', target),
      history.rpc('threads/messages', { ...target, around: { messageId } }),
    ]);
    if (!asked.isCurrent() || history.historyEpoch() !== epoch || history.jumpGeneration() !== jump)
      return;
    const newest = meanwhile.applyTo(fetched);
    if (!page.messages.some(({ id }) => id === messageId)) {
      history.leaveWindow();
      history.commitFetched(newest, asked);
      return;
    }
    const newestFrom = fetched.olderCursor ?? 0;
    const { snapshot: opened, newerCursor } = openThreadWindow(newest, page);
    const snapshot = meanwhile.applyTo(opened, newestFrom);
    const shownId = shownAs(messageId, page.messages);
    const marker = foldOf(snapshot.messages).markerOf.get(shownId);
    if (marker) expandPeerMarker(marker);
    history.showWindow(snapshot, { jump, messageId: shownId, newerCursor }, asked, newestFrom);
  } finally {
    meanwhile.end();
  }
}

/** A talk between bots is one line, which stands at its first message. */
function shownAs(messageId: string, messages: ThreadMessage[]): string {
  const fold = foldOf(messages);
  const id = jumpTargetId(fold, messageId);
  return peerExchangeLines(fold).lineOf.get(id) ?? id;
}

/** Back from older messages to the newest ones. */
export function showLatestThread(history: ThreadHistory, scroll: ThreadListScroll): void {
  const { pinned } = history.view();
  history.leaveWindow();
  scroll.jumpToLatest();
  // What is left may be a handful: the newest page lies further up, and was not loaded meanwhile.
  if (pinned) refreshThread(history).catch(() => {});
}

/** The last failure stands at the newest end: not below older messages. */
export const liveEndRunError = <RunError>(
  runError: RunError | undefined,
  pinned: PinnedWindow | undefined,
): RunError | undefined => (typeof pinned?.newerCursor === 'number' ? undefined : runError);
