import type { NativeScrollEvent, NativeSyntheticEvent } from 'react-native';

import type { ScrollHandlers } from './userScroll';

type ScrollEvent = NativeSyntheticEvent<NativeScrollEvent>;
type DomEvent = { currentTarget: HTMLElement; key?: string };

const SCROLL_KEYS = ['ArrowUp', 'ArrowDown', 'PageUp', 'PageDown', 'Home', 'End', ' '];
const STANDSTILL_MS = 150;

const whereIs = ({ currentTarget: list }: DomEvent) =>
  ({
    nativeEvent: {
      contentOffset: { x: 0, y: list.scrollTop },
      contentSize: { width: list.scrollWidth, height: list.scrollHeight },
      layoutMeasurement: { width: list.offsetWidth, height: list.offsetHeight },
    },
  }) as ScrollEvent;

/**
 * A browser tells that a list moves, not who moves it, nor when it stands still again. It must not
 * let the keyboard go either: it would with every scroll, and the list follows each word of a reply.
 */
export const userScrollProps = <Handlers extends ScrollHandlers>(handlers: Handlers) => {
  let standstill: ReturnType<typeof setTimeout> | undefined;
  const begin = (event: DomEvent) => {
    const { currentTarget: list } = event;
    // Where rows are added above, a browser keeps the reader's place, but not at the very top. A list
    // that begins at its end must stay there: as it moves, the press that begins here is lost.
    const beginsAtEnd = getComputedStyle(list).flexDirection === 'column-reverse';
    if (list.scrollTop === 0 && !beginsAtEnd) list.scrollTop = 1;
    handlers.onScrollBeginDrag?.(whereIs(event));
  };
  const end = (event: DomEvent) => handlers.onScrollEndDrag?.(whereIs(event));
  const nudge = (event: DomEvent) => {
    begin(event);
    end(event);
  };
  return {
    keyboardDismissMode: 'none' as const,
    ...handlers,
    onScroll(event: ScrollEvent) {
      handlers.onScroll?.(event);
      clearTimeout(standstill);
      standstill = setTimeout(() => handlers.onMomentumScrollEnd?.(event), STANDSTILL_MS);
    },
    onTouchStart: begin,
    onTouchEnd: end,
    onTouchCancel: end,
    onWheel: nudge,
    // A scroll bar tells when it is taken, and not when it is let go.
    onMouseDown: nudge,
    onKeyDown: (event: DomEvent) => SCROLL_KEYS.includes(event.key ?? '') && nudge(event),
  };
};
