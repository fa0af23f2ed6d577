import { useLayoutEffect, useRef } from 'react';
import type { SharedValue } from 'react-native-reanimated';

import type { FollowingBarProps, FollowingGroupProps } from './followingSvg';

// Browsers run everything on one thread. Values are written directly to the elements, because
// Reanimated would set every attribute twice per frame.

let lastListener = 0;
/** Negative, so that IDs don't collide with those of Reanimated. */
function nextListener(): number {
  lastListener -= 1;
  return lastListener;
}

/** Sets the attributes of an element, and updates them whenever the value changes. */
function useAttributes<Element extends SVGElement, Value>(
  follows: SharedValue<Value>,
  attributesAt: (value: Value) => Record<string, string | number>,
) {
  const ref = useRef<Element>(null);
  useLayoutEffect(() => {
    const written: Record<string, string | number> = {};
    const write = (value: Value) => {
      const attributes = attributesAt(value);
      for (const name in attributes) {
        const attribute = attributes[name]!;
        // Setting an attribute triggers a repaint, even if its value is the same.
        if (written[name] === attribute) continue;
        written[name] = attribute;
        ref.current?.setAttribute(name, String(attribute));
      }
    };
    write(follows.value);
    const listener = nextListener();
    follows.addListener(listener, write);
    return () => follows.removeListener(listener);
  }, [follows, attributesAt]);
  return ref;
}

const short = (value: number) => Math.round(value * 1000) / 1000;

export function FollowingGroup<Value>({ follows, at, children }: FollowingGroupProps<Value>) {
  const ref = useAttributes<SVGGElement, Value>(follows, (value) => {
    const { matrix, opacity } = at(value);
    const [a, b, c, d, e, f] = matrix;
    const transform = `matrix(${short(a)} ${short(b)} ${short(c)} ${short(d)} ${short(e)} ${short(f)})`;
    return { transform, opacity: short(opacity) };
  });
  return <g ref={ref}>{children}</g>;
}

export function FollowingBar<Value>({ follows, at, width, rx, fill }: FollowingBarProps<Value>) {
  const ref = useAttributes<SVGRectElement, Value>(follows, (value) => {
    const { x, y, height } = at(value);
    return { x: short(x), y: short(y), height: short(height) };
  });
  return <rect ref={ref} width={width} rx={rx} fill={String(fill)} />;
}
