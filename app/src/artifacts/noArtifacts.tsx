/*
 * Chooses what fills the screen while a list has no rows to show: the error, a retry button, a
 * spinner or a short sentence. The checks run from failure to waiting to truly empty, so a
 * sentence about missing artifacts appears only once nothing is left to load.
 */
import { typeScale } from '@wemblix/client/appearance';
import { ActivityIndicator, StyleSheet, Text } from 'react-native';

import { useI18n } from '../appearance/language';
import { type Theme, useThemedStyles } from '../appearance/theme';
import type { PagedRead } from '../server/pagedRead';
import { Touchable } from '../ui/touchable';
import type { ListedArtifact } from './artifactRow';
import { PreviewNote } from './previewNote';

interface NoArtifactsProps {
  list: PagedRead<ListedArtifact>;
  isSearching: boolean;
}

/** Shown instead of an empty list. */
export function NoArtifacts({ list, isSearching }: NoArtifactsProps) {
  const { t } = useI18n();
  const { items, error } = list;
  if (!items && error) return <PreviewNote>{error}</PreviewNote>;
  // An empty search result is not final while more pages exist: with no match so far and `hasMore`
  // true, the spinner shows instead of "No matching artifacts".
  const needsMore = isSearching && list.hasMore;
  // Must precede the spinner check, which would otherwise also match and hide the failure.
  if (needsMore && list.moreError) return <LoadMoreFailure onRetry={list.loadMore} />;
  if (!items || needsMore) return <ActivityIndicator style={layout.waiting} />;
  return (
    <PreviewNote>{isSearching ? t('No matching artifacts') : t('No artifacts yet')}</PreviewNote>
  );
}

/** Shown if the next page of a search could not be loaded. */
export function LoadMoreFailure({ onRetry }: { onRetry: () => void }) {
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  return (
    <Touchable role="button" onPress={() => onRetry()} style={styles.failure}>
      <Text style={styles.text}>{t('Could not load artifacts.')}</Text>
      <Text style={[styles.text, styles.retry]}>{t('Try again.')}</Text>
    </Touchable>
  );
}

const layout = StyleSheet.create({ waiting: { flex: 1 } });

/**
 * `retry` sets only the color, so it has to follow `text` in the style array to override it.
 */
const createStyles = ({ tokens, native }: Theme) =>
  StyleSheet.create({
    failure: { alignItems: 'center', padding: 24, gap: 4 },
    text: { ...typeScale.secondary, textAlign: 'center', color: native.secondaryLabel },
    retry: { color: tokens.primary },
  });
