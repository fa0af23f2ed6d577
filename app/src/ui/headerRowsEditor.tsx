import { View } from 'react-native';

import { useI18n } from '../appearance/language';
import { useMobileTokens } from '../appearance/theme';
import { exactInput } from './formField';
import { secretInput } from './secretInput';
import { SettingsGroup, SettingsInputRow, SettingsRow } from './settingsRows';
import { NativeSymbol } from './symbol';

/** A request header, as it is typed. */
export interface HeaderRow {
  name: string;
  value: string;
}

interface HeaderRowsEditorProps {
  rows: readonly HeaderRow[];
  onChange: (rows: HeaderRow[]) => void;
  disabled?: boolean;
  /** Whether the server already holds a value for this header, which it never gives back. */
  savedValuePlaceholder?: (row: HeaderRow) => boolean;
}

const MAX_HEADERS = 8;
/** One more than a value may have: a token that is too long has to be refused, not cut. */
const VALUE_MAX_LENGTH = 1025;

/** Edits request headers row by row. What is typed is checked by whoever saves it. */
export function HeaderRowsEditor(props: HeaderRowsEditorProps) {
  const { rows, onChange, disabled = false, savedValuePlaceholder } = props;
  const { t } = useI18n();
  const tokens = useMobileTokens();
  const isFull = rows.length >= MAX_HEADERS;
  const change = (index: number, changed: Partial<HeaderRow>) =>
    onChange(rows.map((row, place) => (place === index ? { ...row, ...changed } : row)));

  return (
    <View style={{ gap: 16 }}>
      {rows.map((row, index) => (
        <SettingsGroup
          // biome-ignore lint/suspicious/noArrayIndexKey: a row is known by its place alone.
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
