import {
  BOT_SECRET_VALUE_MAX_LENGTH,
  BotSecretAuth,
  type BotSecretMetadata,
  BotSecretName,
  CardNumber,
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
  VaultPutInput,
  type VaultRevealed,
  vaultKind,
} from '@wemblix/schema/vault';
import * as v from 'valibot';

import type { ReadableVaultItem } from './vaultItem';

// Form state of a vault item. All values are strings as typed.

/** A field of a login. Its id stays the same when the label changes. */
export interface LoginDraftField extends LoginFieldInput {
  id: number;
}

export interface VaultDraft {
  title: string;
  /** When bots should use the item. */
  note: string;
  origin: string;
  /** Name of an environment variable. */
  variable: string;
  apiAuth: 'bearer' | 'header' | 'basic';
  headerName: string;
  basicUsername: string;
  /** Secret of an API key or a variable. The form never contains the stored one. */
  value: string;
  fields: LoginDraftField[];
  number: string;
  expiry: string;
  cvc: string;
  cardName: string;
  /** Name of the contact item with the billing address. */
  billing: string;
  contact: Record<keyof ContactFields, string>;
}

/** The request that saves a valid draft. */
export interface VaultSave extends Pick<VaultPutInput, 'destination' | 'title'> {
  /** Undefined to keep the stored secret. */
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

/** Creates the draft of a stored item, with its secret if that has been revealed. */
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
 * Checks the name of a new variable, once one is typed. Names in use count as reserved, because the
 * server would silently replace the stored secret.
 */
function variableProblem(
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

/** Why a draft can't be saved, unless a field is just empty. */
export function draftProblem(
  kind: VaultKind,
  draft: VaultDraft,
  item?: ReadableVaultItem,
  namesInUse?: readonly string[],
): 'invalid' | 'reserved' | 'header' | 'long' | undefined {
  if (draft.value.length > BOT_SECRET_VALUE_MAX_LENGTH) return 'long';
  if (item) return undefined;
  if (kind === 'variable') return variableProblem(draft, namesInUse);
  const auth = apiAuth(draft);
  const isHeaderTyped = kind === 'api_key' && auth.type === 'header' && auth.name !== '';
  return isHeaderTyped && !v.is(BotSecretAuth, auth) ? 'header' : undefined;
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

/** Whether a card number is typed, but incomplete or mistyped. */
export const isWrongCardNumber = (typed: string): boolean =>
  typed.trim() !== '' && !v.is(CardNumber, typed);

/** The card brand, or undefined until enough digits are typed. */
export function typedCardBrand(number: string): string | undefined {
  const digits = number.replace(/\D/g, '');
  const brand = digits.length < 2 ? 'Card' : cardBrand(digits);
  return brand === 'Card' ? undefined : brand;
}

/** The secret in its stored format, or undefined if the draft is invalid. */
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
      return checked(VaultPutInput.entries.value, draft.value);
  }
}

/** Whether saving replaces the stored secret. */
export const valueStarted = (kind: VaultKind, draft: VaultDraft): boolean =>
  (kind !== 'api_key' && kind !== 'variable') || draft.value !== '';

/**
 * Origin of the typed address. Ambiguous input is returned unchanged, so that the server rejects
 * it.
 */
function siteOrigin(typed: string): string {
  const address = typed.includes('://') ? typed : `https://${typed}`;
  const [origin] = /^https:\/\/[^/?#]+/i.exec(address) ?? [];
  return origin && !/[\s@]/.test(origin) ? origin : typed;
}

/** Destination of a new item. Only variables have a name; the server generates the others. */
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

/** The request that saves the draft, or undefined if the draft is invalid. */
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
  return kind !== 'api_key' || (hasSite && v.is(BotSecretAuth, apiAuth(draft)));
}

// Secrets are removed from the draft when it is sent, so they are missing after a failed save.

const secretsOf = ({ value, number, cvc, fields }: VaultDraft): Record<string, string> => ({
  value,
  number,
  cvc,
  ...Object.fromEntries(
    fields.filter(({ hidden }) => hidden).map((field) => [`field ${field.id}`, field.value]),
  ),
});

/** The typed secrets, for redacting them from error messages. */
export const draftSecrets = (draft: VaultDraft): string[] =>
  [...Object.values(secretsOf(draft)), draft.number.replace(/[\s-]/g, '')].filter(Boolean);

/** Keys of the fields that contain a secret, without the secrets themselves. */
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
 * Whether all secrets that a failed save has removed are typed again. Otherwise, the next save
 * would succeed with the old API key, or without the security code of a card.
 */
export function secretsAreBack(places: readonly string[], draft: VaultDraft): boolean {
  const secrets = secretsOf(draft);
  return places.every((place) => secrets[place] !== '');
}
