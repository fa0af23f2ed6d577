/*
 * Shows work that a bot has handed on: to a helper, to another bot, or to an external coding
 * agent. The exported component picks the card by the kind of the block and passes the other props
 * on unchanged. Helpers have their own module; the other two are drawn here, one as a line of text
 * and one as a card that can be a link. None of them keeps state, so a new status in the block
 * shows with the next render.
 */
import { type TokenName, typeScale } from '@wemblix/client/appearance';
import { messageMaxWidth } from '@wemblix/client/messages';
import { cloudAgentHttpsUrl } from '@wemblix/client/thread';
import { type MessageKey, runtimeText } from '@wemblix/i18n';
import { Pressable, StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../../appearance/language';
import { type Theme, useTheme, useThemedStyles } from '../../appearance/theme';
import { openExternalAddress } from '../../platform/externalAddress';
import { BotMention } from '../mentions';
import { botOf, type CardProps } from '../messageProps';
import { HelperMessageCard } from './helperCard';

// Cards for delegated work.

export function SpecialMessageCard(props: CardProps<'subagent' | 'child_bot' | 'cloud_agent'>) {
  // Taken apart so that each case can pass the block with its narrowed type; the whole props would
  // still have the union of all three kinds.
  const { block, ...message } = props;
  switch (block.kind) {
    case 'subagent':
      return <HelperMessageCard {...message} block={block} />;
    case 'child_bot':
      return <ChildBotLine {...message} block={block} />;
    case 'cloud_agent':
      return <CloudAgentCard {...message} block={block} />;
  }
}

/** Another bot that the bot has created or archived. */
function ChildBotLine({ block, thread, actions, actionProps }: CardProps<'child_bot'>) {
  const { t } = useI18n();
  const { tokens } = useTheme();
  const { status } = block;
  // A created bot is shown by its mention alone. Any other status follows as a word after a space.
  // The colour is undefined if the bot isn't found in the thread.
  return (
    <Text {...actionProps} style={[typeScale.body, { color: tokens.mutedForeground }]}>
      <BotMention
        block={block}
        color={botOf(thread, block.botId)?.color}
        tokens={tokens}
        onOpenBot={actions.openBot}
      />
      {status !== 'created' && ` ${t(status)}`}
    </Text>
  );
}

type Status = [label: MessageKey, color: TokenName];

/**
 * Keyed by plain strings, since a status can be one that isn't listed; the card then uses its own
 * fallback.
 */
const STATUS: Readonly<Record<string, Status>> = {
  running: ['running', 'warning'],
  finished: ['finished', 'success'],
  cancelled: ['cancelled', 'destructive'],
  expired: ['expired', 'destructive'],
  failed: ['failed', 'destructive'],
};

/** An external coding agent. A tap opens its pull request or run. */
function CloudAgentCard({ block, thread, actionProps }: CardProps<'cloud_agent'>) {
  const { t } = useI18n();
  const { tokens } = useTheme();
  const styles = useThemedStyles(createStyles);
  // With || an empty title is replaced too, not only a missing one.
  const title = block.title || t('Cloud agent');
  // An unlisted status such as "queued" shows its own text in the warning colour.
  const [status, color] = STATUS[block.status] ?? [runtimeText(block.status), 'warning'];
  const pullRequest = cloudAgentHttpsUrl(block.prUrl ?? '');
  // The pull request comes first, then the page of the run. Both addresses pass through
  // cloudAgentHttpsUrl, and its result is what gets opened, not the raw value of the block. The
  // detail follows the same choice: "Pull request" if there is one, otherwise the branch.
  const link = pullRequest ?? cloudAgentHttpsUrl(block.url);
  const detail = pullRequest ? t('Pull request') : block.branch;
  // actionProps come first, so the role, label and press handler set here win. Without a link, the
  // card is plain text to screen readers, has no press handler and doesn't dim. A link that fails
  // to open is ignored silently.
  return (
    <Pressable
      {...actionProps}
      accessibilityRole={link ? 'link' : 'text'}
      accessibilityLabel={`${title}: ${t(status)}`}
      onPress={link ? () => void openExternalAddress(link).catch(() => {}) : undefined}
      style={({ pressed }) => [
        styles.card,
        { width: messageMaxWidth(thread.columnWidth) },
        pressed && link && styles.pressed,
      ]}
    >
      <View style={styles.row}>
        <Text style={styles.title}>{title}</Text>
        <Text style={[styles.status, { color: tokens[color] }]}>{t(status)}</Text>
      </View>
      {detail && <Text style={styles.detail}>{detail}</Text>}
    </Pressable>
  );
}

/**
 * flex and minWidth let a long title wrap instead of pushing the status out of the row.
 */
const createStyles = ({ tokens }: Theme) =>
  StyleSheet.create({
    card: {
      maxWidth: '100%',
      gap: 4,
      paddingHorizontal: 16,
      paddingVertical: 14,
      borderRadius: 18,
      backgroundColor: tokens.card,
    },
    pressed: { opacity: 0.7 },
    row: { flexDirection: 'row', alignItems: 'baseline', gap: 8 },
    title: { ...typeScale.cardTitle, flex: 1, minWidth: 0, color: tokens.cardForeground },
    status: typeScale.caption,
    detail: { ...typeScale.secondary, color: tokens.mutedForeground },
  });
