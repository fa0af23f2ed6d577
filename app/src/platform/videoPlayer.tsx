import { optionalNativeModule } from './nativeModule';

export interface VideoPlayerProps {
  /** Of a local or remote file. */
  uri: string;
  /** Accessibility label. */
  name: string;
  autoPlay?: boolean;
}

export const videoPreviewAvailable = (): boolean => optionalNativeModule('ExpoVideo') !== null;

/** Imports expo-video on demand, since it starts its native module on import. */
export const loadVideoPlayer = async () => (await import('./nativeVideoPlayer')).NativeVideoPlayer;
