import { type Fields, isRecord } from '../state/fields';

const idOf = (value: unknown): string | undefined =>
  isRecord(value) && typeof value.id === 'string' ? value.id : undefined;

/**
 * Returns `next`, but reuses the objects of `previous` for equal parts, which avoids rerenders.
 * Records in a list are matched by `id`, whatever their position.
 */
export const retainInboxValue = <Value>(previous: unknown, next: Value): Value =>
  retained(previous, next) as Value;

function retained(previous: unknown, next: unknown): unknown {
  if (Object.is(previous, next)) return previous;
  if (Array.isArray(previous) && Array.isArray(next)) return retainedList(previous, next);
  return isRecord(previous) && isRecord(next) ? retainedRecord(previous, next) : next;
}

function retainedList(previous: readonly unknown[], next: readonly unknown[]): readonly unknown[] {
  const byId = new Map(previous.map((entry) => [idOf(entry), entry]));
  const list = next.map((entry, index) => {
    const id = idOf(entry);
    return retained(id === undefined ? previous[index] : byId.get(id), entry);
  });
  const isSame =
    list.length === previous.length && list.every((entry, index) => entry === previous[index]);
  return isSame ? previous : list;
}

function retainedRecord(previous: Fields, next: Fields): Fields {
  const keys = Object.keys(next);
  // A spread copy keeps symbol properties, too.
  const record: Record<string, unknown> = { ...next };
  for (const key of keys) record[key] = retained(previous[key], next[key]);
  const isSame =
    keys.length === Object.keys(previous).length &&
    keys.every((key) => Object.hasOwn(previous, key) && record[key] === previous[key]);
  return isSame ? previous : record;
}
