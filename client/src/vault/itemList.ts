import { type BotSecretMetadata, VAULT_KINDS } from '@wemblix/schema/vault';

import { listSearch } from '../text';
import { itemKind, readableItem, vaultItemSubtitle, vaultItemTitle } from './vaultItem';

type Items = readonly BotSecretMetadata[];

/** Minimum number of items for which the vault shows a search field. */
export const VAULT_SEARCH_MIN_ITEMS = 8;

export function filterVaultItems(
  items: Items,
  /** A kind, or "all". */
  kind: string,
  query: string,
): Items {
  const ofKind = items.filter((item) => kind === 'all' || itemKind(item) === kind);
  const text = (item: BotSecretMetadata) => [vaultItemTitle(item), vaultItemSubtitle(item)];
  return listSearch(ofKind, query, { text }).visible;
}

/** The kinds with at least one item, in a fixed order. Unknown kinds come last. */
export function vaultKindsPresent(items: Items): string[] {
  const present = new Set(items.flatMap((item) => itemKind(item) ?? []));
  return [...new Set([...VAULT_KINDS, ...present])].filter((kind) => present.has(kind));
}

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
