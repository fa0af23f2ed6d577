/*
 * Wraps a `FlatList` so that buttons at its upper and lower end lead to unread chats outside of
 * the visible area. One `jumps` object per list holds the scroll state: the list's events and the
 * cells' layouts feed it, and it publishes the visible range. The pills subscribe to that range,
 * compare it with the unread signals and ask the same object to scroll when pressed. Only the
 * pills render again for a new range, not the list. Row keys must be set before a start row is
 * requested.
 */
import { typeScale } from '@wemblix/client/appearance';
import {
  type InboxSignal,
  type JumpDirection,
  type OffscreenUnreads,
  offscreenUnreads,
} from '@wemblix/client/inbox';
import type { t as translate } from '@wemblix/i18n';
import {
  createContext,
  useContext,
  useEffect,
  useLayoutEffect,
  useState,
  useSyncExternalStore,
} from 'react';
import {
  type CellRendererProps,
  FlatList,
  type FlatListProps,
  StyleSheet,
  Text,
} from 'react-native';
import { FadeIn, FadeOut, LayoutAnimationConfig } from 'react-native-reanimated';

import { useI18n } from '../appearance/language';
import { type Theme, useTheme, useThemedStyles } from '../appearance/theme';
import { reportsNewPositions } from '../platform/layoutEvents';
import { Animated } from '../ui/libraries';
import { ListCell } from '../ui/listCell';
import { NativeSymbol } from '../ui/symbol';
import { Touchable } from '../ui/touchable';
import { skipUnchangedRows } from '../ui/unchangedRows';
import { useActivityMode } from './homePreferences';
import {
  createUnreadJumps,
  PILL_GAP,
  UNREAD_JUMP_PILL_HEIGHT,
  type UnreadJumps,
} from './unreadJumps';

/** Scroll state of the surrounding list. */
export const UnreadJumpsContext = createContext<UnreadJumps | null>(null);

/** Cell that also reports its position to the pills. */
function InboxCell({ onLayout, ...cell }: CellRendererProps<unknown>) {
  // Null outside of an `UnreadJumpList`, where the cell behaves like a plain `ListCell`.
  const jumps = useContext(UnreadJumpsContext);
  return (
    <ListCell
      {...cell}
      // Measuring every cell would slow down scrolling.
      onRowsMoved={reportsNewPositions ? undefined : jumps?.onRowsMoved}
      onLayout={(event) => {
        onLayout?.(event);
        // The handler called before this is the list's own, which it needs to know the size of its
        // cells. The position is relative to the list's content, so it doesn't change with
        // scrolling.
        const { y, height } = event.nativeEvent.layout;
        jumps?.place(cell.cellKey, { y, height });
      }}
    />
  );
}

/**
 * `signals` must have the same order as `data`: the index of an unread signal is used as the index
 * of the row to jump to.
 */
interface UnreadJumpListProps<Item> extends FlatListProps<Item> {
  /** Unread state of each row. */
  signals: readonly InboxSignal[];
  /** Height of the list's covered lower end. */
  bottomInset: number;
  /**
   * Only hides the buttons. Positions are still recorded, so a start row works without them.
   */
  showsPills: boolean;
  /** Key of the row to start at, if that isn't the first one. */
  beginAt?: string;
}

/** A list with buttons that scroll to unread chats outside of the visible area. */
export function UnreadJumpList<Item>(props: UnreadJumpListProps<Item>) {
  const { signals, bottomInset, showsPills, beginAt, ...list } = props;
  const { data, keyExtractor } = list;
  // Created once and kept for the life of the list, as it collects positions and offsets that a
  // new object would lack.
  const [jumps] = useState(createUnreadJumps);
  // A layout effect, so the rows are known before the new list is painted. The keys must equal the
  // `cellKey` that `InboxCell` reports, otherwise a row's position can't be found. `beginAt` names
  // one of these keys and therefore comes second.
  useLayoutEffect(() => {
    const keys = Array.from(data ?? [], (item, index) => keyExtractor?.(item, index) ?? '');
    jumps.setRows(keys, bottomInset);
    if (beginAt) jumps.beginAt(beginAt);
  }, [jumps, data, keyExtractor, bottomInset, beginAt]);
  const isActivityMode = useActivityMode();
  // Brings the top of the list into view when activity mode is switched on, and also on mount if
  // it is on already.
  useEffect(() => {
    if (isActivityMode) jumps.showNews();
  }, [jumps, isActivityMode]);
  // The order of the spread props matters: the scroll state's ref and its scroll, layout and
  // content size handlers replace those of the caller, who would otherwise cut the pills off from
  // the list.
  return (
    <UnreadJumpsContext value={jumps}>
      <FlatList
        {...skipUnchangedRows}
        {...list}
        {...jumps.listProps}
        // On Android, clipped views can crash the app.
        removeClippedSubviews={false}
        CellRendererComponent={InboxCell}
      />
      {showsPills && <UnreadJumpPills jumps={jumps} signals={signals} bottomInset={bottomInset} />}
    </UnreadJumpsContext>
  );
}

function UnreadJumpPills(props: {
  jumps: UnreadJumps;
  signals: readonly InboxSignal[];
  bottomInset: number;
}) {
  const { jumps, signals, bottomInset } = props;
  // Null as long as there is no visible range to compare with, and then no pill appears.
  const range = useSyncExternalStore(jumps.range.subscribe, jumps.range.getSnapshot);
  if (!range) return null;
  const { above, below } = offscreenUnreads(signals, range);
  // Pills that are there from the beginning appear at once; those that come later fade in.
  return (
    <LayoutAnimationConfig skipEntering>
      {above && (
        <UnreadJumpPill
          direction="above"
          unreads={above}
          edge={{ top: PILL_GAP }}
          onPress={() => jumps.jump('above', above.index)}
        />
      )}
      {below && (
        <UnreadJumpPill
          direction="below"
          unreads={below}
          edge={{ bottom: PILL_GAP + bottomInset }}
          onPress={() => jumps.jump('below', below.index)}
        />
      )}
    </LayoutAnimationConfig>
  );
}

/**
 * The singular has a text of its own. For `attention`, a count of 1 gives "Needs attention" and 3
 * gives "3 need attention"; otherwise 1 gives "1 unread" and 3 gives "3 unread".
 */
function pillLabel({ kind, count }: OffscreenUnreads, t: typeof translate): string {
  if (kind === 'attention')
    return count === 1 ? t('Needs attention') : t('{count} need attention', { count });
  return count === 1 ? t('1 unread') : t('{count} unread', { count });
}

function UnreadJumpPill(props: {
  direction: JumpDirection;
  unreads: OffscreenUnreads;
  /**
   * Exactly one side is given, so the pill sticks to that end of the list. The lower one includes
   * the covered part, or it would lie beneath what covers the list.
   */
  edge: { top: number } | { bottom: number };
  onPress: () => void;
}) {
  const { direction, unreads, edge, onPress } = props;
  const { t } = useI18n();
  const { tokens } = useTheme();
  const styles = useThemedStyles(createStyles);
  // Used for the visible text and, with the direction added, for screen readers, which don't get
  // it from the arrow: "3 unread, below".
  const label = pillLabel(unreads, t);
  return (
    <Animated.View
      entering={FadeIn.duration(180)}
      exiting={FadeOut.duration(160)}
      style={[styles.place, edge]}
    >
      <Touchable
        testID={`home-unread-pill-${direction}`}
        role="button"
        accessibilityLabel={
          direction === 'above' ? t('{label}, above', { label }) : t('{label}, below', { label })
        }
        onPress={onPress}
        style={styles.pill}
      >
        <NativeSymbol
          android={direction === 'above' ? 'chevron-up' : 'chevron-down'}
          size={16}
          color={tokens.chatUserForeground}
        />
        <Text style={styles.label}>{label}</Text>
      </Touchable>
    </Animated.View>
  );
}

/**
 * `place` spans the full width to center the pill. With `box-none` it takes no touches itself, so
 * the rows to the left and right of the pill can still be pressed.
 */
const createStyles = ({ tokens }: Theme) =>
  StyleSheet.create({
    place: {
      position: 'absolute',
      left: 0,
      right: 0,
      alignItems: 'center',
      pointerEvents: 'box-none',
    },
    pill: {
      height: UNREAD_JUMP_PILL_HEIGHT,
      flexDirection: 'row',
      alignItems: 'center',
      gap: 6,
      paddingStart: 12,
      paddingEnd: 14,
      borderRadius: UNREAD_JUMP_PILL_HEIGHT / 2,
      overflow: 'hidden',
      backgroundColor: tokens.unread,
      boxShadow: '0 2px 6px rgba(0, 0, 0, 0.22)',
    },
    label: { ...typeScale.secondary, fontWeight: '500', color: tokens.chatUserForeground },
  });
