import {
  canDoubleTapReact,
  isCenteredAgentEvent,
  messageHasInlineControls,
  messageRowLayout,
  singleParagraph,
} from '@wemblix/client/messages';
import { isLiveMessage, isPeerReceiptBlocks, liveMessageComposing } from '@wemblix/client/thread';
import type { BlockOfKind } from '@wemblix/schema/thread';
import { memo } from 'react';
import { type LayoutChangeEvent, StyleSheet, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { useMobileTokens } from '../appearance/theme';
import { BotAvatar } from '../avatars/botAvatar';
import { RenderBoundary } from '../monitoring/renderBoundary';
import { SpeakerStop, speakerOf } from './heardMessage';
import { MessageBubble } from './messageBubble';
import { MessageContextMenu, useMessageMenu } from './messageMenu';
import type { MessageProps } from './messageProps';
import { MessageReactions, type ReactionCounts, useLike } from './messageReactions';
import { ReplyLine } from './replyLine';
import { ThreadReadOnlyContext } from './threadReadOnly';
import { MessageTimestamp, TimeSeparator, UnreadDivider } from './timeMarks';

export interface MessageRowProps
  extends Pick<
    MessageProps,
    'message' | 'thread' | 'actions' | 'canAnswer' | 'canDismiss' | 'isAwaited' | 'peerExchange'
  > {
  /** The target of a recent jump. */
  highlighted?: boolean;
  /** Shows the time above the message. */
  separator?: boolean;
  /** The first message below a floating header, which needs no space above. */
  headerAdjacent?: boolean;
  /** Shows "New" above the message. */
  unreadDivider?: boolean;
  markedUnread?: boolean;
  /** The run waits for an answer, or for the user to take over. */
  waitingForUser?: boolean;
  /** Author and text of the message that this one replies to, if loaded. */
  replyAuthor?: string;
  replyFallbackText?: string;
  messageReactions?: ReactionCounts;
  /** Bots created in this message. */
  mentions?: readonly BlockOfKind<'child_bot'>[];
  /** The bot that is writing the message. Its avatar is shown next to it. */
  activityBotId?: string;
  activityColor?: string;
  activityAvatarSet?: string | null;
  activityStatus?: string | null;
  /** Reports the position, so that the list can scroll to it. */
  enableJump?: boolean;
  index?: number;
}

/** A message in its conversation. Rerenders only if its content has changed. */
export const MessageRow = memo(function MessageRow(props: MessageRowProps) {
  const { message, thread, actions, separator, index = 0 } = props;
  const tokens = useMobileTokens();
  const reportLayout = ({ nativeEvent }: LayoutChangeEvent) =>
    actions.layout(message.id, nativeEvent.layout.y, index);
  return (
    <View
      onLayout={props.enableJump ? reportLayout : undefined}
      style={[
        styles.row,
        props.headerAdjacent && styles.first,
        props.highlighted && { backgroundColor: tokens.muted },
      ]}
    >
      {separator && <TimeSeparator createdAt={message.createdAt} />}
      {props.unreadDivider && <UnreadDivider afterSeparator={separator} />}
      <RenderBoundary record={message} operation="message.render">
        <View style={[styles.line, message.role === 'user' && styles.ownLine]}>
          <MessageColumn {...props} />
          {props.activityBotId && (
            <View style={styles.avatar}>
              <BotAvatar
                color={props.activityColor ?? tokens.mutedForeground}
                avatarSet={props.activityAvatarSet}
                identity={props.activityBotId}
                size={thread.groupId ? 20 : 28}
                status={props.activityStatus}
                motion="running"
                composing={liveMessageComposing(message.blocks)}
                pokeable
              />
            </View>
          )}
        </View>
      </RenderBoundary>
    </View>
  );
});

/** The message with its reply line, time and reactions. */
function MessageColumn(props: MessageRowProps) {
  const { message, thread, actions, messageReactions } = props;
  const { blocks } = message;
  const isOwn = message.role === 'user';
  const { mutedForeground } = useMobileTokens();
  const { canReact, actionProps } = useMessageMenu(props);
  const { isLiked, like } = useLike(message, messageReactions, actions.react);
  const canLike =
    !messageHasInlineControls(blocks) &&
    canDoubleTapReact(canReact, blocks, props.waitingForUser ?? false);
  const { width, maxWidth, menuFullWidth, menuMaxWidth } = messageRowLayout(
    blocks,
    thread.columnWidth,
  );
  const { t } = useI18n();
  // A line about messages elsewhere contains the names of their authors.
  const speaker = isCenteredAgentEvent(blocks) ? undefined : speakerOf(message, thread, t);
  const isShort = thread.isHeard && singleParagraph(message) !== undefined;
  const isReceipt = isPeerReceiptBlocks(blocks);
  return (
    <View style={[styles.column, { width, maxWidth }, isOwn && styles.ownColumn]}>
      {!isReceipt && (
        <ReplyLine
          targetId={message.replyToMessageId}
          quote={message.replyQuote}
          preview={message.replyPreview}
          author={props.replyAuthor}
          fallbackText={props.replyFallbackText}
          threadTarget={thread}
          onJump={actions.jump}
        />
      )}
      <View style={[styles.said, isOwn && styles.ownColumn, width === '100%' && styles.wide]}>
        {thread.isHeard && !isShort && speaker && (
          <SpeakerStop speaker={speaker} actionProps={actionProps} />
        )}
        <MessageContextMenu
          speaker={speaker}
          fullWidth={menuFullWidth}
          maxWidth={menuMaxWidth}
          onLongPress={actionProps.onLongPress}
          onDoubleTap={canLike ? like : undefined}
        >
          <ThreadReadOnlyContext value={thread.readOnly ?? false}>
            <MessageBubble
              message={message}
              thread={thread}
              actions={actions}
              canAnswer={props.canAnswer}
              canDismiss={props.canDismiss}
              isAwaited={props.isAwaited}
              peerExchange={props.peerExchange}
              mentions={props.mentions}
              actionProps={actionProps}
              // A streamed text renders as it will be after completion.
              doubleTapSurface={canLike || isLiveMessage(message)}
            />
          </ThreadReadOnlyContext>
        </MessageContextMenu>
        <MessageTimestamp createdAt={message.createdAt} color={mutedForeground} isSaid={isShort} />
      </View>
      <MessageReactions reactions={messageReactions} isLiked={isLiked} />
    </View>
  );
}

/** Offset of the avatar below the time. */
const AVATAR_DROP = 10;

const styles = StyleSheet.create({
  row: { width: '100%', marginTop: 12 },
  first: { marginTop: 0 },
  line: { flexDirection: 'row', alignItems: 'flex-start', gap: 8 },
  ownLine: { justifyContent: 'flex-end' },
  /** Positioned absolutely, so that the bubble doesn't move when the bot has finished. */
  avatar: { position: 'absolute', start: 0, bottom: -AVATAR_DROP },
  column: { flexShrink: 1, minWidth: 0, alignItems: 'flex-start' },
  /** Shrinks to the width of the bubble, with whose end the time is aligned. */
  said: { maxWidth: '100%', alignItems: 'flex-start' },
  ownColumn: { alignItems: 'flex-end' },
  wide: { width: '100%', alignItems: 'stretch' },
});
