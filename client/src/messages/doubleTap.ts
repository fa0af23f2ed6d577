/** Coordinates on the page, in points, and the time in milliseconds. */
export interface TapPoint {
  x: number;
  y: number;
  time: number;
}

const SLOP = 10;
const LONGEST_TAP_MS = 250;
const LONGEST_GAP_MS = 300;
const FARTHEST_APART = 40;

const distance = (one: TapPoint, other: TapPoint) => Math.hypot(one.x - other.x, one.y - other.y);

/** Distinguishes a double tap from scrolling, a long press and two separate taps. */
export function createDoubleTapDetector() {
  let press: TapPoint | undefined;
  let lastTap: TapPoint | undefined;
  const cancel = () => {
    press = undefined;
    lastTap = undefined;
  };
  return {
    start(point: TapPoint) {
      press = point;
    },
    /** Returns true if the finger moved too far, which cancels the tap. */
    move(point: TapPoint): boolean {
      const isAway = press !== undefined && distance(press, point) > SLOP;
      if (isAway) cancel();
      return isAway;
    },
    /** Returns true for the second of two taps. */
    end(point: TapPoint): boolean {
      const start = press;
      const before = lastTap;
      cancel();
      const isTap =
        start !== undefined &&
        point.time - start.time <= LONGEST_TAP_MS &&
        distance(start, point) <= SLOP;
      if (!isTap) return false;
      const isSecond =
        before !== undefined &&
        start.time - before.time <= LONGEST_GAP_MS &&
        distance(before, point) <= FARTHEST_APART;
      if (!isSecond) lastTap = point;
      return isSecond;
    },
    cancel,
  };
}
export type DoubleTapDetector = ReturnType<typeof createDoubleTapDetector>;
