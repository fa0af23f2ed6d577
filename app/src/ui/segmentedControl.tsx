/*
 * Shows a few options as a row of buttons, of which one is selected. The selection belongs to the
 * caller: a press reports the option's value, and the highlight moves when `value` changes.
 * `NativeSegmentedControl` picks the Material version or the pills by the number of options, while
 * `ScrollingPills` puts pills of natural width in a horizontal scroller.
 */
import { ScrollView, StyleSheet, Text, View } from 'react-native';

import { type Theme, useThemedStyles } from '../appearance/theme';
import { withMaterialViews } from './nativeView';
import { ownColors } from './ownColors';
import { Touchable } from './touchable';

export interface SegmentedControlProps<Value extends string = string> {
  /** Accessibility label of the whole control. */
  accessibilityLabel: string;
  /**
   * If no option has this value, no pill is selected.
   */
  value: Value;
  /**
   * The values have to be unique, since the pills use them as React keys.
   */
  options: readonly { value: Value; label: string }[];
  /**
   * Pills also call this for the option that is already selected.
   */
  onChange: (value: Value) => void;
  disabled?: boolean;
}

interface SegmentedPillsProps<Value extends string> extends SegmentedControlProps<Value> {
  /** Sizes the buttons by their labels instead of equally. */
  natural?: boolean;
}

export function SegmentedPills<Value extends string>(props: SegmentedPillsProps<Value>) {
  const { accessibilityLabel, value, options, onChange, disabled = false, natural } = props;
  const styles = useThemedStyles(createStyles);
  return (
    <View
      role="group"
      aria-label={accessibilityLabel}
      style={[styles.pills, natural && { flexGrow: 1 }]}
    >
      {options.map((option) => {
        const isSelected = option.value === value;
        return (
          <Touchable
            key={option.value}
            role="button"
            aria-selected={isSelected}
            disabled={disabled}
            onPress={() => onChange(option.value)}
            hitSlop={{ top: 6, bottom: 6 }}
            style={[
              styles.pill,
              natural && styles.naturalPill,
              isSelected && styles.selected,
              disabled && styles.disabled,
            ]}
          >
            <Text style={[styles.label, isSelected && styles.selectedLabel]}>{option.label}</Text>
          </Touchable>
        );
      })}
    </View>
  );
}

/** Choices in a row that scrolls if it doesn't fit. */
export const ScrollingPills = <Value extends string>(props: SegmentedControlProps<Value>) => (
  <ScrollView
    horizontal
    showsHorizontalScrollIndicator={false}
    keyboardShouldPersistTaps="handled"
    style={{ flexGrow: 0 }}
    contentContainerStyle={{ flexGrow: 1 }}
  >
    <SegmentedPills {...props} natural />
  </ScrollView>
);

/**
 * The Material module is imported on demand, so it isn't loaded together with this one.
 */
const MaterialOrPills = withMaterialViews<SegmentedControlProps>(
  [
    ...['HostView', 'SingleChoiceSegmentedButtonRowView', 'SegmentedButtonView'],
    ...['SlotView', 'TextView'],
  ],
  async () => (await import('./materialSegments')).MaterialSegments,
  SegmentedPills,
);

/** A row of two or more choices. */
export function NativeSegmentedControl<Value extends string>(props: SegmentedControlProps<Value>) {
  // The Material version gets at most three options; four or more share the row as pills.
  if (props.options.length > 3) return <SegmentedPills {...props} />;
  // `MaterialOrPills` is typed for plain strings, so the value is cast back. This holds as long as
  // it reports values from `options`, as the pills do.
  return <MaterialOrPills {...props} onChange={(value) => props.onChange(value as Value)} />;
}

/**
 * Pills have equal widths by default, whatever their labels. Natural ones start at the width of
 * their label, don't shrink, and share what is left: with 200 available, pills of 60 and 80 get 30
 * more each and become 90 and 110. The radius of 8 plus the padding of 2 matches the outer radius
 * of 10, which keeps the corners concentric.
 */
const createStyles = ({ appearance, tokens }: Theme) =>
  StyleSheet.create({
    pills: {
      ...ownColors,
      flexDirection: 'row',
      padding: 2,
      borderRadius: 10,
      backgroundColor: tokens.accent,
    },
    pill: {
      flex: 1,
      paddingVertical: 8,
      borderRadius: 8,
      overflow: 'hidden',
      alignItems: 'center',
      justifyContent: 'center',
    },
    naturalPill: { flexGrow: 1, flexShrink: 0, flexBasis: 'auto', paddingHorizontal: 14 },
    selected: { backgroundColor: appearance === 'light' ? tokens.popover : tokens.chatUser },
    disabled: { opacity: 0.5 },
    label: { fontSize: 14, textAlign: 'center', color: tokens.mutedForeground },
    selectedLabel: { color: tokens.foreground },
  });
