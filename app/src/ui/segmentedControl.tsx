import { StyleSheet, Text, View } from 'react-native';

import { type Theme, useThemedStyles } from '../appearance/theme';
import { withMaterialViews } from './nativeView';
import { Touchable } from './touchable';

export interface SegmentedControlProps<Value extends string = string> {
  /** The name of the whole control. */
  accessibilityLabel: string;
  value: Value;
  options: readonly { value: Value; label: string }[];
  onChange: (value: Value) => void;
  disabled?: boolean;
}

export function SegmentedPills<Value extends string>(props: SegmentedControlProps<Value>) {
  const { accessibilityLabel, value, options, onChange, disabled = false } = props;
  const styles = useThemedStyles(createStyles);
  return (
    <View role="group" aria-label={accessibilityLabel} style={styles.pills}>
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
            style={[styles.pill, isSelected && styles.selected, disabled && styles.disabled]}
          >
            <Text style={[styles.label, isSelected && styles.selectedLabel]}>{option.label}</Text>
          </Touchable>
        );
      })}
    </View>
  );
}

const MaterialOrPills = withMaterialViews<SegmentedControlProps>(
  [
    ...['HostView', 'SingleChoiceSegmentedButtonRowView', 'SegmentedButtonView'],
    ...['SlotView', 'TextView'],
  ],
  async () => (await import('./materialSegments')).MaterialSegments,
  SegmentedPills,
);

/** Two or more choices side by side. */
export function NativeSegmentedControl<Value extends string>(props: SegmentedControlProps<Value>) {
  if (props.options.length > 3) return <SegmentedPills {...props} />;
  return <MaterialOrPills {...props} onChange={(value) => props.onChange(value as Value)} />;
}

const createStyles = ({ appearance, tokens }: Theme) =>
  StyleSheet.create({
    pills: {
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
    selected: { backgroundColor: appearance === 'light' ? tokens.popover : tokens.chatUser },
    disabled: { opacity: 0.5 },
    label: { fontSize: 14, textAlign: 'center', color: tokens.mutedForeground },
    selectedLabel: { color: tokens.foreground },
  });
