// A page acts on the app only in answer to a tap of the user: one action a tap.

export interface TouchPoint {
  pageX: number;
  pageY: number;
}

const MAX_TAP_MOVE = 10;
const TAP_WINDOW_MS = 1000;

/** Where a touch began, as long as the finger has stayed there: else it is no tap. */
export const pageTapStart = (
  start: TouchPoint | undefined,
  { pageX, pageY }: TouchPoint,
): TouchPoint | undefined =>
  start && Math.hypot(pageX - start.pageX, pageY - start.pageY) <= MAX_TAP_MOVE ? start : undefined;

export const pageActionAllowed = (tappedAt: number | undefined, now: number): boolean =>
  tappedAt !== undefined && now >= tappedAt && now - tappedAt <= TAP_WINDOW_MS;

export interface PageTaps {
  /** A finger went down; `fingers` are there now. */
  touchStarted(point: TouchPoint, fingers: number): void;
  touchMoved(point: TouchPoint): void;
  touchEnded(point: TouchPoint): void;
  touchCancelled(): void;
  /** For a tap that somebody else has recognised. */
  tapped(): void;
  allowsAction(): boolean;
  /** The tap has had its action, or no longer counts. */
  clear(): void;
}

/** Watches the touches on one page. */
export function createPageTaps(now: () => number = Date.now): PageTaps {
  let start: TouchPoint | undefined;
  let tappedAt: number | undefined;
  const touchMoved = (point: TouchPoint) => {
    start = pageTapStart(start, point);
  };
  return {
    touchStarted(point, fingers) {
      start = fingers === 1 ? point : undefined;
    },
    touchMoved,
    touchEnded(point) {
      touchMoved(point);
      if (start) tappedAt = now();
      start = undefined;
    },
    touchCancelled() {
      start = undefined;
    },
    tapped() {
      tappedAt = now();
    },
    allowsAction: () => pageActionAllowed(tappedAt, now()),
    clear() {
      tappedAt = undefined;
    },
  };
}
