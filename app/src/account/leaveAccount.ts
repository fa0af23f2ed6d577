import type { Href } from 'expo-router';

import { loadSessionToken } from '../session/sessionToken';
import { replaceWithSignIn } from '../signIn/signInRoutes';

/** Opens sign-in after the session has ended, unless a new one has started meanwhile. */
export async function leaveAccount(route?: Href): Promise<void> {
  if (!(await loadSessionToken())) replaceWithSignIn(route);
}
