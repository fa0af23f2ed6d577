/*
 * Shows videos with the browser's own video element, so nothing is imported on demand.
 */
import type { VideoPlayerProps } from './videoPlayer';

export const videoPreviewAvailable = (): boolean => true;

/**
 * The component is defined below, but only read once this is called.
 */
export const loadVideoPlayer = async () => BrowserVideoPlayer;

const FILL = { flex: 1, minHeight: 0, width: '100%', objectFit: 'contain' } as const;

const BrowserVideoPlayer = ({ uri, name, autoPlay }: VideoPlayerProps) => (
  // biome-ignore lint/a11y/useMediaCaption: files of bots have no captions.
  <video src={uri} aria-label={name} autoPlay={autoPlay} controls playsInline style={FILL} />
);
