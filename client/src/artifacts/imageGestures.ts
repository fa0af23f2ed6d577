// Gestures of the image viewer. Worklets run on the UI thread.

const DISMISS_TRAVEL = 120;
/** In points per second. */
const DISMISS_SPEED = 1000;
const BACKDROP_FADE_TRAVEL = 300;

/** Whether releasing a dragged image closes it. Works in both directions. */
export function shouldDismissImage(translationY: number, velocityY: number): boolean {
  'worklet';
  return Math.abs(translationY) >= DISMISS_TRAVEL || Math.abs(velocityY) >= DISMISS_SPEED;
}

export function imageDismissBackdropOpacity(translationY: number): number {
  'worklet';
  return Math.max(0, 1 - Math.abs(translationY) / BACKDROP_FADE_TRAVEL);
}

/** Limits panning so that a zoomed image covers its box. A smaller image stays centered. */
export function clampedPan(offset: number, zoomedLength: number, boxLength: number): number {
  'worklet';
  const most = Math.max(0, (zoomedLength - boxLength) / 2);
  return Math.min(most, Math.max(-most, offset));
}
