import {
  type BotSecretMetadata,
  VAULT_KINDS,
  type VaultKind,
  vaultKind,
} from '@wemblix/schema/vault';

import { readableItem, vaultItemSubtitle, vaultItemTitle } from './vaultItem';

type Items = readonly BotSecretMetadata[];

/** Minimum number of items for which the vault shows a search field. */
export const VAULT_SEARCH_MIN_ITEMS = 8;

const isOfKind = (item: BotSecretMetadata, kind: VaultKind) =>
  item.auth ? vaultKind(item.auth.type) === kind : false;

export function filterVaultItems(
  items: Items,
  kind: VaultKind | 'all',
  query: string,
): BotSecretMetadata[] {
  const wanted = query.trim().toLowerCase();
  return items.filter(
    (item) =>
      (kind === 'all' || isOfKind(item, kind)) &&
      `${vaultItemTitle(item)} ${vaultItemSubtitle(item)}`.toLowerCase().includes(wanted),
  );
}

/** The kinds with at least one item, in a fixed order. */
export const vaultKindsPresent = (items: Items): VaultKind[] =>
  VAULT_KINDS.filter((kind) => items.some((item) => isOfKind(item, kind)));

/** Replaces the item with the same name, or appends it. */
export const withItem = (items: Items, saved: BotSecretMetadata): BotSecretMetadata[] =>
  items.some(({ name }) => name === saved.name)
    ? items.map((item) => (item.name === saved.name ? saved : item))
    : [...items, saved];

/** A contact that can be selected as the billing address of a card. */
export interface BillingChoice {
  key: string;
  label: string;
}

export const billingChoices = (items: Items): BillingChoice[] =>
  items
    .filter((item) => readableItem(item)?.auth.type === 'contact')
    .map((item) => ({ key: item.name, label: vaultItemTitle(item) }));
