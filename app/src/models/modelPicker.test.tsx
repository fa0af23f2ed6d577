/*
 * Tests the stored picker requests, the screen that shows them and the searchable list. The first
 * test works on the request store alone; the others render components, with the router mocked so
 * that the route parameter can be set by hand.
 */
import { render, screen, userEvent } from '@testing-library/react-native';
import { useLocalSearchParams } from 'expo-router';

import { ModelPickerList } from './modelPicker';
import { SettingsModelPickerScreen } from './modelPickerScreen';
import { openModelPicker, selectPickerModel } from './pickerRequests';

jest.mock('expo-router', () => ({
  useLocalSearchParams: jest.fn(),
  useNavigation: () => ({ setOptions: jest.fn() }),
  useRouter: jest.fn(),
}));

const choices = (count: number) =>
  Array.from({ length: count }, (_, index) => ({
    key: `key-${index}`,
    label: `Model ${index} (Work)`,
    modelLabel: `Model ${index}`,
    providerLabel: 'Work',
  }));

test('a request accepts only one choice, which may open another screen', () => {
  const onSelect = jest.fn();
  const picked = openModelPicker({ selectedKey: '', choices: choices(1), onSelect });
  // An unknown key leaves the request open, so the valid key on the next line still succeeds and
  // closes it.
  expect(selectPickerModel(picked, 'unknown')).toBe(false);
  expect(selectPickerModel(picked, 'key-0')).toBe(true);
  expect(selectPickerModel(picked, 'key-0')).toBe(false);
  expect(onSelect).toHaveBeenCalledTimes(1);

  const continueTo = () => '/next' as const;
  const led = openModelPicker({ selectedKey: '', choices: choices(1), onSelect, continueTo });
  expect(selectPickerModel(led, 'key-0')).toBe('/next');
  // Still one call, from the first request: a route from continueTo takes the place of onSelect.
  expect(onSelect).toHaveBeenCalledTimes(1);
});

test('an open picker shows the request of a quick second tap', async () => {
  const openRequest = (count: number) => {
    const requestId = openModelPicker({ selectedKey: '', choices: choices(count) });
    jest.mocked(useLocalSearchParams).mockReturnValue({ requestId });
  };
  openRequest(1);
  await render(<SettingsModelPickerScreen />);
  // The second request has a new ID. Model 1 exists only among its two choices, so finding that
  // label proves that the picker switched.
  openRequest(2);
  await screen.rerender(<SettingsModelPickerScreen />);
  screen.getByLabelText('Model 1 (Work)');
});

test('a long list can be searched, including the providers to connect', async () => {
  const user = userEvent.setup();
  const connect = { key: 'connect:other', label: 'Other provider' };
  const list = (count: number) => (
    <ModelPickerList
      choices={choices(count)}
      connectChoices={[connect]}
      selectedKey=""
      onSelect={jest.fn()}
    />
  );
  // Nine models and one provider make ten entries without a search field. The next render has
  // eleven, which brings it up.
  await render(list(9));
  expect(screen.queryByLabelText('Search')).toBeNull();
  await screen.rerender(list(10));
  await user.type(screen.getByLabelText('Search'), 'other');
  screen.getByLabelText('Other provider');
  expect(screen.queryByLabelText('Model 1 (Work)')).toBeNull();
  // Adds to the text already typed, so the query becomes "other planet" and matches nothing.
  await user.type(screen.getByLabelText('Search'), ' planet');
  screen.getByText('No matching models');
});
