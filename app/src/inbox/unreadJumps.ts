import {
  estimateContentHeight,
  estimateRowLayout,
  type JumpDirection,
  jumpOffset,
  type RowLayout,
  type VisibleRange,
  visibleRange,
} from '@wemblix/client/inbox';
import { createListeners, createObservableStore } from '@wemblix/client/state';
import type { FlatListProps } from 'react-native';

import { noteAvatarScroll } from '../avatars/animationClock';

export const PILL_GAP = 8;
export const UNREAD_JUMP_PILL_HEIGHT = 38;
const PILL_SPACE = PILL_GAP + UNREAD_JUMP_PILL_HEIGHT + PILL_GAP;

/** How long a jump is corrected while rows are laid out: after the last correction, and in total. */
const SETTLE_MS = 600;
const MAX_SETTLE_MS = 2000;

interface ScrollableList {
  scrollToOffset(target: { offset: number; animated: boolean }): void;
}

interface Jump {
  key: string;
  direction: JumpDirection;
  /** The list is new, and stays at the top if the row is visible there. */
  isBeginning?: boolean;
  /** How far the list could scroll when the jump last did: not beyond the rendered rows. */
  lastOffset?: number;
  landedAt?: number;
  until?: number;
}

export type UnreadJumps = ReturnType<typeof createUnreadJumps>;

/**
 * Tracks the positions of a list's rows and scrolls to them. For a row without a layout, scrolls to
 * its estimated position and corrects that as rows are laid out.
 */
export function createUnreadJumps() {
  const range = createObservableStore<VisibleRange | undefined>(undefined);
  const places = new Map<string, RowLayout>();
  const moves = createListeners();
  let list: ScrollableList | null = null;
  let keys: readonly string[] = [];
  let bottomInset = 0;
  let offset = 0;
  let viewportHeight = 0;
  let contentHeight = 0;
  let pending: Jump | undefined;
  /** Offset to which `keepRows` has scrolled from the top. */
  let keptOffset = 0;
  let hasBegun = false;

  const layouts = () => keys.map((key) => places.get(key));

  const follow = () => {
    if (viewportHeight === 0) return;
    const bottom = offset + viewportHeight - bottomInset;
    const next = visibleRange(layouts(), { top: offset, bottom });
    // Rows are laid out in order: once the next row has a layout, all visible ones have.
    const isKnown = next && (next.last >= keys.length - 1 || places.has(keys[next.last + 1] ?? ''));
    if (next && !isKnown) return;
    const { first, last } = range.getSnapshot() ?? {};
    if (next?.first !== first || next?.last !== last) range.set(next);
  };

  /** Scrolls to the row, or to its estimated position. */
  const approach = (jump: Jump) => {
    const { key, direction, isBeginning } = jump;
    const index = keys.indexOf(key);
    const layout = places.get(key) ?? estimateRowLayout(layouts(), index);
    if (isBeginning && layout.y < viewportHeight / 2) return;
    const geometry = {
      viewportHeight,
      contentHeight: Math.max(contentHeight, estimateContentHeight(layouts(), index, layout)),
      bottomInset,
      pillSpace: PILL_SPACE,
      isLast: index === keys.length - 1,
    };
    const offset = jumpOffset(direction, layout, geometry);
    jump.lastOffset = contentHeight - viewportHeight;
    list?.scrollToOffset({ offset, animated: !isBeginning });
  };

  /**
   * Whether the rendered rows have ended before the pending one, and more have been added since.
   */
  const isCutShort = () => {
    if (!pending || places.has(pending.key)) return false;
    const { lastOffset = 0 } = pending;
    return offset >= lastOffset - 1 && contentHeight - viewportHeight > lastOffset + 1;
  };

  const forgetSettledJump = () => {
    if (pending?.until && Date.now() > pending.until) pending = undefined;
  };

  const finishJump = () => {
    forgetSettledJump();
    if (!pending || viewportHeight === 0) return;
    if (places.has(pending.key)) {
      const now = Date.now();
      pending.landedAt ??= now;
      pending.until = Math.min(now + SETTLE_MS, pending.landedAt + MAX_SETTLE_MS);
    } else if (!pending.isBeginning && !isCutShort()) {
      // The scroll animation is still running.
      return;
    }
    approach(pending);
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
      noteAvatarScroll();
      offset = nativeEvent.contentOffset.y;
      if (isCutShort()) finishJump();
      follow();
    },
    onScrollBeginDrag() {
      pending = undefined;
    },
    onLayout({ nativeEvent }) {
      viewportHeight = nativeEvent.layout.height;
      finishJump();
      follow();
    },
    onContentSizeChange(_width, height) {
      contentHeight = height;
      moves.notify();
      finishJump();
      follow();
    },
  } satisfies Partial<FlatListProps<unknown>> & { ref: unknown };

  return {
    range,
    listProps,
    place,

    /** Subscribes to changes of the content's height, which move rows. */
    onRowsMoved: moves.subscribe,

    /**
     * Scrolls when the height above the rows has changed, so that they stay in place. Does nothing
     * if the content above fills most of the screen. At the top of the list, the rows may move until
     * the content has loaded.
     */
    keepRows(heightBefore: number, height: number, wasLoaded = true) {
      const growth = height - heightBefore;
      const areRead = heightBefore - offset < (viewportHeight - bottomInset) / 2;
      if (growth === 0 || !areRead) return;
      // Update the positions: until the next measurement, the rows would seem to be out of view.
      for (const [key, layout] of places) places.set(key, { ...layout, y: layout.y + growth });
      if (offset === 0 && !wasLoaded) return;
      const isAtTop = offset === keptOffset;
      offset = Math.max(0, offset + growth);
      if (isAtTop) keptOffset = offset;
      list?.scrollToOffset({ offset, animated: false });
    },
    /** Scrolls to the content above the rows. */
    showNews() {
      forgetSettledJump();
      if (pending) return;
      // The scroll event comes later, and the height may change before.
      offset = 0;
      list?.scrollToOffset({ offset, animated: false });
    },
    /** Scrolls to the top, unless the user has scrolled. */
    returnToNews() {
      if (keptOffset > 0 && offset === keptOffset)
        list?.scrollToOffset({ offset: 0, animated: false });
      keptOffset = 0;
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
      const jump = { key, direction };
      pending = places.has(key) ? undefined : jump;
      approach(jump);
    },

    /** Starts a new list at this row, as soon as rows are laid out. */
    beginAt(key: string) {
      if (hasBegun || !keys.includes(key)) return;
      hasBegun = true;
      pending = { key, direction: 'below', isBeginning: true };
    },
  };
}
