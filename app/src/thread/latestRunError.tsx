/*
 * Turns the error of a thread's run into two elements that the caller places separately. They
 * share the open state kept by `useThreadRunError`: the notice's `onDetails` opens the sheet, and
 * the sheet's `onClose` resets it.
 */
import type { Me } from '@wemblix/schema/account';
import type { ReactNode } from 'react';

import { ThreadErrorNotice } from '../runs/runErrorNotice';
import { RunErrorSheet } from '../runs/runErrorSheet';
import { liveEndRunError } from './history/messageJumps';
import type { ThreadView } from './history/threadHistory';
import { useThreadRunError } from './threadRunError';

/** Returns the notice for a failed run, and the sheet with its details. */
export function useRunErrorNotice(
  { snapshot, pinned }: ThreadView,
  botId: string | undefined,
  me: Me | null,
): { notice: ReactNode; sheet: ReactNode } {
  const { normalizedRunError, ...runError } = useThreadRunError(snapshot?.run, botId, {
    modelsManaged: me?.modelsManaged === true,
  });
  // Only the notice depends on this value. Without it, the summary, reset time and action are
  // undefined together, while the sheet reads `runError` directly and isn't affected by `pinned`
  // here.
  const shown = liveEndRunError(normalizedRunError, pinned);
  return {
    notice: (
      <ThreadErrorNotice
        summary={shown?.summary}
        resetAt={shown?.resetAt}
        onDetails={runError.hasDetails ? () => runError.setDetailsOpen(true) : undefined}
        action={shown && runError.runErrorAction}
      />
    ),
    sheet: (
      <RunErrorSheet
        details={runError.detailsOpen ? runError.runError : undefined}
        endedAt={runError.endedAt}
        action={runError.runErrorAction}
        onClose={() => runError.setDetailsOpen(false)}
      />
    ),
  };
}
