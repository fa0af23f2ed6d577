import { t } from '@wemblix/i18n';
import {
  type BotSecretAuth,
  type BotSecretMetadata,
  BotSecretName,
  type CardSummary,
  cardExpiry,
  commandVariableName,
  vaultItemSubtitle as subtitle,
  type VaultKind,
  vaultKind,
} from '@wemblix/schema/vault';
import * as v from 'valibot';

import { webUrl } from '../markdown/linkSites';
import { displayApiHost } from '../server/addressRules';

/** An item in a known format. Other items can only be deleted. */
export interface ReadableVaultItem extends BotSecretMetadata {
  auth: BotSecretAuth;
}

/** Returns the item, or null if its settings or its name are invalid. */
export const readableItem = (item: BotSecretMetadata): ReadableVaultItem | null =>
  item.auth && v.is(BotSecretName, item.name) ? (item as ReadableVaultItem) : null;

export function vaultKindLabel(kind: VaultKind): string {
  switch (kind) {
    case 'login':
      return t('Login');
    case 'card':
      return t('Card');
    case 'contact':
      return t('Contact');
    case 'api_key':
      return t('API key');
    default:
      return t('Variable');
  }
}

const KIND_SYMBOLS = {
  login: 'key-outline',
  card: 'card-outline',
  contact: 'location-outline',
  api_key: 'code-slash',
  variable: 'terminal-outline',
} as const satisfies Record<VaultKind, string>;

export const vaultKindSymbol = (kind: VaultKind) => KIND_SYMBOLS[kind] ?? KIND_SYMBOLS.variable;

/** The title of an item, by default its kind. */
export const vaultItemTitle = ({ title, auth, name }: BotSecretMetadata): string =>
  title || (auth ? vaultKindLabel(vaultKind(auth.type)) : name);

/** Secondary text below the title. */
export const vaultItemSubtitle = (item: BotSecretMetadata): string =>
  item.auth
    ? subtitle(item, { apiKey: t('API key'), expires: (date) => t('Expires {date}', { date }) })
    : item.origin;

export const cardRows = (card: CardSummary) => ({
  number: `•••• ${card.last4}`,
  expires: cardExpiry(card),
});

/** Host of an address, or the text itself if it is not an address. */
export const siteHost = (address: string): string => displayApiHost(address);

/** Short description of where a secret is used. */
export function secretDestinationLabel(destination: {
  name?: string;
  origin?: string;
  auth: BotSecretAuth;
}): string {
  const { name = '', origin = '', auth } = destination;
  switch (auth.type) {
    case 'command':
      return `${t('Command variable')} $${commandVariableName(name)}`;
    case 'login':
      return siteHost(origin);
    case 'card':
      return t('Card');
    case 'contact':
      return t('Contact');
    default:
      return webUrl(origin)?.origin ?? origin;
  }
}
