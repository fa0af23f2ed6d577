import type { Appearance } from '@wemblix/client/appearance';
import { NavigationBar } from 'expo-navigation-bar';
import { StatusBar } from 'expo-status-bar';

import { resolveMobileAppearance, useResolvedAppearance } from './theme';

/** What the system writes over the app's own page: its clock above, its buttons below. */
const inkOn = (appearance: Appearance) => (appearance === 'light' ? 'dark' : 'light');

export function SystemBars() {
  const ink = inkOn(useResolvedAppearance());
  return (
    <>
      <StatusBar style={ink} />
      <NavigationBar style={ink} />
    </>
  );
}

/** The same for what is drawn before the app has loaded. */
export function showSystemBars(): void {
  const ink = inkOn(resolveMobileAppearance());
  StatusBar.setStyle(ink);
  NavigationBar.setStyle(ink);
}
