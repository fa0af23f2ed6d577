/*
 * Shows models in rounded groups, with a search field for long lists and, at the bottom, providers
 * that can be connected. Both sources are merged into one array, filtered by the search and then
 * flattened into heading and choice rows for a virtualized list. Each choice row knows whether it
 * is the first or last of its group, because no element surrounds a whole group that could draw
 * the corners. A press hands the choice to the caller; the selection itself isn't stored here.
 */
import { FlashList } from '@shopify/flash-list';
import { groupModelChoices, type ModelChoice, modelChoiceSearchText } from '@wemblix/client/models';
import { useEffect } from 'react';
import { ActivityIndicator, StyleSheet, useWindowDimensions, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { readableColumn, useSideInsets } from '../appearance/insets';
import { useI18n } from '../appearance/language';
import { type Theme, useTheme, useThemedStyles } from '../appearance/theme';
import { announce } from '../platform/announce';
import { ListSearchInput, useListSearch } from '../ui/searchField';
import { Checkmark, SettingsFooter, SettingsLabel, SettingsRow } from '../ui/settingsRows';
import { NativeSymbol } from '../ui/symbol';

interface ModelPickerListProps {
  /** Null while loading. */
  choices: readonly ModelChoice[] | null;
  selectedKey: string;
  onSelect: (choice: ModelChoice) => void;
  /** Shown instead of the list. */
  error?: string | null;
  /** Provider of all choices. Headings omit it. */
  providerLabel?: string;
  emptyMessage?: string;
  /** Providers that can be connected, below the choices. */
  connectChoices?: readonly ModelChoice[];
}

/** If `connects` is set, the choice opens a connection instead of selecting a model. */
interface PickerChoice extends ModelChoice {
  connects?: boolean;
}

/**
 * The presence of `choice` tells the two kinds of row apart. A heading row may lack its text, and
 * then only adds space above a group.
 */
type PickerRow =
  | { key: string; heading?: string }
  | { key: string; choice: PickerChoice; isFirst: boolean; isLast: boolean };

/** Selects a model. The list starts at the selected one. */
export function ModelPickerList(props: ModelPickerListProps) {
  const { choices, selectedKey, onSelect, error, providerLabel, connectChoices } = props;
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  const sides = useSideInsets();
  const { bottom } = useSafeAreaInsets();
  const { height } = useWindowDimensions();

  // One array lets a single search cover models and providers; the connects flag is what separates
  // them again in pickerRows. Null choices count as none here, so that the hooks below can run
  // while loading.
  const all: PickerChoice[] = [
    ...(choices ?? []),
    ...(connectChoices ?? []).map((choice) => ({
      ...choice,
      providerLabel: undefined,
      connects: true,
    })),
  ];
  const { query, setQuery, showSearch, visible } = useListSearch(all, {
    text: modelChoiceSearchText,
  });
  // Compares identity: getting back the very same array means that nothing was filtered.
  const isSearched = visible !== all;
  const rows = choices ? pickerRows(visible, providerLabel) : [];
  // Counts rows, not choices, so headings are included: the third model of the first group has
  // index 3. The index is -1 if the selected key isn't among the rows.
  const selected = rows.findIndex((row) => 'choice' in row && row.choice.key === selectedKey);
  const emptyMessage = props.emptyMessage ?? t('No matching models');
  // The text to read out: the error if there is one, otherwise the empty message. Null choices are
  // still loading, so they don't count as empty.
  const notice = error || (choices !== null && rows.length === 0 && emptyMessage);
  // Depends on the text alone, so typing on in a search without results doesn't repeat the same
  // announcement.
  useEffect(() => {
    if (notice) announce(notice);
  }, [notice]);

  // Returns only after the hooks above, because React needs the same hooks in every render.
  if (!choices || error)
    return (
      <View style={[styles.message, sides]}>
        {error ? <SettingsFooter>{error}</SettingsFooter> : <ActivityIndicator />}
      </View>
    );

  // Without a search, the list opens at the selected row with a third of the window height as
  // offset, which is -300 at a height of 900. Index 0 and -1 both start at the top. The list's key
  // changes only when a search begins or ends, so further typing keeps the mounted list.
  return (
    <View style={styles.screen}>
      {showSearch && (
        <View style={sides}>
          <View style={[styles.column, styles.search]}>
            <ListSearchInput query={query} setQuery={setQuery} />
          </View>
        </View>
      )}
      <FlashList
        // Remounts the list, so that a search starts at its first result.
        key={isSearched ? 'found' : 'all'}
        data={rows}
        keyExtractor={({ key }) => key}
        getItemType={(row) => ('choice' in row ? 'choice' : 'heading')}
        initialScrollIndex={!isSearched && selected > 0 ? selected : undefined}
        initialScrollIndexParams={{ viewOffset: -height / 3 }}
        keyboardDismissMode="on-drag"
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={{ ...sides, paddingTop: 8, paddingBottom: 32 + bottom }}
        ListEmptyComponent={
          <View style={styles.message}>
            <SettingsFooter>{emptyMessage}</SettingsFooter>
          </View>
        }
        renderItem={({ item }) => (
          <View style={styles.column}>
            {'choice' in item ? (
              <View style={[styles.cell, item.isFirst && styles.first, item.isLast && styles.last]}>
                {!item.isFirst && <View style={styles.separator} />}
                <ModelRow
                  choice={item.choice}
                  selected={item.choice.key === selectedKey}
                  onPress={() => onSelect(item.choice)}
                />
              </View>
            ) : (
              <View style={styles.heading}>
                {item.heading && <SettingsLabel>{item.heading}</SettingsLabel>}
              </View>
            )}
          </View>
        )}
      />
    </View>
  );
}

interface ModelRowProps {
  choice: PickerChoice;
  selected: boolean;
  onPress: () => void;
}

/**
 * A provider to connect shows the word Connect and a chevron, since pressing it leads on and
 * doesn't select a model. Screen readers get the full label even if a different title is visible.
 * An empty key falls back to a fixed test ID.
 */
function ModelRow({ choice, selected, onPress }: ModelRowProps) {
  const { t } = useI18n();
  // Only an explicit false counts. If it is unknown whether a model reads images, the row gets
  // neither mark nor hint.
  const isTextOnly = choice.images === false;
  return (
    <SettingsRow
      testID={choice.key || 'space-default'}
      accessibilityLabel={choice.label}
      accessibilityHint={isTextOnly ? t("Can't read images") : undefined}
      aria-selected={selected}
      title={choice.title ?? choice.label}
      detail={choice.detail}
      value={choice.connects ? t('Connect') : undefined}
      chevron={choice.connects ? 'right' : undefined}
      mark={
        (isTextOnly || selected) && (
          <View style={marks}>
            {isTextOnly && <TextOnlyMark />}
            {selected && <Checkmark />}
          </View>
        )
      }
      onPress={onPress}
    />
  );
}

/**
 * A row can carry the text-only mark and the checkmark at once, so they need a container with a
 * gap.
 */
const marks = { flexDirection: 'row', alignItems: 'center', gap: 8 } as const;

/** Marks a model that can't read images. Screen readers read the hint of the row instead. */
export function TextOnlyMark() {
  const { native } = useTheme();
  return (
    <View aria-hidden importantForAccessibility="no-hide-descendants" style={crossed.mark}>
      <NativeSymbol android="image-outline" size={15} color={native.secondaryLabel} />
      <View style={[crossed.line, { backgroundColor: native.secondaryLabel }]} />
    </View>
  );
}

/** Returns headings and choices in one flat list, which can start at any row. */
function pickerRows(choices: readonly PickerChoice[], providerLabel?: string): PickerRow[] {
  // Models are grouped apart from providers, so that the providers stay at the bottom whatever
  // order the search returns.
  const models = groupModelChoices(choices.filter(({ connects }) => !connects));
  const connects = groupModelChoices(choices.filter((choice) => choice.connects));
  // The provider groups are merged into one without a heading text. It is left out if no provider
  // matches; otherwise its heading row would remain, the rows would never be empty and the empty
  // message would never show.
  const groups = [
    ...models,
    ...(connects.length > 0
      ? [{ key: 'connect', heading: undefined, data: connects.flatMap(({ data }) => data) }]
      : []),
  ];
  // The prefix keeps the row key of a choice apart from the key of a group, as list keys must be
  // unique. In a group of three, index 0 is first and index 2 is last; a single choice is both, so
  // all its corners are rounded.
  return groups.flatMap(({ key, heading, data }) => [
    { key, heading: shortHeading(heading, providerLabel) },
    ...data.map((choice, index) => ({
      key: `choice:${choice.key}`,
      choice,
      isFirst: index === 0,
      isLast: index === data.length - 1,
    })),
  ]);
}

/**
 * Drops the provider from a heading when the whole list belongs to it. With the provider "Work",
 * "Acme (Work)" loses its last 7 characters and becomes "Acme", "Work" becomes undefined, and
 * "Acme (Home)" stays unchanged.
 */
function shortHeading(heading?: string, providerLabel?: string): string | undefined {
  if (!heading || !providerLabel) return heading;
  const ending = ` (${providerLabel})`;
  if (heading === providerLabel) return undefined;
  return heading.endsWith(ending) ? heading.slice(0, -ending.length) : heading;
}

/**
 * The line is wider than its box of 15, because it runs diagonally, and the diagonal of that box
 * is about 21.
 */
const crossed = StyleSheet.create({
  mark: { width: 15, height: 15, alignItems: 'center', justifyContent: 'center' },
  line: { position: 'absolute', width: 18, height: 1.5, transform: [{ rotate: '45deg' }] },
});

/**
 * The cell hides its overflow, so that the row inside it is clipped to the rounded corners.
 */
const createStyles = ({ native }: Theme) =>
  StyleSheet.create({
    screen: { flex: 1 },
    column: {
      ...readableColumn,
      paddingHorizontal: 16,
    },
    search: { paddingVertical: 8 },
    message: { padding: 24, alignItems: 'center' },
    heading: { paddingTop: 16, paddingBottom: 7 },
    cell: { overflow: 'hidden', backgroundColor: native.groupedCell },
    separator: {
      height: 2 * StyleSheet.hairlineWidth,
      marginStart: 16,
      backgroundColor: native.separator,
    },
    first: { borderTopStartRadius: 16, borderTopEndRadius: 16 },
    last: { borderBottomStartRadius: 16, borderBottomEndRadius: 16 },
  });
