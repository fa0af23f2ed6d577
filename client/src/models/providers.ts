/*
 * Helpers for showing providers: they order them for a list, replace the names of certain voice
 * services with the product's own, and pick the bots that have a model of their own.
 */
import type { Bot } from '@wemblix/schema/bots';

export const POPULAR_MODEL_PROVIDER_IDS: readonly string[] = [
  'openai-codex',
  'anthropic',
  'openai',
  'openrouter',
  'google',
];

/** Sorts providers: popular ones first, then the others by name. */
export function popularModelProvidersFirst<Item>(
  items: readonly Item[],
  idOf: (item: Item) => string,
  nameOf: (item: Item) => string,
): Item[] {
  // Unlisted providers share the rank 5, one past the last listed index, so the name decides among
  // them.
  const rank = (item: Item) => {
    const place = POPULAR_MODEL_PROVIDER_IDS.indexOf(idOf(item));
    return place < 0 ? POPULAR_MODEL_PROVIDER_IDS.length : place;
  };
  // `sort` works in place, so a copy protects the caller's list.
  return [...items].sort(
    (one, other) =>
      rank(one) - rank(other) ||
      nameOf(one).localeCompare(nameOf(other), undefined, { sensitivity: 'base' }),
  );
}

/**
 * Matches "elevenlabs", "elevenlabs/x" and "elevenlabs:x", but not "elevenlabsx".
 */
const PLATFORM_PROVIDER = /^elevenlabs(?:[/:]|$)/i;
const PLATFORM_MODEL = /^eleven_(?:flash|turbo|multilingual|v\d+)(?:_|$)/i;

/** Voices and sounds of external providers are shown under the product's own name. */
export const platformMediaLabel = (provider = '', modelId = ''): string | undefined =>
  [provider, modelId].some((id) => PLATFORM_PROVIDER.test(id)) || PLATFORM_MODEL.test(modelId)
    ? 'Wemblix'
    : undefined;

/**
 * A bot with just one of the two fields set doesn't count.
 */
export const botsWithOwnModel = <B extends Pick<Bot, 'modelProvider' | 'modelId'>>(
  bots: readonly B[],
): B[] => bots.filter(({ modelProvider, modelId }) => modelProvider && modelId);
