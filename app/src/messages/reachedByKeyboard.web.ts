import type { KeyboardEvent } from 'react';
import type { GestureResponderEvent } from 'react-native';

import type { LongPress } from '../markdown/markdownContexts';

/** Makes a message focusable and labels it with its sender. Enter opens its menu. */
export const reachedByKeyboard = (openMenu: LongPress, speaker?: string) => ({
  role: 'group' as const,
  'aria-label': speaker,
  tabIndex: 0 as const,
  onKeyDown({ key, target, currentTarget, timeStamp }: KeyboardEvent) {
    // Controls within the message handle the key themselves.
    if (key !== 'Enter' || target !== currentTarget) return;
    const { left, top } = currentTarget.getBoundingClientRect();
    const nativeEvent = { pageX: left, pageY: top, timestamp: timeStamp };
    openMenu({ nativeEvent } as GestureResponderEvent);
  },
});
