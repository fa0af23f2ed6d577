/*
 * Describes vault items as they are saved, listed and revealed, and the requests for recovering
 * from a failed login. The secret itself stays out of the metadata: a list gets only a preview,
 * from which vaultItemSubtitle builds the second line of an item. The type of use in "auth"
 * decides the kind of an item, and the kind decides which parts of the preview are displayed. The
 * recovery schemas reuse the destination rules, so a credential that couldn't be a login
 * destination can't be recovered either.
 */
import * as v from 'valibot';
import { settingsScopeInput } from '../shared/baseTypes';
import { listOf, rules, text, trimmedText, utcDateTime, wholeNumber } from '../shared/fields';
import { parsedUrl } from '../shared/webAddress';
import { BotSecretAuth, BotSecretDestination, siteRequired } from './secretDestination';
import {
  BOT_SECRET_VALUE_MAX_LENGTH,
  BotSecretName,
  commandVariableName,
  StoredBotSecretName,
} from './secretNames';
import { CardSecretValue, CardSummary, ContactFields, cardExpiry } from './vaultValues';

export const VaultItemTitle = trimmedText(0, 80);
export const VaultItemNote = trimmedText(0, 200);

/** Kinds of items that the vault distinguishes. */
export const VAULT_KINDS = ['login', 'card', 'contact', 'api_key', 'variable'] as const;
export type VaultKind = (typeof VAULT_KINDS)[number];

/** The kind of an item, from its type of use. */
export function vaultKind(authType: string): VaultKind {
  // Commands are the one type whose kind has another name. Types without a kind of their own, such
  // as "bearer", become "api_key" below. The word "variable" is excluded from the search because
  // it is a kind and not a type of use.
  if (authType === 'command') return 'variable';
  return VAULT_KINDS.find((kind) => kind === authType && kind !== 'variable') ?? 'api_key';
}

/** Non-secret parts of a value, for lists. */
export const VaultPreview = v.object({
  username: v.optional(v.string()),
  card: v.optional(CardSummary),
  contact: v.optional(ContactFields),
});
export type VaultPreview = v.InferInput<typeof VaultPreview>;

/** Metadata of a stored secret, without its value. */
export const BotSecretMetadata = v.object({
  name: StoredBotSecretName,
  origin: v.string(),
  auth: v.nullable(BotSecretAuth),
  title: v.optional(v.string(), ''),
  note: v.optional(v.string(), ''),
  preview: v.optional(VaultPreview),
  createdAt: v.string(),
  updatedAt: v.string(),
});
export type BotSecretMetadata = v.InferInput<typeof BotSecretMetadata>;

/**
 * The name, value, title and note can be omitted. An omitted origin becomes an empty string before
 * siteRequired checks the destination, so that check sees a string in either case.
 */
export const VaultPutInput = v.object({
  ...settingsScopeInput.entries,
  destination: v.pipe(
    v.object({
      name: v.optional(BotSecretName),
      origin: v.optional(text(0, 2048), ''),
      auth: BotSecretAuth,
    }),
    siteRequired(),
  ),
  value: v.optional(text(1, BOT_SECRET_VALUE_MAX_LENGTH)),
  title: v.optional(VaultItemTitle),
  note: v.optional(VaultItemNote),
});
export type VaultPutInput = v.InferInput<typeof VaultPutInput>;

export const VaultRevealInput = v.object({
  ...settingsScopeInput.entries,
  name: StoredBotSecretName,
});
export type VaultRevealInput = v.InferInput<typeof VaultRevealInput>;

/** A revealed value: a login, a card, or a plain string. */
export const VaultRevealed = v.union([
  v.object({
    fields: v.array(v.object({ label: v.string(), value: v.string(), hidden: v.boolean() })),
  }),
  v.object({ card: CardSecretValue }),
  v.object({ value: v.string() }),
]);
export type VaultRevealed = v.InferInput<typeof VaultRevealed>;

/**
 * Refuses whitespace and control characters anywhere in the text, so a host or username can't
 * contain a line break or a second word.
 */
const oneWord = (max: number) => v.pipe(text(1, max), v.regex(/^[^\s\p{Cc}]*$/u));

/** Generates an SSH key for a host. */
export const VaultSshKeyInput = v.object({
  ...settingsScopeInput.entries,
  host: oneWord(253),
  port: wholeNumber(1, 65_535),
  username: oneWord(64),
});
export type VaultSshKeyInput = v.InferInput<typeof VaultSshKeyInput>;

export const VaultSshKey = v.object({
  name: StoredBotSecretName,
  variable: v.string(),
  publicKey: v.string(),
});
export type VaultSshKey = v.InferInput<typeof VaultSshKey>;

/**
 * The caller supplies the wording, so vaultItemSubtitle contains no text in a particular language.
 */
interface VaultLabels {
  readonly apiKey: string;
  /** Returns a text such as "Expires 03/31". */
  readonly expires: (date: string) => string;
}

/** Secondary text of an item, which doesn't repeat its title. */
export function vaultItemSubtitle(item: BotSecretMetadata, labels: VaultLabels): string {
  // An item without a type of use has no kind, so there is nothing to choose the parts by.
  if (!item.auth) return '';
  const { username, card, contact } = item.preview ?? {};
  // The host includes a port that isn't the default one. An origin that can't be parsed is
  // displayed unchanged.
  const host = parsedUrl(item.origin)?.host.replace(/^www\./, '') ?? item.origin;
  const site = host === item.title ? '' : host;
  // Drops undefined and empty parts, so no separator is left at the start or end.
  const joined = (...parts: (string | undefined)[]) => parts.filter(Boolean).join(' · ');
  switch (vaultKind(item.auth.type)) {
    case 'login':
      return joined(username, site);
    case 'card':
      return joined(card && labels.expires(cardExpiry(card)), item.note);
    case 'contact': {
      const { name, line1, city, phone, email } = contact ?? {};
      const street = [line1, city].filter(Boolean).join(', ');
      const parts = [name === item.title ? '' : name, street, phone, email];
      // Empty parts are removed before the cut, so a missing phone makes room for the email. For
      // the title "Ada", the same name, a street and a phone, the result is the street and the
      // phone.
      return joined(...parts.filter(Boolean).slice(0, 2));
    }
    case 'api_key':
      return joined(labels.apiKey, site);
    case 'variable':
      // Displays the name as it is used in a command: the item "api-key" becomes $API_KEY.
      return `$${commandVariableName(item.name)}`;
  }
}

// Recovery from a failed login

/**
 * The user corrects the stored login, or signs in: in their own browser or on the bot's computer.
 */
export const LoginRecoveryChoice = v.picklist(['update_login', 'user_browser', 'takeover']);
export type LoginRecoveryChoice = v.InferInput<typeof LoginRecoveryChoice>;

export const LoginRecoveryCredential = v.pipe(
  v.object({
    name: BotSecretName,
    origin: v.string(),
    auth: v.object({ type: v.literal('login') }),
  }),
  rules(({ origin, auth }, refuse) => {
    // The fixed name "login" keeps this check about the origin and the type, since the real name
    // has its own schema above. Any failure is reported with one message on "origin", whatever the
    // destination schema found.
    if (!v.is(BotSecretDestination, { name: 'login', origin, auth }))
      refuse('A website login needs its HTTPS origin', 'origin');
  }),
);
export type LoginRecoveryCredential = v.InferInput<typeof LoginRecoveryCredential>;

const RecoveryId = text(1, 128);

/**
 * At least one way to recover must be offered, and the upper limit equals the number of choices.
 * The computer, the device and the version of the credential are optional.
 */
export const LoginRecovery = v.object({
  id: RecoveryId,
  credential: LoginRecoveryCredential,
  options: listOf(LoginRecoveryChoice, 1, 3),
  computerId: v.optional(RecoveryId),
  deviceId: v.optional(RecoveryId),
  credentialVersion: v.optional(v.object({ id: RecoveryId, updatedAt: utcDateTime })),
});
export type LoginRecovery = v.InferInput<typeof LoginRecovery>;

/**
 * Unknown keys are refused here, whereas the plain objects above drop them. Without a source, the
 * request counts as a rejection by the site.
 */
export const RequestLoginRecovery = v.strictObject({
  credential: LoginRecoveryCredential,
  source: v.optional(v.picklist(['site_rejected', 'user_correction']), 'site_rejected'),
  messageId: v.optional(RecoveryId),
});
export type RequestLoginRecovery = v.InferInput<typeof RequestLoginRecovery>;
