import type { MobilePermissionAdapters, PermissionRecord } from '@wemblix/client/account';
import { Linking } from 'react-native';

import { optionalNativeModule } from './nativeModule';

interface SpeechRecognition {
  getPermissionsAsync(): Promise<PermissionRecord>;
  requestPermissionsAsync(): Promise<PermissionRecord>;
}

const GRANTED: PermissionRecord = { status: 'granted', granted: true, canAskAgain: true };

/** How each permission is read and asked for. */
export async function createNativeMobilePermissionAdapters(): Promise<MobilePermissionAdapters> {
  const [notifications, images] = await Promise.all([
    import('expo-notifications'),
    import('expo-image-picker'),
  ]);
  // Without it nothing here listens, and there is nothing to allow.
  const speech = optionalNativeModule<SpeechRecognition>('ExpoSpeechRecognition');
  return {
    notifications: {
      get: () => notifications.getPermissionsAsync(),
      request: () => notifications.requestPermissionsAsync(),
    },
    microphone: {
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

/** Whether the system keeps settings of the app. */
export const HAS_SYSTEM_SETTINGS: boolean = true;

/** Opens what the system lets its user set for the app. */
export const openSystemSettings = (): Promise<void> => Linking.openSettings();
