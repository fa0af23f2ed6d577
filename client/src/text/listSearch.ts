/** Lists with more items than this offer a search field. */
export const MODEL_SEARCH_THRESHOLD = 10;

/** Whether the typed words occur in one of the texts, letter case aside. An empty query matches nothing. */
export function matchesSearchQuery(
  query: string,
  ...fields: readonly (string | null | undefined)[]
): boolean {
  const wanted = query.trim().toLowerCase();
  if (!wanted) return false;
  return fields.some((field) => field?.toLowerCase().includes(wanted) ?? false);
}

export interface ListSearchOptions<Item> {
  /** What of an item can be found: one text, or several of which some may be missing. */
  text: (item: Item) => string | readonly (string | null | undefined)[];
  id?: (item: Item) => string;
  /** Ids of the selected items: those that the query hides are counted. */
  selectedIds?: readonly string[];
  /** In place of `MODEL_SEARCH_THRESHOLD`. */
  threshold?: number;
}

export interface ListSearchResult<Item> {
  showSearch: boolean;
  /** The very list given while nothing is searched for. */
  visible: readonly Item[];
  hiddenSelectedCount: number;
}

/** What a typed query leaves of a list, and whether the list deserves a search field at all. */
export function listSearch<Item>(
  items: readonly Item[],
  query: string,
  { text, id, selectedIds = [], threshold = MODEL_SEARCH_THRESHOLD }: ListSearchOptions<Item>,
): ListSearchResult<Item> {
  const searching = query.trim() !== '';
  // The field stays while a query is typed, even when the list has shrunk below the threshold.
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
