import { useEffect, useState } from 'react';

import { afterPaint } from '../platform/afterPaint';

const STEP = 30;

/** The rows of a long list to render so far: the first ones at once, and more after each paint. */
export function useRowsInSteps<Row>(rows: readonly Row[]): readonly Row[] {
  const [limit, setLimit] = useState(STEP);
  const count = Math.min(limit, rows.length);
  // If the list becomes shorter, the steps start over: clearing a search would render all rows at once.
  const nextLimit = Math.max(STEP, Math.min(count + STEP, rows.length));
  useEffect(
    () => (nextLimit === limit ? undefined : afterPaint(() => setLimit(nextLimit))),
    [limit, nextLimit],
  );
  return rows.slice(0, count);
}
