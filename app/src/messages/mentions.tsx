/*
 * Renders names that can be opened from within a text, and the line that sums up the messages
 * between two bots. `MessageMentions` puts a render function into a context, from which the
 * markdown inside it gets a `BotMention` for a bot's id and label. `UserMention` and `BotMention`
 * both build on `Name`, which becomes a link only if it gets a press handler. Opening a bot is
 * left to the `onOpenBot` callback of the caller.
 */
import { fontWeight, MAX_FONT_SCALE, type Tokens } from '@wemblix/client/appearance';
import { botActivityColor, nameColor } from '@wemblix/client/avatars';
import type { UserMentionTarget } from '@wemblix/client/markdown';
import { splitPeerLabel } from '@wemblix/client/thread';
import { peerExchangeLabel } from '@wemblix/i18n';
import type { BlockOfKind } from '@wemblix/schema/thread';
import { type ReactNode, useContext } from 'react';
import { Pressable, StyleSheet, Text, type TextProps } from 'react-native';

import { useTextScale } from '../appearance/systemTextScale';
import { type Theme, useMobileTokens, useThemedStyles } from '../appearance/theme';
import { BotAvatar } from '../avatars/botAvatar';
import {
  MarkdownLongPressContext,
  MessageMentionsContext,
  type RenderMention,
} from '../markdown/markdownContexts';
import { InlineBox } from '../ui/inlineBox';
import { NativeSymbol } from '../ui/symbol';
import type { MessageActionProps } from './messageProps';

type OpenBot = (botId: string, name: string) => void;
type ChildBotBlock = BlockOfKind<'child_bot'>;

/** A name within a text. A long press opens the menu of the message. */
function Name({ onPress, ...props }: TextProps) {
  // A nested text with a press handler takes the touch from the message around it, so the long
  // press has to be passed on here. A name without `onPress` gets neither handler and leaves
  // touches to its surroundings.
  const longPress = useContext(MarkdownLongPressContext);
  return (
    <Text
      {...props}
      {...(onPress && { role: 'link', onPress, onLongPress: longPress })}
      style={[styles.name, props.style]}
    />
  );
}

interface UserMentionProps {
  target: UserMentionTarget;
  label: string;
  color: string;
  onOpenBot: OpenBot;
}

/** A name that the user wrote after "@". */
export function UserMention({ target, label, color, onOpenBot }: UserMentionProps) {
  // The box has fixed dimensions and must grow with the text, up to the same limit. At a scale of
  // 1.2, if the limit allows it, the avatar is 18 high, its box 22.8 wide and the drop 3.6. The
  // extra width is the gap before the label.
  const scale = Math.min(useTextScale(), MAX_FONT_SCALE);
  const size = 15 * scale;
  // Only bots can be opened. Another target gets the people symbol and no press handler.
  const isBot = target.kind === 'bot';
  return (
    <Name style={{ color }} onPress={isBot ? () => onOpenBot(target.id, target.name) : undefined}>
      <InlineBox height={size} width={size + 4 * scale} drop={3 * scale}>
        {isBot ? (
          <BotAvatar
            color={target.color}
            avatarSet={target.avatarSet}
            identity={target.id}
            size={size}
          />
        ) : (
          <NativeSymbol android="people" size={size} color={color} />
        )}
      </InlineBox>
      {label}
    </Name>
  );
}

interface BotMentionProps {
  block: ChildBotBlock;
  /**
   * Undefined if the caller has no color for the bot, which turns the mention into plain text.
   */
  color?: string;
  avatarSet?: string | null;
  tokens: Tokens;
  onOpenBot: OpenBot;
}

/** The name of a bot created by another one. Links to the bot while it exists. */
export function BotMention({ block, color, avatarSet, tokens, onOpenBot }: BotMentionProps) {
  const { botId, name, status } = block;
  // Needs both the status in the block and a color from the caller. If either is missing, the name
  // appears in the normal text color with a person symbol and no link. Kept as a constant, the
  // check also lets TypeScript treat `color` as a string in the branches below.
  const isOpen = status === 'created' && color !== undefined;
  return (
    <Name
      style={{
        color: isOpen ? nameColor(botActivityColor(botId, color), tokens) : tokens.foreground,
      }}
      onPress={isOpen ? () => onOpenBot(botId, name) : undefined}
    >
      <InlineBox height={16} width={21} drop={3}>
        {isOpen ? (
          <BotAvatar color={color} avatarSet={avatarSet} identity={botId} size={16} />
        ) : (
          <NativeSymbol android="person" size={14} color={tokens.mutedForeground} />
        )}
      </InlineBox>
      {name}
    </Name>
  );
}

interface MessageMentionsProps {
  mentions: readonly ChildBotBlock[];
  colorOf(botId: string): string | undefined;
  avatarSetOf?(botId: string): string | null | undefined;
  tokens: Tokens;
  onOpenBot: OpenBot;
  children: ReactNode;
}

/** Renders mentions of bots in markdown as links. */
export function MessageMentions(props: MessageMentionsProps) {
  const { mentions, colorOf, avatarSetOf, tokens, onOpenBot, children } = props;
  const renderMention: RenderMention = (botId, label) => {
    // The author may write such a link with the name of another bot: render that as plain text.
    const block = mentions.find(({ botId: id, name }) => id === botId && name.trim() === label);
    // The name in the block is trimmed, the label is not: a bot called 'Mira ' is found by 'Mira',
    // but not by 'mira'. Without a match, the result is undefined instead of a link.
    return (
      block && (
        <BotMention
          block={block}
          color={colorOf(botId)}
          avatarSet={avatarSetOf?.(botId)}
          tokens={tokens}
          onOpenBot={onOpenBot}
        />
      )
    );
  };
  return <MessageMentionsContext value={renderMention}>{children}</MessageMentionsContext>;
}

interface PeerReceiptLineProps {
  peerBotId: string;
  peerBotName: string;
  color: string;
  avatarSet?: string | null;
  /** Number of summarized messages. */
  count: number;
  direction: 'sent' | 'received';
  /**
   * Without it, the row is disabled and loses its button role.
   */
  onPress?: () => void;
  actionProps: MessageActionProps;
}

/** Summary of the messages between two bots. */
export function PeerReceiptLine(props: PeerReceiptLineProps) {
  // The label depends on the app's language, which the compiler can't track.
  'use no memo';
  const { peerBotId, peerBotName, color, avatarSet, count, direction, onPress } = props;
  const { mutedForeground } = useMobileTokens();
  const themed = useThemedStyles(createStyles);
  const label = peerExchangeLabel(count, direction, peerBotName);
  // The label is one translated sentence, cut around the name so that the avatar can stand right
  // before it. Each part may be empty and is then left out. Screen readers get the uncut label.
  const { before, name, after } = splitPeerLabel(label, peerBotName);
  const text = { fontSize: 13, color: mutedForeground };
  // The spaces at the cuts are trimmed below because the row's `gap` replaces them.
  return (
    <Pressable
      {...props.actionProps}
      role={onPress && 'button'}
      aria-label={label}
      disabled={!onPress}
      onPress={onPress}
      style={({ pressed }) => [themed.receipt, pressed && styles.pressed]}
    >
      {before !== '' && <Text style={text}>{before.trimEnd()}</Text>}
      <BotAvatar color={color} avatarSet={avatarSet} identity={peerBotId} size={26} motion="live" />
      {name !== '' && (
        <Text numberOfLines={1} style={[text, styles.name, styles.peer]}>
          {name}
        </Text>
      )}
      {after !== '' && <Text style={text}>{after.trimStart()}</Text>}
    </Pressable>
  );
}

/**
 * `peer` lets a long name shrink to one cut line while the words around it keep their width.
 */
const styles = StyleSheet.create({
  name: { fontWeight: fontWeight.medium },
  peer: { flexShrink: 1 },
  pressed: { opacity: 0.6 },
});

/**
 * The radius exceeds half the height of the row, which gives it fully round ends.
 */
const createStyles = ({ tokens }: Theme) =>
  StyleSheet.create({
    receipt: {
      flexDirection: 'row',
      alignItems: 'center',
      alignSelf: 'center',
      gap: 5,
      maxWidth: '100%',
      paddingVertical: 3,
      paddingHorizontal: 12,
      borderRadius: 999,
      backgroundColor: tokens.secondary,
    },
  });
