/** Lists with more items than this offer a search field. */
export const MODEL_SEARCH_THRESHOLD = 10;

/** Whether one of the texts contains the query, ignoring case. An empty query matches nothing. */
export function matchesSearchQuery(
  query: string,
  ...fields: readonly (string | null | undefined)[]
): boolean {
  const wanted = query.trim().toLowerCase();
  if (!wanted) return false;
  return fields.some((field) => field?.toLowerCase().includes(wanted) ?? false);
}

export interface ListSearchOptions<Item> {
  /** The searched texts of an item. */
  text: (item: Item) => string | readonly (string | null | undefined)[];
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
  const searching = query.trim() !== '';
  // The field stays visible during a search, even if the list becomes shorter than the threshold.
  const showSearch = searching || items.length > threshold;
  if (!searching) return { showSearch, visible: items, hiddenSelectedCount: 0 };

  const selected = new Set(selectedIds);
  let hiddenSelectedCount = 0;
  const visible = items.filter((item) => {
    const texts = text(item);
    const found = matchesSearchQuery(query, ...(typeof texts === 'string' ? [texts] : texts));
    if (!found && id && selected.has(id(item))) hiddenSelectedCount += 1;
    return found;
  });
  return { showSearch, visible, hiddenSelectedCount };
}
