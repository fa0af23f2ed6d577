import type { ReactElement } from 'react';

import type { MessageThread, ThreadRowActions } from '../../messages/messageProps';
import type { ThreadListScroll } from './listScroll';
import type { LiveRow } from './threadRows';

export interface LiveListProps {
  scroll: ThreadListScroll;
  /** Oldest first. */
  rows: readonly LiveRow[];
  thread: MessageThread;
  actions: ThreadRowActions;
  columnPadding: { paddingStart: number; paddingEnd: number };
  paddingTop: number;
  paddingBottom: number;
  /** Above the oldest message. */
  header: ReactElement | null;
  /** Below the newest one. */
  footer: ReactElement;
}

/** Number of rows in the first render. More rows would delay it. */
export const FIRST_ROWS = 12;
