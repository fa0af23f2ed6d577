import { VIDEO_TIMELINE_LIMITS, type VideoTimeline } from '@wemblix/schema/video';

import { settled } from './settled';

export interface VideoGainEdit {
  lane: 'voice' | 'music' | 'soundEffects';
  /** Without one, the whole lane. */
  clipId?: string;
  gainDb: number;
}

/** Sets how loud a clip or a lane is. Null where the clip is missing. */
export function applyVideoGain(
  timeline: VideoTimeline,
  { lane, clipId, gainDb }: VideoGainEdit,
): VideoTimeline | null {
  const mix = { ...timeline.mix, manualGain: true };
  if (lane === 'voice' && clipId === undefined)
    return settled(timeline, { ...timeline, mix: { ...mix, voiceGainDb: gainDb } });
  const clips: { id: string }[] = timeline[lane] ?? [];
  if (clipId !== undefined && !clips.some(({ id }) => id === clipId)) return null;
  const louder = clips.map((clip) =>
    clipId === undefined || clip.id === clipId ? { ...clip, gainDb } : clip,
  );
  return settled(timeline, { ...timeline, mix, [lane]: louder });
}

/** The factor on the amplitude of a sound; the lowest gain is silence. */
export const videoGainAmplitude = (gainDb = 0): number =>
  gainDb <= VIDEO_TIMELINE_LIMITS.gainDb.min ? 0 : 10 ** (gainDb / 20);
