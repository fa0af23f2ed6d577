import { type ReactElement, useEffect, useState } from 'react';

import { afterPaint } from '../platform/afterPaint';

/**
 * Delays the content of a screen until its header is painted, so that a tap shows a response at once.
 */
export function ScreenContent({ children }: { children: ReactElement }) {
  const [isIn, setIn] = useState(false);
  useEffect(() => afterPaint(() => setIn(true)), []);
  return isIn && children;
}
