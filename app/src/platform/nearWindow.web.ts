import { type RefObject, useEffect, useRef, useState } from 'react';
import type { View } from 'react-native';

/** Whether a view is within the window, or at most one window height away from it. */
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
        // A screen below another one has no size: keep its last state, so that its content stays
        // mounted.
        if (boundingClientRect.width > 0) setNear(isIntersecting);
      },
      // `scrollMargin` applies within scroll containers, `rootMargin` to the window.
      { rootMargin: '100% 0px', scrollMargin: '100% 0px' },
    );
    observer.observe(view.current as unknown as Element);
    return () => observer.disconnect();
  }, [isWatching]);
  return [view, isNear];
}
