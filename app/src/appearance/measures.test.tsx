/*
 * Checks the measures that text and layout depend on: the defaults given to text components, the
 * point at which settings rows stack, and the margins of a readable column. The first test patches
 * a small stand-alone kit, so the real exports of react-native stay as they are.
 */
import { render, screen } from '@testing-library/react-native';
import { MAX_FONT_SCALE } from '@wemblix/client/appearance';
import { StyleSheet, TextInput, type TextStyle } from 'react-native';

import { readableGutter, readableGutters } from './insets';
import { adaptTexts } from './systemTextScale';
import { stacksAtTextScale } from './textScale';

test('texts have a common maximum scale and a weight, unless they set their own', async () => {
  const { unstable_TextAncestorContext } = jest.requireActual('react-native');
  const { default: Text } = jest.requireActual('react-native/Libraries/Text/Text');
  const kit = { Text, TextInput, unstable_TextAncestorContext };
  // Turns the entries into getters, like the exports of react-native, so a plain assignment in
  // `adaptTexts` would fail here.
  for (const name of ['Text', 'TextInput'] as const) {
    const component = kit[name];
    Object.defineProperty(kit, name, { get: () => component });
  }
  adaptTexts(kit);
  const { Text: Adapted, TextInput: AdaptedInput } = kit;
  // A second call must change nothing, or texts would be wrapped twice.
  adaptTexts(kit);
  expect(kit.Text).toBe(Adapted);
  // Static members have to survive the wrapping.
  expect(AdaptedInput.State).toBe(TextInput.State);

  await render(
    <>
      <Adapted testID="text" />
      <Adapted testID="own" maxFontSizeMultiplier={0} style={{ fontWeight: '700' }}>
        <Adapted testID="inner" />
      </Adapted>
      <AdaptedInput testID="input" />
    </>,
  );
  const adapted = ['text', 'own', 'inner', 'input'].map((id) => {
    const { maxFontSizeMultiplier, style } = screen.getByTestId(id).props;
    return [maxFontSizeMultiplier, StyleSheet.flatten(style as TextStyle)?.fontWeight];
  });
  // A maximum of 0 is kept, as only null and undefined are replaced. The inner text gets no
  // weight, so that it inherits 700 from its parent.
  expect(adapted).toEqual([
    [MAX_FONT_SCALE, '400'],
    [0, '700'],
    [MAX_FONT_SCALE, undefined],
    [MAX_FONT_SCALE, undefined],
  ]);
});

// Rows stack below 310 scaled units: 412 / 1.3 is about 317, but 393 / 1.3 about 302. From a scale
// of 1.35 they stack at any width.
test.each([
  [1, 360, false],
  [1.3, 412, false],
  [1.3, 393, true],
  [1.34, 800, false],
  [1.35, 800, true],
])('at a text scale of %d and a width of %d, rows are stacked: %s', (scale, width, stacked) => {
  expect(stacksAtTextScale(scale, width)).toBe(stacked);
});

test('centers a readable column between the insets', () => {
  // Between the insets, 960 remain: (960 - 720) / 2 = 120, plus the inset of 20.
  expect(readableGutters(1000, { left: 20, right: 20 })).toEqual({ left: 140, right: 140 });
  // The 680 that remain are less than the column's 720, so only the insets count.
  expect(readableGutters(700, { left: 20, right: 0 })).toEqual({ left: 20, right: 0 });
  expect([readableGutter(700), readableGutter(700, 16), readableGutter(920, 16)]).toEqual([
    0, 16, 100,
  ]);
});
