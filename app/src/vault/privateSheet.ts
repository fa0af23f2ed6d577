import { useEffect, useState } from 'react';

import { allowPictures, keepOutOfPictures } from '../platform/screenPrivacy';

/**
 * For a sheet in which somebody types a secret: true once it can open without a picture of it being
 * taken. Others can be taken again when it closes.
 */
export function usePrivateSheet(isWanted: boolean): boolean {
  const [isPrivate, setPrivate] = useState(false);
  useEffect(() => {
    if (!isWanted) return;
    let isOver = false;
    // A phone that can't do it must not keep the user from answering.
    const open = () => {
      if (!isOver) setPrivate(true);
    };
    keepOutOfPictures().then(open, open);
    return () => {
      isOver = true;
      setPrivate(false);
      allowPictures();
    };
  }, [isWanted]);
  return isWanted && isPrivate;
}
