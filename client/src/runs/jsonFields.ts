export type Fields = Readonly<Record<string, unknown>>;

/** The fields of an object; none for anything else, lists included. */
export const fieldsOf = (value: unknown): Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value) ? (value as Fields) : {};

/** The same for an object written as JSON. */
export function jsonFields(text: string): Fields {
  try {
    return fieldsOf(JSON.parse(text));
  } catch {
    return {};
  }
}
