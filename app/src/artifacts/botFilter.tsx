/*
 * Shows a horizontal row of chips, one for all bots and one for each rendered bot, and reports the
 * chosen one. The selection belongs to the parent. Chips are added in portions as the user scrolls
 * towards the end, but the initially selected bot is always within the first portion. Layout
 * events from the row and from that chip go to useFirstReveal, which scrolls to it once the widths
 * are known.
 */
import { typeScale } from '@wemblix/client/appearance';
import type { InboxBot } from '@wemblix/client/inbox';
import { type ReactNode, useRef, useState } from 'react';
import {
  type LayoutChangeEvent,
  type NativeScrollEvent,
  type NativeSyntheticEvent,
  ScrollView,
  StyleSheet,
  Text,
} from 'react-native';

import { useI18n } from '../appearance/language';
import { type Theme, useThemedStyles } from '../appearance/theme';
import { BotAvatar } from '../avatars/botAvatar';
import { useRowsInSteps } from '../ui/rowsInSteps';
import { Touchable } from '../ui/touchable';

interface BotFilterProps {
  bots: readonly InboxBot[];
  /** The bot whose files are shown; undefined for all bots. */
  selectedId: string | undefined;
  /**
   * Gets undefined when the chip for all bots is pressed.
   */
  onSelect: (botId: string | undefined) => void;
}

/** More than a screen of chips. */
const STEP = 30;

/** Row of chips. Scrolls to the one that is selected initially. */
export function BotFilter({ bots, selectedId, onSelect }: BotFilterProps) {
  const { t } = useI18n();
  // State without a setter keeps the first value, so later selections don't move the row.
  const [initialId] = useState(selectedId);
  const [limit, setLimit] = useState(STEP);
  // Number of chips needed to include the initial bot. At index 44 it is 45, so 45 bots are taken
  // instead of 30. If the bot isn't found, -1 + 1 gives 0 and the limit decides.
  const initialCount = bots.findIndex(({ id }) => id === initialId) + 1;
  const renderedBots = useRowsInSteps(bots.slice(0, Math.max(limit, initialCount)));
  const { row, reveal } = useFirstReveal();
  const revealIfInitial = (botId: string) => (event: LayoutChangeEvent) => {
    const { x, width } = event.nativeEvent.layout;
    // A chip is ignored if the user has meanwhile selected another bot, so the row doesn't jump
    // away from that choice.
    if (botId === initialId && botId === selectedId) reveal({ chipEnd: x + width });
  };
  const renderMoreNearEnd = ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) => {
    const { contentOffset, contentSize, layoutMeasurement } = nativeEvent;
    // Width still hidden to the right. With content of 3000, an offset of 2300 and a visible width
    // of 400, it is 300; less than one visible width, so more chips are added.
    const hiddenWidth = contentSize.width - contentOffset.x - layoutMeasurement.width;
    // Counts from the rendered chips, so repeated scroll events before the next render ask for the
    // same limit instead of adding up.
    if (hiddenWidth < layoutMeasurement.width) setLimit(renderedBots.length + STEP);
  };
  return (
    <ScrollView
      ref={row}
      horizontal
      showsHorizontalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      onScroll={renderMoreNearEnd}
      onLayout={({ nativeEvent }) => reveal({ visible: nativeEvent.layout.width })}
      onContentSizeChange={(content) => reveal({ content })}
      contentContainerStyle={layout.row}
    >
      <Chip
        label={t('All bots')}
        isSelected={selectedId === undefined}
        onPress={() => onSelect(undefined)}
      />
      {renderedBots.map(({ id, name, color, avatarSet }) => (
        <Chip
          key={id}
          label={name}
          isSelected={selectedId === id}
          onPress={() => onSelect(id)}
          onLayout={revealIfInitial(id)}
        >
          <BotAvatar color={color} avatarSet={avatarSet} identity={id} size={16} />
        </Chip>
      ))}
    </ScrollView>
  );
}

interface RowMeasures {
  /** Width of the visible part of the row, and of its content. */
  visible?: number;
  content?: number;
  /**
   * Right edge of the initially selected chip, measured from the start of the content.
   */
  chipEnd?: number;
}

/** Scrolls a row once, after all of these widths have been measured. */
function useFirstReveal() {
  const row = useRef<ScrollView>(null);
  // A ref, because the measurements arrive one by one in no fixed order and none of them should
  // cause a render.
  const known = useRef<RowMeasures & { isRevealed?: boolean }>({});
  const reveal = (measured: RowMeasures) => {
    Object.assign(known.current, measured);
    const { visible, content = 0, chipEnd, isRevealed } = known.current;
    // Content narrower than the chip's end is an outdated measurement; scrolling then would stop
    // short of the chip.
    if (isRevealed || !visible || chipEnd === undefined || content < chipEnd) return;
    known.current.isRevealed = true;
    // Puts the chip's right edge at the right edge of the row: an end at 900 with 400 visible
    // scrolls to 500. An end at 300 would give -100, so the row stays at 0.
    row.current?.scrollTo({ x: Math.max(0, chipEnd - visible), animated: false });
  };
  return { row, reveal };
}

interface ChipProps {
  label: string;
  isSelected: boolean;
  onPress: () => void;
  onLayout?: (event: LayoutChangeEvent) => void;
  children?: ReactNode;
}

/**
 * `events` holds onPress and onLayout, which go to the touchable unchanged. The layout must come
 * from this outer element, as its position is the one within the row.
 */
function Chip({ label, isSelected, children, ...events }: ChipProps) {
  const styles = useThemedStyles(createStyles);
  return (
    <Touchable
      {...events}
      role="button"
      aria-selected={isSelected}
      hitSlop={{ top: 6, bottom: 6 }}
      style={[styles.chip, isSelected && styles.selected]}
    >
      {children}
      <Text numberOfLines={1} style={[styles.label, isSelected && styles.selectedLabel]}>
        {label}
      </Text>
    </Touchable>
  );
}

const layout = StyleSheet.create({
  row: { gap: 8, paddingHorizontal: 16, paddingVertical: 12 },
});

/**
 * The radius is half the minimum height, which gives round ends. Long names are cut within the
 * maximum width.
 */
const createStyles = ({ tokens, native }: Theme) =>
  StyleSheet.create({
    chip: {
      minHeight: 34,
      maxWidth: 200,
      flexDirection: 'row',
      alignItems: 'center',
      gap: 6,
      paddingHorizontal: 14,
      borderRadius: 17,
      overflow: 'hidden',
      backgroundColor: native.fill,
    },
    selected: { backgroundColor: tokens.primary },
    label: { ...typeScale.secondary, flexShrink: 1, color: native.label },
    selectedLabel: { color: tokens.primaryForeground },
  });
