/*
 * Shows a search field above a list that combines chats found on the device with hits from the
 * server. Each change of the query renders the rows again, while the server hits follow later
 * through `useSearch`. A pressed row goes to an opening object that lives as long as the screen
 * and replaces the sheet with the result. That object accepts presses only between `enter` and
 * `leave`, so the focus events of the screen have to reach it.
 */
import { typeScale } from '@wemblix/client/appearance';
import { searchSheetRows } from '@wemblix/client/search';
import { router, useNavigation } from 'expo-router';
import { useEffect, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { READABLE_COLUMN_WIDTH, useSideInsets } from '../appearance/insets';
import { useI18n } from '../appearance/language';
import { type Theme, useThemedStyles } from '../appearance/theme';
import { AvatarList } from '../avatars/avatarList';
import { useSearchInbox } from '../chats/chatDirectory';
import { announce } from '../platform/announce';
import { NativeActionButton } from '../ui/actionButton';
import { useLeaveScreen } from '../ui/leaveScreen';
import { FormError } from '../ui/settingsRows';
import { SearchBar } from './searchBar';
import { createSearchOpening } from './searchOpening';
import { SearchResultRow } from './searchRow';
import { useSearch } from './spaceSearch';

/** Searches chats locally, and everything else in the space on the server. */
export function SearchSheet() {
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  const { top, bottom } = useSafeAreaInsets();
  const sides = useSideInsets();
  const [query, setQuery] = useState('');
  const { hits, loading, error, retry } = useSearch(query);
  // The inbox is passed in along with the hits, so local matches need not wait for the server and
  // remain listed if it fails.
  const rows = searchSheetRows(useSearchInbox(), query, hits, t);
  // The same text fills the empty list and is announced to screen readers.
  const nothing = loading ? t('Searching…') : t('No results');
  // True only once the search has settled without a failure. An error has its own text and retry
  // button in the footer.
  const hasNothing = rows.length === 0 && !loading && !error;
  useEffect(() => {
    if (!hasNothing) return;
    // Screen readers first announce the typed letter.
    const timer = setTimeout(() => announce(nothing), 300);
    // Typing on within the 300 ms starts a new search, which makes `hasNothing` false and cancels
    // the outdated announcement.
    return () => clearTimeout(timer);
  }, [hasNothing, nothing]);
  const opening = useSearchOpening();
  const leave = useLeaveScreen();
  const close = () => {
    // Cancels a pending press before navigating, so that its result cannot open after the user
    // closed the sheet. The blur and removal events may call `leave` again, which does no harm: it
    // just sets the same flags and raises the press counter.
    opening.leave();
    leave();
  };

  return (
    <View style={[styles.page, sides, { paddingTop: top + 8 }]}>
      <View style={styles.column}>
        <SearchBar query={query} setQuery={setQuery} isIdle={opening.isIdle} onClose={close} />
        <AvatarList
          data={rows}
          keyExtractor={({ key }) => key}
          renderRow={(row) => <SearchResultRow row={row} onPress={opening.open} />}
          operation="search.render"
          style={styles.list}
          contentContainerStyle={{ paddingTop: 8, paddingBottom: 24 + bottom }}
          ListEmptyComponent={error ? null : <Text style={styles.empty}>{nothing}</Text>}
          ListFooterComponent={
            error ? (
              <View style={styles.failure}>
                <FormError>{error}</FormError>
                <NativeActionButton
                  label={t('Try again')}
                  prominence="secondary"
                  size="compact"
                  onPress={retry}
                />
              </View>
            ) : null
          }
        />
      </View>
    </View>
  );
}

/**
 * Ties the opening object to the focus of the screen and returns the same object on every render.
 */
function useSearchOpening() {
  const navigation = useNavigation();
  // The initializer runs once, because the object keeps the current press in its closure. Its
  // stable `open` also lets the memoized rows skip renders. `replace` takes the sheet out of the
  // history, so going back from a result does not lead to the sheet.
  const [opening] = useState(() =>
    createSearchOpening((destination) => router.replace(destination as never)),
  );
  useEffect(() => {
    // The screen may have gained focus before this effect subscribes. Without this call the object
    // would still count as not in front, and `open` would ignore every press.
    if (navigation.isFocused()) opening.enter();
    const unsubscribe = [
      navigation.addListener('focus', opening.enter),
      navigation.addListener('blur', opening.leave),
      navigation.addListener('beforeRemove', opening.leave),
    ];
    // Unmounting also cancels a pending press, even if no blur event came first.
    return () => {
      for (const end of unsubscribe) end();
      opening.leave();
    };
  }, [navigation, opening]);
  return opening;
}

/**
 * The page centers its column, which stops growing at the readable width on wide screens.
 */
const createStyles = ({ native }: Theme) =>
  StyleSheet.create({
    page: { flex: 1, alignItems: 'center', backgroundColor: native.page },
    column: { flex: 1, width: '100%', maxWidth: READABLE_COLUMN_WIDTH },
    list: { flex: 1 },
    empty: {
      ...typeScale.secondary,
      color: native.secondaryLabel,
      textAlign: 'center',
      paddingTop: 32,
      paddingHorizontal: 16,
    },
    failure: { alignItems: 'flex-start', gap: 8, padding: 16 },
  });
