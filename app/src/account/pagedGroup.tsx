import type { ReactNode } from 'react';

import { useI18n } from '../appearance/language';
import { LoadFailure, SettingsGroup, SettingsRow } from '../ui/settingsRows';
import type { PagedList } from './pagedList';

interface PagedGroupProps<Item> {
  list: PagedList<Item>;
  label?: string;
  footer?: string;
  /** Stands in the place of the rows where there are none. */
  empty: string;
  /** Draws one row. */
  children: (item: Item) => ReactNode;
}

export function PagedGroup<Item extends { id: string }>(props: PagedGroupProps<Item>) {
  const { list, label, footer, empty, children } = props;
  const { items, hasMore, loadingMore, error, reload, more } = list;
  const { t } = useI18n();
  return (
    <>
      {error && <LoadFailure message={error} onRetry={reload} />}
      <SettingsGroup label={label} footer={footer}>
        {items?.map((item) => (
          <Row key={item.id} item={item} draw={children} />
        ))}
        {items?.length === 0 && <SettingsRow title={empty} />}
        {hasMore && (
          <SettingsRow
            title={t('Show more')}
            tinted
            disabled={loadingMore}
            dimmed={loadingMore}
            onPress={more}
          />
        )}
      </SettingsGroup>
    </>
  );
}

/** Drawn by itself, an item that can't be drawn takes no other away. */
const Row = <Item,>({ item, draw }: { item: Item; draw: (item: Item) => ReactNode }) => draw(item);
