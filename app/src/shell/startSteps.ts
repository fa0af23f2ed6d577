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

/** Reads what the screens need before they can be drawn; true once that is done. */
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

  // Not before the colours are known: the first screen would flash in the wrong ones.
  const canShow = isReady && knowsAppearance;
  useEffect(() => {
    if (canShow) void hideSplash();
  }, [canShow]);
  return isReady;
}

/**
 * A step that fails is reported and leaves its default behind. After the first failure nobody waits
 * for the others: the rest of the device may well hang.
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

/** Shows what has been drawn, and with that ends the start. */
export async function hideSplash(): Promise<void> {
  try {
    await hideAsync();
  } catch {
    return;
  }
  completeMobileStartup();
}
