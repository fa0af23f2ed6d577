/*
 * Shows a setting's current choice and lets the user change it through a menu. `MenuPicker` draws
 * the row and wraps it in `MenuPickerMenu`, which turns the choices into menu actions and reports
 * a chosen one as its plain key through `onChange`. Neither keeps the selection: the caller owns
 * `value` and has to pass the new one back for the row and the check mark to change. With
 * `onPress` the row is only a button, and no menu is rendered.
 */
import { type ReactNode, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { useStackedSettings } from '../appearance/textScale';
import { type Theme, useTheme, useThemedStyles } from '../appearance/theme';
import { MenuView } from './menu';
import { Chevron } from './settingsRows';
import { NativeSymbol } from './symbol';
import { Touchable } from './touchable';

interface MenuChoice {
  key: string;
  label: string;
}

interface MenuPickerMenuProps {
  label: string;
  choices: readonly MenuChoice[];
  /** Key of the selected choice. */
  value?: string;
  onChange: (key: string) => void;
  disabled?: boolean;
  children: ReactNode;
}

/**
 * Put in front of each key to form the action id and cut off again when the event arrives. For the
 * key `dark` the id is `choice:dark`, and `slice(7)` gives back `dark`. Only the first prefix is
 * cut, so a key may itself contain this text.
 */
const CHOICE = 'choice:';

/** Opens a menu of choices when the children are pressed, as wide as their container. */
export function MenuPickerMenu(props: MenuPickerMenuProps) {
  const { label, choices, value, onChange, disabled = false, children } = props;
  // Undefined until the first layout, so the children take their natural width for that pass and
  // the measured width of the container after it.
  const [width, setWidth] = useState<number>();
  return (
    <View
      aria-disabled={disabled}
      pointerEvents={disabled ? 'none' : 'auto'}
      // A hidden view has no width: keep the previous one.
      onLayout={({ nativeEvent }) => setWidth((known) => nativeEvent.layout.width || known)}
      style={styles.wide}
    >
      <MenuView
        title={label}
        actions={choices.map((choice) => ({
          id: CHOICE + choice.key,
          title: choice.label,
          state: choice.key === value ? 'on' : 'off',
          attributes: { disabled },
        }))}
        onPressAction={({ nativeEvent: { event } }) => {
          // Disabled is checked here as well as in the attributes of the actions, so `onChange`
          // can't run from a disabled picker even if an event still arrives.
          if (!disabled && event.startsWith(CHOICE)) onChange(event.slice(CHOICE.length));
        }}
      >
        <View style={{ width }}>{children}</View>
      </MenuView>
    </View>
  );
}

interface MenuPickerProps extends Omit<MenuPickerMenuProps, 'children'> {
  /** Called in place of opening the menu. */
  onPress?: () => void;
  /** Adds a line above a row that isn't in a group. */
  divider?: boolean;
  /** For use outside of settings groups. */
  plain?: boolean;
  /**
   * Defaults to true. If false, the value isn't aligned to the end, but `label` still names the
   * control for screen readers and titles the menu.
   */
  showLabel?: boolean;
  /** Shown if no choice is selected; defaults to the first choice. */
  placeholder?: string;
}

/** A row that shows the selected choice and opens a menu with all of them. */
export function MenuPicker(props: MenuPickerProps) {
  const { label, choices, value, onPress, divider, plain, showLabel = true, disabled } = props;
  // The empty string covers an empty list of choices, which has no first label.
  const { placeholder = choices[0]?.label ?? '' } = props;
  const { native } = useTheme();
  const pickerStyles = useThemedStyles(createStyles);
  // A `value` that matches no choice is treated like a missing one: the placeholder is shown,
  // while no action in the menu is marked as on.
  const shown = choices.find(({ key }) => key === value)?.label ?? placeholder;

  const text = plain ? pickerStyles.plainText : undefined;
  const content = (
    <>
      {showLabel && <Text style={[pickerStyles.label, text]}>{label}</Text>}
      <Text
        numberOfLines={1}
        style={[pickerStyles.value, showLabel && pickerStyles.valueAtEnd, text]}
      >
        {shown}
      </Text>
      {onPress ? (
        <Chevron />
      ) : (
        <NativeSymbol android="chevron-expand" size={13} color={native.tertiaryLabel} />
      )}
    </>
  );
  // Shared by both variants below, so that screen readers announce the same name and value whether
  // or not the row opens a menu.
  const says = { role: 'button', accessibilityLabel: label, 'aria-valuetext': shown } as const;
  // Hooks have to stay above the early return for `onPress`, as they must run in the same order on
  // every render.
  const stacked = useStackedSettings();
  const row = [
    pickerStyles.row,
    stacked && pickerStyles.stackedRow,
    plain && pickerStyles.plainRow,
  ];

  // The caller handles the press itself here, so `onChange` isn't used.
  if (onPress)
    return (
      <Touchable
        {...says}
        disabled={disabled}
        onPress={onPress}
        ripple={native.fillPressed}
        style={[row, divider && pickerStyles.divider]}
      >
        {content}
      </Touchable>
    );
  return (
    <View style={divider && pickerStyles.divider}>
      <MenuPickerMenu {...props}>
        <View
          {...says}
          accessible
          tabIndex={disabled ? -1 : 0}
          aria-disabled={disabled}
          style={row}
        >
          {content}
        </View>
      </MenuPickerMenu>
    </View>
  );
}

const styles = StyleSheet.create({ wide: { width: '100%' } });

const createStyles = ({ native, tokens }: Theme) =>
  StyleSheet.create({
    row: {
      minHeight: 52,
      paddingHorizontal: 16,
      flexDirection: 'row',
      alignItems: 'center',
      gap: 8,
    },
    stackedRow: { paddingHorizontal: 12 },
    plainRow: { minHeight: 44, paddingHorizontal: 0 },
    divider: { borderTopWidth: StyleSheet.hairlineWidth, borderTopColor: native.separator },
    label: { flexShrink: 1, fontSize: 16, color: native.label },
    value: { flex: 1, minWidth: '20%', fontSize: 16, color: native.secondaryLabel },
    valueAtEnd: { textAlign: 'right' },
    plainText: { fontSize: 14, color: tokens.foreground },
  });
