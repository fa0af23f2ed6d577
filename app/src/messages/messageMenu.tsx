import {
  channelMessageOf,
  copyableMobileMessageText,
  createDoubleTapDetector,
  MENU_ENTRY_LABELS,
  MENU_GROUPS,
  type MenuEntryName,
  offeredMenuEntries,
  onlyCodeBlock,
  selectableMobileMessageText,
  selectableTextFromMarkdown,
  type TapPoint,
} from '@wemblix/client/messages';
import { MESSAGE_REACTIONS, type ThreadMessage } from '@wemblix/schema/thread';
import { type ReactNode, useEffect, useState } from 'react';
import { type GestureResponderEvent, Pressable } from 'react-native';

import { useI18n } from '../appearance/language';
import { useResolvedAppearance } from '../appearance/theme';
import { copyText } from '../platform/clipboard';
import { presentMessageActionSheet } from '../ui/actionSheet';
import { useLatestActions } from '../ui/latestActions';
import { blockChannelSender } from './blockedSenders';
import { presentMessageMenu } from './messageMenuHost';
import type { MessageActionProps, MessageThread, ThreadRowActions } from './messageProps';
import { reachedByKeyboard } from './reachedByKeyboard';
import { reportMessage } from './reportMessage';

interface MessageMenuOptions {
  message: ThreadMessage;
  thread: MessageThread;
  actions: ThreadRowActions;
  markedUnread?: boolean;
}

/** Actions of a message, for the context menu and for screen readers. */
export function useMessageMenu(options: MessageMenuOptions): {
  canReact: boolean;
  actionProps: MessageActionProps;
} {
  const { message, thread, actions, markedUnread } = options;
  const { t } = useI18n();
  const colorScheme = useResolvedAppearance();

  const reactions = MESSAGE_REACTIONS.map((emoji) => ({
    emoji,
    onPress: () => void actions.react(message, emoji),
  }));
  const openReactions = () =>
    presentMessageActionSheet({
      actions: reactions.map(({ emoji, onPress }) => ({ text: emoji, onPress })),
      cancel: t('Cancel'),
      more: t('More'),
      colorScheme,
    });
  const effects: Partial<Record<MenuEntryName, () => void>> = {
    reply: () => actions.reply(message),
    unread: () => actions.markUnread(message),
    quote: () => actions.quote(message),
    react: openReactions,
    speak: actions.speak && (() => actions.speak?.(message)),
    select: () => actions.select(textToSelect(message)),
    copy: () => copy(copyableMobileMessageText(message)),
    report: () => reportMessage(message.id, colorScheme, thread.spaceId),
    block: () => {
      const sent = channelMessageOf(message);
      if (sent) void blockChannelSender(sent.provider, sent.fromAddress, thread.spaceId);
    },
    copyCode: () => copy(onlyCodeBlock(message)),
  };
  const { readOnly, onCall } = thread;
  const offered = offeredMenuEntries(message, { readOnly, onCall, markedUnread }).filter(
    (name) => effects[name],
  );
  const canReact = offered.includes('react');
  // A new function would rerender all links, tables and code of a message with each streamed word.
  const { onLongPress } = useLatestActions({
    onLongPress: ({ nativeEvent }: GestureResponderEvent) =>
      presentMessageMenu({
        anchor: touchOf(nativeEvent),
        reactions: canReact ? reactions : [],
        groups: MENU_GROUPS.map((group) =>
          group
            .filter(({ name }) => offered.includes(name))
            .map(({ name, icon }) => ({
              name,
              icon,
              text: t(MENU_ENTRY_LABELS[name]),
              onPress: () => effects[name]?.(),
            })),
        ),
      }),
  });

  return {
    canReact,
    actionProps: {
      // By default, texts with a long press are read as links.
      accessibilityRole: 'text',
      onLongPress,
      accessibilityActions: offered.map((name) => ({ name, label: t(MENU_ENTRY_LABELS[name]) })),
      onAccessibilityAction: ({ nativeEvent }) =>
        effects[nativeEvent.actionName as MenuEntryName]?.(),
    },
  };
}

/** Messages of users are plain text. */
function textToSelect(message: ThreadMessage): string {
  const text = selectableMobileMessageText(message);
  return message.role === 'user' ? text : selectableTextFromMarkdown(text);
}

function copy(text: string | undefined) {
  if (text) copyText(text).catch(() => {});
}

type Touch = GestureResponderEvent['nativeEvent'];

/** Browsers report touch positions only in `changedTouches`, and call the time `timeStamp`. */
function touchOf(event: Touch & { timeStamp?: number }): TapPoint {
  const { pageX, pageY } = event.changedTouches?.[0] ?? event;
  return { x: pageX, y: pageY, time: event.timestamp ?? event.timeStamp };
}

interface MessageContextMenuProps {
  /** Undefined for a line about messages elsewhere. */
  speaker?: string;
  maxWidth: number;
  /** Uses the whole `maxWidth`, even for shorter content. */
  fullWidth: boolean;
  onLongPress: MessageActionProps['onLongPress'];
  onDoubleTap?: () => void;
  children: ReactNode;
}

/** Handles long presses and double taps on a message outside of its controls. */
export function MessageContextMenu(props: MessageContextMenuProps) {
  const { speaker, maxWidth, fullWidth, onLongPress, onDoubleTap, children } = props;
  const [detector] = useState(createDoubleTapDetector);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a first tap only counts for its own handler.
  useEffect(() => detector.cancel, [detector, onDoubleTap]);
  const doubleTap = onDoubleTap && {
    onPressIn: ({ nativeEvent }: GestureResponderEvent) => detector.start(touchOf(nativeEvent)),
    onTouchMove: ({ nativeEvent }: GestureResponderEvent) => detector.move(touchOf(nativeEvent)),
    onTouchCancel: detector.cancel,
    onPress({ nativeEvent }: Partial<GestureResponderEvent>) {
      // Keyboard presses have no touch event.
      if (nativeEvent && detector.end(touchOf(nativeEvent))) onDoubleTap();
    },
  };
  return (
    <Pressable
      accessible={false}
      // Android would read all descendants as one text, and then each of them again.
      importantForAccessibility="no"
      {...reachedByKeyboard(onLongPress, speaker)}
      onLongPress={onLongPress}
      // A single tap does nothing.
      android_disableSound
      {...doubleTap}
      style={[
        { maxWidth: '100%', cursor: 'auto' },
        fullWidth ? { width: maxWidth } : { flexShrink: 1 },
      ]}
    >
      {children}
    </Pressable>
  );
}
