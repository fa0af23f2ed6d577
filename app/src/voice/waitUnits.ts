/** One of the short sounds that make up the waiting sound. Each pattern exists in two timbres. */
export interface WaitUnit {
  tone: 'wood' | 'hollow';
  /** From 1 to `WAIT_PATTERNS`. */
  pattern: number;
}

export const WAIT_PATTERNS = 10;

/** Returns a random unit whose pattern differs from the previous one (0 if there was none). */
export function nextWaitUnit(previous: number, random: () => number = Math.random): WaitUnit {
  const tone = random() < 0.5 ? 'wood' : 'hollow';
  const hasPrevious = previous >= 1 && previous <= WAIT_PATTERNS;
  const picked = 1 + Math.floor(random() * (hasPrevious ? WAIT_PATTERNS - 1 : WAIT_PATTERNS));
  return { tone, pattern: hasPrevious && picked >= previous ? picked + 1 : picked };
}
