/*
 * Renders one entry of the live list: a plain message goes to `MessageRow`, while a grouped call
 * becomes a card that draws its own time separator and unread divider. The component is memoized,
 * so a row skips rendering as long as its `row`, `thread` and `actions` stay the same objects.
 */
import { memo } from 'react';
import { StyleSheet, View } from 'react-native';

import type { MessageThread, ThreadRowActions } from '../../messages/messageProps';
import { MessageRow } from '../../messages/messageRow';
import { TimeSeparator, UnreadDivider } from '../../messages/timeMarks';
import { RenderBoundary } from '../../monitoring/renderBoundary';
import type { LiveRow } from './threadRows';
import { VoiceChatCard } from './voiceChatCard';

interface LiveListRowProps {
  row: LiveRow;
  thread: MessageThread;
  actions: ThreadRowActions;
}

/** A message, or a card with all messages of a call. */
export const LiveListRow = memo(function LiveListRow({ row, thread, actions }: LiveListRowProps) {
  // `MessageRow` gets its separator and divider flags through the spread.
  if (!('voiceChat' in row)) return <MessageRow {...row} thread={thread} actions={actions} />;
  const { voiceChat, separator, unreadDivider } = row;
  return (
    <View style={styles.row}>
      {separator && <TimeSeparator createdAt={voiceChat.messages[0]?.createdAt} />}
      {unreadDivider && <UnreadDivider afterSeparator={separator} />}
      <RenderBoundary record={voiceChat} operation="message.render">
        <VoiceChatCard group={voiceChat} />
      </RenderBoundary>
    </View>
  );
});

const styles = StyleSheet.create({ row: { width: '100%', marginTop: 12 } });
