/*
 * Shows the state of a step on a bot's computer, its text as Markdown, and a button that opens the
 * computer. The state arrives as a plain string: known values are translated and others appear as
 * they are. The button needs a bot id and a thread that isn't read-only; the rest of the card is
 * shown regardless.
 */
import { typeScale } from '@wemblix/client/appearance';
import {
  memberName,
  TAKEOVER_COMPUTER_DONE_STATE,
  TAKEOVER_COMPUTER_PENDING_STATE,
  TAKEOVER_COMPUTER_SKIPPED_STATE,
  threadCardWidth,
} from '@wemblix/client/messages';
import { StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../../appearance/language';
import { type Theme, useTheme, useThemedStyles } from '../../appearance/theme';
import { ChatMarkdown } from '../../markdown/chatMarkdown';
import { NativeActionButton } from '../../ui/actionButton';
import type { CardProps } from '../messageProps';
import { useThreadReadOnly } from '../threadReadOnly';

/** A step on the bot's computer, with a button to open it. */
export function ComputerCard({
  block,
  message,
  thread,
  actions,
  actionProps,
}: CardProps<'computer'>) {
  const { t } = useI18n();
  const { tokens, appearance } = useTheme();
  const styles = useThemedStyles(createStyles);
  const readOnly = useThreadReadOnly();
  // The message's own bot comes first, since a thread can have several members. Without either id
  // there is nothing to open, so the button is left out.
  const botId = message.botId ?? thread.botId;
  // May be empty or missing; the button then passes the translated "Bot" instead.
  const name = memberName(thread.members, message.botId) ?? thread.botName;
  const { state, text } = block;
  return (
    <View
      testID="computer-card"
      style={[styles.card, { width: threadCardWidth(thread.columnWidth) }]}
    >
      <View style={styles.header}>
        <Text {...actionProps} role="heading" style={styles.title}>
          {t('Computer')}
        </Text>
        <Text
          style={[
            styles.state,
            state === TAKEOVER_COMPUTER_PENDING_STATE && styles.pending,
            state === TAKEOVER_COMPUTER_SKIPPED_STATE && styles.skipped,
          ]}
        >
          {isKnown(state) ? t(state) : state}
        </Text>
      </View>
      {text !== '' && (
        <ChatMarkdown palette={tokens} colorScheme={appearance}>
          {text}
        </ChatMarkdown>
      )}
      {botId && !readOnly && (
        <NativeActionButton
          testID="computer-card-open"
          label={t('Open computer')}
          fill={false}
          accessibilityActions={actionProps.accessibilityActions}
          onAccessibilityAction={actionProps.onAccessibilityAction}
          onPress={() => actions.openComputer(botId, name || t('Bot'))}
        />
      )}
    </View>
  );
}

/**
 * `as const` keeps the literal types, which lets the guard below narrow a state to a text that `t`
 * accepts.
 */
const KNOWN_STATES = [
  TAKEOVER_COMPUTER_PENDING_STATE,
  TAKEOVER_COMPUTER_SKIPPED_STATE,
  TAKEOVER_COMPUTER_DONE_STATE,
] as const;
/**
 * The cast is needed because `includes` on the narrow tuple wouldn't accept an arbitrary string.
 */
const isKnown = (state: string): state is (typeof KNOWN_STATES)[number] =>
  (KNOWN_STATES as readonly string[]).includes(state);

/**
 * The success color is the default of `state`, and `pending` and `skipped` override it by coming
 * later in the style array. A done state and an unknown one therefore look alike.
 */
const createStyles = ({ tokens, native }: Theme) =>
  StyleSheet.create({
    card: {
      maxWidth: '100%',
      gap: 10,
      padding: 14,
      borderRadius: 18,
      backgroundColor: native.fill,
    },
    header: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 8 },
    title: { ...typeScale.cardTitle, color: native.label },
    state: { ...typeScale.caption, flexShrink: 1, color: tokens.success },
    pending: { color: tokens.warning },
    skipped: { color: tokens.mutedForeground },
  });
