/** Lists with more items than this offer a search field. */
export const MODEL_SEARCH_THRESHOLD = 10;

/** Converts a text to lower case without accents, so that "jose" finds "José". */
export const searchableText = (text: string): string =>
  text
    .normalize('NFKD')
    // Not all combining marks: Thai and Hindi write vowels with them.
    .replace(/[\u0300-\u036F]/g, '')
    .toLowerCase()
    // Unicode doesn't decompose these letters.
    .replaceAll('ł', 'l')
    .replaceAll('ø', 'o')
    .replaceAll('đ', 'd')
    .replaceAll('ı', 'i');

export const searchWords = (text: string): string[] =>
  searchableText(text).split(/\s+/).filter(Boolean);

type Fields = readonly (string | null | undefined)[];

function containWords(fields: Fields, words: readonly string[]): boolean {
  const searched = searchableText(fields.join(' '));
  return words.every((word) => searched.includes(word));
}

/** Whether the texts contain each word of the query. An empty query matches nothing. */
export function matchesSearchQuery(query: string, ...fields: Fields): boolean {
  const words = searchWords(query);
  return words.length > 0 && containWords(fields, words);
}

export interface ListSearchOptions<Item> {
  /** The searched texts of an item. */
  text: (item: Item) => string | Fields;
  id?: (item: Item) => string;
  /** Ids of the selected items, for `hiddenSelectedCount`. */
  selectedIds?: readonly string[];
  /** Replaces `MODEL_SEARCH_THRESHOLD`. */
  threshold?: number;
}

export interface ListSearchResult<Item> {
  showSearch: boolean;
  /** The same array as `items` if there is no query. */
  visible: readonly Item[];
  hiddenSelectedCount: number;
}

/** Filters a list by a query, and decides whether the list needs a search field. */
export function listSearch<Item>(
  items: readonly Item[],
  query: string,
  { text, id, selectedIds = [], threshold = MODEL_SEARCH_THRESHOLD }: ListSearchOptions<Item>,
): ListSearchResult<Item> {
  const words = searchWords(query);
  const searching = words.length > 0;
  // The field stays visible during a search, even if the list becomes shorter than the threshold.
  const showSearch = searching || items.length > threshold;
  if (!searching) return { showSearch, visible: items, hiddenSelectedCount: 0 };

  const selected = new Set(selectedIds);
  let hiddenSelectedCount = 0;
  const visible = items.filter((item) => {
    const texts = text(item);
    const found = containWords(typeof texts === 'string' ? [texts] : texts, words);
    if (!found && id && selected.has(id(item))) hiddenSelectedCount += 1;
    return found;
  });
  return { showSearch, visible, hiddenSelectedCount };
}
