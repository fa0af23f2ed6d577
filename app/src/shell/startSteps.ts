import { hideAsync } from 'expo-splash-screen';
import { useEffect, useState } from 'react';

import { bootstrapI18n } from '../appearance/language';
import { loadInboxWidth } from '../appearance/splitView';
import { loadAppearancePreference } from '../appearance/theme';
import { filesReady } from '../platform/deviceFiles';
import { loadApiBase } from '../session/changeServer';
import { resumeNotifications } from '../session/spaceSelection';
import {
  loadRemoteImagesPreference,
  loadResponseStreamingPreference,
} from '../settings/chatPreferences';
import { keepIconFont } from '../ui/iconFont';
import { completeMobileStartup, markMobileStartupMounted, trackMobileStartup } from './startUp';

/** Loads what the screens need for their first render. Returns true when it is done. */
export function useStartSteps(): boolean {
  const [isReady, setReady] = useState(false);
  const [knowsAppearance, setKnowsAppearance] = useState(false);

  useEffect(() => {
    markMobileStartupMounted();
    keepIconFont();
    const appearanceKnown = () => setKnowsAppearance(true);
    void takeStartSteps(appearanceKnown).then(() => {
      void resumeNotifications();
      setReady(true);
    });
  }, []);

  // Until the theme is loaded, the first screen would flash in the wrong colors.
  const canShow = isReady && knowsAppearance;
  useEffect(() => {
    if (canShow) void hideSplash();
  }, [canShow]);
  return isReady;
}

/**
 * Failed steps are reported and leave their defaults. After the first failure, the other settings
 * aren't awaited, since they may hang.
 */
async function takeStartSteps(appearanceKnown: () => void): Promise<void> {
  const server = trackMobileStartup('server', loadApiBase());
  const appearance = trackMobileStartup('appearance', loadAppearancePreference());
  appearance.then(appearanceKnown, appearanceKnown);
  const settings = Promise.all([
    server,
    appearance,
    trackMobileStartup('streaming', loadResponseStreamingPreference()),
    trackMobileStartup('images', loadRemoteImagesPreference()),
    trackMobileStartup('inbox', loadInboxWidth()),
  ]);
  const language = trackMobileStartup('language', bootstrapI18n());
  await Promise.allSettled([settings, language, filesReady()]);
}

/** Hides the splash screen, which completes the start-up. */
export async function hideSplash(): Promise<void> {
  try {
    await hideAsync();
  } catch {
    return;
  }
  completeMobileStartup();
}
