/*
 * Draws the switch as a pressable track with a thumb inside, both colored for the current value.
 * It holds no state: a press reports the opposite value, and the thumb moves once the parent
 * passes that value back.
 */
import { Pressable, StyleSheet, View, type ViewStyle } from 'react-native';

import { useTheme } from '../appearance/theme';
import { ownColors } from './ownColors';
import { pressedBySpace } from './spaceKey';
import { type NativeSwitchProps, switchColors } from './switchColors';

export function PlainSwitch(props: NativeSwitchProps) {
  const { value, onValueChange, disabled } = props;
  const colors = switchColors(useTheme(), props);
  const { track, thumb, border } = value ? colors.on : colors.off;
  return (
    <Pressable
      {...pressedBySpace}
      role="switch"
      aria-checked={value}
      accessibilityLabel={props.accessibilityLabel}
      tabIndex={props.tabIndex}
      disabled={disabled}
      onPress={() => onValueChange(!value)}
      style={[
        styles.track,
        moving,
        { backgroundColor: track, borderColor: border },
        disabled && styles.disabled,
      ]}
    >
      <View
        style={[
          styles.thumb,
          moving,
          {
            backgroundColor: thumb,
            transform: [{ translateX: value ? 20 : 0 }, { scale: value ? 1 : 2 / 3 }],
          },
        ]}
      />
    </Pressable>
  );
}

/**
 * On both track and thumb, so that colors and movement take the same time.
 */
const moving = {
  transitionProperty: 'transform, background-color, border-color',
  transitionDuration: '150ms',
} as ViewStyle;

/**
 * Border and padding take 4 on each side of the track, which leaves 44 by 24. The thumb is 24
 * wide, so it can travel 20, the `translateX` above.
 */
const styles = StyleSheet.create({
  track: {
    ...ownColors,
    width: 52,
    height: 32,
    borderRadius: 16,
    borderWidth: 2,
    padding: 2,
    flexShrink: 0,
  },
  thumb: { width: 24, height: 24, borderRadius: 12 },
  disabled: { opacity: 0.38 },
});
