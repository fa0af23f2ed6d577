import { render, screen } from '@testing-library/react-native';
import { MAX_FONT_SCALE } from '@wemblix/client/appearance';
import { Text, TextInput } from 'react-native';

import { readableGutter, readableGutters } from './insets';
import { capTextScaling } from './systemTextScale';
import { stacksAtTextScale } from './textScale';

test('texts have a common maximum scale, unless they set their own', async () => {
  const kit = Object.defineProperties({} as { Text: typeof Text; TextInput: typeof TextInput }, {
    Text: { get: () => Text, configurable: true },
    TextInput: { get: () => TextInput, configurable: true },
  });
  capTextScaling(kit);
  const { Text: Capped, TextInput: CappedInput } = kit;
  capTextScaling(kit);
  expect(kit.Text).toBe(Capped);
  expect(CappedInput.State).toBe(TextInput.State);

  await render(
    <>
      <Capped testID="text" />
      <Capped testID="own" maxFontSizeMultiplier={0} />
      <CappedInput testID="input" />
    </>,
  );
  const scales = ['text', 'own', 'input'].map(
    (id) => screen.getByTestId(id).props.maxFontSizeMultiplier,
  );
  expect(scales).toEqual([MAX_FONT_SCALE, 0, MAX_FONT_SCALE]);
  expect([1.34, 1.35].map(stacksAtTextScale)).toEqual([false, true]);
});

test('centers a readable column between the insets', () => {
  expect(readableGutters(1000, { left: 20, right: 20 })).toEqual({ left: 140, right: 140 });
  expect(readableGutters(700, { left: 20, right: 0 })).toEqual({ left: 20, right: 0 });
  expect([readableGutter(700), readableGutter(700, 16), readableGutter(920, 16)]).toEqual([
    0, 16, 100,
  ]);
});
