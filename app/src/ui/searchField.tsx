/*
 * Connects a list to a search field. The hook holds the query and filters the items; the input
 * shows the query and changes it. A caller passes `query` and `setQuery` from the hook's result to
 * the input and renders the matches in the same result.
 */
import { type ListSearchOptions, listSearch } from '@wemblix/client/text';
import { useDeferredValue, useState } from 'react';
import { StyleSheet, TextInput } from 'react-native';

import { useI18n } from '../appearance/language';
import { type Theme, useTheme, useThemedStyles } from '../appearance/theme';

/** State of a search field, and the matching items. */
export function useListSearch<Item>(items: readonly Item[], options: ListSearchOptions<Item>) {
  const [query, setQuery] = useState('');
  // Keeps typing responsive: a long list may update later.
  const deferredQuery = useDeferredValue(query);
  // The field needs the immediate query, or typed letters would lag. The matches can therefore
  // belong to an earlier text for a moment.
  return { query, setQuery, ...listSearch(items, deferredQuery, options) };
}

interface ListSearchInputProps {
  /** Defaults to "Search". */
  label?: string;
  query: string;
  setQuery: (query: string) => void;
}

/** Search field above a list. */
export function ListSearchInput({ label, query, setQuery }: ListSearchInputProps) {
  const { t } = useI18n();
  // Also set as accessibility label, since the placeholder disappears once there is text. An empty
  // label is kept: only a missing one gets the default.
  const name = label ?? t('Search');
  const { native } = useTheme();
  const styles = useThemedStyles(createStyles);
  return (
    <TextInput
      accessibilityLabel={name}
      placeholder={name}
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
