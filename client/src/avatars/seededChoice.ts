// Whatever an avatar draws by lot follows from the bot's identity, so that a bot looks and moves
// alike wherever it appears. The order in which a generator is asked is part of each choice:
// one draw more or less gives every bot another face.

/** FNV-1a over UTF-16 code units, not bytes. */
export function shippedHash(text: string): number {
  let hash = 2166136261;
  for (let i = 0; i < text.length; i++) {
    hash = Math.imul(hash ^ text.charCodeAt(i), 16777619);
  }
  return hash >>> 0;
}

/** A mulberry32 generator of numbers in [0, 1). */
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

/** The place in a list of designs: the one asked for, wrapped, or the identity's own. */
export function designIndex(identity: string, asked: number | undefined, count: number): number {
  const index =
    asked !== undefined && Number.isSafeInteger(asked) && asked >= 0
      ? asked
      : avatarIdentitySeed(identity);
  return index % count;
}
