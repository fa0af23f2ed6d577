import type { VideoLayerScene, VideoSupportClip, VideoTimeline } from '@wemblix/schema/video';

import type { Span } from './editTools';

// What a video shows and says at a time of its playback, in seconds.

/** The scene at a time; the first one also before its start. -1 without scenes. */
export function videoSceneIndexAt(scenes: readonly Pick<Span, 'start'>[], time: number): number {
  const index = scenes.findLastIndex(({ start }) => start <= time);
  return Math.max(index, Math.min(scenes.length, 1) - 1);
}

/** At its very end a video goes on showing its last frame. */
const compositionTime = (
  { duration, fps }: Pick<VideoTimeline, 'duration' | 'fps'>,
  time: number,
) => (time >= duration ? Math.max(0, duration - 0.5 / fps) : time);

const isAt =
  (time: number) =>
  ({ start, end }: Span) =>
    start <= time && time < end;

/** The first of those on the highest layer. */
const topmost = <C extends { layer?: number }>(clips: readonly C[]): C | undefined =>
  clips.reduce<C | undefined>(
    (top, clip) => (top && (top.layer ?? 0) >= (clip.layer ?? 0) ? top : clip),
    undefined,
  );

export const videoTopSceneLayerAt = (
  timeline: VideoTimeline,
  time: number,
): VideoLayerScene | undefined =>
  topmost((timeline.sceneLayers ?? []).filter(isAt(compositionTime(timeline, time))));

export const videoTopSupportAt = (
  timeline: VideoTimeline,
  time: number,
  minLayer: number,
): VideoSupportClip | undefined =>
  topmost(
    (timeline.supportClips ?? [])
      .filter(({ layer = 0 }) => layer >= minLayer)
      .filter(isAt(compositionTime(timeline, time))),
  );

/** The clip that began last among those playing, or -1. */
export function videoClipIndexAt(clips: readonly Span[], time: number): number {
  let latest = -1;
  clips.forEach((clip, index) => {
    if (isAt(time)(clip) && clip.start >= (clips[latest]?.start ?? Number.NEGATIVE_INFINITY))
      latest = index;
  });
  return latest;
}

/** The word being said, or the last one said; -1 before the first. */
export const videoCaptionWordIndexAt = (
  words: readonly Pick<Span, 'start'>[],
  time: number,
): number => words.findLastIndex(({ start }) => start <= time);
