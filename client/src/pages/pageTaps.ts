// An untrusted page may trigger an action in the app only after a tap by the user, and only one per
// tap.

export interface TouchPoint {
  pageX: number;
  pageY: number;
}

const MAX_TAP_MOVE = 10;
const TAP_WINDOW_MS = 1000;

/** Returns undefined once the finger has moved too far for a tap. */
export const pageTapStart = (
  start: TouchPoint | undefined,
  { pageX, pageY }: TouchPoint,
): TouchPoint | undefined =>
  start && Math.hypot(pageX - start.pageX, pageY - start.pageY) <= MAX_TAP_MOVE ? start : undefined;

export const pageActionAllowed = (tappedAt: number | undefined, now: number): boolean =>
  tappedAt !== undefined && now >= tappedAt && now - tappedAt <= TAP_WINDOW_MS;

export interface PageTaps {
  /** `fingers` is the number of active touches. */
  touchStarted(point: TouchPoint, fingers: number): void;
  touchMoved(point: TouchPoint): void;
  touchEnded(point: TouchPoint): void;
  touchCancelled(): void;
  /** Records a tap that was recognized elsewhere. */
  tapped(): void;
  allowsAction(): boolean;
  /** Consumes or invalidates the tap. */
  clear(): void;
}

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
