import { useLayoutEffect, useRef, useState } from 'react';

// biome-ignore lint/suspicious/noExplicitAny: functions of any kind
type Actions = Record<string, (...input: any[]) => unknown>;

/**
 * Returns functions with a stable identity that call the latest version of each action, so that
 * components that receive them don't rerender with their parent.
 */
export function useLatestActions<Given extends Actions>(actions: Given): Given {
  'use no memo'; // Reads a ref.
  const latest = useRef(actions);
  useLayoutEffect(() => {
    latest.current = actions;
  });
  const [stable] = useState(() => {
    const names = Object.keys(actions);
    const follow =
      (name: string) =>
      (...input: unknown[]) =>
        latest.current[name]?.(...input);
    return Object.fromEntries(names.map((name) => [name, follow(name)])) as Given;
  });
  return stable;
}
