// How a picture answers to fingers. These run where the phone draws, frame by frame.

const DISMISS_TRAVEL = 120;
/** In points a second. */
const DISMISS_SPEED = 1000;
const BACKDROP_FADE_TRAVEL = 300;

/** Does letting go of a dragged picture close it? Up counts like down. */
export function shouldDismissImage(translationY: number, velocityY: number): boolean {
  'worklet';
  return Math.abs(translationY) >= DISMISS_TRAVEL || Math.abs(velocityY) >= DISMISS_SPEED;
}

/** The backdrop fades as the picture is dragged away, and the screen behind shows. */
export function imageDismissBackdropOpacity(translationY: number): number {
  'worklet';
  return Math.max(0, 1 - Math.abs(translationY) / BACKDROP_FADE_TRAVEL);
}

/** How far a zoomed picture may move: only as long as it covers its box, else it stays in the middle. */
export function clampedPan(offset: number, zoomedLength: number, boxLength: number): number {
  'worklet';
  const most = Math.max(0, (zoomedLength - boxLength) / 2);
  return Math.min(most, Math.max(-most, offset));
}
