/*
 * Renders events of a thread as small pressable lines. Each component takes the card props of its
 * block kind and hands `actionProps` to its row, so that the actions of a message are available
 * there too. Bots are looked up in the thread, with a fallback for those it doesn't contain. Names
 * and texts of external senders are treated before display, because the senders control them.
 */
import { typeScale } from '@wemblix/client/appearance';
import { messagingProviderLabel } from '@wemblix/client/messages';
import { limitStackedMarks, revealOrderControls } from '@wemblix/client/text';
import { type ReactNode, useEffect, useState } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { type Theme, useTheme, useThemedStyles } from '../appearance/theme';
import { ChatMarkdown } from '../markdown/chatMarkdown';
import { NativeSymbol } from '../ui/symbol';
import { ensureBlockedSendersLoaded, useSenderBlocked } from './blockedSenders';
import { PeerReceiptLine } from './mentions';
import { botOf, type CardProps } from './messageProps';

// Centered lines about messages of other bots and senders.

/** A bot of a group has messaged another one. A tap expands the message. */
export function AgentEventLabel({ block, thread, actionProps }: CardProps<'handoff'>) {
  const { t } = useI18n();
  const { tokens, appearance } = useTheme();
  const styles = useThemedStyles(createStyles);
  const [isOpen, setOpen] = useState(false);
  // A bot may be missing from the thread. The label then reads, for example, 'bot messaged Mira'.
  const nameOf = (botId: string) => botOf(thread, botId)?.name ?? t('bot');
  const label = t('{from} messaged {to}', {
    from: nameOf(block.fromBotId),
    to: nameOf(block.toBotId),
  });
  // `actionProps` comes first, so that the role, label and press handler set here win over the
  // same props in it.
  return (
    <Pressable
      {...actionProps}
      role="button"
      aria-expanded={isOpen}
      aria-label={t(isOpen ? 'Hide {label}' : 'Show {label}', { label })}
      onPress={() => setOpen(!isOpen)}
      style={styles.event}
    >
      <View style={styles.label}>
        <NativeSymbol android="swap-horizontal" size={12} color={tokens.mutedForeground} />
        <Text style={styles.text}>{label}</Text>
      </View>
      {isOpen && block.text !== '' && (
        <View style={styles.detail}>
          <ChatMarkdown palette={tokens} colorScheme={appearance}>
            {block.text}
          </ChatMarkdown>
        </View>
      )}
    </Pressable>
  );
}

/** A message from an external chat app. */
export function ChannelMessageLine({ block, actionProps }: CardProps<'channel_message'>) {
  const styles = useThemedStyles(createStyles);
  const isBlocked = useSenderBlocked(block.provider, block.fromAddress);
  // Without a dependency list, this runs after each render. It has to stay above the early return,
  // as React needs the same hooks in the same order whether or not the sender is blocked.
  useEffect(ensureBlockedSendersLoaded);
  if (isBlocked) return null;
  // Senders choose their names: a line break could imitate a message of someone else.
  const sender = revealOrderControls(block.fromLabel.replace(/\s+/g, ' '));
  // Only the name is flattened, before it is joined with the text: 'Ann\nBob' becomes 'Ann Bob'.
  // The limit on stacked marks is applied to the joined string and so covers both.
  return (
    <Pressable {...actionProps} style={styles.event}>
      <Text style={[styles.text, styles.provider]}>
        {messagingProviderLabel(block.provider, block.transport)}
      </Text>
      <Text style={styles.text}>{limitStackedMarks(`${sender}: ${block.text}`)}</Text>
    </Pressable>
  );
}

/** A summary of messages between two bots. In a bot's own conversation, a tap opens them. */
export function PeerReceipt({
  block,
  thread,
  actions,
  actionProps,
  peerExchange,
}: CardProps<'bot_message_sent' | 'bot_message_received'>): ReactNode {
  const { t } = useI18n();
  const { tokens } = useTheme();
  const isSent = block.kind === 'bot_message_sent';
  // The peer is the other side of the exchange: the recipient of a sent message, the sender of a
  // received one.
  const peerBotId = isSent ? block.toBotId : block.fromBotId;
  // With `||`, an empty name falls back to the generic word too, which `??` would not do.
  const peerBotName = (isSent ? block.toBotName : block.fromBotName) || t('Bot');
  const peer = botOf(thread, peerBotId);
  // In a group, or in the peer's own conversation, there is nothing to open from here. `onPress`
  // is then undefined, which disables the row.
  const isOpenable = !thread.groupId && thread.botId !== peerBotId;
  // If the receipt stands for several messages, `peerExchange` brings their count and a name that
  // takes precedence in the label. Without it, the line counts one message. A press passes on the
  // name from the block in both cases.
  return (
    <PeerReceiptLine
      peerBotId={peerBotId}
      peerBotName={peerExchange?.peerBotName || peerBotName}
      color={peer?.color ?? tokens.mutedForeground}
      avatarSet={peer?.avatarSet}
      count={peerExchange?.count ?? 1}
      direction={isSent ? 'sent' : 'received'}
      onPress={isOpenable ? () => actions.openPeerChat({ peerBotId, peerBotName }) : undefined}
      actionProps={actionProps}
    />
  );
}

const createStyles = ({ tokens }: Theme) =>
  StyleSheet.create({
    event: { width: '100%', alignItems: 'center', paddingVertical: 4 },
    label: { flexDirection: 'row', alignItems: 'center', gap: 6, maxWidth: '100%' },
    text: { flexShrink: 1, fontSize: 13.5, textAlign: 'center', color: tokens.mutedForeground },
    provider: { ...typeScale.footnote },
    detail: {
      width: '100%',
      marginTop: 6,
      paddingHorizontal: 14,
      paddingVertical: 10,
      borderRadius: 14,
      backgroundColor: tokens.card,
    },
  });
