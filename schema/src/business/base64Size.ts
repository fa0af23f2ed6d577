import * as v from 'valibot';

/** Size in bytes of base64 data, computed from its length without decoding. */
export function base64DecodedLength(text: string): number {
  const padding = text.endsWith('==') ? 2 : text.endsWith('=') ? 1 : 0;
  return Math.floor(((text.length - padding) * 3) / 4);
}

/** @internal */
export const base64UpTo = (maxBytes: number) =>
  v.pipe(
    v.string(),
    v.check((text) => base64DecodedLength(text) <= maxBytes),
  );
