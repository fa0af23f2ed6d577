import { type Href, router } from 'expo-router';

export type AuthMode = 'in' | 'up';

/** Opens the form in sign-in mode; the route without parameters opens sign-up. */
export const explicitSignInRoute = { pathname: '/sign-in', params: { mode: 'in' } } as const;

export const initialAuthMode = (mode: unknown): AuthMode => (mode === 'in' ? 'in' : 'up');

/**
 * Removes all other screens, so that going back closes the app. If the route is already at the
 * bottom of the stack, its screen and form state are kept.
 */
export function replaceAllScreens(route: Href): void {
  // `dismissAll` would only affect the topmost navigator.
  router.dismissTo('/');
  router.dismissTo(route);
}

/** Removes all screens of the old session and opens sign-in. */
export const replaceWithSignIn = (route: Href = explicitSignInRoute): void =>
  replaceAllScreens(route);
