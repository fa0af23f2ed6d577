import './connectModules';

import { splitsWindow } from '@wemblix/client/appearance';
import { App } from 'expo-router/build/qualified-entry';
import { hideAsync } from 'expo-splash-screen';
import { startTransition, useEffect, useState } from 'react';
import { Dimensions, Linking } from 'react-native';

import { bootstrapI18n } from '../appearance/language';
import { showSystemBars } from '../appearance/systemBars';
import { loadAppearancePreference } from '../appearance/theme';
import { FirstInbox, loadFirstInbox } from '../inbox/firstInbox';
import { afterPaint } from '../platform/afterPaint';
import { filesReady } from '../platform/deviceFiles';
import { loadApiBase } from '../session/changeServer';
import { AppErrorBoundary } from './errorBoundary';

/**
 * Time to read the saved inbox. After that the app is loaded without it, and reports what hangs.
 */
const SAVED_INBOX_TIMEOUT_MS = 500;

/** Links that open the inbox. */
const HOME = /^(https?:\/\/[^/]+\/?|wemblet:\/\/\/?)$/;

/** Loads the saved inbox. Resolves to false if the app starts with another screen. */
async function readFirstPicture(): Promise<boolean> {
  const [link] = await Promise.all([
    Linking.getInitialURL(),
    loadApiBase(),
    loadAppearancePreference(),
    bootstrapI18n(),
    filesReady(),
  ]);
  // A wide window shows other screens beside the inbox.
  const isInboxAlone = !splitsWindow(Dimensions.get('window').width);
  return isInboxAlone && (!link || HOME.test(link)) && loadFirstInbox();
}

const isPictureRead = () =>
  Promise.race([
    readFirstPicture().catch(() => false),
    new Promise<boolean>((resolve) => setTimeout(resolve, SAVED_INBOX_TIMEOUT_MS, false)),
  ]);

/** Root component. Renders the saved inbox first, since loading the app takes time. */
export function Start() {
  const [reading] = useState(isPictureRead);
  const [hasPicture, setHasPicture] = useState<boolean>();
  const [isSeen, setSeen] = useState(false);
  useEffect(() => void reading.then(setHasPicture), [reading]);

  useEffect(() => {
    if (!hasPicture) return;
    showSystemBars();
    hideAsync().catch(() => {});
    // Loading the app blocks rendering, so the saved inbox has to be painted first.
    return afterPaint(() => startTransition(() => setSeen(true)));
  }, [hasPicture]);

  return (
    <>
      {(hasPicture === false || isSeen) && <App />}
      {hasPicture && (
        <AppErrorBoundary fallback={null}>
          <FirstInbox />
        </AppErrorBoundary>
      )}
    </>
  );
}
