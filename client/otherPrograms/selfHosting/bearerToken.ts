/** Compares in constant time for texts of equal length. */
export function timingSafeStringEqual(
  presented: string | null | undefined,
  expected: string,
): boolean {
  // Lengths are compared in UTF-8 bytes, so "é" counts as two.
  const encoder = new TextEncoder();
  const a = encoder.encode(presented ?? '');
  const b = encoder.encode(expected);
  if (a.length !== b.length) return false;
  // Collects the differing bits of all bytes, so the loop doesn't stop at the first mismatch.
  let difference = 0;
  for (let index = 0; index < a.length; index++)
    difference |= (a[index] as number) ^ (b[index] as number);
  return difference === 0;
}

const SCHEME = 'bearer ';

/** Always false if no token is configured. */
export function hasValidBearerToken(header: string | null | undefined, expected: string): boolean {
  // The scheme matches in any case, as in "BEARER abc", but needs exactly this one space before
  // the token.
  const isBearer = header?.slice(0, SCHEME.length).toLowerCase() === SCHEME;
  const presented = isBearer ? header?.slice(SCHEME.length) : '';
  return timingSafeStringEqual(presented, expected) && expected !== '';
}
