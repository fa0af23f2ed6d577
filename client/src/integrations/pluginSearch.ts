import type { PluginMarketplaceEntry } from '@wemblix/schema/integrations';

interface SearchedText {
  words: readonly string[];
  /** All words in one: "googledr" finds "Google Drive". */
  joined: string;
}

const wordsOf = (text: string): string[] => text.toLowerCase().match(/[\p{L}\p{N}]+/gu) ?? [];

function searchedText(text: string): SearchedText {
  const words = wordsOf(text);
  return { words, joined: words.join('') };
}

const matches = ({ words, joined }: SearchedText, wanted: readonly string[]): boolean =>
  wanted.every((start) => joined.startsWith(start) || words.some((word) => word.startsWith(start)));

/** Does every word of the query begin a word of the text, or the text as a whole? */
export const matchesWordPrefixes = (text: string, query: string): boolean =>
  matches(searchedText(text), wordsOf(query));

/** A marketplace has thousands of plugins, and each key press searches them all. */
const searchedPlugins = new WeakMap<PluginMarketplaceEntry, SearchedText & { extra: string }>();

function searchedPlugin(entry: PluginMarketplaceEntry, extra: string) {
  const known = searchedPlugins.get(entry);
  if (known?.extra === extra) return known;
  const { name, displayName, description, category, keywords, domains } = entry;
  const texts = [name, displayName, description, category ?? '', extra, ...keywords, ...domains];
  const searched = { ...searchedText(texts.join(' ')), extra };
  searchedPlugins.set(entry, searched);
  return searched;
}

/** The same for all that is known of a plugin, and an extra text such as its category's label. */
export const matchesPluginQuery = (
  entry: PluginMarketplaceEntry,
  query: string,
  extra = '',
): boolean => {
  const wanted = wordsOf(query);
  return wanted.length === 0 || matches(searchedPlugin(entry, extra), wanted);
};
