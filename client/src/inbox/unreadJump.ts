import type { InboxSignal } from './inboxItems';

/** Where a row lies in the content of its list. */
export interface RowLayout {
  y: number;
  height: number;
}
/** Rows that have not been laid out yet are missing. */
type RowLayouts = readonly (RowLayout | undefined)[];

/** The first and the last row in view. Empty, with `last` before `first`, between two of them. */
export interface VisibleRange {
  first: number;
  last: number;
}

/** What a pill says of the rows beyond one edge, and which row it leads to. */
export interface OffscreenUnreads {
  kind: 'attention' | 'unread';
  count: number;
  index: number;
}

export type JumpDirection = 'above' | 'below';

const UNMEASURED_ROW_HEIGHT = 72;

/** A row is in view when at least half of it lies between `top` and `bottom`. */
export function visibleRange(
  layouts: RowLayouts,
  { top, bottom }: { top: number; bottom: number },
): VisibleRange | undefined {
  // A plain loop without objects: it runs with every step of a scroll.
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

/** Of all rows beyond an edge, a bot that waits on its user counts for more than any unread chat. */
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

/** The rows are given from the edge outwards. */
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
  /** How much of the list's lower end is covered. */
  bottomInset: number;
  /** What stays free beside the row for the next pill. */
  pillSpace: number;
  isLast: boolean;
}

/** How far to scroll for a row to come into view at the edge that it lay beyond. */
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

/** Where a row that has not been laid out yet should lie. */
export function estimateRowLayout(layouts: RowLayouts, index: number): RowLayout {
  const height = meanRowHeight(layouts);
  return { y: height * index, height };
}

/** How long the list will be once the rows after this one are laid out too. */
export const estimateContentHeight = (
  layouts: RowLayouts,
  index: number,
  { y, height }: RowLayout,
): number => y + height + (layouts.length - index - 1) * meanRowHeight(layouts);
