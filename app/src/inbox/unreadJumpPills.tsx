import { typeScale } from '@wemblix/client/appearance';
import {
  estimateContentHeight,
  estimateRowLayout,
  type InboxSignal,
  type JumpDirection,
  jumpOffset,
  type OffscreenUnreads,
  offscreenUnreads,
  type RowLayout,
  type VisibleRange,
  visibleRange,
} from '@wemblix/client/inbox';
import { createObservableStore } from '@wemblix/client/state';
import type { t as translate } from '@wemblix/i18n';
import {
  createContext,
  type ReactNode,
  useContext,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
  useSyncExternalStore,
} from 'react';
import {
  type CellRendererProps,
  FlatList,
  type FlatListProps,
  StyleSheet,
  Text,
  View,
} from 'react-native';
import Animated, { FadeIn, FadeOut, LayoutAnimationConfig } from 'react-native-reanimated';

import { useI18n } from '../appearance/language';
import { type Theme, useTheme, useThemedStyles } from '../appearance/theme';
import { NativeSymbol } from '../ui/symbol';
import { Touchable } from '../ui/touchable';

// Pills that tell of unread chats beyond the edges of the list, and lead to the nearest. A far row has
// no place yet: the list scrolls to where it should lie, and is put right as rows are laid out.

const PILL_GAP = 8;
const PILL_HEIGHT = 38;
const PILL_SPACE = PILL_GAP + PILL_HEIGHT + PILL_GAP;

/** How long a jump is put right: since it was last, and since it first arrived. */
const SETTLE_MS = 600;
const MAX_SETTLE_MS = 2000;

interface ScrollableList {
  scrollToOffset(target: { offset: number; animated: boolean }): void;
}

interface Jump {
  key: string;
  direction: JumpDirection;
  landedAt?: number;
  until?: number;
}

type UnreadJumps = ReturnType<typeof createUnreadJumps>;

/** Knows where the rows of one list lie. */
function createUnreadJumps() {
  const range = createObservableStore<VisibleRange | undefined>(undefined);
  const places = new Map<string, RowLayout>();
  const movedListeners = new Set<() => void>();
  let list: ScrollableList | null = null;
  let keys: readonly string[] = [];
  let bottomInset = 0;
  let offset = 0;
  let viewportHeight = 0;
  let contentHeight = 0;
  let pending: Jump | undefined;

  const layouts = () => keys.map((key) => places.get(key));

  const follow = () => {
    if (viewportHeight === 0) return;
    const bottom = offset + viewportHeight - bottomInset;
    const next = visibleRange(layouts(), { top: offset, bottom });
    const { first, last } = range.getSnapshot() ?? {};
    if (next?.first !== first || next?.last !== last) range.set(next);
  };

  const scrollTo = (direction: JumpDirection, index: number, layout: RowLayout) => {
    const geometry = {
      viewportHeight,
      contentHeight: Math.max(contentHeight, estimateContentHeight(layouts(), index, layout)),
      bottomInset,
      pillSpace: PILL_SPACE,
      isLast: index === keys.length - 1,
    };
    list?.scrollToOffset({ offset: jumpOffset(direction, layout, geometry), animated: true });
  };

  const finishJump = () => {
    const layout = pending && places.get(pending.key);
    if (!pending || !layout) return;
    const now = Date.now();
    pending.landedAt ??= now;
    if (pending.until && now > pending.until) {
      pending = undefined;
      return;
    }
    pending.until = Math.min(now + SETTLE_MS, pending.landedAt + MAX_SETTLE_MS);
    scrollTo(pending.direction, keys.indexOf(pending.key), layout);
  };

  const place = (key: string, layout: RowLayout) => {
    places.set(key, layout);
    if (pending?.key === key) finishJump();
    follow();
  };

  const listProps = {
    ref(current: ScrollableList | null) {
      list = current;
    },
    scrollEventThrottle: 16,
    onScroll({ nativeEvent }) {
      offset = nativeEvent.contentOffset.y;
      follow();
    },
    onScrollBeginDrag() {
      pending = undefined;
    },
    onLayout({ nativeEvent }) {
      viewportHeight = nativeEvent.layout.height;
      follow();
    },
    onContentSizeChange(_width, height) {
      contentHeight = height;
      finishJump();
      follow();
    },
    CellRendererComponent: InboxCell,
  } satisfies Partial<FlatListProps<unknown>> & { ref: unknown };

  return {
    range,
    listProps,
    place,

    /** All rows lie higher or lower now. */
    rowsMoved() {
      for (const listener of movedListeners) listener();
    },
    onRowsMoved(listener: () => void) {
      movedListeners.add(listener);
      return () => void movedListeners.delete(listener);
    },

    setRows(next: readonly string[], covered: number) {
      const before = keys;
      keys = next;
      bottomInset = covered;
      before.forEach((key, index) => {
        if (next[index] !== key) places.delete(key);
      });
      if (pending && !next.includes(pending.key)) pending = undefined;
      follow();
    },

    jump(direction: JumpDirection, index: number) {
      const key = keys[index];
      if (key === undefined) return;
      const layout = places.get(key);
      pending = layout ? undefined : { key, direction };
      scrollTo(direction, index, layout ?? estimateRowLayout(layouts(), index));
    },
  };
}

const Jumps = createContext<UnreadJumps | null>(null);

/** A row that tells where it lies. */
function InboxCell({ cellKey, index, onLayout, ...cell }: CellRendererProps<unknown>) {
  const jumps = useContext(Jumps);
  const view = useRef<View>(null);
  const measuredIndex = useRef(index);
  // Browsers tell when a row has another size, but not when it lies elsewhere.
  useEffect(() => {
    const measure = () =>
      view.current?.measure((_x, y, _width, height) => jumps?.place(cellKey, { y, height }));
    if (measuredIndex.current !== index) measure();
    measuredIndex.current = index;
    return jumps?.onRowsMoved(measure);
  }, [cellKey, index, jumps]);
  return (
    <View
      {...cell}
      ref={view}
      onLayout={(event) => {
        onLayout?.(event);
        const { y, height } = event.nativeEvent.layout;
        jumps?.place(cellKey, { y, height });
      }}
    />
  );
}

interface UnreadJumpListProps<Item> extends Omit<FlatListProps<Item>, 'ListHeaderComponent'> {
  /** What stands above the first row. */
  header: ReactNode;
  /** What each row has to tell. */
  signals: readonly InboxSignal[];
  /** How much of the list's lower end is covered. */
  bottomInset: number;
  showsPills: boolean;
}

/** A list that leads to the unread chats in it. */
export function UnreadJumpList<Item>(props: UnreadJumpListProps<Item>) {
  const { header, signals, bottomInset, showsPills, ...list } = props;
  const { data, keyExtractor } = list;
  const [jumps] = useState(createUnreadJumps);
  useLayoutEffect(() => {
    const keys = Array.from(data ?? [], (item, index) => keyExtractor?.(item, index) ?? '');
    jumps.setRows(keys, bottomInset);
  }, [jumps, data, keyExtractor, bottomInset]);
  return (
    <Jumps value={jumps}>
      <FlatList
        {...list}
        {...jumps.listProps}
        ListHeaderComponent={<View onLayout={jumps.rowsMoved}>{header}</View>}
      />
      {showsPills && <UnreadJumpPills jumps={jumps} signals={signals} bottomInset={bottomInset} />}
    </Jumps>
  );
}

function UnreadJumpPills(props: {
  jumps: UnreadJumps;
  signals: readonly InboxSignal[];
  bottomInset: number;
}) {
  const { jumps, signals, bottomInset } = props;
  const range = useSyncExternalStore(jumps.range.subscribe, jumps.range.getSnapshot);
  if (!range) return null;
  const { above, below } = offscreenUnreads(signals, range);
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

function pillLabel({ kind, count }: OffscreenUnreads, t: typeof translate): string {
  if (kind === 'attention')
    return count === 1 ? t('Needs attention') : t('{count} need attention', { count });
  return count === 1 ? t('1 unread') : t('{count} unread', { count });
}

function UnreadJumpPill(props: {
  direction: JumpDirection;
  unreads: OffscreenUnreads;
  edge: { top: number } | { bottom: number };
  onPress: () => void;
}) {
  const { direction, unreads, edge, onPress } = props;
  const { t } = useI18n();
  const { tokens } = useTheme();
  const styles = useThemedStyles(createStyles);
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
      height: PILL_HEIGHT,
      flexDirection: 'row',
      alignItems: 'center',
      gap: 6,
      paddingStart: 12,
      paddingEnd: 14,
      borderRadius: PILL_HEIGHT / 2,
      overflow: 'hidden',
      backgroundColor: tokens.unread,
      boxShadow: '0 2px 6px rgba(0, 0, 0, 0.22)',
    },
    label: { ...typeScale.secondary, fontWeight: '500', color: tokens.chatUserForeground },
  });
