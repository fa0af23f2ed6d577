/** Browsers propagate clicks. */
export const pressedByInnerClicks = (): undefined => undefined;
