import { t } from '@wemblix/i18n';
import {
  type BotSecretAuth,
  cardExpiry,
  commandVariableName,
  type VaultRevealed,
} from '@wemblix/schema/vault';

import { cardRows, type ReadableVaultItem, siteHost } from './vaultItem';

/** A labeled value of an item. `hidden` marks a placeholder for a secret. */
export interface VaultItemRow {
  label: string;
  value: string;
  hidden?: true;
}

const HIDDEN = '••••••••';

/**
 * The rows of an item without its secret. `billingTitle` is the title of a card's billing contact.
 */
export function vaultItemRows(item: ReadableVaultItem, billingTitle?: string): VaultItemRow[] {
  const rows: { label: string; value: string | undefined; hidden?: true }[] = [
    ...ownRows(item, billingTitle),
    { label: t('When to use'), value: item.note },
  ];
  return rows.filter((row): row is VaultItemRow => Boolean(row.value));
}

function ownRows({ name, origin, auth, preview = {} }: ReadableVaultItem, billingTitle?: string) {
  const secret = (label: string, value = HIDDEN) => ({ label, value, hidden: true }) as const;
  switch (auth.type) {
    case 'login':
      return [
        { label: t('Site'), value: siteHost(origin) },
        { label: t('Username'), value: preview.username },
        secret(t('Password')),
      ];
    case 'card': {
      const card = preview.card && cardRows(preview.card);
      return [
        secret(t('Card number'), card?.number ?? '••••'),
        { label: t('Expires'), value: card?.expires },
        { label: t('Name on card'), value: preview.card?.name },
        { label: t('Billing address'), value: billingTitle },
      ];
    }
    case 'contact': {
      const contact = preview.contact ?? {};
      const joined = (separator: string, ...parts: (string | undefined)[]) =>
        parts.filter(Boolean).join(separator);
      return [
        { label: t('Full name'), value: contact.name },
        { label: t('Address'), value: joined('\n', contact.line1, contact.line2) },
        { label: t('City'), value: joined(', ', contact.city, contact.region, contact.postalCode) },
        { label: t('Country'), value: contact.country },
        { label: t('Phone'), value: contact.phone },
        { label: t('Email'), value: contact.email },
      ];
    }
    case 'command':
      return [{ label: t('Variable'), value: `$${commandVariableName(name)}` }, secret(t('Value'))];
    default:
      return [
        { label: t('Site'), value: origin },
        { label: t('Type'), value: apiAuthLabel(auth) },
        secret(t('Value')),
      ];
  }
}

function apiAuthLabel(auth: BotSecretAuth): string {
  if (auth.type === 'header') return t('Header {name}', { name: auth.name });
  if (auth.type === 'basic') return t('Basic auth ({username})', { username: auth.username });
  return auth.type === 'bearer' ? t('Bearer token') : auth.type;
}

/**
 * The first form of a secret that the app knows. Servers can send several, or a new one. Incomplete
 * secrets are kept, since they are better than none.
 */
export function knownSecret(revealed: object): VaultRevealed {
  const { fields, card, value } = revealed as Record<string, unknown>;
  if (Array.isArray(fields)) return { fields };
  if (card) return { card } as VaultRevealed;
  if (typeof value === 'string') return { value };
  throw new Error(t('Could not show the item'));
}

/** The rows of a revealed login or card, or undefined for a single value. */
export function revealedRows(revealed: VaultRevealed): VaultItemRow[] | undefined {
  if ('fields' in revealed) return revealed.fields.map(({ label, value }) => ({ label, value }));
  if ('value' in revealed) return undefined;
  const { card } = revealed;
  return [
    { label: t('Card number'), value: card.number },
    { label: t('Expires'), value: cardExpiry(card) },
    ...(card.cvc ? [{ label: t('Security code'), value: card.cvc }] : []),
  ];
}
