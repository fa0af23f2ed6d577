/**
 * Selects the plural form for a count in Polish and Russian, mainly by its last digits.
 */
export type PluralCategory = 'one' | 'few' | 'many' | 'other';

export function polishPluralCategory(n: number): PluralCategory {
  const count = Math.abs(n);
  if (!Number.isInteger(count)) return 'other';
  if (count === 1) return 'one';
  const lastTwo = count % 100;
  // 22 gives "few", but 12 and 112 give "many".
  return isFew(count % 10) && !(lastTwo >= 12 && lastTwo <= 14) ? 'few' : 'many';
}

export function russianPluralCategory(n: number): PluralCategory {
  const last = n % 10;
  const lastTwo = n % 100;
  // 21 gives "one", but 11 gives "many".
  if (last === 1 && lastTwo !== 11) return 'one';
  return isFew(last) && (lastTwo < 12 || lastTwo > 14) ? 'few' : 'many';
}

const isFew = (digit: number) => digit >= 2 && digit <= 4;
