/*
 * Shows the pages of one bot or group, pinned ones first, and loads more on request. The route's
 * parameters choose the owner, and `usePagedRead` supplies the items, the paging state and the
 * errors. Actions on a row go through `startAction` to `usePageActions`, which gets the means to
 * reload the list or remove an item from it.
 */
import { typeScale } from '@wemblix/client/appearance';
import type { PageSummary } from '@wemblix/schema/artifacts';
import { useLocalSearchParams } from 'expo-router';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { useTheme } from '../appearance/theme';
import { usePagedRead } from '../server/pagedRead';
import { rpc } from '../server/procedureCall';
import { SettingsPage } from '../settings/settingsPage';
import { FormError, SettingsGroup, SettingsRow } from '../ui/settingsRows';
import { useNow } from '../ui/useNow';
import { usePageActions } from './pageActions';
import { PageLoadFailure } from './pageLoadFailure';
import { PageRow } from './pageRow';

/** Lists the pages of a bot or group. */
export function PagesScreen() {
  const { botId, groupId } = useLocalSearchParams<{ botId?: string; groupId?: string }>();
  const { t } = useI18n();
  const { native } = useTheme();
  const now = useNow();
  // `botId` wins if both are given. The owner is part of the key and of the request, so the two
  // always match.
  const owner = botId ? { botId } : { groupId };
  const { items, cause, reload, ...list } = usePagedRead(
    ['pages/list', owner],
    (page, options) => rpc('pages/list', { ...owner, ...page }, options),
    { pageSize: 5 },
  );
  const { problem, run, dialog } = usePageActions(reload, list.remove);

  // The full-screen failure is only for a list that has no items yet. If loading more fails,
  // `moreError` is shown above the rows instead.
  if (!items)
    return cause ? (
      <PageLoadFailure error={cause} fallback={t('Could not load pages.')} onRetry={reload} />
    ) : (
      <ActivityIndicator style={styles.fill} />
    );
  if (items.length === 0)
    return (
      <View style={styles.empty}>
        <Text style={[styles.hint, { color: native.secondaryLabel }]}>
          {botId
            ? t('Pages this bot builds for you appear here.')
            : t('Pages this group builds for you appear here.')}
        </Text>
      </View>
    );
  // Clears the error of "Show more" first, so that it doesn't stay next to the outcome of a later
  // action.
  const startAction: typeof run = (action, page) => {
    list.dropMoreError();
    run(action, page);
  };
  // Called once for each group. Filtering keeps the order: from A, B (pinned) and C, the first
  // group gets B, the second A and C. A pinned page that arrives with "Show more" therefore joins
  // the upper group.
  const rows = (pages: readonly PageSummary[]) =>
    pages.map((page) => <PageRow key={page.id} page={page} now={now} onAction={startAction} />);
  return (
    <SettingsPage>
      {problem && <FormError>{problem}</FormError>}
      {list.moreError && <FormError>{t('Could not load pages.')}</FormError>}
      <SettingsGroup label={t('Pinned')}>
        {rows(items.filter(({ pinned }) => pinned))}
      </SettingsGroup>
      <SettingsGroup>{rows(items.filter(({ pinned }) => !pinned))}</SettingsGroup>
      {list.hasMore && (
        <SettingsGroup>
          <SettingsRow
            title={t('Show more')}
            tinted
            disabled={list.isLoadingMore}
            dimmed={list.isLoadingMore}
            onPress={list.loadMore}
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
