import { type RefObject, useEffect, useRef, useState } from 'react';
import { useWindowDimensions, type View } from 'react-native';

const LOOK_MS = 300;

/**
 * Tells whether a view is in the window, or less than one more window away from it. The phone reports
 * nothing of the kind, so a clock looks, for as long as somebody can see the screen.
 */
export function useNearWindow(
  isWatching: boolean,
): [view: RefObject<View | null>, isNear: boolean] {
  const view = useRef<View>(null);
  const { height: window } = useWindowDimensions();
  const [isNear, setNear] = useState(false);
  useEffect(() => {
    if (!isWatching) return;
    const look = () =>
      view.current?.measureInWindow((_x, top, _width, height) =>
        setNear(top + height > -window && top < 2 * window),
      );
    look();
    const clock = setInterval(look, LOOK_MS);
    return () => clearInterval(clock);
  }, [isWatching, window]);
  return [view, isNear];
}
