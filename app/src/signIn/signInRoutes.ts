import { type Href, router } from 'expo-router';

export type AuthMode = 'in' | 'up';

/** Sign-in for somebody who has an account; the bare route offers to make one. */
export const explicitSignInRoute = { pathname: '/sign-in', params: { mode: 'in' } } as const;

export const initialAuthMode = (mode: unknown): AuthMode => (mode === 'in' ? 'in' : 'up');

/**
 * Shows a screen that no way back leads out of, wherever in the app this is called. Where it lies below
 * the others already, it is that one, with what was typed there.
 */
export function replaceAllScreens(route: Href): void {
  // Not `dismissAll`: it would empty the sheet on top alone.
  router.dismissTo('/');
  router.dismissTo(route);
}

/** For whoever has to sign in: no screen of the old session stays behind. */
export const replaceWithSignIn = (route: Href = explicitSignInRoute): void =>
  replaceAllScreens(route);
