/*
 * Connects four permissions to the Expo modules that read and request them. The modules are
 * imported when the adapters are created, not when this module loads. The microphone depends on an
 * optional native module and counts as granted without it.
 */
import type { MobilePermissionAdapters, PermissionRecord } from '@wemblix/client/account';
import { Linking } from 'react-native';

import { optionalNativeModule } from './nativeModule';

interface SpeechRecognition {
  getPermissionsAsync(): Promise<PermissionRecord>;
  requestPermissionsAsync(): Promise<PermissionRecord>;
}

const GRANTED: PermissionRecord = { status: 'granted', granted: true, canAskAgain: true };

export async function createNativeMobilePermissionAdapters(): Promise<MobilePermissionAdapters> {
  // The imports run in parallel; if either fails, no adapters are created.
  const [notifications, images] = await Promise.all([
    import('expo-notifications'),
    import('expo-image-picker'),
  ]);
  // Missing in builds without speech recognition, which then don't need the permission.
  const speech = optionalNativeModule<SpeechRecognition>('ExpoSpeechRecognition');
  return {
    notifications: {
      get: () => notifications.getPermissionsAsync(),
      request: () => notifications.requestPermissionsAsync(),
    },
    microphone: {
      // Without the module, `?.` gives undefined and `GRANTED` steps in. With it, the promise is
      // passed on, so a refusal is never replaced.
      get: async () => speech?.getPermissionsAsync() ?? GRANTED,
      request: async () => speech?.requestPermissionsAsync() ?? GRANTED,
    },
    camera: {
      get: () => images.getCameraPermissionsAsync(),
      request: () => images.requestCameraPermissionsAsync(),
    },
    photos: {
      get: () => images.getMediaLibraryPermissionsAsync(),
      request: () => images.requestMediaLibraryPermissionsAsync(),
    },
  };
}

/** Whether the system has a settings screen for the app. */
export const HAS_SYSTEM_SETTINGS: boolean = true;

export const openSystemSettings = (): Promise<void> => Linking.openSettings();
