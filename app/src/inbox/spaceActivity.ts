import { isRetryableError } from '@wemblix/client/server';
import type { RunActivityRow } from '@wemblix/schema/routines';

import { rpc } from '../server/procedureCall';
import { captureRequestScope } from '../session/requestScope';
import { activityMode } from './homePreferences';
import type { Inbox } from './inboxLoad';

export interface SpaceActivity {
  /** Space of the activity, which may no longer be selected. */
  spaceId: string | null;
  active: readonly RunActivityRow[];
  recent: readonly RunActivityRow[];
}

export const NO_ACTIVITY: SpaceActivity = { spaceId: null, active: [], recent: [] };

/** Fetches active and recent runs. */
async function fetchSpaceActivity(spaceId: string | null): Promise<SpaceActivity> {
  const [active, recent] = await Promise.all([
    rpc('runs/list', { filter: 'active' }),
    rpc('runs/list', { filter: 'recent' }),
  ]);
  return { spaceId, active: active.runs, recent: recent.runs };
}

/** Loads the activity if activity mode is on. Resolves to false if a retry would fail too. */
export function createActivityLoad({ change, isSpaceUncertain }: Inbox) {
  let loads = 0;
  return async function loadActivity(): Promise<boolean | undefined> {
    if (isSpaceUncertain() || !activityMode.getSnapshot()) return undefined;
    loads += 1;
    const load = loads;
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
