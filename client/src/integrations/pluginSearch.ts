import type { PluginMarketplaceEntry } from '@wemblix/schema/integrations';

import { searchableText } from '../text';

interface SearchedText {
  words: readonly string[];
  /** The words without spaces, so that "googledr" matches "Google Drive". */
  joined: string;
}

const wordsOf = (text: string): string[] =>
  searchableText(text).match(/[\p{L}\p{M}\p{N}]+/gu) ?? [];

function searchedText(text: string): SearchedText {
  const words = wordsOf(text);
  return { words, joined: words.join('') };
}

const matches = ({ words, joined }: SearchedText, wanted: readonly string[]): boolean =>
  wanted.every((start) => joined.startsWith(start) || words.some((word) => word.startsWith(start)));

/** Whether each word of the query is the start of a word, or of the whole text. */
export const matchesWordPrefixes = (text: string, query: string): boolean =>
  matches(searchedText(text), wordsOf(query));

/** Cached, since each key press searches thousands of plugins. */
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

/** Searches all texts of a plugin, and an extra one such as the label of its category. */
export const matchesPluginQuery = (
  entry: PluginMarketplaceEntry,
  query: string,
  extra = '',
): boolean => {
  const wanted = wordsOf(query);
  return wanted.length === 0 || matches(searchedPlugin(entry, extra), wanted);
};
