// Addresses of video media, relative to the address of the server.

/** Maximum size of a preview, in bytes. */
export const VIDEO_PREVIEW_MAX_BYTES = 40 * 1024 * 1024;

export const VIDEO_PREVIEW_PATH = '/api/video-workspace/preview';
export const VIDEO_AUDIO_PATH = '/api/video-workspace/audio';
export const VIDEO_SUPPORT_PATH = '/api/video-workspace/support';
export const VIDEO_CREATIVE_MEDIA_PATH = '/api/video-workspace/media';
export const VIDEO_SHARED_STOCK_PATH = '/api/video-workspace/shared-stock';

const address = (path: string, ids: string[], spaceId: string | undefined, ...others: string[]) => {
  const parameters = [...(spaceId ? [`spaceId=${encodeURIComponent(spaceId)}`] : []), ...others];
  const query = parameters.length ? `?${parameters.join('&')}` : '';
  return [path, ...ids.map(encodeURIComponent)].join('/') + query;
};

/** Address of a project file. The server determines which two ids are used. */
type FileAddress = (firstId: string, secondId: string, spaceId?: string) => string;

export const videoPreviewUrl: FileAddress = (first, second, spaceId) =>
  address(VIDEO_PREVIEW_PATH, [first, second], spaceId);

export const videoAudioUrl: FileAddress = (first, second, spaceId) =>
  address(VIDEO_AUDIO_PATH, [first, second], spaceId);

export const creativeClipMediaUrl: FileAddress = (first, second, spaceId) =>
  address(VIDEO_CREATIVE_MEDIA_PATH, [first, second], spaceId);

export const supportVideoUrl: FileAddress = (first, second, spaceId) =>
  address(VIDEO_SUPPORT_PATH, [first, second], spaceId, 'playback=faststart');

export const sharedStockVideoUrl = (sharedVideoId: string, spaceId?: string): string =>
  address(VIDEO_SHARED_STOCK_PATH, [sharedVideoId], spaceId);

export const sharedStockPosterUrl = (sharedVideoId: string, spaceId?: string): string =>
  address(VIDEO_SHARED_STOCK_PATH, [sharedVideoId, 'poster'], spaceId);

/** Is this the file name of a generated or stock support clip? */
export const isSupportVideoName = (name: string): boolean =>
  /^(?:generated|stock)-[a-z\d_-]+\.mp4$/i.test(name);
