import * as v from 'valibot';

/** How many bytes a base64 text stands for, told by its length alone. */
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
