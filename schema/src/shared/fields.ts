import * as v from 'valibot';

// biome-ignore lint/suspicious/noExplicitAny: required to accept every schema
type AnySchema = v.GenericSchema<any, any>;

const sized = <T extends { length: number }>(min: number, max: number) =>
  v.check<T, string>(
    ({ length }) => length >= min && length <= max,
    `Expected a length of ${max === Infinity ? `at least ${min}` : `${min} to ${max}`}`,
  );
/** @internal */
export const text = (min: number, max = Infinity) => v.pipe(v.string(), sized(min, max));
/** @internal */
export const trimmedText = (min: number, max = Infinity) =>
  v.pipe(v.string(), v.trim(), sized(min, max));
/** @internal */
export const listOf = <S extends AnySchema>(item: S, min: number, max = Infinity) =>
  v.pipe(v.array(item), sized(min, max));

/** @internal */
export const wholeNumber = (min: number, max = Number.MAX_SAFE_INTEGER) =>
  v.pipe(
    v.custom<number>(Number.isSafeInteger, 'Expected a whole number'),
    v.minValue(min),
    v.maxValue(max),
  );
/** @internal */
export const integer = wholeNumber(Number.MIN_SAFE_INTEGER);
/** @internal */
export const numberFrom = (min: number, max = Number.MAX_VALUE) =>
  v.pipe(v.number(), v.minValue(min), v.maxValue(max));
/** @internal */
export const number = numberFrom(-Number.MAX_VALUE);

type Refuse<T> = (message: string, ...path: [] | [keyof T, ...(string | number)[]]) => void;
const pathItem = (key: PropertyKey) =>
  ({ type: 'unknown', origin: 'value', input: null, key, value: null }) as const;

/** Validates several fields together. Each issue contains the path of its field. @internal */
export const rules = <T>(test: (value: T, refuse: Refuse<T>) => void) =>
  v.rawCheck<T>(({ dataset, addIssue }) => {
    if (!dataset.typed) return;
    test(dataset.value, (message, ...path) => {
      const [first, ...rest] = path.map(pathItem);
      addIssue({ message, path: first && [first, ...rest] });
    });
  });

/** Texts by name. Unlike `v.record`, it keeps names such as "constructor". @internal */
export const namedTexts = (name: AnySchema, value: AnySchema) =>
  v.pipe(
    v.custom<Record<string, string>>(
      (input) => typeof input === 'object' && input !== null && !Array.isArray(input),
      'Expected an object',
    ),
    rules((texts, refuse) => {
      for (const [key, text] of Object.entries(texts))
        for (const { issues = [] } of [v.safeParse(name, key), v.safeParse(value, text)])
          for (const { message } of issues) refuse(message, key);
    }),
  );

/** Removes keys with the value undefined. @internal */
export const withoutUndefined = <T extends object>(record: T) =>
  Object.fromEntries(Object.entries(record).filter(([, value]) => value !== undefined)) as T;

/**
 * Is this an existing date, such as "2024-02-29"? `Date` would convert February 30 to March.
 * @internal
 */
export const isDay = (value: string) =>
  /^\d{4}-(?:0[1-9]|1[0-2])-\d\d$/.test(value) &&
  new Date(value).getUTCDate() === Number(value.slice(8));
const TIME = /^T(?:[01]\d|2[0-3]):[0-5]\d:[0-5]\d(?:\.\d+)?(?:Z|[+-](?:[01]\d|2[0-3]):[0-5]\d)$/;
const isDateTime = (value: string) => isDay(value.slice(0, 10)) && TIME.test(value.slice(10));

/** An ISO 8601 date-time with a UTC offset. */
export const IsoDate = v.pipe(
  v.string(),
  v.check(isDateTime, 'Expected a date-time with its offset'),
);
export type IsoDate = v.InferInput<typeof IsoDate>;
/** @internal */
export const utcDateTime = v.pipe(IsoDate, v.endsWith('Z'));

export const Id = text(1);
export type Id = v.InferInput<typeof Id>;
/** @internal */
export const Uuid = v.pipe(v.string(), v.uuid());
/** @internal */
export const EmailAddress = v.pipe(v.string(), v.rfcEmail('Expected an e-mail address'));

/**
 * Formats issues. An issue contains the rejected value, which may be secret, so never return it.
 */
export const issueTexts = (issues: readonly v.BaseIssue<unknown>[], root = 'input') =>
  issues.map((issue) => `${v.getDotPath(issue) ?? root}: ${issue.message}`);

export function validated<S extends AnySchema>(schema: S, value: unknown): v.InferOutput<S> {
  const result = v.safeParse(schema, value);
  if (!result.success) throw new Error(issueTexts(result.issues).join('; '));
  return result.output;
}
