import { typeScale } from '@wemblix/client/appearance';
import { ActivityIndicator, StyleSheet, Text } from 'react-native';

import { useI18n } from '../appearance/language';
import { type Theme, useThemedStyles } from '../appearance/theme';
import { Touchable } from '../ui/touchable';
import type { ListedArtifacts } from './artifactList';
import { PreviewNote } from './previewNote';

interface NoArtifactsProps extends ListedArtifacts {
  isSearching: boolean;
  onRetry: () => void;
}

/** In place of the files while there are none to show. */
export function NoArtifacts(props: NoArtifactsProps) {
  const { t } = useI18n();
  const { items, cursor, failure, isSearching, hasMoreFailed, onRetry } = props;
  if (!items && failure) return <PreviewNote>{failure}</PreviewNote>;
  const readsOn = isSearching && cursor;
  if (readsOn && hasMoreFailed) return <LoadMoreFailure onRetry={onRetry} />;
  if (!items || readsOn) return <ActivityIndicator style={layout.waiting} />;
  return (
    <PreviewNote>{isSearching ? t('No matching artifacts') : t('No artifacts yet')}</PreviewNote>
  );
}

/** A search that got no further. */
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

const createStyles = ({ tokens, native }: Theme) =>
  StyleSheet.create({
    failure: { alignItems: 'center', padding: 24, gap: 4 },
    text: { ...typeScale.secondary, textAlign: 'center', color: native.secondaryLabel },
    retry: { color: tokens.primary },
  });
