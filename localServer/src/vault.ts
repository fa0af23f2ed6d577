/*
 * Keeps named items in a map, each a stored string with the metadata that lists show. `put` checks
 * the destination, derives a preview and a title from the value and stores everything together;
 * `reveal` decodes the value again according to the type of its auth. The map itself is handed out
 * as well, so other code can delete or insert items without passing these checks. `fillVault` uses
 * both ways to add sample items.
 */
import { ORPCError } from '@orpc/server';
import { issueTexts } from '@wemblix/schema/shared';
import {
  type BotSecretAuth,
  BotSecretDestination,
  type BotSecretMetadata,
  cardSummary,
  cardTitle,
  commandVariableName,
  decodeCardSecret,
  decodeContactSecret,
  decodeLoginSecret,
  encodeCardSecret,
  encodeContactSecret,
  encodeLoginSecret,
  type VaultPreview,
  type VaultPutInput,
  type VaultRevealed,
} from '@wemblix/schema/vault';
import * as v from 'valibot';

interface VaultItem {
  metadata: BotSecretMetadata;
  /** The stored value; logins, cards and contacts are JSON. */
  value: string;
}

/** The vault of an account or of a space. */
export function createVault() {
  const items = new Map<string, VaultItem>();

  function itemOf(name: string): VaultItem {
    const item = items.get(name);
    if (!item) throw new ORPCError('NOT_FOUND', { message: 'This item is gone' });
    return item;
  }
  // Takes the lowest free number: with card-1 and card-3 stored, a new card becomes card-2, so the
  // name of a removed item can come back.
  function freeName(type: string): string {
    let number = 1;
    while (items.has(`${type}-${number}`)) number += 1;
    return `${type}-${number}`;
  }

  return {
    items,
    list: () => [...items.values()].map(({ metadata }) => metadata),

    put({ destination, value, title, note }: VaultPutInput): BotSecretMetadata {
      const { auth, origin = '', name = freeName(auth.type) } = destination;
      // The defaults are checked along with the input, so a generated name has to satisfy the
      // schema too. Only the first problem is reported.
      const { issues } = v.safeParse(BotSecretDestination, { name, origin, auth });
      if (issues) throw new ORPCError('BAD_REQUEST', { message: issueTexts(issues)[0] });
      const old = items.get(name);
      // Without a value only the metadata changes, so the item must already exist; a new name
      // without a value ends in NOT_FOUND.
      const stored = value ?? itemOf(name).value;
      // Runs before the map is touched, so the old item survives if decoding throws.
      const preview = previewOf(auth, stored);
      const now = new Date().toISOString();
      // An absent title keeps the old one, while an empty title is replaced by a derived one. An
      // empty note is stored as it is, which clears the old note.
      const metadata = {
        name,
        origin,
        auth,
        title: (title ?? old?.metadata.title) || titleOf({ name, origin, preview }),
        note: note ?? old?.metadata.note ?? '',
        preview,
        createdAt: old?.metadata.createdAt ?? now,
        updatedAt: now,
      };
      items.set(name, { metadata, value: stored });
      return metadata;
    },

    reveal(name: string): VaultRevealed {
      const { metadata, value } = itemOf(name);
      if (metadata.auth?.type === 'login') return decodeLoginSecret(value);
      if (metadata.auth?.type === 'card') return { card: decodeCardSecret(value) };
      return { value };
    },
  };
}
export type Vault = ReturnType<typeof createVault>;

function previewOf({ type }: BotSecretAuth, value: string): VaultPreview | undefined {
  // The first field that isn't hidden counts as the username: the farm login below yields "ada"
  // and its password is skipped. It is undefined if every field is hidden.
  if (type === 'login')
    return { username: decodeLoginSecret(value).fields.find(({ hidden }) => !hidden)?.value };
  if (type === 'card') return { card: cardSummary(decodeCardSecret(value)) };
  return type === 'contact' ? { contact: decodeContactSecret(value) } : undefined;
}

function titleOf(item: { name: string; origin: string; preview: VaultPreview | undefined }) {
  const { card, contact } = item.preview ?? {};
  if (card) return cardTitle(card);
  if (contact) return contact.name ?? contact.line1 ?? item.name;
  return item.origin ? new URL(item.origin).host : `$${commandVariableName(item.name)}`;
}

/** One item of each kind, and one in a format that is no longer readable. */
export function fillVault(vault: Vault) {
  vault.put({
    destination: { name: 'home', auth: { type: 'contact' } },
    title: 'Home',
    value: encodeContactSecret({
      name: 'Ada Berg',
      line1: 'Quay Street 4',
      postalCode: '0150',
      city: 'Oslo',
      country: 'Norway',
      email: 'ada@wemblix.example',
    }),
  });
  vault.put({
    destination: { name: 'card-1', auth: { type: 'card' } },
    note: 'Groceries',
    value: encodeCardSecret({
      number: '4242424242424242',
      expMonth: 3,
      expYear: 2031,
      cvc: '737',
      name: 'Ada Berg',
      billing: 'home',
    }),
  });
  vault.put({
    destination: { name: 'farm', origin: 'https://farm.example', auth: { type: 'login' } },
    title: 'The farm’s shop',
    value: encodeLoginSecret({
      fields: [
        { label: 'Username', value: 'ada', hidden: false },
        { label: 'Password', value: 'pumpkin-soup', hidden: true },
      ],
    }),
  });
  vault.put({
    destination: { name: 'maps', origin: 'https://maps.example', auth: { type: 'bearer' } },
    value: 'maps-key-1',
  });
  vault.put({
    destination: { name: 'deploy_token', auth: { type: 'command' } },
    title: 'Website',
    note: 'To publish the menu',
    value: 'deploy-1',
  });
  const time = new Date().toISOString();
  const old = { name: 'Old key', title: 'Old key', origin: 'https://old.example', auth: null };
  // Goes around `put`, which reads `auth.type` and would throw on null. `reveal` tolerates the
  // null and returns the raw value.
  vault.items.set(old.name, { metadata: { ...old, createdAt: time, updatedAt: time }, value: '' });
}
