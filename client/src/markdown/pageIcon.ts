import type { TokenName } from '../appearance/tokens';

interface PageIconLine {
  x: number;
  y: number;
  width: number;
  height: number;
  color: TokenName;
}

/** The icon of a page: a sheet with a folded corner, two lines of text and a chart. */
export const PAGE_ICON = {
  width: 33,
  height: 41,
  radius: 5.5,
  /** The fold runs from `foldX` on the upper edge to `foldY` on the right one. */
  foldX: 20.5,
  foldY: 12,
  lines: [
    { x: 5.5, y: 7.5, width: 12, height: 2.5, color: 'pageIconLine' },
    { x: 5.5, y: 14, width: 14.5, height: 2.5, color: 'pageIconLineSoft' },
  ] satisfies PageIconLine[],
  /** Their colors are in `pageIconBars`, in the same order. */
  bars: [
    { x: 5.5, y: 27.5, height: 7.5 },
    { x: 11.5, y: 25.5, height: 9.5 },
    { x: 18, y: 22.5, height: 12 },
    { x: 24, y: 20, height: 15 },
  ],
  barWidth: 3.5,
} as const;
