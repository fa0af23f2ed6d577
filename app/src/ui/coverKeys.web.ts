import { type RefObject, useEffect, useEffectEvent } from 'react';
import type { View } from 'react-native';

/**
 * Moves the focus into an overlay and makes the screen below inert while it is mounted. The Escape
 * key closes the overlay.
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
