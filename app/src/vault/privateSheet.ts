import { useEffect, useState } from 'react';

import { allowPictures, keepOutOfPictures } from '../platform/screenPrivacy';

/** Blocks screenshots while a sheet with a secret is open. Returns true once the sheet may open. */
export function usePrivateSheet(isWanted: boolean): boolean {
  const [isPrivate, setPrivate] = useState(false);
  useEffect(() => {
    if (!isWanted) return;
    let isStale = false;
    // The sheet opens even if the device can't block screenshots.
    const open = () => {
      if (!isStale) setPrivate(true);
    };
    keepOutOfPictures().then(open, open);
    return () => {
      isStale = true;
      setPrivate(false);
      allowPictures();
    };
  }, [isWanted]);
  return isWanted && isPrivate;
}
