import type { Href } from 'expo-router';

import { loadSessionToken } from '../session/sessionToken';
import { replaceWithSignIn } from '../signIn/signInRoutes';

/** Shows sign-in once the session is over, unless somebody has signed in while the server was slow. */
export async function leaveAccount(route?: Href): Promise<void> {
  if (!(await loadSessionToken())) replaceWithSignIn(route);
}
