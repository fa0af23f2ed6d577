/*
 * Turns the current path into a screen name by an ordered table of patterns and hands that name to
 * two receivers. Error reports get it in any case, even as undefined. The server gets it only for
 * a matched path, once `ready` is set, the screen has been painted and a session token is found.
 */
import type { ProcedureInput } from '@wemblix/schema/contract';
import { usePathname } from 'expo-router';
import { useEffect } from 'react';
import { Platform } from 'react-native';

import { setMobileMonitoringScreen } from '../monitoring/errorReports';
import { afterPaint } from '../platform/afterPaint';
import { rpc } from '../server/procedureCall';
import { loadSessionToken } from '../session/sessionToken';

type Screen = ProcedureInput<'analytics/screen'>['screen'];

/** The first match determines the name. Paths below "/app" belong to other clients. */
const SCREENS: readonly [RegExp, Screen][] = [
  [/^\/(app)?$/, 'home'],
  [/^\/onboarding$/, 'onboarding'],
  [/^\/(app\/artifacts(\/[^/]+)?|artifacts|artifact|image)$/, 'artifacts'],
  [/^\/app\/board$/, 'board'],
  [/^\/(app\/(g\/)?[^/]+|thread|group-thread)$/, 'chat'],
  [/^\/computer$/, 'computer'],
  [/^\/search$/, 'search'],
  [/^\/new$/, 'new_bot'],
  [/^\/bot-profile$/, 'bot_profile'],
  [/^\/routine$/, 'routine'],
  [/^\/(integrations(\/setup)?|integration-setup)$/, 'integrations'],
  [
    /^\/(voice|language|archived-bots|ai-data-sharing|change-password|account|models|bot-settings|group-settings|new-space|new-group)$/,
    'settings',
  ],
];

/** Name of a screen in analytics, or undefined if it isn't counted. */
export const analyticsScreen = (path: string): Screen | undefined =>
  SCREENS.find(([paths]) => paths.test(path))?.[1];

const surface = Platform.select({ web: 'web', default: 'android' } as const);

/** Passes the open screen to error reports and, once `ready`, to the server's usage analytics. */
export function useScreenAnalytics(ready: boolean): void {
  // Both effects depend on the name and not on the path. Going from "/artifacts" to "/artifact"
  // gives "artifacts" twice, so it isn't counted again.
  const screen = analyticsScreen(usePathname());
  useEffect(() => setMobileMonitoringScreen(screen), [screen]);
  useEffect(() => {
    if (!ready || !screen) return;
    let isOpen = true;
    const count = async () => {
      // The screen may change while the token is read, so `isOpen` is checked after it.
      const isSignedIn = await loadSessionToken();
      if (!isSignedIn || !isOpen) return;
      await rpc('analytics/screen', { screen, surface }, { skipSpaceAuthRecovery: true });
    };
    // `cancel` covers the time before the paint, `isOpen` the time after it. A failed count is
    // dropped without a retry.
    const cancel = afterPaint(() => count().catch(() => {}));
    return () => {
      isOpen = false;
      cancel();
    };
  }, [ready, screen]);
}
