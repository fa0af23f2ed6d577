/*
 * Recurses through arrays, maps, sets and records; other values are equal only if `Object.is` says
 * so.
 */
import { isRecord } from './fields';

const isList = Array.isArray as (value: unknown) => value is readonly unknown[];
const isCollection = (value: unknown): value is Map<unknown, unknown> | Set<unknown> =>
  value instanceof Map || value instanceof Set;

/** Compares two values deeply: reloaded data consists of new objects even if nothing changed. */
export function isSameValue(one: unknown, other: unknown): boolean {
  if (Object.is(one, other)) return true;
  if (isList(one) && isList(other))
    return one.length === other.length && one.every((item, at) => isSameValue(item, other[at]));
  // Compares entries by position, so two sets with the same items in a different insertion order
  // differ.
  if (isCollection(one) && isCollection(other))
    return one.constructor === other.constructor && isSameValue([...one], [...other]);
  // Without the collection checks, a map could equal `{}`, since `Object.keys` finds no entries in
  // a map.
  if (!isRecord(one) || !isRecord(other) || isCollection(one) || isCollection(other)) return false;
  const names = Object.keys(one);
  return (
    names.length === Object.keys(other).length &&
    names.every((name) => Object.hasOwn(other, name) && isSameValue(one[name], other[name]))
  );
}
