import { useEffect, useState } from 'react';

import { organizationSwitchEpoch } from '../spaces/organizations';

/** Organization epoch of the last mounted inbox. */
let followed = 0;

/** Whether this is the first inbox after a change of organization. */
export function useOrganizationArrival(isSharing: boolean): boolean {
  const [epoch] = useState(organizationSwitchEpoch);
  const [isArrival] = useState(() => !isSharing && epoch !== followed);
  useEffect(() => {
    if (!isSharing) followed = epoch;
  }, [epoch, isSharing]);
  return isArrival;
}
