import type { VideoLayerScene, VideoSupportClip, VideoTimeline } from '@wemblix/schema/video';

import type { Span } from './editTools';

// Finds what is shown and spoken at a playback time in seconds.

/** The index of the scene at `time`, or of the first scene before its start. -1 without scenes. */
export function videoSceneIndexAt(scenes: readonly Pick<Span, 'start'>[], time: number): number {
  const index = scenes.findLastIndex(({ start }) => start <= time);
  return Math.max(index, Math.min(scenes.length, 1) - 1);
}

/** At its very end, the video still shows its last frame. */
const compositionTime = (
  { duration, fps }: Pick<VideoTimeline, 'duration' | 'fps'>,
  time: number,
) => (time >= duration ? Math.max(0, duration - 0.5 / fps) : time);

const isAt =
  (time: number) =>
  ({ start, end }: Span) =>
    start <= time && time < end;

/** The first clip on the highest layer. */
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

/** The index of the playing clip that started last, or -1. */
export function videoClipIndexAt(clips: readonly Span[], time: number): number {
  let latest = -1;
  clips.forEach((clip, index) => {
    if (isAt(time)(clip) && clip.start >= (clips[latest]?.start ?? Number.NEGATIVE_INFINITY))
      latest = index;
  });
  return latest;
}

/** The index of the current or last spoken word. -1 before the first one. */
export const videoCaptionWordIndexAt = (
  words: readonly Pick<Span, 'start'>[],
  time: number,
): number => words.findLastIndex(({ start }) => start <= time);
