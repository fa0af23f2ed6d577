/*
 * Shows each request header as a card with a name, a value and a button to remove it, followed by
 * a button to add another. The component keeps no state: each edit passes a complete new list to
 * `onChange`, and the fields change only when the caller passes that list back as `rows`.
 */
import { View } from 'react-native';

import { useI18n } from '../appearance/language';
import { useMobileTokens } from '../appearance/theme';
import { exactInput } from './formField';
import { secretInput } from './secretInput';
import { SettingsGroup, SettingsInputRow, SettingsRow } from './settingsRows';
import { NativeSymbol } from './symbol';

/** A request header as entered. */
export interface HeaderRow {
  name: string;
  /**
   * Stays empty for a value that only the server has. The dots in the field are a placeholder and
   * never get into the row.
   */
  value: string;
}

interface HeaderRowsEditorProps {
  rows: readonly HeaderRow[];
  onChange: (rows: HeaderRow[]) => void;
  disabled?: boolean;
  /** Whether the server already has a value for this header. It never returns the value. */
  savedValuePlaceholder?: (row: HeaderRow) => boolean;
}

/**
 * Limits only adding: with 8 rows the button is disabled until one is removed. Longer lists are
 * still shown in full.
 */
const MAX_HEADERS = 8;
/** One above the limit, so that a long token is rejected instead of truncated. */
const VALUE_MAX_LENGTH = 1025;

/** Edits request headers. The caller validates them when saving. */
export function HeaderRowsEditor(props: HeaderRowsEditorProps) {
  const { rows, onChange, disabled = false, savedValuePlaceholder } = props;
  const { t } = useI18n();
  const tokens = useMobileTokens();
  const isFull = rows.length >= MAX_HEADERS;
  // Copies the changed row and keeps the others as they are. For example, `change(1, { value: 'x'
  // })` keeps the name of the second row.
  const change = (index: number, changed: Partial<HeaderRow>) =>
    onChange(rows.map((row, place) => (place === index ? { ...row, ...changed } : row)));

  // Rows are identified by position. After the first one is removed, the second moves into its
  // card, which works because the fields take their texts from `rows`.
  return (
    <View style={{ gap: 16 }}>
      {rows.map((row, index) => (
        <SettingsGroup
          // biome-ignore lint/suspicious/noArrayIndexKey: rows have no id.
          key={index}
          label={index === 0 ? t('Headers') : undefined}
        >
          <SettingsInputRow
            accessibilityLabel={t('Header name')}
            placeholder={t('Header name')}
            {...exactInput}
            maxLength={256}
            editable={!disabled}
            value={row.name}
            onChangeText={(name) => change(index, { name })}
          />
          <SettingsInputRow
            {...secretInput}
            accessibilityLabel={t('Header value')}
            placeholder={savedValuePlaceholder?.(row) ? '••••••••' : t('Header value')}
            maxLength={VALUE_MAX_LENGTH}
            editable={!disabled}
            value={row.value}
            onChangeText={(value) => change(index, { value })}
          />
          <SettingsRow
            title={t('Remove header')}
            destructive
            dimmed={disabled}
            disabled={disabled}
            onPress={() => onChange(rows.filter((_, place) => place !== index))}
          />
        </SettingsGroup>
      ))}
      <SettingsGroup>
        <SettingsRow
          title={t('Add header')}
          tinted
          leading={<NativeSymbol android="add" color={tokens.link} />}
          dimmed={disabled || isFull}
          disabled={disabled || isFull}
          onPress={() => onChange([...rows, { name: '', value: '' }])}
        />
      </SettingsGroup>
    </View>
  );
}
