/** A touch: where on the page, in points, and when, in milliseconds. */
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

/** Tells two quick taps in one place from scrolling, from a long press and from two single taps. */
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
    /** True when the finger moved away, which ends the tap. */
    move(point: TapPoint): boolean {
      const isAway = press !== undefined && distance(press, point) > SLOP;
      if (isAway) cancel();
      return isAway;
    },
    /** True on the second of two taps. */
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
