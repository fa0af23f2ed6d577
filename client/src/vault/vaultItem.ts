import { t } from '@wemblix/i18n';
import {
  BotSecretAuth,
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

const isKnownUse = ({ type }: BotSecretAuth) =>
  BotSecretAuth.options.some(({ entries }) => entries.type.literal === type);

/** The kind of an item. If the app doesn't know its use, this is the server's word for it. */
export const itemKind = ({ auth }: BotSecretMetadata): string | undefined =>
  auth && isKnownUse(auth) ? vaultKind(auth.type) : auth?.type;

/** The kind of an item that can be edited. Others would be saved as plain text. */
export function editableKind(item: BotSecretMetadata): VaultKind | undefined {
  const auth = readableItem(item)?.auth;
  return auth && isKnownUse(auth) ? vaultKind(auth.type) : undefined;
}

export function vaultKindLabel(kind: string): string {
  switch (kind) {
    case 'login':
      return t('Login');
    case 'card':
      return t('Card');
    case 'contact':
      return t('Contact');
    case 'api_key':
      return t('API key');
    case 'variable':
      return t('Variable');
    default:
      return kind;
  }
}

const KIND_SYMBOLS = {
  login: 'key-outline',
  card: 'card-outline',
  contact: 'location-outline',
  api_key: 'code-slash',
  variable: 'terminal-outline',
} as const satisfies Record<VaultKind, string>;

export const vaultKindSymbol = (kind: string) =>
  KIND_SYMBOLS[kind as VaultKind] ?? KIND_SYMBOLS.variable;

/** The title of an item, by default its kind. */
export function vaultItemTitle(item: BotSecretMetadata): string {
  const kind = itemKind(item);
  return item.title || (kind ? vaultKindLabel(kind) : item.name);
}

/** Secondary text below the title. */
export function vaultItemSubtitle(item: BotSecretMetadata): string {
  const kind = itemKind(item);
  if (!kind) return item.origin;
  const expires = (date: string) => t('Expires {date}', { date });
  return subtitle(item, { apiKey: vaultKindLabel(kind), expires });
}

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
