/*
 * Draws a switch with Compose inside a pressable that handles input. It keeps no state: a press
 * reports the opposite of `value`, and the switch moves only when the parent passes the new one.
 */
import { Host, Switch } from '@expo/ui/jetpack-compose';
import { alpha } from '@expo/ui/jetpack-compose/modifiers';
import { Pressable, StyleSheet, View } from 'react-native';

import { useTheme } from '../appearance/theme';
import { type NativeSwitchProps, switchColors } from './switchColors';

/** Android's switch, which is display-only: the view around it handles presses and accessibility. */
export function MaterialSwitch(props: NativeSwitchProps) {
  const { value, onValueChange, disabled } = props;
  const theme = useTheme();
  // Colors for both states are passed on, and Compose picks by `value`. They are set as
  // `disabled…` colors because the inner switch is always disabled; transparency shows whether the
  // control really is.
  const { on, off } = switchColors(theme, props);
  return (
    <Pressable
      role="switch"
      aria-checked={value}
      accessibilityLabel={props.accessibilityLabel}
      accessibilityHint={props.accessibilityHint}
      tabIndex={props.tabIndex}
      // Otherwise, a keyboard would stop here although `tabIndex` is -1.
      accessible={props.tabIndex !== -1}
      disabled={disabled ?? false}
      hitSlop={8}
      onPress={() => onValueChange(!value)}
      style={styles.control}
    >
      <View aria-hidden pointerEvents="none">
        <Host colorScheme={theme.appearance} style={styles.host}>
          <Switch
            value={value}
            // Otherwise, a keyboard would stop here a second time.
            enabled={false}
            modifiers={[alpha(disabled ? 0.38 : 1)]}
            colors={{
              disabledCheckedTrackColor: on.track,
              disabledCheckedThumbColor: on.thumb,
              disabledCheckedBorderColor: on.border,
              disabledUncheckedTrackColor: off.track,
              disabledUncheckedThumbColor: off.thumb,
              disabledUncheckedBorderColor: off.border,
            }}
          />
        </Host>
      </View>
    </Pressable>
  );
}

/**
 * The host has a fixed size, which the `hitSlop` of 8 extends from 56 by 32 to a touch area of 72
 * by 48. In a narrow row, the control doesn't shrink.
 */
const styles = StyleSheet.create({
  control: { flexShrink: 0 },
  host: { width: 56, height: 32 },
});
