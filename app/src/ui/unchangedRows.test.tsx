/*
 * Renders a list twice with `skipUnchangedRows` and records which rows `renderItem` is called for.
 */
import { render, screen } from '@testing-library/react-native';
import { FlatList, Text } from 'react-native';

import { skipUnchangedRows } from './unchangedRows';

test('a list only rerenders rows whose item has changed', async () => {
  const rendered: string[] = [];
  const renderItem = ({ item }: { item: { name: string } }) => {
    rendered.push(item.name);
    return <Text>{item.name}</Text>;
  };
  // Both lists share the same `mira` object, so only the second row gets a different item.
  const [mira, otto, news] = ['Mira', 'Otto', 'News'].map((name) => ({ name }));
  const list = (data: unknown[]) => (
    <FlatList {...skipUnchangedRows} data={data as { name: string }[]} renderItem={renderItem} />
  );
  await render(list([mira, otto]));
  // Drops the calls of the first render, which includes every row.
  rendered.length = 0;
  await screen.rerender(list([mira, news]));
  expect(rendered).toEqual(['News']);
});
