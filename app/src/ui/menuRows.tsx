import { useTheme } from '../appearance/theme';
import { type MenuAction, MenuView } from './menu';
import { MenuPickerMenu } from './menuPicker';
import { SettingsRow, type SettingsRowProps } from './settingsRows';
import { NativeSymbol } from './symbol';

// Settings rows that open a menu when they are pressed.

interface ActionsRowProps extends Omit<SettingsRowProps, 'onPress'> {
  actions: MenuAction[];
  onAction: (id: string) => void;
  /** Defaults to the row's title. */
  menuTitle?: string;
}

/** A row that opens a menu of actions. */
export function ActionsRow({ actions, onAction, menuTitle, ...row }: ActionsRowProps) {
  return (
    <MenuView
      title={menuTitle ?? row.title}
      actions={actions}
      onPressAction={({ nativeEvent }) => onAction(nativeEvent.event)}
    >
      <SettingsRow role="button" accessible tabIndex={0} {...row} />
    </MenuView>
  );
}

interface ChoiceRowProps<Key extends string> {
  label: string;
  detail?: string;
  choices: readonly { key: Key; label: string }[];
  /** The selected choice. */
  value?: Key;
  /** Shown in place of the selected choice's label. */
  shown?: string;
  disabled?: boolean;
  /** Whether to render it as disabled, if that differs from `disabled`. */
  dimmed?: boolean;
  onChange: (key: Key) => void;
}

/** A row that shows the selected choice, if any, and opens a menu with all of them. */
export function ChoiceRow<Key extends string>(props: ChoiceRowProps<Key>) {
  const { label, detail, choices, value, disabled = false, dimmed = disabled, onChange } = props;
  const { shown = choices.find(({ key }) => key === value)?.label } = props;
  const { native } = useTheme();
  return (
    <MenuPickerMenu
      label={label}
      choices={choices}
      value={value}
      disabled={disabled}
      onChange={(key) => onChange(key as Key)}
    >
      <SettingsRow
        title={label}
        detail={detail}
        value={shown}
        mark={<NativeSymbol android="chevron-expand" size={13} color={native.tertiaryLabel} />}
        dimmed={dimmed}
        accessible
        role="button"
        tabIndex={disabled ? -1 : 0}
        accessibilityLabel={label}
        accessibilityHint={detail}
        aria-valuetext={shown}
        aria-disabled={disabled}
      />
    </MenuPickerMenu>
  );
}
