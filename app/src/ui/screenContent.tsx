import { type ReactElement, useEffect, useState } from 'react';

import { afterPaint } from '../platform/afterPaint';

/**
 * A screen comes in with its header, and what it holds follows: whoever has tapped sees at once that
 * the app has heard.
 */
export function ScreenContent({ children }: { children: ReactElement }) {
  const [isIn, setIn] = useState(false);
  useEffect(() => afterPaint(() => setIn(true)), []);
  return isIn && children;
}
