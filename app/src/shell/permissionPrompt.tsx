import { useEffect, useState } from 'react';

import { MobilePermissionsModal } from '../account/devicePermissions';

/** Delay after start-up, so that the first screen loads without interruption. */
const DELAY_MS = 2000;

/** Requests the permissions for calls and notifications, once per app launch. */
export function PermissionPrompt() {
  const [isDue, setDue] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setDue(true), DELAY_MS);
    return () => clearTimeout(timer);
  }, []);
  return isDue && <MobilePermissionsModal />;
}
