import type { KeyboardEvent } from 'react';

/**
 * Lets the space key press any focused control except links. react-native-web does this only for buttons.
 */
export const pressedBySpace = {
  onKeyDown(event: KeyboardEvent<HTMLElement>) {
    const { key, repeat, target, currentTarget: control } = event;
    const isHandled = control.matches('[role=button], [role=link]');
    if (key !== ' ' || target !== control || isHandled) return;
    event.preventDefault();
    if (!repeat) control.click();
  },
};
