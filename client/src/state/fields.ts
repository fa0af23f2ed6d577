export type Fields = Readonly<Record<string, unknown>>;

/** Whether an untrusted value is an object with fields, as opposed to an array or a primitive. */
export const isRecord = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** Returns the value if it is a record, else an empty one. */
export const fieldsOf = (value: unknown): Fields => (isRecord(value) ? value : {});

/** Parses JSON that should contain a record; returns an empty one if it doesn't. */
export function jsonFields(text: string): Fields {
  try {
    return fieldsOf(JSON.parse(text));
  } catch {
    return {};
  }
}
