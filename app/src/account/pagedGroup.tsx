/*
 * Renders a list that is read page by page as a settings group, with failures above it and a "Show
 * more" row while further pages exist. The caller owns the list and decides how an item looks;
 * this component only asks the list to reload or to load more.
 */
import { type ReactNode, useEffect, useEffectEvent } from 'react';

import { useI18n } from '../appearance/language';
import type { PagedRead } from '../server/pagedRead';
import { LoadFailure, SettingsGroup, SettingsRow } from '../ui/settingsRows';

interface PagedGroupProps<Item extends { id: string }> {
  list: PagedRead<Item>;
  /** Increment it to refresh the list. */
  version: number;
  label?: string;
  footer?: string;
  /** Shown in place of the rows if there are none. */
  empty: string;
  children: (item: Item) => ReactNode;
}

export function PagedGroup<Item extends { id: string }>(props: PagedGroupProps<Item>) {
  const { list, version, label, footer, empty, children } = props;
  // `items` is undefined before the first page, when neither rows nor the `empty` text are shown.
  const { items, hasMore, isLoadingMore, error, moreError } = list;
  const { t } = useI18n();
  // An effect event sees the latest `list` without being a dependency, so the effect runs for a
  // new `version` and not for each new `list` object.
  const refresh = useEffectEvent(() => void list.reload());
  useEffect(() => {
    // Version 0 means that nothing has changed yet, so mounting doesn't read the list a second
    // time.
    if (version > 0) refresh();
  }, [version]);
  return (
    <>
      {error && <LoadFailure message={error} onRetry={list.reload} />}
      {moreError && <LoadFailure message={moreError} onRetry={async () => list.loadMore()} />}
      <SettingsGroup label={label} footer={footer}>
        {items?.map((item) => (
          <Row key={item.id} item={item} render={children} />
        ))}
        {items?.length === 0 && <SettingsRow title={empty} />}
        {hasMore && (
          <SettingsRow
            title={t('Show more')}
            tinted
            disabled={isLoadingMore}
            dimmed={isLoadingMore}
            onPress={list.loadMore}
          />
        )}
      </SettingsGroup>
    </>
  );
}

/** A separate component, so that an error in one item doesn't remove the others. */
const Row = <Item,>({ item, render }: { item: Item; render: (item: Item) => ReactNode }) =>
  render(item);
