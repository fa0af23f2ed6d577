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

/** An item that can be shown, copied and edited; any other can only be removed. */
export interface ReadableVaultItem extends BotSecretMetadata {
  auth: BotSecretAuth;
}

/** The item itself, unless its settings or its name can't be read. */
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

/** What the item is called; one without a title goes by its kind. */
export const vaultItemTitle = ({ title, auth, name }: BotSecretMetadata): string =>
  title || (auth ? vaultKindLabel(vaultKind(auth.type)) : name);

/** The line below the title. */
export const vaultItemSubtitle = (item: BotSecretMetadata): string =>
  item.auth
    ? subtitle(item, { apiKey: t('API key'), expires: (date) => t('Expires {date}', { date }) })
    : item.origin;

export const cardRows = (card: CardSummary) => ({
  number: `•••• ${card.last4}`,
  expires: cardExpiry(card),
});

/** The host of a site's address, or the text itself where it is none. */
export const siteHost = (address: string): string => displayApiHost(address);

/** Where a secret goes, in a few words. */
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
