import type { InboxSignal } from './inboxItems';

/** The position of a row in the content of its list. */
export interface RowLayout {
  y: number;
  height: number;
}
/** Undefined for rows that aren't laid out yet. */
type RowLayouts = readonly (RowLayout | undefined)[];

/** The first and last visible row. If there is none, `last` is less than `first`. */
export interface VisibleRange {
  first: number;
  last: number;
}

/** The content of a pill: the chats beyond one edge of the list, and the row to scroll to. */
export interface OffscreenUnreads {
  kind: 'attention' | 'unread';
  count: number;
  index: number;
}

export type JumpDirection = 'above' | 'below';

const UNMEASURED_ROW_HEIGHT = 72;

/** A row is visible if at least half of it is between `top` and `bottom`. */
export function visibleRange(
  layouts: RowLayouts,
  { top, bottom }: { top: number; bottom: number },
): VisibleRange | undefined {
  // Runs on every scroll event, so it avoids allocations.
  let first = -1;
  let last = -1;
  let next = -1;
  let isMeasured = false;
  for (let index = 0; index < layouts.length; index += 1) {
    const layout = layouts[index];
    if (!layout) continue;
    isMeasured = true;
    const { y, height } = layout;
    if (next < 0 && y >= top) next = index;
    if (y >= bottom) break;
    if (Math.min(bottom, y + height) - Math.max(top, y) < height / 2) continue;
    if (first < 0) first = index;
    last = index;
  }
  if (first >= 0) return { first, last };
  if (!isMeasured) return undefined;
  const place = next < 0 ? layouts.length : next;
  return { first: place, last: place - 1 };
}

/** Summarizes the rows beyond each edge. A waiting bot takes precedence over unread chats. */
export function offscreenUnreads(
  signals: readonly InboxSignal[],
  { first, last }: VisibleRange,
): Partial<Record<JumpDirection, OffscreenUnreads>> {
  const rows = signals.map((signal, index) => ({ ...signal, index }));
  return {
    above: summed(rows.slice(0, first).reverse()),
    below: summed(rows.slice(last + 1)),
  };
}

/** Expects the rows ordered by their distance from the edge. */
function summed(rows: readonly (InboxSignal & { index: number })[]): OffscreenUnreads | undefined {
  for (const kind of ['attention', 'unread'] as const) {
    const count = rows.reduce((sum, row) => sum + row[kind], 0);
    if (count === 0) continue;
    return { kind, count, index: rows.find((row) => row[kind] > 0)!.index };
  }
  return undefined;
}

interface ListGeometry {
  viewportHeight: number;
  contentHeight: number;
  /** The height of the overlay at the lower end of the list. */
  bottomInset: number;
  /** The space beside the target row for the next pill. */
  pillSpace: number;
  isLast: boolean;
}

/** The scroll offset at which the row appears at the edge beyond which it was. */
export function jumpOffset(
  direction: JumpDirection,
  { y, height }: RowLayout,
  geometry: ListGeometry,
): number {
  const { viewportHeight, contentHeight, bottomInset, pillSpace, isLast } = geometry;
  const toBottom = y + height - viewportHeight + bottomInset;
  const below = isLast ? toBottom : y - pillSpace;
  const wanted = direction === 'above' ? toBottom + pillSpace : below;
  const furthest = Math.max(0, contentHeight - viewportHeight + bottomInset);
  return Math.min(furthest, Math.max(0, wanted));
}

function meanRowHeight(layouts: RowLayouts): number {
  const heights = layouts.flatMap((layout) => (layout ? [layout.height] : []));
  if (heights.length === 0) return UNMEASURED_ROW_HEIGHT;
  return heights.reduce((sum, height) => sum + height) / heights.length;
}

/** The estimated layout of a row that isn't laid out yet. */
export function estimateRowLayout(layouts: RowLayouts, index: number): RowLayout {
  const height = meanRowHeight(layouts);
  return { y: height * index, height };
}

/** The estimated height of the list once the rows after this one are laid out. */
export const estimateContentHeight = (
  layouts: RowLayouts,
  index: number,
  { y, height }: RowLayout,
): number => y + height + (layouts.length - index - 1) * meanRowHeight(layouts);
