/** Removes duplicates, which overlapping pages of a list can contain. */
export function uniqueItems<Item extends { id: string }>(items: readonly Item[]): readonly Item[] {
  const ids = new Set(items.map(({ id }) => id));
  if (ids.size === items.length) return items;
  return items.filter(({ id }) => ids.delete(id));
}
