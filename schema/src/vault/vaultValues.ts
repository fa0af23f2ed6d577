// The values of logins, cards and contacts, and their serialized form.
import * as v from 'valibot';
import {
  integer,
  listOf,
  rules,
  text,
  trimmedText,
  validated,
  wholeNumber,
} from '../shared/fields';
import { areDistinct } from '../shared/lists';
import { isIdentifierLabel } from './identifierLabels';
import { BOT_SECRET_VALUE_MAX_LENGTH, BotSecretName } from './secretNames';

/** Hides the original error, which contains a part of the secret. */
function parseStored(stored: string): unknown {
  try {
    return JSON.parse(stored);
  } catch {
    throw new Error('The stored secret is not valid JSON');
  }
}

// Logins

export const LOGIN_FIELD_LIMIT = 8;
/**
 * Used both for the labels of a default question and for the fields that twoFieldLogin builds.
 * Because they come from one constant, a plain answer matches a default question.
 */
export const DEFAULT_LOGIN_FIELD_LABELS = ['Username', 'Password'] as const;

export const LoginFieldLabel = trimmedText(1, 64);

/** A field of a login. Hidden values are secret and masked. */
export const LoginFieldInput = v.object({
  label: LoginFieldLabel,
  value: text(0, 4096),
  hidden: v.boolean(),
});
export type LoginFieldInput = v.InferInput<typeof LoginFieldInput>;

/** A field with a value. Hidden values are not trimmed, since a password can start with a space. */
export const LoginField = v.pipe(
  LoginFieldInput,
  v.transform((field) => (field.hidden ? field : { ...field, value: field.value.trim() })),
  v.check(({ value }) => value !== '', 'Enter a value'),
);
export type LoginField = v.InferInput<typeof LoginField>;

/**
 * Used only to compare labels. The stored label keeps its capitals.
 */
const foldedLabel = (label: string) => label.trim().toLowerCase();
export const sameLoginFieldLabel = (a: string, b: string) => foldedLabel(a) === foldedLabel(b);

const DIFFERENT_LABELS = 'Give each field a different label';
const areDifferent = (labels: readonly string[]) => areDistinct(labels.map(foldedLabel));

/** Labels of the fields in a question for a login. */
export const LoginFieldLabels = v.pipe(
  listOf(LoginFieldLabel, 1, LOGIN_FIELD_LIMIT),
  v.check((labels) => areDifferent(labels), DIFFERENT_LABELS),
);
export type LoginFieldLabels = v.InferInput<typeof LoginFieldLabels>;

export const LoginSecretValue = v.pipe(
  v.object({ fields: listOf(LoginField, 1, LOGIN_FIELD_LIMIT) }),
  rules((login, refuse) => {
    // Runs on the trimmed fields. Two labels that differ only in case, such as "Email" and
    // "email", are refused.
    if (!areDifferent(login.fields.map(({ label }) => label))) refuse(DIFFERENT_LABELS);
    // Measures the serialized form, because that is what gets stored. Labels, quotes and escape
    // characters therefore count towards the limit, not just the values.
    if (JSON.stringify(login).length > BOT_SECRET_VALUE_MAX_LENGTH)
      refuse('This login is too long');
  }),
);
export type LoginSecretValue = v.InferInput<typeof LoginSecretValue>;

/** Legacy format of a stored login. */
const TwoFieldLogin = v.object({ username: text(1, 512), password: text(1, 4096) });

/**
 * Maps a username and password to the general form with fields. It serves legacy logins, the blank
 * default question and plain answers, so the labels and hidden flags agree in all three.
 */
const twoFieldLogin = (username: string, password: string): LoginSecretValue => ({
  fields: [
    { label: DEFAULT_LOGIN_FIELD_LABELS[0], value: username, hidden: false },
    { label: DEFAULT_LOGIN_FIELD_LABELS[1], value: password, hidden: true },
  ],
});

/**
 * Validates before serializing, so the stored text contains the trimmed values and an invalid
 * login throws instead of being saved.
 */
export const encodeLoginSecret = (login: LoginSecretValue) =>
  JSON.stringify(validated(LoginSecretValue, login));

export function decodeLoginSecret(stored: string): LoginSecretValue {
  const value = parseStored(stored);
  // The legacy format is tested first and is converted without the checks of LoginSecretValue, so
  // its username isn't trimmed. Everything else has to be a valid login with fields, or it throws.
  return v.is(TwoFieldLogin, value)
    ? twoFieldLogin(value.username, value.password)
    : validated(LoginSecretValue, value);
}

/** Creates the empty fields of a question for a login. */
export const loginCardFields = (labels?: readonly string[]): LoginFieldInput[] =>
  labels
    ? labels.map((label) => ({ label, value: '', hidden: !isIdentifierLabel(label) }))
    : twoFieldLogin('', '').fields;

/**
 * An answer has one of two forms: "fields" with an empty "answer", or a "username" whose password
 * is in "answer".
 */
interface LoginAnswer {
  readonly answer: string;
  readonly fields?: readonly LoginFieldInput[];
  readonly username?: string;
}

/** Serializes the login in an answer, or returns undefined if it doesn't match the question. */
export function loginAnswerValue(
  labels: readonly string[] = DEFAULT_LOGIN_FIELD_LABELS,
  { answer, fields, username }: LoginAnswer,
): LoginSecretValue | undefined {
  // Refuses a mixture of the two forms, since it would be unclear which values to save.
  if (fields && (answer !== '' || username !== undefined)) return undefined;
  // With neither fields nor a username the list is empty, and the next check returns undefined.
  const given = fields ?? (username === undefined ? [] : twoFieldLogin(username, answer).fields);
  if (!given.length || given.length !== labels.length) return undefined;
  // Compares by position and with case, after trimming the given label only. The labels of the
  // question must therefore already be trimmed.
  if (given.some(({ label }, index) => label.trim() !== labels[index])) return undefined;
  // Invalid values, such as a blank username, give undefined like any other mismatch instead of
  // throwing.
  const result = v.safeParse(LoginSecretValue, { fields: given });
  return result.success ? result.output : undefined;
}

// Contacts

const filledText = (max: number) =>
  v.optional(
    v.pipe(
      trimmedText(0, max),
      v.transform((value) => value || undefined),
    ),
  );

/**
 * Blank text becomes undefined in each field, and JSON.stringify leaves such keys out. A city of "
 * " is thus stored as no city at all.
 */
export const ContactFields = v.object({
  name: filledText(200),
  line1: filledText(200),
  line2: filledText(200),
  city: filledText(100),
  region: filledText(100),
  postalCode: filledText(20),
  country: filledText(100),
  phone: filledText(40),
  email: filledText(254),
});
export type ContactFields = v.InferInput<typeof ContactFields>;
/**
 * Follows the order in which the schema declares the fields, so reordering them there changes this
 * list as well.
 */
export const CONTACT_FIELDS = Object.keys(ContactFields.entries) as (keyof ContactFields)[];

/**
 * Uses the same entries as ContactFields but refuses unknown keys. The check runs after blank
 * fields have become undefined, so a name of spaces doesn't count as filled in.
 */
export const ContactSecretValue = v.pipe(
  v.strictObject(ContactFields.entries),
  v.check((contact) => Object.values(contact).some(Boolean), 'Fill in at least one field'),
);
export type ContactSecretValue = v.InferInput<typeof ContactSecretValue>;

export const encodeContactSecret = (contact: ContactSecretValue) =>
  JSON.stringify(validated(ContactSecretValue, contact));
export const decodeContactSecret = (stored: string) =>
  validated(ContactSecretValue, parseStored(stored));

// Cards

/** Validates the check digit with the Luhn algorithm. */
export function luhnValid(digits: string): boolean {
  // Counts from the right and doubles every second digit. Subtracting 9 equals adding the two
  // digits of a product: 7 doubled is 14, and 14 - 9 = 5 = 1 + 4. For "42" the sum is 2 + 8 = 10,
  // which is valid. An empty string also sums to 0 and passes, so the caller has to check the
  // length.
  const sum = [...digits].reverse().reduce((total, digit, position) => {
    const value = Number(digit) * (position % 2 ? 2 : 1);
    return total + (value > 9 ? value - 9 : value);
  }, 0);
  return sum % 10 === 0;
}

/**
 * Removes spaces and hyphens first, so the length and the check digit are judged on digits alone
 * and the stored number has no separators. One message covers both kinds of error.
 */
export const CardNumber = v.pipe(
  v.string(),
  v.transform((number) => number.replace(/[\s-]/g, '')),
  v.check((digits) => /^\d{12,19}$/.test(digits) && luhnValid(digits), 'Check the card number'),
);

/**
 * A blank security code counts as omitted, since it is trimmed and then turned into undefined. The
 * schema doesn't compare the expiry with the current date, so expired cards are accepted.
 */
export const CardSecretValue = v.strictObject({
  number: CardNumber,
  expMonth: wholeNumber(1, 12),
  expYear: wholeNumber(2000, 2100),
  cvc: v.optional(
    v.pipe(
      v.string(),
      v.trim(),
      v.regex(/^(?:\d{3,4})?$/, 'Check the security code'),
      v.transform((code) => code || undefined),
    ),
  ),
  name: filledText(200),
  /** Name of the contact item with the billing address. */
  billing: v.optional(BotSecretName),
});
export type CardSecretValue = v.InferInput<typeof CardSecretValue>;

/** Non-secret details of a card. */
export const CardSummary = v.object({
  brand: v.string(),
  last4: v.string(),
  expMonth: integer,
  expYear: integer,
  name: v.optional(v.string()),
  billing: v.optional(v.string()),
});
export type CardSummary = v.InferInput<typeof CardSummary>;

/** The first match determines the brand, so specific prefixes such as "622" precede "62". */
const CARD_BRANDS: readonly (readonly [brand: string, start: RegExp])[] = [
  ['Visa', /^4/],
  ['Mastercard', /^(?:5[1-5]|222[1-9]|22[3-9]|2[3-6]|27[01]|2720)/],
  ['Amex', /^3[47]/],
  ['Discover', /^(?:6011|65|64[4-9]|622)/],
  ['Diners Club', /^(?:30[0-5]|36|38)/],
  ['JCB', /^35(?:2[89]|[3-8])/],
  ['UnionPay', /^62/],
];

export function cardBrand(number: string): string {
  // Works on an incomplete number too, as the patterns look only at the start. "62" is UnionPay,
  // and one more 2 makes it Discover.
  const digits = number.replace(/\D/g, '');
  return CARD_BRANDS.find(([, start]) => start.test(digits))?.[0] ?? 'Card';
}

/**
 * Neither the full number nor the security code is copied. The name and billing keys are left out
 * entirely when they have no value, rather than being set to undefined.
 */
export const cardSummary = (card: CardSecretValue): CardSummary => ({
  brand: cardBrand(card.number),
  last4: card.number.slice(-4),
  expMonth: card.expMonth,
  expYear: card.expYear,
  ...(card.name && { name: card.name }),
  ...(card.billing && { billing: card.billing }),
});

type CardExpiry = Pick<CardSummary, 'expMonth' | 'expYear'>;
/**
 * Needed for months and for years such as 2005, where expYear % 100 is 5 and must appear as "05".
 */
const twoDigits = (value: number) => String(value).padStart(2, '0');

/** Formats an expiry date as "03/31". */
export const cardExpiry = ({ expMonth, expYear }: CardExpiry) =>
  `${twoDigits(expMonth)}/${twoDigits(expYear % 100)}`;

/** Returns a title such as "Visa ·· 4242". */
export const cardTitle = ({ brand, last4 }: Pick<CardSummary, 'brand' | 'last4'>) =>
  `${brand} ·· ${last4}`;

/** Parses "12/25", "7 - 2031" or "1225". */
export function parseCardExpiry(typed: string): CardExpiry | undefined {
  // The month takes two digits if it can and gives one back if the year doesn't fit. For "125",
  // "12" leaves only "5", so the month becomes "1" and the year "25". The alternatives for the
  // year allow four or two digits, never three.
  const [, month, year] = /^(\d{1,2})\s*(?:[/.-]\s*)?(\d{4}|\d{2})$/.exec(typed.trim()) ?? [];
  const expMonth = Number(month);
  // Written as a negated range so that it also catches text that didn't match: the month is then
  // NaN, for which both comparisons are false.
  if (!(expMonth >= 1 && expMonth <= 12)) return undefined;
  const expYear = Number(year);
  // Two-digit years belong to this century: 31 becomes 2031. A year with four digits is kept as
  // typed, and its range is checked only by CardSecretValue.
  return { expMonth, expYear: expYear < 100 ? 2000 + expYear : expYear };
}

export const encodeCardSecret = (card: CardSecretValue) =>
  JSON.stringify(validated(CardSecretValue, card));
/**
 * Applies the full card schema again, so stored text that no longer satisfies it throws instead of
 * returning a partial card.
 */
export const decodeCardSecret = (stored: string) => validated(CardSecretValue, parseStored(stored));
