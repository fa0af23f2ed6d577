import './connectRooms';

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

/** A device that takes longer to read its records gets the app at once, which reports what hangs. */
const PATIENCE_MS = 500;

/** The links that lead to the inbox. */
const HOME = /^(https?:\/\/[^/]+\/?|wemblet:\/\/\/?)$/;

/** Reads what the inbox is drawn from. False when the app does not begin with it. */
async function readFirstPicture(): Promise<boolean> {
  const [link] = await Promise.all([
    Linking.getInitialURL(),
    loadApiBase(),
    loadAppearancePreference(),
    bootstrapI18n(),
    filesReady(),
  ]);
  // In a wide window the inbox is only a part of what the app begins with.
  const isInboxAlone = !splitsWindow(Dimensions.get('window').width);
  return isInboxAlone && (!link || HOME.test(link)) && loadFirstInbox();
}

const isPictureRead = () =>
  Promise.race([
    readFirstPicture().catch(() => false),
    new Promise<boolean>((resolve) => setTimeout(resolve, PATIENCE_MS, false)),
  ]);

/**
 * The app from its icon on. It takes time to load, so that what the device remembers of the inbox is
 * drawn first.
 */
export function Start() {
  const [reading] = useState(isPictureRead);
  const [hasPicture, setHasPicture] = useState<boolean>();
  const [isSeen, setSeen] = useState(false);
  useEffect(() => void reading.then(setHasPicture), [reading]);

  useEffect(() => {
    if (!hasPicture) return;
    showSystemBars();
    hideAsync().catch(() => {});
    // Loading the app keeps the device from drawing.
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
