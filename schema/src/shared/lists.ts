/** Creates a type guard for the values of a list. @internal */
export const isOneOf =
  <T>(list: readonly T[]) =>
  (value: unknown): value is T =>
    list.some((item) => item === value);

/** @internal */
export const areDistinct = (list: readonly unknown[]) => new Set(list).size === list.length;
