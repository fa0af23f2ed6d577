/*
 * Shows a subagent's name, status and task, and expands to its result or progress. Whether it is
 * open is kept twice: in component state for rendering, and in a module-level set so that it
 * survives unmounting. A tap doesn't toggle directly. It hands the list a way to measure the card,
 * the toggle itself and the coming open state, so the list decides when the change happens.
 */
import { type TokenName, typeScale } from '@wemblix/client/appearance';
import { messageMaxWidth } from '@wemblix/client/messages';
import { displayName } from '@wemblix/client/server';
import { type MessageKey, runtimeText } from '@wemblix/i18n';
import { useRef, useState } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { useAnimatedStyle, withTiming } from 'react-native-reanimated';

import { useI18n } from '../../appearance/language';
import { type Theme, useTheme, useThemedStyles } from '../../appearance/theme';
import { useReducedMotion } from '../../avatars/reducedMotion';
import { ChatMarkdown } from '../../markdown/chatMarkdown';
import { Animated } from '../../ui/libraries';
import { NativeSymbol } from '../../ui/symbol';
import type { CardProps } from '../messageProps';

/** Ids of expanded helpers. Kept outside of the component, since list rows unmount while scrolling. */
const openHelpers = new Set<string>();

/**
 * Statuses outside this table are shown by their own text in the success color.
 */
const STATUS: Readonly<Record<string, [label: MessageKey, color: TokenName]>> = {
  running: ['Running', 'warning'],
  failed: ['Failed', 'destructive'],
  completed: ['Completed', 'success'],
};

/** A subagent with its status. A tap expands its progress. */
export function HelperMessageCard({ block, thread, actions, actionProps }: CardProps<'subagent'>) {
  const { agentId, task, status } = block;
  const { t } = useI18n();
  const { tokens, appearance } = useTheme();
  const styles = useThemedStyles(createStyles);
  // The set is read on mount only; from then on `toggle` keeps both in step.
  const [isOpen, setOpen] = useState(openHelpers.has(agentId));
  const header = useRef<View>(null);
  const card = useRef<View>(null);
  const [label, color] = STATUS[status] ?? [runtimeText(status), 'success'];
  // `||` rather than `??`, so that an empty result falls back to the progress. Once there is a
  // result, it replaces the progress.
  const details = block.result || block.progress;

  // Updates the set as well as the state. With the state alone, the card would be closed again
  // after scrolling away and back.
  const toggle = () => {
    if (isOpen) openHelpers.delete(agentId);
    else openHelpers.add(agentId);
    setOpen(!isOpen);
  };
  // Reports the header's top and the card's bottom in window coordinates. With the header at 100
  // and a card that starts at 100 and is 300 high, that is 100 and 400. Both measurements are
  // asynchronous, so the report comes after this returns, and not at all if one of the views is
  // unmounted.
  const measure = (report: (top: number, bottom: number) => void) =>
    header.current?.measureInWindow((_x, top) =>
      card.current?.measureInWindow((_left, cardTop, _width, height) =>
        report(top, cardTop + height),
      ),
    );

  return (
    <View ref={card} style={[styles.card, { width: messageMaxWidth(thread.columnWidth) }]}>
      <Pressable
        ref={header}
        {...actionProps}
        role="button"
        aria-expanded={isOpen}
        onPress={() => actions.helperToggle(measure, toggle, !isOpen)}
        style={styles.header}
      >
        <View style={styles.row}>
          <Text style={styles.name}>{displayName(block.name, t('subagent'))}</Text>
          <Text style={[styles.status, { color: tokens[color] }]}>{t(label)}</Text>
          <Chevron isOpen={isOpen} />
        </View>
        {task !== '' && (
          <Text numberOfLines={isOpen ? undefined : 1} style={styles.task}>
            {task}
          </Text>
        )}
      </Pressable>
      {isOpen && details && (
        <Pressable {...actionProps} style={styles.details}>
          <ChatMarkdown palette={tokens} colorScheme={appearance} streaming={status === 'running'}>
            {details}
          </ChatMarkdown>
        </Pressable>
      )}
    </View>
  );
}

function Chevron({ isOpen }: { isOpen: boolean }) {
  const { mutedForeground } = useTheme().tokens;
  // Reduced motion makes the turn immediate instead of removing it, so the arrow still shows the
  // state.
  const duration = useReducedMotion() ? 0 : 150;
  // Animates from the current angle, so a second tap during the turn reverses it without a jump.
  const turned = useAnimatedStyle(() => ({
    transform: [{ rotate: withTiming(isOpen ? '180deg' : '0deg', { duration }) }],
  }));
  return (
    <Animated.View style={turned}>
      <NativeSymbol android="chevron-down" size={12} color={mutedForeground} />
    </Animated.View>
  );
}

/**
 * `minWidth: 0` with `flex: 1` lets a long name shrink, which leaves room for the status and the
 * arrow.
 */
const createStyles = ({ tokens }: Theme) =>
  StyleSheet.create({
    card: { maxWidth: '100%', borderRadius: 18, backgroundColor: tokens.card },
    header: {
      minHeight: 44,
      justifyContent: 'center',
      gap: 4,
      paddingHorizontal: 16,
      paddingVertical: 12,
    },
    row: { flexDirection: 'row', alignItems: 'center', gap: 8 },
    name: { ...typeScale.cardTitle, flex: 1, minWidth: 0, color: tokens.cardForeground },
    status: typeScale.caption,
    task: { ...typeScale.secondary, color: tokens.mutedForeground },
    details: { paddingHorizontal: 16, paddingBottom: 14 },
  });
