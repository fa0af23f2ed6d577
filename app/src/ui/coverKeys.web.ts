import { type RefObject, useEffect, useEffectEvent } from 'react';
import type { View } from 'react-native';

/**
 * For what covers a screen that can still be seen: the focus would stay down there or go back to it, and
 * a browser knows no key that closes the cover.
 */
export function useCoverKeys(cover: RefObject<View | null>, close: () => void): void {
  const onEscape = useEffectEvent(close);
  useEffect(() => {
    const element = cover.current as unknown as HTMLElement;
    const below = element.closest('[aria-hidden=true] + *')?.previousElementSibling;
    below?.toggleAttribute('inert', true);
    element.querySelector<HTMLElement>('[role=button]')?.focus();
    const listen = ({ key }: KeyboardEvent) => {
      if (key === 'Escape') onEscape();
    };
    element.addEventListener('keydown', listen);
    return () => {
      element.removeEventListener('keydown', listen);
      below?.toggleAttribute('inert', false);
    };
  }, [cover]);
}
