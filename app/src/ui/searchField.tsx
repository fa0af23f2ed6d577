import { StyleSheet, TextInput } from 'react-native';

import { useI18n } from '../appearance/language';
import { type Theme, useTheme, useThemedStyles } from '../appearance/theme';

interface ListSearchInputProps {
  query: string;
  setQuery: (query: string) => void;
}

/** The field above a long list that it filters. */
export function ListSearchInput({ query, setQuery }: ListSearchInputProps) {
  const { t } = useI18n();
  const { native } = useTheme();
  const styles = useThemedStyles(createStyles);
  return (
    <TextInput
      accessibilityLabel={t('Search')}
      placeholder={t('Search')}
      placeholderTextColor={native.secondaryLabel}
      autoCapitalize="none"
      autoCorrect={false}
      returnKeyType="search"
      value={query}
      onChangeText={setQuery}
      style={styles.field}
    />
  );
}

const createStyles = ({ native }: Theme) =>
  StyleSheet.create({
    field: {
      minHeight: 48,
      paddingHorizontal: 16,
      paddingVertical: 10,
      borderRadius: 24,
      fontSize: 16,
      color: native.label,
      backgroundColor: native.groupedCell,
    },
  });
