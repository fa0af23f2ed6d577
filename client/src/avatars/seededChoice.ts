// All random choices of an avatar are derived from the bot's identity, so that a bot looks the same
// everywhere. The number and order of random values must never change, since that would change
// every bot's appearance.

/** FNV-1a over UTF-16 code units, not bytes. */
export function shippedHash(text: string): number {
  let hash = 2166136261;
  for (let i = 0; i < text.length; i++) {
    hash = Math.imul(hash ^ text.charCodeAt(i), 16777619);
  }
  return hash >>> 0;
}

/** A mulberry32 generator for numbers in [0, 1). */
export function shippedRandom(seed: number): () => number {
  let state = seed >>> 0;
  return () => {
    state = (state + 1831565813) >>> 0;
    let t = Math.imul(state ^ (state >>> 15), state | 1);
    t ^= t + Math.imul(t ^ (t >>> 7), t | 61);
    return ((t ^ (t >>> 14)) >>> 0) / 4294967296;
  };
}

/** The seed of organic shapes and mascot designs, from 0 to 2^31. */
export function avatarIdentitySeed(identity: string): number {
  let hash = 0;
  for (let i = 0; i < identity.length; i++) {
    hash = (Math.imul(hash, 31) + identity.charCodeAt(i)) | 0;
  }
  return Math.abs(hash);
}

/** The requested index, wrapped around, or one derived from the identity. */
export function designIndex(
  identity: string,
  requested: number | undefined,
  count: number,
): number {
  const index =
    requested !== undefined && Number.isSafeInteger(requested) && requested >= 0
      ? requested
      : avatarIdentitySeed(identity);
  return index % count;
}
