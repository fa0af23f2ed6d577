/** The user is typing if the last key press was within this time. */
const PAUSE_MS = 500;

let lastKey = Number.NEGATIVE_INFINITY;

export function noteTyping(): void {
  lastKey = performance.now();
}

/** Used to defer other rendering, which would delay the typed letters. */
export const isTyping = (): boolean => performance.now() - lastKey < PAUSE_MS;
