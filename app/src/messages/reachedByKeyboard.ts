import type { LongPress } from '../markdown/markdownContexts';

/** Without a finger, a phone offers the menu of a message as actions of its text. */
export const reachedByKeyboard = (_openMenu: LongPress, _speaker?: string) => ({
  tabIndex: -1 as const,
});
