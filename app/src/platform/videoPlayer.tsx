import { optionalNativeModule } from './nativeModule';

export interface VideoPlayerProps {
  /** Of a file on the device, or on the web. */
  uri: string;
  /** What screen readers say of it. */
  name: string;
  autoPlay?: boolean;
}

export const videoPreviewAvailable = (): boolean => optionalNativeModule('ExpoVideo') !== null;

/** The library starts its native side as soon as it is loaded. */
export const loadVideoPlayer = async () => (await import('./nativeVideoPlayer')).NativeVideoPlayer;
