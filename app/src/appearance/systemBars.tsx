import type { Appearance } from '@wemblix/client/appearance';
import { NavigationBar } from 'expo-navigation-bar';
import { StatusBar } from 'expo-status-bar';

import { resolveMobileAppearance, useResolvedAppearance } from './theme';

/** Icon color of the status and navigation bars, which overlay the app. */
const barStyleFor = (appearance: Appearance) => (appearance === 'light' ? 'dark' : 'light');

export function SystemBars() {
  const barStyle = barStyleFor(useResolvedAppearance());
  return (
    <>
      <StatusBar style={barStyle} />
      <NavigationBar style={barStyle} />
    </>
  );
}

/** Sets the bar style before React renders. */
export function showSystemBars(): void {
  const barStyle = barStyleFor(resolveMobileAppearance());
  StatusBar.setStyle(barStyle);
  NavigationBar.setStyle(barStyle);
}
