import type { InboxBot } from '@wemblix/client/inbox';
import { router, Stack, useIsFocused, useLocalSearchParams } from 'expo-router';
import { useEffect, useState, useSyncExternalStore } from 'react';
import { ActivityIndicator, FlatList, StyleSheet } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { readableColumn, useSideInsets } from '../appearance/insets';
import { useI18n } from '../appearance/language';
import { useSpaceChats } from '../chats/chatDirectory';
import { RenderBoundary } from '../monitoring/renderBoundary';
import { rpc } from '../server/procedureCall';
import { useServerReturn } from '../server/serverReturn';
import { useSelectedSpaceId } from '../session/selectedSpace';
import { PullToRefresh } from '../ui/pullToRefresh';
import { deleteArtifact } from './artifactActions';
import { createArtifactList, type ListedArtifact } from './artifactList';
import { ArtifactRow } from './artifactRow';
import { useArtifactSearch } from './artifactSearch';
import { BotFilter } from './botFilter';
import { LoadMoreFailure, NoArtifacts } from './noArtifacts';

/** The files that bots have made in this space. */
export function ArtifactsScreen() {
  const { t } = useI18n();
  const { bottom } = useSafeAreaInsets();
  const params = useLocalSearchParams<{ botId?: string }>();
  const [list, setList] = useState(() => createArtifactList(params.botId || undefined));
  const listed = useSyncExternalStore(list.subscribe, list.getSnapshot);
  const { query, search, found, measures } = useArtifactSearch(list, listed);
  const [isPulled, setPulled] = useState(false);
  const bots = useBots();
  const isFocused = useIsFocused();
  useEffect(() => {
    if (isFocused) void list.refresh();
  }, [list, isFocused]);
  useServerReturn(() => void list.refresh(), listed);

  const pull = () => {
    setPulled(true);
    void list.refresh().then(() => setPulled(false));
  };
  const remove = async (artifact: ListedArtifact) => {
    if (await deleteArtifact(artifact, artifact.versionCount)) list.remove(artifact.id);
  };
  const clearSearch = () => search('');
  return (
    <>
      <Stack.Screen
        options={{
          headerSearchBarOptions: {
            placeholder: t('Search artifacts…'),
            cancelButtonText: t('Cancel'),
            hideWhenScrolling: false,
            autoCapitalize: 'none',
            onChangeText: ({ nativeEvent }) => search(nativeEvent.text),
            onCancelButtonPress: clearSearch,
            onClose: clearSearch,
          },
        }}
      />
      <FlatList
        {...measures}
        data={found}
        keyExtractor={({ id }) => id}
        renderItem={({ item }) => (
          <RenderBoundary record={item} operation="artifact.render">
            <ArtifactRow
              artifact={item}
              bot={list.botId ? undefined : bots.find(({ id }) => id === item.botId)}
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
            selectedId={list.botId}
            onSelect={(botId) => {
              if (botId !== list.botId) setList(createArtifactList(botId));
            }}
          />
        }
        ListEmptyComponent={
          <NoArtifacts {...listed} isSearching={!!query} onRetry={list.loadMore} />
        }
        ListFooterComponent={
          found.length === 0 ? null : listed.isLoadingMore ? (
            <ActivityIndicator style={styles.more} />
          ) : query && listed.hasMoreFailed ? (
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

function useBots(): readonly InboxBot[] {
  const isFocused = useIsFocused();
  useEffect(() => {
    // The directory hears the answer. Without one, those that it knows stay.
    if (isFocused) rpc('bots/list').catch(() => {});
  }, [isFocused]);
  return useSpaceChats(useSelectedSpaceId())?.bots ?? [];
}

const styles = StyleSheet.create({
  column: { flexGrow: 1, ...readableColumn },
  more: { padding: 16 },
});
