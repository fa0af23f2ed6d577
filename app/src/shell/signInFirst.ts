import { router, usePathname } from 'expo-router';
import { useEffect } from 'react';

import { loadSessionToken } from '../session/sessionToken';

/** What somebody may open who is not signed in. */
const OPEN_TO_ALL = new Set(['/', '/sign-in', '/server', '/share', '/gallery']);

/** A link may lead to any screen: without a session it ends at home, which knows the way in. */
export function useSignInFirst(isReady: boolean): void {
  const path = usePathname();
  const needsSession = isReady && !OPEN_TO_ALL.has(path);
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
