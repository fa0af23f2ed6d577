import { isRetryableError } from '@wemblix/client/server';
import type { RunActivityRow } from '@wemblix/schema/routines';

import { rpc } from '../server/procedureCall';
import { captureRequestScope } from '../session/requestScope';
import { activityMode } from './homePreferences';
import type { Inbox } from './inboxLoad';

export interface SpaceActivity {
  /** Where that is: another space may be selected by now. */
  spaceId: string | null;
  active: readonly RunActivityRow[];
  recent: readonly RunActivityRow[];
}

export const NO_ACTIVITY: SpaceActivity = { spaceId: null, active: [], recent: [] };

/** What the bots of the selected space are doing, and have done last. */
async function fetchSpaceActivity(spaceId: string | null): Promise<SpaceActivity> {
  const [active, recent] = await Promise.all([
    rpc('runs/list', { filter: 'active' }),
    rpc('runs/list', { filter: 'recent' }),
  ]);
  return { spaceId, active: active.runs, recent: recent.runs };
}

/** Loads the activity while the user wants to see it; false when another try would fail too. */
export function createActivityLoad({ change, isSpaceUncertain }: Inbox) {
  let loads = 0;
  return async function loadActivity(): Promise<boolean | undefined> {
    if (isSpaceUncertain()) return undefined;
    loads += 1;
    const load = loads;
    if (!activityMode.getSnapshot()) {
      change({ activity: NO_ACTIVITY });
      return undefined;
    }
    const scope = captureRequestScope();
    const isCurrent = () => load === loads && scope.isCurrent();
    try {
      const activity = await fetchSpaceActivity(scope.selectionId);
      if (isCurrent()) change({ activity });
      return undefined;
    } catch (error) {
      return isCurrent() ? isRetryableError(error) : undefined;
    }
  };
}
