/*
 * Draws a message's text in a bubble and connects it to touch and screen readers. MessageTextCard
 * takes colors from useBubble, extends the message's actions with one for each mentioned bot, and
 * passes both to Surface. Surface decides whether the bubble handles long presses itself or leaves
 * them to the row, and whether a screen reader meets it as one element or paragraph by paragraph.
 */
import { type Tokens, typeScale } from '@wemblix/client/appearance';
import { nameColor } from '@wemblix/client/avatars';
import { mentionedBots, textWithMentions } from '@wemblix/client/markdown';
import type { t as translate } from '@wemblix/i18n';
import { type ReactNode, useContext } from 'react';
import {
  type AccessibilityActionEvent,
  Pressable,
  type StyleProp,
  Text,
  View,
  type ViewStyle,
} from 'react-native';

import { useI18n } from '../appearance/language';
import { useTheme } from '../appearance/theme';
import { UserMentionsContext } from '../markdown/markdownContexts';
import { useWholeMessageLabel } from './heardMessage';
import { MessageCaption } from './messageCaption';
import type { MessageActionProps, MessageProps } from './messageProps';
import { withUserBubble } from './userBubble';

export interface Sender {
  name: string;
  color?: string;
}

/** Colors and shape of a bubble, which depend on the sender. */
export function useBubble({ message, thread }: Pick<MessageProps, 'message' | 'thread'>) {
  const { tokens, appearance } = useTheme();
  const isUser = message.role === 'user';
  // Only the user's own messages take the thread's bubble colors. The result is also returned as
  // tokens, so the caption inside is drawn with the same palette as the bubble.
  const colors = isUser ? withUserBubble(tokens, thread.userBubble) : tokens;
  return {
    tokens: colors,
    colorScheme: appearance,
    ink: isUser ? colors.chatUserForeground : colors.foreground,
    quietInk: isUser ? colors.chatUserForeground : colors.mutedForeground,
    style: {
      maxWidth: '100%',
      borderRadius: 20,
      backgroundColor: isUser ? colors.chatUser : colors.muted,
    } satisfies ViewStyle,
  };
}

interface SenderNameProps extends Pick<MessageProps, 'thread'> {
  sender: Sender;
  tokens: Tokens;
}

/**
 * Without a color of its own, the sender gets the muted one. In a heard thread the name is hidden
 * from screen readers, because MessageColumn hands the speaker on separately.
 */
export function SenderName({ sender, tokens, thread }: SenderNameProps) {
  const color = sender.color ? nameColor(sender.color, tokens) : tokens.mutedForeground;
  return (
    <Text aria-hidden={thread.isHeard} numberOfLines={1} style={[typeScale.footnote, { color }]}>
      {sender.name}
    </Text>
  );
}

interface MessageTextCardProps extends MessageProps {
  text: string;
  sender?: Sender;
}

/** A text in its bubble. */
export function MessageTextCard({ text, sender, ...props }: MessageTextCardProps) {
  // Set by MessageColumn if a double tap can like the message, and also while the message is live.
  const { message, thread, doubleTapSurface } = props;
  const { t } = useI18n();
  const { tokens, colorScheme, style } = useBubble(props);
  return (
    <Surface
      actionProps={useActionsWithMentions(text, props.actionProps, t)}
      isPlain={doubleTapSurface}
      isHeard={thread.isHeard}
      label={useWholeMessageLabel(message, thread)}
      style={[
        style,
        { flexShrink: 1, minWidth: 0, paddingHorizontal: 14, paddingVertical: 9, gap: 4 },
      ]}
    >
      {sender && <SenderName sender={sender} tokens={tokens} thread={thread} />}
      <MessageCaption
        role={message.role}
        text={text}
        tokens={tokens}
        colorScheme={colorScheme}
        streaming={message.id.startsWith('progress:')}
      />
    </Surface>
  );
}

interface SurfaceProps {
  actionProps: MessageActionProps;
  /** Leaves all touches to the row. */
  isPlain?: boolean;
  isHeard?: boolean;
  /** Label of the whole text; if undefined, each paragraph is read separately. */
  label?: string;
  style: StyleProp<ViewStyle>;
  children: ReactNode;
}

function Surface({ actionProps, isPlain, isHeard, label, ...props }: SurfaceProps) {
  // The long press is split off because a plain surface must not handle it: MessageContextMenu
  // around the bubble receives the same handler.
  const { onLongPress, ...actions } = actionProps;
  // A heard message without a label drops its own actions too, since an element that can't be
  // focused can't offer them.
  const accessibility =
    isHeard && label === undefined ? OPEN : { accessibilityLabel: label, ...actions };
  // The order of the props matters: accessible comes first, so that the false in OPEN can override
  // it. In other cases it stays true, which the accessibility actions need.
  return isPlain ? (
    <View accessible {...accessibility} {...props} />
  ) : (
    <Pressable {...accessibility} onLongPress={onLongPress} {...props} />
  );
}

/** Only the descendants are accessible. */
const OPEN = { accessible: false, importantForAccessibility: 'no', tabIndex: -1 } as const;

/**
 * Precedes the bot's id in action names, as in "open-bot:bot-mira", to tell them from the
 * message's own actions.
 */
const OPEN_BOT = 'open-bot:';

/** Screen readers can't press names within a text: adds them as actions of the message. */
function useActionsWithMentions(
  text: string,
  actionProps: MessageActionProps,
  t: typeof translate,
): MessageActionProps {
  const mentions = useContext(UserMentionsContext);
  if (!mentions) return actionProps;
  const bots = mentionedBots(textWithMentions(text, mentions.targets));
  // Without mentions the original object is returned, not a copy.
  if (!bots.length) return actionProps;
  return {
    ...actionProps,
    accessibilityActions: [
      ...actionProps.accessibilityActions,
      ...bots.map(({ id, name }) => ({
        name: OPEN_BOT + id,
        label: t('Open {name}', { name }),
      })),
    ],
    onAccessibilityAction(event: AccessibilityActionEvent) {
      // Compares the whole name, so ids that begin alike, such as bot-1 and bot-10, aren't
      // confused. An action that matches no bot goes to the message's own handler.
      const bot = bots.find(({ id }) => event.nativeEvent.actionName === OPEN_BOT + id);
      if (bot) mentions.onOpenBot(bot.id, bot.name);
      else actionProps.onAccessibilityAction(event);
    },
  };
}
