import { type RefObject, useEffect, useRef, useState } from 'react';
import { useWindowDimensions, type View } from 'react-native';

const POLL_MS = 300;

/**
 * Whether a view is within the window, or at most one window height away from it. React Native has
 * no intersection observer, so the position is polled while `isWatching` is true.
 */
export function useNearWindow(
  isWatching: boolean,
): [view: RefObject<View | null>, isNear: boolean] {
  const view = useRef<View>(null);
  const { height: window } = useWindowDimensions();
  const [isNear, setNear] = useState(false);
  useEffect(() => {
    if (!isWatching) return;
    const measure = () =>
      view.current?.measureInWindow((_x, top, _width, height) =>
        setNear(top + height > -window && top < 2 * window),
      );
    measure();
    const timer = setInterval(measure, POLL_MS);
    return () => clearInterval(timer);
  }, [isWatching, window]);
  return [view, isNear];
}
