import { type RefObject, useEffect, useRef, useState } from 'react';
import type { View } from 'react-native';

/** Tells whether a view is in the window, or less than one more window away from it. */
export function useNearWindow(
  isWatching: boolean,
): [view: RefObject<View | null>, isNear: boolean] {
  const view = useRef<View>(null);
  const [isNear, setNear] = useState(false);
  useEffect(() => {
    if (!isWatching) return;
    const observer = new IntersectionObserver(
      (changes) => {
        const { isIntersecting, boundingClientRect } = changes.at(-1)!;
        // A screen behind another one takes no room: what it has drawn stays.
        if (boundingClientRect.width > 0) setNear(isIntersecting);
      },
      // The second one counts within whatever scrolls.
      { rootMargin: '100% 0px', scrollMargin: '100% 0px' },
    );
    observer.observe(view.current as unknown as Element);
    return () => observer.disconnect();
  }, [isWatching]);
  return [view, isNear];
}
