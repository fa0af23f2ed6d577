const SPLIT_WIDTH = 600;
const INBOX_MIN_WIDTH = 240;
const CONTENT_MIN_WIDTH = 360;
const TABLETOP_MARGIN = 160;
const PATHS_BEFORE_SIGN_IN = ['/sign-in', '/server'];
const PATHS_OVER_INBOX = ['/image', '/computer', '/share'];

/** The touch area of the divider, centered on the pane's edge. */
export const DIVIDER_GRAB_WIDTH = 24;
export const INBOX_WIDTH_STORAGE_KEY = 'wemblet.inbox-width';

/** The hinge of a foldable device, in window coordinates. */
export interface FoldRegion {
  x: number;
  y: number;
  width: number;
  height: number;
}

export const splitsWindow = (width: number) => width >= SPLIT_WIDTH;

export function inboxPaneWidth(windowWidth: number, chosen?: number): number {
  const wanted = chosen ?? Math.min(380, Math.max(300, windowWidth / 3));
  const widest = Math.max(INBOX_MIN_WIDTH, windowWidth - CONTENT_MIN_WIDTH);
  return Math.round(Math.min(widest, Math.max(INBOX_MIN_WIDTH, wanted)));
}

export const crossesWindow = (
  { x, y, width: across, height: down }: FoldRegion,
  width: number,
  height: number,
): boolean =>
  [x, y, across, down].every(Number.isFinite) &&
  across >= 0 &&
  down >= 0 &&
  x < width &&
  x + across > 0 &&
  y < height &&
  y + down > 0;

export interface SplitPaneLayout {
  inboxWidth: number;
  gap: number;
  /** The pane ends at a hinge, so it can't be hidden or resized. */
  folded: boolean;
}

export function splitPaneLayout(
  width: number,
  height: number,
  chosen: number | undefined,
  foldRegions: readonly FoldRegion[],
): SplitPaneLayout {
  const hinge = foldRegions.find(
    (region) =>
      crossesWindow(region, width, height) &&
      region.height > region.width &&
      region.x >= INBOX_MIN_WIDTH &&
      width - region.x - region.width >= CONTENT_MIN_WIDTH,
  );
  return hinge && splitsWindow(width)
    ? { inboxWidth: hinge.x, gap: hinge.width, folded: true }
    : { inboxWidth: inboxPaneWidth(width, chosen), gap: 0, folded: false };
}

/** The position of the hinge in tabletop posture (half folded, with a horizontal hinge). */
export function tabletopLayout(
  width: number,
  height: number,
  foldRegions: readonly FoldRegion[],
): { top: number; gap: number } | undefined {
  const hinge = foldRegions.find(
    (region) =>
      crossesWindow(region, width, height) &&
      region.width > region.height &&
      region.y >= TABLETOP_MARGIN &&
      height - region.y - region.height >= TABLETOP_MARGIN,
  );
  return hinge && { top: hinge.y, gap: hinge.height };
}

export interface SplitViewState {
  split: boolean;
  inboxHidden: boolean;
  inboxShown: boolean;
  inboxWidth: number;
  foldGap: number;
  foldActive: boolean;
  windowWidth: number;
  contentWidth: number;
}

export function splitViewState(
  window: { width: number; height: number },
  { hidden, chosenWidth }: { hidden: boolean; chosenWidth?: number },
  foldRegions: readonly FoldRegion[] = [],
): SplitViewState {
  const { width, height } = window;
  const { inboxWidth, gap, folded } = splitPaneLayout(width, height, chosenWidth, foldRegions);
  const split = splitsWindow(width);
  const inboxShown = split && (!hidden || folded);
  return {
    split,
    inboxHidden: hidden,
    inboxShown,
    inboxWidth,
    foldGap: gap,
    foldActive: folded,
    windowWidth: width,
    contentWidth: inboxShown ? width - inboxWidth - gap : width,
  };
}

/** Whether the pane is visible: always beside the home screen, never beside full-screen routes. */
export const showsInboxPane = (
  path: string,
  { split, inboxShown }: Pick<SplitViewState, 'split' | 'inboxShown'>,
): boolean =>
  keepsInboxPane(path, split) && (path === '/' || inboxShown) && !PATHS_OVER_INBOX.includes(path);

/** Unmounts the pane on sign-out, so that it keeps no data of the previous user. */
export const keepsInboxPane = (path: string, split: boolean): boolean =>
  split && !PATHS_BEFORE_SIGN_IN.includes(path);

/** Whether selecting another space closes the current screen, which belongs to the old one. */
export const closesSplitPane = (
  path: string,
  remembered: string | null | undefined,
  chosen: string | null | undefined,
): boolean => path !== '/' && (remembered ?? null) !== (chosen ?? null);
