/*
 * Draws a row of segments for choosing one of several options. Two layers are built from the same
 * `options` in the same order: the Compose buttons show the state, and React Native pressables on
 * top of them receive input. The component keeps no state: a press reports the option's value
 * through `onChange`, and the selection moves once the parent passes a new `value`.
 */
import {
  Host,
  SegmentedButton,
  SingleChoiceSegmentedButtonRow,
  Text,
} from '@expo/ui/jetpack-compose';
import { alpha, fillMaxWidth, height, weight } from '@expo/ui/jetpack-compose/modifiers';
import { Pressable, StyleSheet, View } from 'react-native';

import { useTheme } from '../appearance/theme';
import type { SegmentedControlProps } from './segmentedControl';

/**
 * Android's segmented buttons, which are display-only: a transparent row above handles presses and
 * accessibility.
 */
export function MaterialSegments(props: SegmentedControlProps) {
  const { accessibilityLabel, value, options, onChange, disabled = false } = props;
  const { appearance, tokens } = useTheme();
  // These go into the `disabled…` colors below, because every segment is drawn as a disabled
  // button. Whether the control itself is disabled is shown by the transparency of the whole row.
  const active = {
    container: appearance === 'light' ? tokens.accent : tokens.chatUser,
    content: tokens.foreground,
  };
  const inactive = { container: 'transparent', content: tokens.mutedForeground };
  // The layers must divide the width alike, or a press would hit the wrong option: `weight(1)`
  // below and `flex: 1` above give each of three options a third. The pressables come last, so
  // they lie on top. Pressing the selected option calls `onChange` too, with the current value.
  return (
    <View style={styles.row}>
      <View aria-hidden pointerEvents="none" style={StyleSheet.absoluteFill}>
        <Host colorScheme={appearance} seedColor={tokens.foreground} style={styles.fill}>
          <SingleChoiceSegmentedButtonRow
            modifiers={[fillMaxWidth(), height(HEIGHT), alpha(disabled ? 0.38 : 1)]}
          >
            {options.map((option) => (
              <SegmentedButton
                key={option.value}
                selected={option.value === value}
                // Otherwise, a keyboard would stop here a second time.
                enabled={false}
                modifiers={[weight(1)]}
                colors={{
                  disabledActiveContainerColor: active.container,
                  disabledActiveContentColor: active.content,
                  disabledActiveBorderColor: tokens.border,
                  disabledInactiveContainerColor: inactive.container,
                  disabledInactiveContentColor: inactive.content,
                  disabledInactiveBorderColor: tokens.border,
                }}
              >
                <SegmentedButton.Label>
                  <Text maxLines={1} softWrap={false} overflow="clip" style={{ fontSize: 14 }}>
                    {option.label}
                  </Text>
                </SegmentedButton.Label>
              </SegmentedButton>
            ))}
          </SingleChoiceSegmentedButtonRow>
        </Host>
      </View>
      {options.map((option) => (
        <Pressable
          key={option.value}
          role="radio"
          accessibilityLabel={`${accessibilityLabel}, ${option.label}`}
          aria-checked={option.value === value}
          aria-selected={option.value === value}
          disabled={disabled}
          onPress={() => onChange(option.value)}
          hitSlop={{ top: 4, bottom: 4 }}
          style={styles.fill}
        />
      ))}
    </View>
  );
}

/**
 * Used by both layers, so that they stay equally high. With the `hitSlop` of 4 above and below,
 * the touch area is 48 high.
 */
const HEIGHT = 40;

const styles = StyleSheet.create({
  row: { height: HEIGHT, alignSelf: 'stretch', flexDirection: 'row' },
  fill: { flex: 1 },
});
