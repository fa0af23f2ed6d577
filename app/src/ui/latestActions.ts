import { useLayoutEffect, useRef, useState } from 'react';

// biome-ignore lint/suspicious/noExplicitAny: functions of any kind
type Actions = Record<string, (...input: any[]) => unknown>;

/**
 * The same functions for the life of a component, each of which does what it does in the latest
 * drawing: what is given them is not drawn again whenever their owner is.
 */
export function useLatestActions<Given extends Actions>(actions: Given): Given {
  'use no memo'; // A reference keeps what the latest drawing gave.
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
