import { MAX_FONT_SCALE } from '@wemblix/client/appearance';
import { type ComponentType, createElement } from 'react';
import { type TextInputProps, type TextProps, useWindowDimensions } from 'react-native';

/** How much larger than designed the user wants texts to be. */
export const useTextScale = (): number => useWindowDimensions().fontScale;

interface TextKit {
  Text: ComponentType<TextProps>;
  TextInput: ComponentType<TextInputProps>;
}

const CAPPED = Symbol.for('wemblet.cappedText');

/**
 * Gives every text of the app that names no largest scale of its own the common one. Call it before
 * a screen loads, with the toolkit's own module: the copy that `import *` makes would change nothing.
 */
export function capTextScaling(kit: TextKit = require('react-native')): void {
  if (CAPPED in kit.Text) return;
  // The toolkit offers its components through getters, which an assignment would not replace.
  Object.defineProperties(kit, {
    Text: { value: capped(kit.Text) },
    TextInput: { value: capped(kit.TextInput) },
  });
}

function capped<Props extends { maxFontSizeMultiplier?: number | null }>(
  component: ComponentType<Props>,
) {
  const draw = (props: Props) =>
    createElement(component, {
      ...props,
      maxFontSizeMultiplier: props.maxFontSizeMultiplier ?? MAX_FONT_SCALE,
    });
  return Object.assign(draw, component, { [CAPPED]: true });
}
