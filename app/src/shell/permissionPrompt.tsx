import { useEffect, useState } from 'react';

import { MobilePermissionsModal } from '../account/devicePermissions';

/** The first screen comes first, with all that it loads. */
const DELAY_MS = 2000;

/** Asks once in a run of the app for the permissions that calls and alerts need. */
export function PermissionPrompt() {
  const [isDue, setDue] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setDue(true), DELAY_MS);
    return () => clearTimeout(timer);
  }, []);
  return isDue && <MobilePermissionsModal />;
}
