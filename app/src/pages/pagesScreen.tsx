import { typeScale } from '@wemblix/client/appearance';
import type { PageSummary } from '@wemblix/schema/artifacts';
import { useLocalSearchParams } from 'expo-router';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { useTheme } from '../appearance/theme';
import { SettingsPage } from '../settings/settingsPage';
import { FormError, SettingsGroup, SettingsRow } from '../ui/settingsRows';
import { usePageActions } from './pageActions';
import { type PagesOwner, usePagedPages } from './pagedPages';
import { PageLoadFailure } from './pageLoadFailure';
import { PageRow } from './pageRow';

/** The pages that a bot, or a group, has built. */
export function PagesScreen() {
  const { botId, groupId } = useLocalSearchParams<{ botId?: string; groupId?: string }>();
  return <Pages key={botId ?? groupId} botId={botId} groupId={groupId} />;
}

function Pages(owner: PagesOwner) {
  const { t } = useI18n();
  const { native } = useTheme();
  const { listed, showMore, refresh } = usePagedPages(owner);
  const { problem, attempt, run, dialog } = usePageActions(refresh);

  if (listed.status === 'loading') return <ActivityIndicator style={styles.fill} />;
  if (listed.status === 'error')
    return (
      <PageLoadFailure
        error={listed.error}
        fallback={t('Could not load pages.')}
        onRetry={refresh}
      />
    );
  const { items, nextCursor } = listed;
  if (items.length === 0)
    return (
      <View style={styles.empty}>
        <Text style={[styles.hint, { color: native.secondaryLabel }]}>
          {owner.botId
            ? t('Pages this bot builds for you appear here.')
            : t('Pages this group builds for you appear here.')}
        </Text>
      </View>
    );
  const rows = (pages: readonly PageSummary[]) =>
    pages.map((page) => <PageRow key={page.id} page={page} onAction={run} />);
  return (
    <SettingsPage>
      {problem && <FormError>{problem}</FormError>}
      <SettingsGroup label={t('Pinned')}>
        {rows(items.filter(({ pinned }) => pinned))}
      </SettingsGroup>
      <SettingsGroup>{rows(items.filter(({ pinned }) => !pinned))}</SettingsGroup>
      {nextCursor && (
        <SettingsGroup>
          <SettingsRow
            title={t('Show more')}
            tinted
            onPress={() => attempt(showMore, t('Could not load pages.'))}
          />
        </SettingsGroup>
      )}
      {dialog}
    </SettingsPage>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  empty: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: 32 },
  hint: { ...typeScale.secondary, textAlign: 'center' },
});
