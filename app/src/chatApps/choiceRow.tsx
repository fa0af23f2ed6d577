import { useTheme } from '../appearance/theme';
import { MenuPickerMenu, type MenuPickerProps } from '../ui/menuPicker';
import { SettingsRow } from '../ui/settingsRows';
import { NativeSymbol } from '../ui/symbol';

interface ChoiceRowProps<Key extends string> extends Pick<MenuPickerProps, 'label' | 'disabled'> {
  choices: readonly { key: Key; label: string }[];
  /** The choice that the menu marks. */
  value?: Key;
  /** What the row says, which need not be the choice itself. */
  shown?: string;
  onChange: (key: Key) => void;
}

/** A row that opens a menu of choices. */
export function ChoiceRow<Key extends string>(props: ChoiceRowProps<Key>) {
  const { label, choices, value, shown, disabled = false, onChange } = props;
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
        value={shown}
        trailing={<NativeSymbol android="chevron-expand" size={13} color={native.tertiaryLabel} />}
        dimmed={disabled}
        accessible
        role="button"
        tabIndex={disabled ? -1 : 0}
        accessibilityLabel={label}
        aria-valuetext={shown}
        aria-disabled={disabled}
      />
    </MenuPickerMenu>
  );
}
