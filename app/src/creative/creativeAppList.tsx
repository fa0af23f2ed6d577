/*
 * Lists the creative apps that match the search text and the category, and reports the chosen one.
 * The search state belongs to the parent, so it can outlast this component and bring the user back
 * to the app that was last opened. Typing updates the field at once, while the rows follow a
 * deferred copy of the text. The category sheet and the rows use the same filter with the same
 * offer, so they agree on what is available.
 */
import { FlashList, type FlashListRef } from '@shopify/flash-list';
import {
  type BilingualText,
  CREATIVE_APP_CATEGORIES,
  type CreativeApp,
  type CreativeAppCategory,
  type CreativeAppFilter,
  filterCreativeApps,
} from '@wemblix/schema/creative/apps';
import { useDeferredValue, useRef, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { type Theme, useTheme, useThemedStyles } from '../appearance/theme';
import { NativeActionButton } from '../ui/actionButton';
import { presentMessageActionSheet } from '../ui/actionSheet';
import { AlertText } from '../ui/alertText';
import { NativeSymbol } from '../ui/symbol';
import { Touchable } from '../ui/touchable';
import { AppArtwork } from './appArtwork';
import { SheetField } from './sheetField';

/**
 * Replaced as a whole by setSearch. Typing and choosing a category both leave out lookedAt, so a
 * new search starts at the top and not at the earlier app.
 */
export interface CreativeAppSearch {
  query: string;
  category: CreativeAppCategory | undefined;
  /** The app that the user returns from. */
  lookedAt?: CreativeApp;
}

interface CreativeAppListProps {
  /** Determines which apps are available for the bot. */
  offer: Pick<CreativeAppFilter, 'surface' | 'localWorkflows' | 'locale'>;
  search: CreativeAppSearch;
  setSearch: (search: CreativeAppSearch) => void;
  previewOrigin: string | undefined;
  onChoose: (app: CreativeApp) => void;
}

/** Height shown above the initial row. */
const ABOVE_START = 200;

/** Searchable list of the apps that a bot supports. */
export function CreativeAppList(props: CreativeAppListProps) {
  const { offer, search, setSearch, previewOrigin, onChoose } = props;
  const { query, category, lookedAt } = search;
  const { t } = useI18n();
  const { appearance } = useTheme();
  const styles = useThemedStyles(createStyles);
  const list = useRef<FlashListRef<CreativeApp>>(null);
  // Stays true once set, for as long as this component is mounted.
  const [hasTouched, setTouched] = useState(false);
  // Keeps typing responsive: the list may update later.
  const deferredQuery = useDeferredValue(query);
  // The category applies at once; only the text lags behind.
  const apps = filterCreativeApps({ ...offer, category: category?.id, query: deferredQuery });
  // Compares by identity, so lookedAt must be one of the objects that the filter returns. If the
  // app is filtered out, this is -1, which is treated like 0: no initial scroll.
  const start = lookedAt ? apps.indexOf(lookedAt) : 0;

  const chooseCategory = () => {
    // Leaves out categories without an app for this offer. The search text isn't considered, so a
    // category can be offered and still show no matches for the current text.
    const offered = CREATIVE_APP_CATEGORIES.filter(
      ({ id }) => filterCreativeApps({ ...offer, category: id }).length > 0,
    );
    // The undefined in front stands for all categories. The selected index and the actions both
    // follow this array, so without a category the index is 0, and the first offered category has
    // index 1.
    const choices = [undefined, ...offered];
    presentMessageActionSheet({
      title: t('Category'),
      colorScheme: appearance,
      cancel: t('Cancel'),
      more: t('More'),
      selected: choices.indexOf(category),
      actions: choices.map((choice) => ({
        text: choice?.name[offer.locale] ?? t('All categories'),
        onPress: () => setSearch({ query, category: choice }),
      })),
    });
  };

  // A new key mounts a new list, which drops the old scroll position and applies the initial index
  // again. It changes with the category and when a search begins or ends, but not between 'a' and
  // 'ab'. The negative offset leaves 200 points above the initial row, which shows that the list
  // continues upwards.
  return (
    <>
      <SheetField
        label={t('Search apps')}
        autoCapitalize="none"
        autoCorrect={false}
        returnKeyType="search"
        value={query}
        onChangeText={(typed) => {
          // Goes to the top before the results change; otherwise a user who had scrolled down
          // would land in the middle of the new matches.
          list.current?.scrollToOffset({ offset: 0, animated: false });
          setSearch({ query: typed, category });
        }}
      />
      <NativeActionButton
        label={category?.name[offer.locale] ?? t('All categories')}
        prominence="quiet"
        icon={{ android: 'chevron-down' }}
        onPress={chooseCategory}
      />
      <View style={styles.list} onTouchStart={() => setTouched(true)}>
        <FlashList
          ref={list}
          key={`${category?.id}:${deferredQuery !== ''}`}
          data={apps}
          keyExtractor={({ id }) => id}
          initialScrollIndex={start > 0 ? start : undefined}
          initialScrollIndexParams={{ viewOffset: -ABOVE_START }}
          // Apps that load later are inserted above. Keep the scroll position if the user has
          // already touched the list; otherwise show the new apps.
          maintainVisibleContentPosition={{ disabled: !hasTouched || deferredQuery !== '' }}
          keyboardShouldPersistTaps="handled"
          keyboardDismissMode="on-drag"
          ListEmptyComponent={
            <AlertText role="status" aria-live="polite" style={styles.empty}>
              {t('No matching apps')}
            </AlertText>
          }
          renderItem={({ item }) => (
            <AppRow
              app={item}
              language={offer.locale}
              previewOrigin={previewOrigin}
              onPress={() => onChoose(item)}
            />
          )}
        />
      </View>
    </>
  );
}

interface AppRowProps {
  app: CreativeApp;
  language: keyof BilingualText;
  previewOrigin: string | undefined;
  onPress: () => void;
}

/**
 * The whole row is one button. The artwork may render nothing, for example without previewOrigin,
 * and the texts then take up its space.
 */
function AppRow({ app, language, previewOrigin, onPress }: AppRowProps) {
  const { native } = useTheme();
  const styles = useThemedStyles(createStyles);
  const name = app.name[language];
  return (
    <Touchable role="button" onPress={onPress} style={styles.row}>
      <AppArtwork app={app} name={name} origin={previewOrigin} />
      <View style={styles.texts}>
        <Text style={styles.name}>{name}</Text>
        <Text numberOfLines={2} style={styles.description}>
          {app.description[language]}
        </Text>
      </View>
      <NativeSymbol android="chevron-forward" size={16} color={native.secondaryLabel} />
    </Touchable>
  );
}

/**
 * The minimum height of a row is the 66 of a thumbnail plus 12 of padding above and below, which
 * gives 90. It must be adapted if the thumbnail size or the padding changes, or rows will grow
 * when their image appears.
 */
const createStyles = ({ native }: Theme) =>
  StyleSheet.create({
    list: { flex: 1 },
    empty: { paddingVertical: 24, fontSize: 15, textAlign: 'center', color: native.secondaryLabel },
    row: {
      // Reserves the height of the image, which may load later.
      minHeight: 90,
      flexDirection: 'row',
      alignItems: 'center',
      gap: 10,
      paddingVertical: 12,
      borderTopWidth: StyleSheet.hairlineWidth,
      borderTopColor: native.separator,
    },
    texts: { flex: 1 },
    name: { fontSize: 17, fontWeight: '500', color: native.label },
    description: { fontSize: 15, lineHeight: 20, color: native.secondaryLabel },
  });
