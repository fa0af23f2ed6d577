/**
 * Props for every `FlatList`: without `strictMode`, which is missing in its types, each render
 * updates all rows. With it, a row is only updated if its item, its index or `renderItem` changes.
 */
export const skipUnchangedRows = { strictMode: true };
