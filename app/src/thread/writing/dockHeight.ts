import { useState } from 'react';

/** The last measured height. Starts with the height of an empty composer. */
let usualDockHeight = 152;

/** Returns the height of the composer; initially the last one, so that messages don't shift. */
export function useDockHeight() {
  const [height, setHeight] = useState(usualDockHeight);
  const keepHeight = (measured: number) => {
    usualDockHeight = measured;
    setHeight(measured);
  };
  return [height, keepHeight] as const;
}
