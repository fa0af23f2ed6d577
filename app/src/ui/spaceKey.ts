import type { KeyboardEvent } from 'react';

/** The space bar presses whatever has the focus but links. react-native-web does that for buttons only. */
export const pressedBySpace = {
  onKeyDown(event: KeyboardEvent<HTMLElement>) {
    const { key, repeat, target, currentTarget: control } = event;
    const isHandled = control.matches('[role=button], [role=link]');
    if (key !== ' ' || target !== control || isHandled) return;
    event.preventDefault();
    if (!repeat) control.click();
  },
};
