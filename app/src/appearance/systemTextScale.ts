import { MAX_FONT_SCALE } from '@wemblix/client/appearance';
import { type ComponentType, createElement } from 'react';
import { type TextInputProps, type TextProps, useWindowDimensions } from 'react-native';

export const useTextScale = (): number => useWindowDimensions().fontScale;

interface TextKit {
  Text: ComponentType<TextProps>;
  TextInput: ComponentType<TextInputProps>;
}

const CAPPED = Symbol.for('wemblet.cappedText');

/**
 * Gives all `Text` and `TextInput` components a default `maxFontSizeMultiplier`. Call it before any
 * screen loads. It needs the module object itself: patching the copy made by `import *` would have
 * no effect.
 */
export function capTextScaling(kit: TextKit = require('react-native')): void {
  if (CAPPED in kit.Text) return;
  // The exports of react-native are getters, which can't be assigned.
  Object.defineProperties(kit, {
    Text: { value: capped(kit.Text) },
    TextInput: { value: capped(kit.TextInput) },
  });
}

function capped<Props extends { maxFontSizeMultiplier?: number | null }>(
  component: ComponentType<Props>,
) {
  const render = (props: Props) =>
    createElement(component, {
      ...props,
      maxFontSizeMultiplier: props.maxFontSizeMultiplier ?? MAX_FONT_SCALE,
    });
  return Object.assign(render, component, { [CAPPED]: true });
}
