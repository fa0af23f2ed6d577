/*
 * Defers loading the video player until a preview is rendered, and shows a note where previews
 * aren't available.
 */
import { lazy, Suspense } from 'react';

import { useI18n } from '../appearance/language';
import {
  loadVideoPlayer,
  type VideoPlayerProps,
  videoPreviewAvailable,
} from '../platform/videoPlayer';
import { PreviewNote } from './previewNote';

/**
 * `lazy` needs a `default` export. Created once per module, because a new one for each render
 * would remount the player.
 */
const VideoPlayer = lazy(async () => ({ default: await loadVideoPlayer() }));

/** Plays a video with native controls. */
export function VideoPreview(props: VideoPlayerProps) {
  const { t } = useI18n();
  if (!videoPreviewAvailable())
    return <PreviewNote>{t('No preview for this file type.')}</PreviewNote>;
  return (
    <Suspense fallback={null}>
      <VideoPlayer {...props} />
    </Suspense>
  );
}
