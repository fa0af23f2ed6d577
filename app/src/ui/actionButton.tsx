/*
 * Renders a pressable button with a label, an optional icon and a busy state. The component first
 * reduces its props to three independent results: whether it stretches, which colours it has and
 * how large it is. Small pure functions compute these, and the component merges them into one
 * style list in which the caller's `style` comes last and wins. The ink colour is shared by label,
 * icon, spinner and ripple.
 */
import type { ReactNode } from 'react';
import {
  ActivityIndicator,
  type PressableProps,
  type StyleProp,
  StyleSheet,
  Text,
  View,
  type ViewStyle,
} from 'react-native';

import { type Theme, useTheme } from '../appearance/theme';
import { withAlpha } from './pressFeedback';
import { NativeSymbol, type NativeSymbolProps } from './symbol';
import { Touchable } from './touchable';

export type ActionProminence = 'primary' | 'secondary' | 'destructive' | 'plain' | 'quiet';

export interface NativeActionButtonProps
  extends Pick<
    PressableProps,
    'accessibilityLabel' | 'accessibilityActions' | 'onAccessibilityAction' | 'hitSlop' | 'testID'
  > {
  /**
   * Also read out by screen readers unless `accessibilityLabel` is given.
   */
  label: string;
  onPress?: () => void;
  disabled?: boolean;
  /** Shows a spinner in place of the label and ignores presses. */
  busy?: boolean;
  prominence?: ActionProminence;
  /** "text" renders just the label. */
  variant?: 'text';
  /** Whether it fills the width of its container; default for "primary" and "destructive". */
  fill?: boolean;
  /**
   * Has no effect on the measures of the "text" variant, though "compact" still reduces the
   * default icon size.
   */
  size?: 'compact' | 'default';
  icon?: Pick<NativeSymbolProps, 'android' | 'size'>;
  /** Makes it a toggle button, filled while selected. */
  selected?: boolean;
  style?: StyleProp<ViewStyle>;
}

/**
 * Only the colours follow `selected`; width and measures use the prominence that was passed in. A
 * "secondary" toggle therefore takes the colours of "primary" when selected without stretching or
 * changing its padding.
 */
export function NativeActionButton(props: NativeActionButtonProps) {
  const { label, icon, prominence = 'primary', variant, size = 'default', selected, busy } = props;
  const theme = useTheme();
  // A busy button counts as disabled, so it is dimmed as well as blocked. The final `false` turns
  // an undefined result into a boolean.
  const disabled = props.disabled || busy || false;
  const fill = actionFills(prominence, props.fill);
  const look = actionColors(theme, actionProminence(prominence, selected), {
    fill,
    isText: variant === 'text',
    isDestructive: prominence === 'destructive',
  });
  const measures = actionMeasures(prominence, variant, size);

  return (
    <Touchable
      testID={props.testID}
      role="button"
      accessibilityLabel={props.accessibilityLabel ?? label}
      aria-selected={selected}
      accessibilityActions={props.accessibilityActions}
      onAccessibilityAction={props.onAccessibilityAction}
      disabled={disabled}
      // Omits the event: `onPress` may have other optional parameters.
      onPress={() => props.onPress?.()}
      hitSlop={props.hitSlop ?? measures.hitSlop}
      ripple={withAlpha(look.ink, 0.2)}
      style={[
        styles.button,
        { alignSelf: fill ? 'stretch' : 'flex-start', backgroundColor: look.background },
        // Android clips the content away if a `borderWidth` is removed instead of set to 0.
        { borderWidth: look.border ? 1 : 0, borderColor: look.border },
        measures.box,
        disabled && styles.disabled,
        props.style,
      ]}
    >
      <Content busy={busy} color={look.ink}>
        {icon && (
          <NativeSymbol
            android={icon.android}
            size={icon.size ?? (size === 'compact' ? 16 : 18)}
            color={look.ink}
          />
        )}
        <Text style={[styles.label, measures.label, { color: look.ink }]}>{label}</Text>
      </Content>
    </Touchable>
  );
}

/**
 * The hidden label keeps the button's size while the spinner covers it. If its view were
 * `collapsable`, the label would move to another native view when `busy` changes, which crashes the
 * app if the screen is just closing (react-native-screens issue 4677).
 */
function Content(props: { busy?: boolean; color: string; children: ReactNode }) {
  // The spinner lies outside the hidden view, since it would otherwise inherit the opacity of 0.
  // It fills the button absolutely and so takes no part in the layout.
  const { busy, color, children } = props;
  return (
    <>
      <View collapsable={false} style={[styles.content, busy && styles.hidden]}>
        {children}
      </View>
      {busy && <ActivityIndicator size="small" color={color} style={StyleSheet.absoluteFill} />}
    </>
  );
}

/**
 * `undefined` means an ordinary button, while `false` means a toggle that is off. Passing `false`
 * therefore gives the secondary look, whatever the prominence.
 */
function actionProminence(prominence: ActionProminence, selected?: boolean): ActionProminence {
  if (selected === undefined) return prominence;
  return selected ? 'primary' : 'secondary';
}

/**
 * An explicit `false` counts, because `??` falls through on null and undefined only: a primary
 * button with `fill={false}` keeps to the width of its content.
 */
const actionFills = (prominence: ActionProminence, fill?: boolean): boolean =>
  fill ?? (prominence === 'primary' || prominence === 'destructive');

interface ActionColors {
  ink: string;
  background?: string;
  border?: string;
}

/**
 * The text variant is decided first and has neither background nor border; of the prominence, only
 * "destructive" affects it. `isDestructive` is passed separately because `prominence` may already
 * have been replaced for a toggle. `fill` matters in the destructive case alone, where it chooses
 * between a filled and an outlined button.
 */
function actionColors(
  { tokens, native }: Theme,
  prominence: ActionProminence,
  { fill, isText, isDestructive }: { fill: boolean; isText: boolean; isDestructive: boolean },
): ActionColors {
  if (isText) return { ink: isDestructive ? tokens.destructive : tokens.link };
  switch (prominence) {
    case 'primary':
      return { ink: tokens.primaryForeground, background: tokens.primary };
    case 'destructive':
      return fill
        ? { ink: tokens.destructiveForeground, background: tokens.destructiveFill }
        : { ink: tokens.destructive, border: tokens.border };
    case 'secondary':
      return { ink: native.label, border: tokens.border };
    case 'quiet':
      return { ink: tokens.mutedForeground };
    case 'plain':
      return { ink: native.label };
  }
}

/**
 * The checks run in order of precedence: the text variant, then the compact size, then the bare
 * looks. A compact "plain" button thus gets the compact box and a 13 point label but keeps its
 * weight of 400. In these three cases, padding and `hitSlop` add 32 to the height, for example 6 +
 * 6 + 10 + 10, so a line of 16 reaches the target of 48. The last case has that height by itself
 * and needs no `hitSlop`.
 */
function actionMeasures(
  prominence: ActionProminence,
  variant: 'text' | undefined,
  size: 'compact' | 'default',
) {
  const isBare = prominence === 'plain' || prominence === 'quiet';
  const fontWeight = variant ? '500' : isBare ? '400' : '600';
  // `as const` keeps the weight a literal type; widened to `string`, it would not fit a text
  // style.
  const label = (fontSize: number) => ({ fontSize, fontWeight }) as const;
  // `hitSlop` extends lower buttons to a touch target of 48.
  if (variant)
    return {
      box: { paddingVertical: 8, minHeight: prominence === 'destructive' ? 44 : undefined },
      label: label(16),
      hitSlop: 8,
    };
  if (size === 'compact')
    return {
      box: { paddingHorizontal: 6, paddingVertical: 6 },
      label: label(13),
      hitSlop: 10,
    };
  if (isBare)
    return {
      box: { paddingVertical: 8 },
      label: label(prominence === 'quiet' ? 15 : 17),
      hitSlop: 8,
    };
  return {
    box: { minHeight: 48, paddingHorizontal: 16, paddingVertical: 12 },
    label: label(16),
    hitSlop: undefined,
  };
}

const styles = StyleSheet.create({
  button: {
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 12,
    overflow: 'hidden',
  },
  content: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: 6 },
  hidden: { opacity: 0 },
  label: { flexShrink: 1, textAlign: 'center' },
  disabled: { opacity: 0.45 },
});
