import { MAX_FONT_SCALE } from '@wemblix/client/appearance';
import { type ComponentType, type Context, createElement, useContext } from 'react';
import { StyleSheet, type TextInputProps, type TextProps, useWindowDimensions } from 'react-native';

export const useTextScale = (): number => useWindowDimensions().fontScale;

/**
 * React Native scales the space of a view within a text like the text, but not the view itself. Its
 * size has to be divided by this number.
 */
export const useInlineBoxScale = useTextScale;

interface TextKit {
  Text: ComponentType<TextProps>;
  TextInput: ComponentType<TextInputProps>;
  /** True within a text. */
  unstable_TextAncestorContext: Context<boolean>;
}

const ADAPTED = Symbol.for('wemblet.adaptedText');
const normal = StyleSheet.create({ weight: { fontWeight: '400' } }).weight;

/**
 * Gives all `Text` and `TextInput` components a maximum scale, and texts a weight. With "Bold text",
 * Android draws texts without a weight bolder than React Native measures them, and cuts off their end.
 *
 * Call it before any screen loads. It needs the module object itself: patching the copy made by
 * `import *` would have no effect.
 */
export function adaptTexts(kit: TextKit = require('react-native')): void {
  if (ADAPTED in kit.Text) return;
  const { Text, TextInput, unstable_TextAncestorContext: TextAncestorContext } = kit;
  // The exports of react-native are getters, which can't be assigned.
  Object.defineProperties(kit, {
    Text: {
      value: withDefaults(Text, ({ style }) =>
        // Texts within a text inherit its weight.
        useContext(TextAncestorContext) ? {} : { style: [normal, style] },
      ),
    },
    TextInput: { value: withDefaults(TextInput, () => ({})) },
  });
}

function withDefaults<Props extends { maxFontSizeMultiplier?: number | null }>(
  component: ComponentType<Props>,
  useDefaults: (props: Props) => Partial<Props>,
) {
  const render = (props: Props) =>
    createElement(component, {
      ...props,
      ...useDefaults(props),
      maxFontSizeMultiplier: props.maxFontSizeMultiplier ?? MAX_FONT_SCALE,
    });
  return Object.assign(render, component, { [ADAPTED]: true });
}
