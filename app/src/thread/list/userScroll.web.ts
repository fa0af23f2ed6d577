import type { NativeScrollEvent, NativeSyntheticEvent } from 'react-native';

import type { ScrollHandlers } from './userScroll';

type ScrollEvent = NativeSyntheticEvent<NativeScrollEvent>;
type DomEvent = { currentTarget: HTMLElement; key?: string };

const SCROLL_KEYS = ['ArrowUp', 'ArrowDown', 'PageUp', 'PageDown', 'Home', 'End', ' '];
const IDLE_MS = 150;

const toScrollEvent = ({ currentTarget: list }: DomEvent) =>
  ({
    nativeEvent: {
      contentOffset: { x: 0, y: list.scrollTop },
      contentSize: { width: list.scrollWidth, height: list.scrollHeight },
      layoutMeasurement: { width: list.offsetWidth, height: list.offsetHeight },
    },
  }) as ScrollEvent;

/**
 * Browsers report scrolling, but not whether the user caused it, or when it ends. The keyboard
 * stays open, because even automatic scrolling would dismiss it.
 */
export const userScrollProps = <Handlers extends ScrollHandlers>(handlers: Handlers) => {
  let idleTimer: ReturnType<typeof setTimeout> | undefined;
  const begin = (event: DomEvent) => {
    const { currentTarget: list } = event;
    // Scroll anchoring doesn't work at offset 0, where earlier rows are added. A reversed list has
    // its end there and must not move, because that would cancel the click.
    const beginsAtEnd = getComputedStyle(list).flexDirection === 'column-reverse';
    if (list.scrollTop === 0 && !beginsAtEnd) list.scrollTop = 1;
    handlers.onScrollBeginDrag?.(toScrollEvent(event));
  };
  const end = (event: DomEvent) => handlers.onScrollEndDrag?.(toScrollEvent(event));
  const beginAndEnd = (event: DomEvent) => {
    begin(event);
    end(event);
  };
  return {
    keyboardDismissMode: 'none' as const,
    ...handlers,
    onScroll(event: ScrollEvent) {
      handlers.onScroll?.(event);
      clearTimeout(idleTimer);
      idleTimer = setTimeout(() => handlers.onMomentumScrollEnd?.(event), IDLE_MS);
    },
    onTouchStart: begin,
    onTouchEnd: end,
    onTouchCancel: end,
    onWheel: beginAndEnd,
    // Scroll bars dispatch `mousedown`, but no `mouseup`.
    onMouseDown: beginAndEnd,
    onKeyDown: (event: DomEvent) => SCROLL_KEYS.includes(event.key ?? '') && beginAndEnd(event),
  };
};
