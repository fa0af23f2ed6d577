/*
 * Tests the word matching on its own first, then the list filter built on the same matching: when
 * the search field shows, which items remain, and how many selected ones are hidden.
 */
import { listSearch, matchesSearchQuery } from './listSearch';

// Columns: query, searched fields, expected result. Words may be in any order and in different
// fields.
test.each([
  ['   ', [''], false],
  ['GPT', ['my-gpt-4o'], true],
  [' Rome ', [undefined, null, 'A day in rome'], true],
  ['paris', [undefined, 'A day in rome'], false],
  ['price list', ['price_list.csv'], true],
  ['list rome', ['A day in Rome', 'list'], true],
  ['list paris', ['A day in Rome', 'list'], false],
  ['jose', ['José'], true],
  ['JOSÉ', ['Jose'], true],
  ['Łuk soren', ['Lukasz, Søren'], true],
  ['dorde isik', ['Đorđe', 'Işık'], true],
  ['елка', ['Ёлка'], true],
  // Hindi for "day" and "donation", which differ only in the vowel mark.
  ['दिन', ['दान'], false],
])('"%s" in %j: %s', (query, fields, found) => {
  expect(matchesSearchQuery(query, ...fields)).toBe(found);
});

const names = (count: number) => Array.from({ length: count }, (_, index) => `model ${index}`);
const text = (name: string) => name;

test('long lists have a search field, which stays visible during a search', () => {
  // Ten items only reach the default threshold; the field needs more than that.
  expect(listSearch(names(10), '  ', { text }).showSearch).toBe(false);
  expect(listSearch(names(11), '', { text }).showSearch).toBe(true);
  expect(listSearch(names(4), '', { text, threshold: 3 }).showSearch).toBe(true);
  expect(listSearch(names(2), 'a', { text }).showSearch).toBe(true);
});

test('counts selected items that are hidden by the query', () => {
  const items = ['red', 'green', 'blue', 'grey'];
  const options = {
    text: (item: string) => [undefined, item],
    selectedIds: ['red', 'green', 'blue'],
  };

  // "red" and "blue" are selected but don't match. "green" is selected too, but remains visible.
  expect(listSearch(items, 'gr', { ...options, id: text })).toEqual({
    showSearch: true,
    visible: ['green', 'grey'],
    hiddenSelectedCount: 2,
  });
  // Without `id`, items can't be compared with `selectedIds`.
  expect(listSearch(items, 'gr', options).hiddenSelectedCount).toBe(0);
  // `toBe` requires the same array, not a copy.
  expect(listSearch(items, ' ', options).visible).toBe(items);
});
