/** A key press is followed by the next one within this time, or the user has stopped. */
const PAUSE_MS = 500;

let lastKey = Number.NEGATIVE_INFINITY;

export function noteTyping(): void {
  lastKey = performance.now();
}

/** Letters come first: whatever else grows on screen may wait a little for them. */
export const isTyping = (): boolean => performance.now() - lastKey < PAUSE_MS;
