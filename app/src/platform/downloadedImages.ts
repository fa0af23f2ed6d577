import { optionalNativeModule } from './nativeModule';

interface ExpoImage {
  clearDiskCache(): Promise<unknown>;
}

/** Deletes the images that expo-image has downloaded, for example from replies of bots. */
export function forgetDownloadedImages(): void {
  optionalNativeModule<ExpoImage>('ExpoImage')
    ?.clearDiskCache()
    .catch(() => {});
}
