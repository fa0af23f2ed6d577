/** Makes a test whether a value is one of a list. @internal */
export const isOneOf =
  <T>(list: readonly T[]) =>
  (value: unknown): value is T =>
    list.some((item) => item === value);

/** @internal */
export const areDistinct = (list: readonly unknown[]) => new Set(list).size === list.length;
