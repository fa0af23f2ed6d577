import type { KeyboardEvent } from 'react';
import type { GestureResponderEvent } from 'react-native';

import type { LongPress } from '../markdown/markdownContexts';

/** The focus stops at each message, says whose it is, and Enter opens its menu there. */
export const reachedByKeyboard = (openMenu: LongPress, speaker?: string) => ({
  role: 'group' as const,
  'aria-label': speaker,
  tabIndex: 0 as const,
  onKeyDown({ key, target, currentTarget, timeStamp }: KeyboardEvent) {
    // What can be pressed in the message has the key for itself.
    if (key !== 'Enter' || target !== currentTarget) return;
    const { left, top } = currentTarget.getBoundingClientRect();
    const nativeEvent = { pageX: left, pageY: top, timestamp: timeStamp };
    openMenu({ nativeEvent } as GestureResponderEvent);
  },
});
