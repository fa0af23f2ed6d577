import { useState } from 'react';

/** What a composer at rest takes, until the first one has been measured. */
let usualDockHeight = 152;

/** How much of the list the composer covers: known beforehand, or the messages would jump. */
export function useDockHeight() {
  const [height, setHeight] = useState(usualDockHeight);
  const keepHeight = (measured: number) => {
    usualDockHeight = measured;
    setHeight(measured);
  };
  return [height, keepHeight] as const;
}
