import type { Appearance } from '@wemblix/client/appearance';
import { NavigationBar } from 'expo-navigation-bar';
import { StatusBar } from 'expo-status-bar';
import { useContext } from 'react';
import { StyleSheet, View } from 'react-native';
import { initialWindowMetrics, SafeAreaInsetsContext } from 'react-native-safe-area-context';

import { resolveMobileAppearance, useResolvedAppearance, useTheme } from './theme';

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

/** The three navigation buttons are 48 high, rounded to pixels, and the gesture handle 24. */
const MIN_BUTTONS_HEIGHT = 40;

/**
 * Hides what scrolls below the three navigation buttons. Android's own scrim would also cover the
 * message field of a chat.
 */
export function NavigationBarScrim() {
  const { native } = useTheme();
  // There is no provider until the app has loaded.
  const insets = useContext(SafeAreaInsetsContext) ?? initialWindowMetrics?.insets;
  const height = insets?.bottom ?? 0;
  if (height < MIN_BUTTONS_HEIGHT) return null;
  return <View style={[styles.scrim, { height, backgroundColor: native.page }]} />;
}

const styles = StyleSheet.create({
  scrim: { position: 'absolute', bottom: 0, left: 0, right: 0, pointerEvents: 'none' },
});
