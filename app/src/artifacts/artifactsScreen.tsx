/*
 * Lists the artifacts of a space page by page, with a bot filter above the rows and a search field
 * in the header. The selected bot is part of the read's key and request, so the server filters by
 * bot, while useArtifactSearch filters the loaded rows by text. The list shows what the search has
 * found, and its measures tell the search whether more pages are needed. A press opens a file and
 * a long press deletes it.
 */
import type { InboxBot } from '@wemblix/client/inbox';
import { router, Stack, useIsFocused, useLocalSearchParams } from 'expo-router';
import { useEffect, useRef, useState } from 'react';
import { ActivityIndicator, FlatList, StyleSheet } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import type { SearchBarCommands } from 'react-native-screens';
import { readableColumn, useSideInsets } from '../appearance/insets';
import { useI18n } from '../appearance/language';
import { useSpaceChats } from '../chats/chatDirectory';
import { RenderBoundary } from '../monitoring/renderBoundary';
import { usePagedRead } from '../server/pagedRead';
import { rpc } from '../server/procedureCall';
import { useSelectedSpaceId } from '../session/selectedSpace';
import { useBackPress } from '../ui/backPress';
import { PullToRefresh } from '../ui/pullToRefresh';
import { skipUnchangedRows } from '../ui/unchangedRows';
import { useNow } from '../ui/useNow';
import { deleteArtifact } from './artifactActions';
import { listSpaceArtifacts } from './artifactRequests';
import { ArtifactRow, type ListedArtifact } from './artifactRow';
import { useArtifactSearch } from './artifactSearch';
import { BotFilter } from './botFilter';
import { LoadMoreFailure, NoArtifacts } from './noArtifacts';

/** Lists the files that the bots of the space have created. */
export function ArtifactsScreen() {
  const { t } = useI18n();
  const { bottom } = useSafeAreaInsets();
  const params = useLocalSearchParams<{ botId?: string }>();
  // An empty param would be sent as a bot ID, so it becomes undefined, which stands for all bots.
  // The param sets only the initial filter; later changes live in the state.
  const [botId, setBotId] = useState(params.botId || undefined);
  // The bot belongs in the key as well as in the request, or the rows of one filter would be taken
  // for those of another.
  const list = usePagedRead(
    ['artifacts/listSpace', botId],
    (page, options) => listSpaceArtifacts({ botId, ...page }, options),
    { pageSize: 30, failure: t('Could not load artifacts.') },
  );
  const { query, search, found, measures } = useArtifactSearch(list);
  const searchBar = useRef<SearchBarCommands>(null);
  const [isSearchOpen, setSearchOpen] = useState(false);
  // Kept apart from the loading state of the list, so that the refresh spinner appears only for a
  // reload started by pulling.
  const [isPulled, setPulled] = useState(false);
  const bots = useBots();
  const now = useNow();

  const pull = () => {
    setPulled(true);
    void list.reload().then(() => setPulled(false));
  };
  // The row is dropped only after deleteArtifact has resolved to true, so a cancelled or rejected
  // deletion leaves the list as it was.
  const remove = async (artifact: ListedArtifact) => {
    if (await deleteArtifact(artifact, artifact.versionCount)) list.remove(artifact.id);
  };
  const clearSearch = () => search('');
  useBackPress(() => {
    if (isSearchOpen) searchBar.current?.cancelSearch();
    // If the search doesn't report that it has closed, the next press must leave the screen.
    setSearchOpen(false);
    // Still the value from this render, despite the update above. True marks the press as handled,
    // so the first press closes the search and the next one leaves the screen.
    return isSearchOpen;
  });
  // The footer stays empty while no row is found, because the empty component stands there
  // instead. A failed further page offers a retry in the footer only during a search. Rows name
  // their bot only in the unfiltered list, and a bot that isn't in the directory is left out.
  return (
    <>
      <Stack.Screen
        options={{
          headerSearchBarOptions: {
            ref: searchBar,
            placeholder: t('Search artifacts…'),
            cancelButtonText: t('Cancel'),
            hideWhenScrolling: false,
            autoCapitalize: 'none',
            onChangeText: ({ nativeEvent }) => search(nativeEvent.text),
            onCancelButtonPress: clearSearch,
            onOpen: () => setSearchOpen(true),
            // Closing clears the query too, or the list would stay filtered with no visible search
            // text.
            onClose: () => {
              setSearchOpen(false);
              clearSearch();
            },
          },
        }}
      />
      <FlatList
        {...skipUnchangedRows}
        {...measures}
        data={found}
        keyExtractor={({ id }) => id}
        renderItem={({ item }) => (
          <RenderBoundary record={item} operation="artifact.render">
            <ArtifactRow
              artifact={item}
              bot={botId ? undefined : bots.find(({ id }) => id === item.botId)}
              now={now}
              onPress={() =>
                router.navigate({ pathname: '/artifact', params: { artifactId: item.id } })
              }
              onLongPress={() => remove(item)}
            />
          </RenderBoundary>
        )}
        ListHeaderComponent={
          <BotFilter
            bots={bots}
            selectedId={botId}
            onSelect={(selected) => {
              setBotId(selected);
              // The error came from the previous filter's list and would otherwise be shown for
              // the new selection.
              list.dropMoreError();
            }}
          />
        }
        ListEmptyComponent={<NoArtifacts list={list} isSearching={!!query} />}
        ListFooterComponent={
          found.length === 0 ? null : list.isLoadingMore ? (
            <ActivityIndicator style={styles.more} />
          ) : query && list.moreError ? (
            <LoadMoreFailure onRetry={list.loadMore} />
          ) : null
        }
        onEndReachedThreshold={0.4}
        onEndReached={list.loadMore}
        refreshControl={<PullToRefresh refreshing={isPulled} onRefresh={pull} />}
        keyboardShouldPersistTaps="handled"
        keyboardDismissMode="on-drag"
        contentContainerStyle={[styles.column, useSideInsets(), { paddingBottom: bottom + 16 }]}
      />
    </>
  );
}

/**
 * Asks for the bots again whenever the screen gains focus, but reads them from the chat directory,
 * not from the response. Until the directory knows the space, the filter gets an empty list.
 */
function useBots(): readonly InboxBot[] {
  const isFocused = useIsFocused();
  useEffect(() => {
    // The response updates the chat directory. After an error, its cached bots are used.
    if (isFocused) rpc('bots/list').catch(() => {});
  }, [isFocused]);
  return useSpaceChats(useSelectedSpaceId())?.bots ?? [];
}

/**
 * flexGrow lets the content fill the screen when there are few rows, which gives the empty
 * component room.
 */
const styles = StyleSheet.create({
  column: { flexGrow: 1, ...readableColumn },
  more: { padding: 16 },
});
