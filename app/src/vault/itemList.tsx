/*
 * Turns the metadata of a vault's items into rows, below a menu that starts a new item. The parent
 * owns the items and carries out every action; only the chosen kind and the search text are state
 * here. Both are checked against the current items on each render before `filterVaultItems` picks
 * the rows, so a removed item can't leave a filter behind that hides the rest. Items that can't be
 * read are listed too, with a warning symbol.
 */
import {
  editableKind,
  filterVaultItems,
  itemKind,
  readableItem,
  VAULT_SEARCH_MIN_ITEMS,
  vaultItemSubtitle,
  vaultItemTitle,
  vaultKindLabel,
  vaultKindSymbol,
  vaultKindsPresent,
} from '@wemblix/client/vault';
import { type BotSecretMetadata, VAULT_KINDS, type VaultKind } from '@wemblix/schema/vault';
import { useDeferredValue, useState } from 'react';
import { Text } from 'react-native';

import { useI18n } from '../appearance/language';
import { useTheme } from '../appearance/theme';
import { ActionsRow } from '../ui/menuRows';
import { RowMenu } from '../ui/rowMenu';
import { ListSearchInput } from '../ui/searchField';
import { ScrollingPills } from '../ui/segmentedControl';
import { SettingsGroup, SettingsRow } from '../ui/settingsRows';
import { NativeSymbol } from '../ui/symbol';
import { KindTile } from './kindTile';

interface ItemListProps {
  items: readonly BotSecretMetadata[];
  /**
   * Dims the rows and blocks Edit and Remove. Items can still be opened, and new ones started.
   */
  busy: boolean;
  onNew: (kind: VaultKind) => void;
  onSelect: (item: BotSecretMetadata) => void;
  onEdit: (item: BotSecretMetadata) => void;
  onRemove: (item: BotSecretMetadata) => void;
}

/** Lists the items of a vault, with a search field and a filter. */
export function ItemList({ items, onNew, ...row }: ItemListProps) {
  const { t } = useI18n();
  const { native } = useTheme();
  const [chosenKind, setKind] = useState('all');
  const [query, setQuery] = useState('');
  // Keeps the field responsive while a long list renders.
  const searched = useDeferredValue(query);

  const kinds = vaultKindsPresent(items);
  // The choice itself stays in the state. If the last card is removed while `card` is chosen, all
  // items appear; once there is a card again, the filter is back.
  const kind = chosenKind !== 'all' && kinds.includes(chosenKind) ? chosenKind : 'all';
  // Also decides whether the query counts. If removals bring the list below the minimum, the
  // search field disappears, and its text must not go on hiding rows.
  const hasSearch = items.length >= VAULT_SEARCH_MIN_ITEMS;
  // Typed with plain strings, as a kind without an entry is shown under its own name.
  const labels: Record<string, string> = {
    login: t('Logins'),
    card: t('Cards'),
    contact: t('Contacts'),
    api_key: t('Keys'),
    variable: t('Variables'),
  };
  return (
    <>
      <NewItemMenu onNew={onNew} />
      {hasSearch && <ListSearchInput query={query} setQuery={setQuery} />}
      {kinds.length > 1 && (
        <ScrollingPills
          accessibilityLabel={t('Kind')}
          value={kind}
          options={[
            { value: 'all', label: t('All') },
            ...kinds.map((value) => ({ value, label: labels[value] ?? value })),
          ]}
          onChange={setKind}
        />
      )}
      {items.length === 0 && (
        <Text style={{ fontSize: 16, textAlign: 'center', color: native.secondaryLabel }}>
          {t('Nothing saved yet.')}
        </Text>
      )}
      <SettingsGroup>
        {filterVaultItems(items, kind, hasSearch ? searched : '').map((item) => (
          <ItemRow key={item.name} item={item} {...row} />
        ))}
      </SettingsGroup>
    </>
  );
}

/**
 * The ids of the actions are the kinds themselves, which is why the cast in `onAction` holds.
 */
function NewItemMenu({ onNew }: Pick<ItemListProps, 'onNew'>) {
  const { t } = useI18n();
  const { tokens } = useTheme();
  return (
    <SettingsGroup>
      <ActionsRow
        title={t('New item')}
        tinted
        leading={<NativeSymbol android="add" color={tokens.link} />}
        actions={VAULT_KINDS.map((kind) => ({ id: kind, title: vaultKindLabel(kind) }))}
        onAction={(kind) => onNew(kind as VaultKind)}
      />
    </SettingsGroup>
  );
}

function ItemRow(props: Omit<ItemListProps, 'items' | 'onNew'> & { item: BotSecretMetadata }) {
  const { item, busy, onSelect, onEdit, onRemove } = props;
  const { t } = useI18n();
  // Falsy for an item that can't be read, in which case `itemKind` is not called.
  const kind = readableItem(item) && itemKind(item);
  const title = vaultItemTitle(item);
  // Offered for every item, so that one that can't be edited can still be removed.
  const remove = { id: 'remove', title: t('Remove'), attributes: { destructive: true } };
  return (
    <RowMenu
      title={title}
      actions={editableKind(item) ? [{ id: 'edit', title: t('Edit') }, remove] : [remove]}
      onAction={(action) => {
        // The menu still opens while `busy`, so the choice is dropped here. `edit` and `remove`
        // are the only ids, hence the single comparison.
        if (!busy) (action === 'edit' ? onEdit : onRemove)(item);
      }}
    >
      {(trigger) => (
        <SettingsRow
          {...trigger}
          title={title}
          detail={vaultItemSubtitle(item) || undefined}
          leading={<KindTile android={kind ? vaultKindSymbol(kind) : 'warning-outline'} />}
          chevron="right"
          dimmed={busy}
          onPress={() => onSelect(item)}
        />
      )}
    </RowMenu>
  );
}
