import { router, usePathname } from 'expo-router';
import { useEffect } from 'react';

import { loadSessionToken } from '../session/sessionToken';

/** Routes that are accessible without a session. */
const PUBLIC_ROUTES = new Set(['/', '/sign-in', '/server', '/share', '/gallery']);

/** Redirects to the home screen if the current screen requires a session and there is none. */
export function useSignInFirst(isReady: boolean): void {
  const path = usePathname();
  const needsSession = isReady && !PUBLIC_ROUTES.has(path);
  useEffect(() => {
    if (!needsSession) return;
    let isOpen = true;
    const leave = (token: string) => {
      if (isOpen && token === '') router.dismissTo('/');
    };
    loadSessionToken().then(leave, () => {});
    return () => {
      isOpen = false;
    };
  }, [needsSession]);
}
