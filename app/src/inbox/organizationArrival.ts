import { useEffect, useState } from 'react';

import { organizationSwitchEpoch } from '../spaces/organizations';

/** The last change of organization after which an inbox was built. */
let followed = 0;

/** Whether this inbox is the first one after a change of organization. */
export function useOrganizationArrival(isSharing: boolean): boolean {
  const [epoch] = useState(organizationSwitchEpoch);
  const [isArrival] = useState(() => !isSharing && epoch !== followed);
  useEffect(() => {
    if (!isSharing) followed = epoch;
  }, [epoch, isSharing]);
  return isArrival;
}
