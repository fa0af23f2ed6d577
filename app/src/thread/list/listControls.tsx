/*
 * Provides the controls around the message list: a button for loading earlier messages, a wrapper
 * that keeps its space, and a round button for jumping to the latest message. Both buttons get
 * their state as props and report presses through `onPress`; only the wrapper keeps state.
 */
import { threadHeaderClearance } from '@wemblix/client/messages';
import { type ReactNode, useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../../appearance/language';
import { useMobileTokens, useTheme } from '../../appearance/theme';
import { NativeSymbol } from '../../ui/symbol';
import { Touchable } from '../../ui/touchable';

/** The header doesn't overlap the list. */
export const HEADER_CLEARANCE = threadHeaderClearance(0);
/**
 * Halved for the corner radius: 44 / 2 = 22 turns the square into a circle.
 */
export const JUMP_BUTTON_SIZE = 44;
/**
 * Added to the bottom inset: with an inset of 80, the button ends 92 above the bottom of its
 * container.
 */
export const JUMP_BUTTON_MARGIN = 12;

interface LoadEarlierButtonProps {
  /**
   * Also disables the button, so that a second press can't request the same messages again.
   */
  loading: boolean;
  onPress: () => void;
}

export function LoadEarlierButton({ loading, onPress }: LoadEarlierButtonProps) {
  const { t } = useI18n();
  const { mutedForeground } = useMobileTokens();
  return (
    <Touchable role="button" disabled={loading} onPress={onPress} style={styles.earlier}>
      {loading && (
        <ActivityIndicator size="small" color={mutedForeground} aria-label={t('Loading…')} />
      )}
      <Text style={{ fontSize: 13, color: mutedForeground }}>{t('Load earlier messages')}</Text>
    </Touchable>
  );
}

/**
 * Keeps the space of the button after it is removed. The loaded messages render a moment later, and
 * the visible ones would shift until then.
 */
export function LoadEarlierPlace({ children: button }: { children: ReactNode }) {
  const [isTaken, setIsTaken] = useState(false);
  // Setting state while rendering makes React repeat the render at once, so the space is kept from
  // the first frame. Without the `!isTaken` check this would loop. The state isn't reset, while a
  // list that never had a button reserves nothing.
  if (button && !isTaken) setIsTaken(true);
  return <View style={isTaken && styles.earlierPlace}>{button}</View>;
}

interface JumpToLatestButtonProps {
  /** Insets of the visible part of the list. */
  bottomInset: number;
  insetEnd: number;
  /** True if messages have arrived below the visible ones. */
  unread: boolean;
  onPress: () => void;
}

/**
 * The dot is a sibling of the touchable, which clips its content to a circle. The dot's centre is
 * 7 from the top and end edges, about 21 from the middle of the button; with its radius of 4 it
 * would cross the circle's radius of 22 and be cut off.
 */
export function JumpToLatestButton(props: JumpToLatestButtonProps) {
  const { bottomInset, insetEnd, unread, onPress } = props;
  const { t } = useI18n();
  const { tokens, native } = useTheme();
  return (
    <View style={[styles.jump, { end: insetEnd, bottom: bottomInset + JUMP_BUTTON_MARGIN }]}>
      <Touchable
        role="button"
        aria-label={unread ? t('Jump to latest, new messages') : t('Jump to latest')}
        ripple={native.fillPressed}
        onPress={onPress}
        style={[styles.round, { borderColor: native.fillPressed, backgroundColor: native.fill }]}
      >
        <NativeSymbol android="chevron-down" size={20} />
      </Touchable>
      {unread && <View style={[styles.dot, { backgroundColor: tokens.primary }]} />}
    </View>
  );
}

/**
 * Used by the button and the place around it. Nested minimum heights don't add up, so both
 * together take 44, not 88.
 */
const earlierPlace = {
  minHeight: 44,
  // Lets browsers use the messages as scroll anchors, not the button.
  ...{ overflowAnchor: 'none' },
};
const styles = StyleSheet.create({
  earlierPlace,
  earlier: {
    ...earlierPlace,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 8,
  },
  jump: {
    position: 'absolute',
    borderRadius: JUMP_BUTTON_SIZE / 2,
    boxShadow: '0px 2px 4px rgba(0, 0, 0, 0.12)',
  },
  round: {
    width: JUMP_BUTTON_SIZE,
    height: JUMP_BUTTON_SIZE,
    alignItems: 'center',
    justifyContent: 'center',
    overflow: 'hidden',
    borderWidth: StyleSheet.hairlineWidth,
    borderRadius: JUMP_BUTTON_SIZE / 2,
  },
  dot: {
    position: 'absolute',
    top: 3,
    end: 3,
    width: 8,
    height: 8,
    borderRadius: 4,
    pointerEvents: 'none',
  },
});
