/** The waiting sound is made of short units, of which each pattern exists in two timbres. */
export interface WaitUnit {
  tone: 'wood' | 'hollow';
  /** From 1 to `WAIT_PATTERNS`. */
  pattern: number;
}

export const WAIT_PATTERNS = 10;

/** Any unit but one of the pattern that was just heard; 0 when none was. */
export function nextWaitUnit(previous: number, random: () => number = Math.random): WaitUnit {
  const tone = random() < 0.5 ? 'wood' : 'hollow';
  const hasPrevious = previous >= 1 && previous <= WAIT_PATTERNS;
  const drawn = 1 + Math.floor(random() * (hasPrevious ? WAIT_PATTERNS - 1 : WAIT_PATTERNS));
  return { tone, pattern: hasPrevious && drawn >= previous ? drawn + 1 : drawn };
}
