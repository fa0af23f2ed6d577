/*
 * Keeps two chat settings, remote images and streamed replies, each in its own stored preference.
 * Values pass through a normalizer when read and are written as they are. Screens can load,
 * subscribe to and save a setting, or read its cached value synchronously as a boolean.
 */
import {
  normalizeRemoteImagesPreference,
  REMOTE_IMAGES_STORAGE_KEY,
  type RemoteImagesPreference,
} from '@wemblix/client/markdown';
import {
  normalizeResponseStreamingPreference,
  RESPONSE_STREAMING_STORAGE_KEY,
  type ResponseStreamingPreference,
  responseStreamingEnabled,
} from '@wemblix/client/thread';

import { createStoredPreference } from '../platform/storedPreference';

// Preferences for all chats on this device. Both are off by default.

const remoteImages = createStoredPreference<RemoteImagesPreference>({
  name: REMOTE_IMAGES_STORAGE_KEY,
  read: normalizeRemoteImagesPreference,
  write: (value) => value,
});

export const loadRemoteImagesPreference = remoteImages.load;
export const subscribeRemoteImages = remoteImages.subscribe;
/** Whether remote images load without a tap. */
export const getCachedRemoteImagesEnabled = (): boolean => remoteImages.getSnapshot() === 'on';

/**
 * Returns the given value without waiting for the write, so the result doesn't tell whether it was
 * saved.
 */
export function setRemoteImagesPreference(value: RemoteImagesPreference): RemoteImagesPreference {
  void remoteImages.save(value);
  return value;
}

const responseStreaming = createStoredPreference<ResponseStreamingPreference>({
  name: RESPONSE_STREAMING_STORAGE_KEY,
  // The variable counts only while nothing is stored; any stored choice wins over it. Expo inlines
  // it into the bundle, which requires the full `process.env` expression here.
  read: (stored) =>
    normalizeResponseStreamingPreference(stored ?? process.env.EXPO_PUBLIC_STREAM_REPLIES),
  write: (value) => value,
});

export const loadResponseStreamingPreference = responseStreaming.load;
export const subscribeResponseStreaming = responseStreaming.subscribe;
export const getCachedResponseStreamingPreference = responseStreaming.getSnapshot;
/** Whether replies are shown while they are streaming. */
export const getCachedResponseStreamingEnabled = (): boolean =>
  responseStreamingEnabled(getCachedResponseStreamingPreference());

export function setResponseStreamingPreference(
  value: ResponseStreamingPreference,
): ResponseStreamingPreference {
  void responseStreaming.save(value);
  return value;
}
