import { transparentColor, typeScale } from '@wemblix/client/appearance';
import type { ReactNode } from 'react';
import {
  ActivityIndicator,
  type ColorValue,
  type StyleProp,
  StyleSheet,
  View,
  type ViewStyle,
} from 'react-native';

import { onGradient } from '../appearance/gradient';
import { type Theme, useTheme } from '../appearance/theme';
import { withAlpha } from './pressFeedback';
import { NativeSymbol, type SymbolName } from './symbol';
import { Touchable } from './touchable';

/** Size of the controls in a header. */
export const HEADER_CONTROL_SIZE = 44;
export const HEADER_TITLE_MAX_FONT_SCALE = 1.35;

/** A floating bar or button. `fallbackStyle` gives it an opaque background. */
export const GlassSurface = (props: {
  style?: StyleProp<ViewStyle>;
  fallbackStyle?: StyleProp<ViewStyle>;
  children?: ReactNode;
}) => <View style={[props.style, props.fallbackStyle]}>{props.children}</View>;

interface GlassIconButtonProps {
  android: SymbolName;
  accessibilityLabel: string;
  /** Distinguishes several buttons with the same label for screen readers. */
  of?: string;
  /** If omitted, the surrounding view handles presses, such as a menu. */
  onPress?: () => void;
  size?: number;
  iconSize?: number;
  color?: ColorValue;
  selected?: boolean;
  disabled?: boolean;
  /** Shows a spinner in place of the icon and ignores presses. */
  busy?: boolean;
  /** Sets the background, which is transparent by default. */
  fallbackStyle?: StyleProp<ViewStyle>;
  testID?: string;
}

/** A round icon button. */
export function GlassIconButton(props: GlassIconButtonProps) {
  const { android, onPress, size = 40, iconSize = 17, selected, disabled, busy } = props;
  const { tokens } = useTheme();
  const color = selected ? tokens.primaryForeground : (props.color ?? tokens.mutedForeground);
  const icon = busy ? (
    <ActivityIndicator size="small" color={color} />
  ) : (
    <NativeSymbol android={android} size={iconSize} color={color} />
  );
  const common = {
    testID: props.testID,
    role: 'button',
    accessibilityLabel: props.accessibilityLabel,
    'aria-valuetext': props.of,
    'aria-selected': selected,
  } as const;

  return (
    <GlassSurface
      style={{ width: size, height: size }}
      fallbackStyle={[
        { borderRadius: size / 2 },
        props.fallbackStyle,
        selected && { backgroundColor: tokens.primary },
      ]}
    >
      {onPress ? (
        <Touchable
          {...common}
          disabled={disabled || busy}
          onPress={() => onPress()}
          hitSlop={Math.max(4, (HEADER_CONTROL_SIZE - size) / 2)}
          ripple={withAlpha(color, 0.14)}
          style={[styles.fill, { borderRadius: size / 2 }, disabled && styles.disabled]}
        >
          {icon}
        </Touchable>
      ) : (
        <View {...common} accessible tabIndex={0} style={styles.fill}>
          {icon}
        </View>
      )}
    </GlassSurface>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1, alignItems: 'center', justifyContent: 'center', overflow: 'hidden' },
  disabled: { opacity: 0.45 },
});

/** Common styles of a chat's header and of the floating bars above its messages. */
export function createThreadHeaderStyles({ tokens }: Theme) {
  const { background } = tokens;
  const fade = `linear-gradient(to bottom, ${background} 0%, ${background} 60%, ${transparentColor(background)} 100%)`;
  return StyleSheet.create({
    titleCapsule: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 8,
      maxWidth: 220,
      minHeight: HEADER_CONTROL_SIZE,
      paddingStart: 14,
      paddingEnd: 10,
      borderRadius: 999,
    },
    titleCapsuleFill: { backgroundColor: tokens.glassFill },
    title: { flexShrink: 1, ...typeScale.cardTitle, color: tokens.foreground },
    headerActions: { flexDirection: 'row', alignItems: 'center', gap: 20 },
    circleButton: { flex: 1, borderRadius: 999, alignItems: 'center', justifyContent: 'center' },
    composerFill: {
      borderWidth: StyleSheet.hairlineWidth,
      borderColor: tokens.glassStroke,
      backgroundColor: tokens.glassFill,
    },
    /** Fades out messages below the status bar. */
    statusBarFade: {
      position: 'absolute',
      top: 0,
      left: 0,
      right: 0,
      ...onGradient(fade),
    },
  });
}
