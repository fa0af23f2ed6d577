/*
 * Checks that components follow the user's preference, or the system's appearance if there is
 * none, and that they share styles and listeners. The system is simulated by a variable and a set
 * of listeners, which `systemTurns` changes and notifies.
 */
import { act, render, screen } from '@testing-library/react-native';
import { darkTokens, lightTokens } from '@wemblix/client/appearance';
import { Appearance, type ColorSchemeName, Text } from 'react-native';

import { readStored, writeStored } from '../platform/secureStore';
import {
  getCachedAppearancePreference,
  loadAppearancePreference,
  setAppearancePreference,
  type Theme,
  useThemedStyles,
} from './theme';

/**
 * The theme treats a system without an appearance as dark.
 */
let system: ColorSchemeName | null = null;
const listeners = new Set<() => void>();
jest.spyOn(Appearance, 'getColorScheme').mockImplementation(() => system);
// Does nothing, so `system` changes only through `systemTurns`.
jest.spyOn(Appearance, 'setColorScheme').mockImplementation(() => {});
jest.spyOn(Appearance, 'addChangeListener').mockImplementation((listener) => {
  const notify = () => listener({ colorScheme: system ?? 'unspecified' });
  listeners.add(notify);
  return { remove: () => void listeners.delete(notify) };
});
const systemTurns = (scheme: ColorSchemeName) =>
  act(() => {
    system = scheme;
    // Goes through a copy, as listeners may be removed or added meanwhile.
    for (const listener of [...listeners]) listener();
  });

/**
 * Defined once out here, since styles are cached by the identity of this function.
 */
const createStyles = jest.fn(({ tokens }: Theme) => ({ text: { color: tokens.foreground } }));
const Word = () => <Text style={useThemedStyles(createStyles).text}>Word</Text>;
const color = () => screen.getAllByText('Word')[0]!.props.style.color;

test('all components follow the chosen appearance, or the system’s', async () => {
  // An unknown stored value counts as `system`.
  await writeStored('wemblet.uiAppearance', 'sepia');
  expect(await loadAppearancePreference()).toBe('system');
  await render(
    <>
      <Word />
      <Word />
    </>,
  );
  expect(color()).toBe(darkTokens.foreground);
  await systemTurns('light');
  expect(color()).toBe(lightTokens.foreground);

  await act(() => setAppearancePreference('dark'));
  expect(color()).toBe(darkTokens.foreground);
  // The system reports light again, but the chosen dark has priority.
  await systemTurns('light');
  expect(color()).toBe(darkTokens.foreground);
  expect(getCachedAppearancePreference()).toBe('dark');
  expect(await readStored('wemblet.uiAppearance')).toBe('dark');
  // Styles are created once per appearance, not per component.
  expect(createStyles).toHaveBeenCalledTimes(2);

  await screen.unmount();
  // The last component to unmount also removes the shared system listener.
  expect(listeners.size).toBe(0);
});
