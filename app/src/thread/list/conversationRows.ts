import { chatUserBubbleColors } from '@wemblix/client/avatars';

import { useI18n } from '../../appearance/language';
import type { KnownBot, MessageThread } from '../../messages/messageProps';
import { useScreenReader } from '../../platform/screenReader';
import { useCallAudioBusy } from '../../voice/callAudioHold';
import type { OpenConversation } from '../history/openConversation';
import { useSameValue } from '../sameValue';
import type { ThreadFacts } from '../threadFacts';
import { type ThreadRow, useThreadRows } from './threadRows';
import { useUnreadPlace } from './unreadPlace';

const NO_ROWS: readonly ThreadRow[] = [];

const faceOf = <Face extends Omit<KnownBot, 'id'>>({ name, color, avatarSet }: Face) => ({
  name,
  color,
  avatarSet: avatarSet as Face['avatarSet'],
});

/** Returns the rows of a conversation, and the props that all rows share. */
export function useConversationRows(
  conversation: OpenConversation,
  facts: ThreadFacts,
  columnWidth: number,
): { thread: MessageThread; rows: readonly ThreadRow[] } {
  const { target, spaceId, userId, readOnly, view, readView, roster, transcript } = conversation;
  const { snapshot, showingSaved } = view;
  const { currentBot, titleBot, displayName, members, status } = facts;
  const { t } = useI18n();
  const onCall = useCallAudioBusy();
  // Omits the other fields of bots, which change often and would rerender all rows.
  const thread = useSameValue<MessageThread>({
    ...target,
    spaceId,
    botName: target.groupId ? t('Bot') : displayName,
    bots: roster.bots.map((bot) => ({ id: bot.id, ...faceOf(bot) })),
    members: members?.map((member) => ({ botId: member.botId, ...faceOf(member) })),
    showBotSenderName: transcript.showBotSenderName,
    readOnly,
    onCall,
    userBubble: titleBot && chatUserBubbleColors(titleBot.color, titleBot.id),
    columnWidth,
    isHeard: useScreenReader(),
  });
  const rows = useThreadRows({
    snapshot,
    showingSaved,
    isWindow: view.pinned !== undefined,
    // `status` covers all chats of a bot, `threadStatus` only its own.
    waitingBotIds: roster.bots
      .filter(({ status, threadStatus }) =>
        target.groupId
          ? status === 'waiting_input' && threadStatus !== 'waiting_input'
          : threadStatus === 'waiting_input',
      )
      .map(({ id }) => id),
    transcript,
    thread,
    userId,
    currentBot,
    currentBotStatus: status,
    readSeq: readView.readSeq,
    markedUnreadMessageId: readView.markedUnreadMessageId,
    t,
  });
  const isPlaced = useUnreadPlace({
    isUnread: !readOnly && facts.isUnread,
    isKnown: readView.readSeq !== undefined,
    hasMessages: snapshot !== undefined,
  });
  // A jump needs its target at once, and stays there if the unread marker appears.
  return { thread, rows: isPlaced || view.pinned ? rows : NO_ROWS };
}
