/*
 * Builds small, fixed timelines for tests: by default three silent-track scenes over ten seconds
 * at 25 fps, of which a caller overrides just what matters to it.
 */
import type { VideoScene, VideoTimeline } from '@wemblix/schema/video';

/** A scene with audio from "take.mp4". */
export const aScene = (
  id: string,
  start: number,
  end: number,
  more: Partial<VideoScene> = {},
): VideoScene => ({
  id,
  name: id,
  start,
  end,
  audio: true,
  source: { file: 'take.mp4', in: 5, out: 5 + end - start },
  ...more,
});

/**
 * Members of more win, as they are spread last. Scenes given there also set the duration, which is
 * 0 for an empty list.
 */
export function aTimeline(more: Partial<VideoTimeline> = {}): VideoTimeline {
  const scenes = more.scenes ?? [aScene('a', 0, 4), aScene('b', 4, 6), aScene('c', 6, 10)];
  return {
    version: 1,
    title: 'Launch',
    width: 1080,
    height: 1920,
    fps: 25,
    duration: scenes.at(-1)?.end ?? 0,
    scenes,
    transitions: [],
    voice: [],
    captions: [],
    music: [],
    steps: [],
    ...more,
  };
}

export const aWord = (text: string, start: number, end: number) => ({ text, start, end });
