import type { LongPress } from '../markdown/markdownContexts';

/** Without touch, Android offers the menu as accessibility actions of the text. */
export const reachedByKeyboard = (_openMenu: LongPress, _speaker?: string) => ({
  tabIndex: -1 as const,
});
