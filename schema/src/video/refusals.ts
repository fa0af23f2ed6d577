import * as v from 'valibot';

import { rules } from '../shared/fields';

// Timelines are written by bots and people, so error messages explain what to change: "must be a
// number, got "3"". These schemas validate single members with such messages.

/** Formats a rejected value, truncated. @internal */
export function show(value: unknown): string {
  if (value === undefined) return 'nothing';
  if (typeof value === 'number') return showNumber(value);
  if (typeof value === 'string') return showText(value);
  if (Array.isArray(value)) return `a list of ${value.length} items`;
  return value !== null && typeof value === 'object' ? 'an object' : String(value);
}

const showNumber = (value: number) => (Number.isInteger(value) ? `${value}` : rounded(value, 6));

/** Formats a time for error messages: "2.0", "0.125". @internal */
export const timeText = (seconds: number) => rounded(seconds, 3);

function rounded(value: number, decimals: number): string {
  const result = Number(value.toFixed(decimals));
  return Number.isInteger(result) ? result.toFixed(1) : `${result}`;
}

const MAX_SHOWN_LENGTH = 42;

function showText(value: string): string {
  // Serializes only the beginning of a long text. A character has at most two UTF-16 units.
  const literal = [...JSON.stringify(value.slice(0, 2 * MAX_SHOWN_LENGTH))];
  return literal.length > MAX_SHOWN_LENGTH
    ? `${literal.slice(0, MAX_SHOWN_LENGTH - 3).join('')}..."`
    : literal.join('');
}

/** @internal */
export const mustBe =
  (phrase: string) =>
  ({ input }: { input: unknown }) =>
    `must be ${phrase}, got ${show(input)}`;

/** @internal */
export const isJsonObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

type Message = string | ((issue: v.BaseIssue<unknown>) => string);

/** An object schema with different messages for missing members and wrong types. @internal */
export function record<const E extends v.ObjectEntries>(
  entries: E,
  wrongType: Message = mustBe('an object'),
  missing: Message = 'is required',
) {
  const message = (issue: v.BaseIssue<unknown>) => {
    const text = issue.path ? missing : wrongType;
    return typeof text === 'string' ? text : text(issue);
  };
  return v.pipe(
    v.custom<v.InferInput<v.ObjectSchema<E, undefined>>>(isJsonObject, message),
    v.object(entries, message),
  );
}

/** @internal */
export const list = <const S extends v.GenericSchema>(item: S) => v.array(item, mustBe('a list'));

/** @internal */
export const flag = v.boolean(mustBe('true or false'));

/** @internal */
export const anyNumber = v.custom<number>(Number.isFinite, mustBe('a number'));

/** @internal */
export const notNegative = v.pipe(
  anyNumber,
  v.check(
    (value) => value >= 0,
    ({ input }) => `must be at least 0, got ${show(input)}`,
  ),
);

interface Range {
  readonly min: number;
  readonly max: number;
}

/** @internal */
export const numberIn = ({ min, max }: Range) =>
  v.pipe(
    anyNumber,
    v.check((value) => value >= min && value <= max, mustBe(`a number from ${min} to ${max}`)),
  );

/** A number schema with the same message for all errors. @internal */
export const strictNumber = ({ min, max }: Range, phrase: string, isNumber = Number.isFinite) =>
  v.pipe(
    v.custom<number>(isNumber, mustBe(phrase)),
    v.check((value) => value >= min && value <= max, mustBe(phrase)),
  );

const quotedChoices = (choices: readonly string[]) =>
  choices.map((choice) => JSON.stringify(choice));

/** @internal */
export const choiceOf = <const C extends readonly string[]>(choices: C) =>
  v.picklist(
    choices,
    mustBe(
      quotedChoices(choices)
        .join(', ')
        .replace(/, ([^,]*)$/, ' or $1'),
    ),
  );

/** A choice from a catalog that can grow. @internal */
export const catalogueChoice = <const C extends readonly string[]>(choices: C) =>
  v.picklist(choices, mustBe(quotedChoices(choices).join(', ')));

/** Counts code points, so that an emoji is one character. */
const characters = (value: string, max: number) =>
  value.length > max ? [...value].length : value.length;

const refuseLongText = (max: number, maxText = `${max} characters`) =>
  rules<string>((value, refuse) => {
    const count = characters(value, max);
    if (count > max) refuse(`must be at most ${maxText}, got ${count}`);
  });

/** @internal */
export const anyText = (max: number) => v.pipe(v.string(mustBe('a string')), refuseLongText(max));

/** @internal */
export const filledText = (max: number) =>
  v.config(
    v.pipe(
      v.string(mustBe('a string')),
      v.check((value) => value.trim() !== '', 'must not be empty'),
      refuseLongText(max),
    ),
    { abortPipeEarly: true },
  );

const notAPicture = mustBe('a data:image/... URI string');

/** A small image, embedded in the document. @internal */
export const thumbnail = (max: number) =>
  v.pipe(
    v.string(notAPicture),
    v.check((value) => value.startsWith('data:image/'), notAPicture),
    refuseLongText(max, `${max} characters (${max / 1024} KiB)`),
  );

/** Id of a stored file. It is also used in paths, so only safe characters are allowed. @internal */
export const fileId = (max: number) =>
  v.pipe(
    v.string(),
    v.check(
      (value) => value.length <= max && /^[\w-]+$/.test(value),
      `Expected 1 to ${max} letters, digits, "_" or "-"`,
    ),
  );

/** @internal */
export const endAfterStart = <T extends { start: number; end: number }>() =>
  rules<T>(({ start, end }, refuse) => {
    if (end <= start)
      refuse(`must be greater than start (${timeText(start)}), got ${show(end)}`, 'end');
  });
