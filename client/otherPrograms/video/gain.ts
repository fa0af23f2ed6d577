import { VIDEO_TIMELINE_LIMITS, type VideoTimeline } from '@wemblix/schema/video';

import { normalizedTimeline } from './normalizedTimeline';

export interface VideoGainEdit {
  lane: 'voice' | 'music' | 'soundEffects';
  /** If undefined, the whole lane. */
  clipId?: string;
  gainDb: number;
}

/** Sets the gain of a clip or lane. Returns null if the clip doesn't exist. */
export function applyVideoGain(
  timeline: VideoTimeline,
  { lane, clipId, gainDb }: VideoGainEdit,
): VideoTimeline | null {
  const mix = { ...timeline.mix, manualGain: true };
  if (lane === 'voice' && clipId === undefined)
    return normalizedTimeline(timeline, { ...timeline, mix: { ...mix, voiceGainDb: gainDb } });
  const clips: { id: string }[] = timeline[lane] ?? [];
  if (clipId !== undefined && !clips.some(({ id }) => id === clipId)) return null;
  const louder = clips.map((clip) =>
    clipId === undefined || clip.id === clipId ? { ...clip, gainDb } : clip,
  );
  return normalizedTimeline(timeline, { ...timeline, mix, [lane]: louder });
}

/** Converts decibels to an amplitude factor. The minimum gain is silent. */
export const videoGainAmplitude = (gainDb = 0): number =>
  gainDb <= VIDEO_TIMELINE_LIMITS.gainDb.min ? 0 : 10 ** (gainDb / 20);
