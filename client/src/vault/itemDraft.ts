import {
  type BotSecretAuth,
  type BotSecretMetadata,
  BotSecretName,
  CardSecretValue,
  CONTACT_FIELDS,
  type ContactFields,
  ContactSecretValue,
  cardBrand,
  cardExpiry,
  commandVariableName,
  commandVariableProblem,
  encodeCardSecret,
  encodeContactSecret,
  encodeLoginSecret,
  type LoginFieldInput,
  LoginSecretValue,
  parseCardExpiry,
  type VaultKind,
  type VaultPutInput,
  type VaultRevealed,
  vaultKind,
} from '@wemblix/schema/vault';
import * as v from 'valibot';

import type { ReadableVaultItem } from './vaultItem';

// An item of the vault while it is edited: all of it texts, as they were typed.

/** A field of a login; the id tells it from the others while labels change. */
export interface LoginDraftField extends LoginFieldInput {
  id: number;
}

export interface VaultDraft {
  title: string;
  /** When to use it. */
  note: string;
  origin: string;
  /** The name of a command variable. */
  variable: string;
  apiAuth: 'bearer' | 'header' | 'basic';
  headerName: string;
  basicUsername: string;
  /** The secret of an API key or a variable. A stored one is never filled in. */
  value: string;
  fields: LoginDraftField[];
  number: string;
  expiry: string;
  cvc: string;
  cardName: string;
  /** The name of the contact that holds the billing address. */
  billing: string;
  contact: Record<keyof ContactFields, string>;
}

/** What a valid draft has to say to the server. */
export interface VaultSave extends Pick<VaultPutInput, 'destination' | 'title'> {
  /** Absent where the stored secret stays. */
  value?: string;
  note: string;
}

export const emptyDraft = (fields: LoginDraftField[] = []): VaultDraft => ({
  title: '',
  note: '',
  origin: '',
  variable: '',
  apiAuth: 'bearer',
  headerName: '',
  basicUsername: '',
  value: '',
  fields,
  number: '',
  expiry: '',
  cvc: '',
  cardName: '',
  billing: '',
  contact: Object.fromEntries(CONTACT_FIELDS.map((field) => [field, ''])) as VaultDraft['contact'],
});

/** The draft of a stored item, with its secret where that was revealed. */
export function itemDraft(
  item: BotSecretMetadata,
  fields: LoginDraftField[],
  revealed?: VaultRevealed,
): VaultDraft {
  const draft = emptyDraft(fields);
  for (const field of CONTACT_FIELDS) draft.contact[field] = item.preview?.contact?.[field] ?? '';
  if (revealed && 'fields' in revealed)
    draft.fields = revealed.fields.map((field, id) => ({ ...field, id }));
  if (revealed && 'card' in revealed) {
    const { card } = revealed;
    draft.number = card.number;
    draft.expiry = cardExpiry(card);
    draft.cvc = card.cvc ?? '';
    draft.cardName = card.name ?? '';
    draft.billing = card.billing ?? '';
  }
  return {
    ...draft,
    title: item.title ?? '',
    note: item.note ?? '',
    origin: item.origin,
    variable: commandVariableName(item.name),
  };
}

export function apiAuth(draft: VaultDraft): BotSecretAuth {
  switch (draft.apiAuth) {
    case 'header':
      return { type: 'header', name: draft.headerName.trim() };
    case 'basic':
      return { type: 'basic', username: draft.basicUsername.trim() };
    default:
      return { type: 'bearer' };
  }
}

export const variableName = ({ variable }: VaultDraft): string => variable.trim().toLowerCase();

/**
 * Why a new variable can't have its name, once one is typed. The server would replace a stored secret
 * of that name without a word, so the names in use count as reserved.
 */
export function variableProblem(
  draft: VaultDraft,
  namesInUse: readonly string[] = [],
): 'invalid' | 'reserved' | undefined {
  const name = variableName(draft);
  if (!name) return undefined;
  if (!v.is(BotSecretName, name)) return 'invalid';
  const variable = commandVariableName(name);
  const isTaken = namesInUse.some((used) => commandVariableName(used) === variable);
  return isTaken || commandVariableProblem(variable) ? 'reserved' : undefined;
}

const checked = <Schema extends v.GenericSchema>(schema: Schema, value: unknown) => {
  const result = v.safeParse(schema, value);
  return result.success ? result.output : undefined;
};

export function cardValue(draft: VaultDraft): CardSecretValue | undefined {
  const expiry = parseCardExpiry(draft.expiry);
  if (!expiry) return undefined;
  const { number, cvc, cardName: name, billing } = draft;
  return checked(CardSecretValue, { number, ...expiry, cvc, name, ...(billing && { billing }) });
}

export const contactValue = ({ contact }: VaultDraft): ContactSecretValue | undefined =>
  checked(ContactSecretValue, contact);

/** The brand, as soon as the first digits tell it. */
export function typedCardBrand(number: string): string | undefined {
  const digits = number.replace(/\D/g, '');
  const brand = digits.length < 2 ? 'Card' : cardBrand(digits);
  return brand === 'Card' ? undefined : brand;
}

/** The secret as it is stored, or nothing while it can't be. */
export function draftValue(kind: VaultKind, draft: VaultDraft): string | undefined {
  switch (kind) {
    case 'login': {
      const fields = draft.fields.map(({ id: _, ...field }) => field);
      const login = checked(LoginSecretValue, { fields });
      return login && encodeLoginSecret(login);
    }
    case 'card': {
      const card = cardValue(draft);
      return card && encodeCardSecret(card);
    }
    case 'contact': {
      const contact = contactValue(draft);
      return contact && encodeContactSecret(contact);
    }
    default:
      return draft.value || undefined;
  }
}

/** Whether a save replaces the stored secret. */
export const valueStarted = (kind: VaultKind, draft: VaultDraft): boolean =>
  (kind !== 'api_key' && kind !== 'variable') || draft.value !== '';

/**
 * The site that a typed address names. What seems to name one and may be another stays as it was typed,
 * for the server to refuse.
 */
function siteOrigin(typed: string): string {
  const address = typed.includes('://') ? typed : `https://${typed}`;
  const [origin] = /^https:\/\/[^/?#]+/i.exec(address) ?? [];
  return origin && !/[\s@]/.test(origin) ? origin : typed;
}

/** Where the secret of a new item is used. The server names all but variables. */
export function draftDestination(kind: VaultKind, draft: VaultDraft): VaultSave['destination'] {
  const origin = siteOrigin(draft.origin.trim());
  switch (kind) {
    case 'login':
      return { origin, auth: { type: 'login' } };
    case 'api_key':
      return { origin, auth: apiAuth(draft) };
    case 'variable':
      return { name: variableName(draft), auth: { type: 'command' } };
    default:
      return { auth: { type: kind } };
  }
}

export const itemDestination = ({ name, origin, auth }: ReadableVaultItem) =>
  ['variable', 'card', 'contact'].includes(vaultKind(auth.type))
    ? { name, auth }
    : { name, origin, auth };

/** What is sent for the draft, or nothing while it can't be saved. */
export function draftSave(
  kind: VaultKind,
  draft: VaultDraft,
  item?: ReadableVaultItem,
  namesInUse?: readonly string[],
): VaultSave | undefined {
  const title = draft.title.trim();
  const texts = { ...(title !== (item?.title ?? '') && { title }), note: draft.note.trim() };
  if (item && !valueStarted(kind, draft)) return { destination: itemDestination(item), ...texts };

  const value = draftValue(kind, draft);
  if (value === undefined) return undefined;
  if (item) return { destination: itemDestination(item), value, ...texts };
  return hasDestination(kind, draft, namesInUse)
    ? { destination: draftDestination(kind, draft), value, ...texts }
    : undefined;
}

function hasDestination(kind: VaultKind, draft: VaultDraft, namesInUse?: readonly string[]) {
  const hasSite = draft.origin.trim() !== '';
  if (kind === 'login') return hasSite;
  if (kind === 'variable') return variableName(draft) !== '' && !variableProblem(draft, namesInUse);
  if (kind !== 'api_key') return true;
  const auth = apiAuth(draft);
  if (auth.type === 'header') return hasSite && auth.name !== '';
  return hasSite && (auth.type !== 'basic' || auth.username !== '');
}

// The secrets of a draft leave it before the save is answered. One that fails finds them gone.

const secretsOf = ({ value, number, cvc, fields }: VaultDraft): Record<string, string> => ({
  value,
  number,
  cvc,
  ...Object.fromEntries(
    fields.filter(({ hidden }) => hidden).map((field) => [`field ${field.id}`, field.value]),
  ),
});

/** The typed secrets themselves: an error may quote them, and must not when it is shown. */
export const draftSecrets = (draft: VaultDraft): string[] =>
  [...Object.values(secretsOf(draft)), draft.number.replace(/[\s-]/g, '')].filter(Boolean);

/** Which secrets are typed: the names of their places, never the secrets. */
export const typedSecrets = (draft: VaultDraft): string[] =>
  Object.entries(secretsOf(draft)).flatMap(([place, secret]) => (secret ? [place] : []));

export const withoutSecrets = (draft: VaultDraft): VaultDraft => ({
  ...draft,
  value: '',
  number: '',
  cvc: '',
  fields: draft.fields.map((field) => (field.hidden ? { ...field, value: '' } : field)),
});

/**
 * Whether the secrets that a failed save took along are typed again. Without them the next save would
 * succeed and keep the old key, or drop a card's security code.
 */
export function secretsAreBack(places: readonly string[], draft: VaultDraft): boolean {
  const secrets = secretsOf(draft);
  return places.every((place) => secrets[place] !== '');
}
