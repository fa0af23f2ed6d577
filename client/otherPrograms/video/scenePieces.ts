/*
 * Cuts scenes and audio clips into pieces and moves the sound of a scene to the voice lane.
 * Timeline positions of a piece stay where the caller puts them, while offsets into source files
 * and review marks are recalculated to whole milliseconds. Nothing is modified in place: functions
 * return new objects, or the same one if there is nothing to do.
 */
import {
  VIDEO_TIMELINE_TIME_TOLERANCE as TOLERANCE,
  VIDEO_TIMELINE_LIMITS,
  type VideoScene,
  type VideoTimeline,
  type VideoVoiceBlock,
} from '@wemblix/schema/video';
import { cropVideoAudioPeaks } from './audioPeaks';
import {
  freshVideoPartId,
  idStem,
  LEAST_PIECE,
  numberedId,
  type Span,
  toMilliseconds,
  withMember,
  without,
} from './editTools';
import { rangeReview } from './retakeMarks';

/** Cuts a piece out of a scene, including its source range and review marks. */
export function sliceVideoScene<S extends VideoScene>(
  scene: S,
  start: number,
  end: number,
  id: string,
): S {
  const offset = toMilliseconds(start - scene.start);
  const length = toMilliseconds(end - start);
  const { source, trim } = scene;
  const from = source && toMilliseconds(source.in + offset);
  // A trim record describes one edge, so it stays only with a piece that ends at exactly that
  // edge. An inner cut must not look as if it could be extended by the hidden length.
  const edges = {
    ...(start === scene.start && trim?.start && { start: trim.start }),
    ...(end === scene.end && trim?.end && { end: trim.end }),
  };
  // Members not handled below are copied, so a piece of a gap is still a gap for the same scene.
  const piece: VideoScene = { ...scene, id, start, end };
  return {
    ...withMember(
      withMember(piece, 'review', slicedReview(scene, offset, length)),
      'trim',
      edges.start || edges.end ? edges : undefined,
    ),
    ...(from !== undefined && {
      source: { ...source, in: from, out: toMilliseconds(from + length) },
    }),
  } as S;
}

function slicedReview({ review }: VideoScene, offset: number, length: number) {
  // A review without ranges applies to the whole scene and therefore to each piece of it.
  if (!review?.ranges) return review;
  // Ranges count from the start of the scene. They are shifted to the start of the piece and
  // clipped to its length, and those that end up empty are dropped.
  const ranges = review.ranges.map((range) => ({
    ...range,
    start: toMilliseconds(Math.max(0, range.start - offset)),
    end: toMilliseconds(Math.min(length, range.end - offset)),
  }));
  return rangeReview(ranges.filter(({ start, end }) => start < end));
}

interface AudioClip extends Span {
  id: string;
  file?: string;
  preset?: string;
  in?: number;
  peaks?: number[];
}

/** Removes a section from all audio clips that span it, which splits each into two. */
export function splitVideoAudio<C extends AudioClip>(
  clips: readonly C[],
  cutStart: number,
  cutEnd: number,
): C[] {
  const taken: { id: string }[] = [...clips];
  // With an empty section, clips that only start or end there must not be split.
  const slack = cutStart === cutEnd ? LEAST_PIECE : TOLERANCE;
  return clips.flatMap((clip) => {
    const isSound = clip.file !== undefined || clip.preset !== undefined;
    // The clip must reach beyond the section on both sides. One that only overlaps an edge is
    // returned unchanged.
    const spansCut = clip.start < cutStart - slack && clip.end > cutEnd + slack;
    if (!isSound || !spansCut) return clip;
    const offset = cutEnd - clip.start;
    // The second piece stays at the end of the section, so closing the hole is up to the caller. A
    // clip from 2 with a section 5–6 continues 4 seconds further into its file.
    const tail = {
      ...clip,
      id: freshVideoPartId(clip.id, taken),
      start: cutEnd,
      in: toMilliseconds((clip.in ?? 0) + offset),
    };
    // Later clips must not get the id that was just assigned.
    taken.push(tail);
    return [
      withPeaks({ ...clip, end: cutStart }, cropVideoAudioPeaks(clip, 0, cutStart - clip.start)),
      withPeaks(tail, cropVideoAudioPeaks(clip, offset, clip.end - cutEnd)),
    ];
  });
}

/**
 * Without peaks the member is removed, so a short piece doesn't keep the peaks of the whole clip.
 */
export const withPeaks = <C extends { peaks?: number[] }>(clip: C, peaks?: number[]): C =>
  withMember<C, 'peaks'>(clip, 'peaks', peaks);

/** Adds the scene's own audio to the voice lane. Returns null if the lane is full. */
export function detachSceneVoice(
  { voice }: Pick<VideoTimeline, 'voice'>,
  { id, start, end, audio, source }: VideoScene,
): VideoVoiceBlock[] | null {
  if (!audio || !source) return voice;
  if (voice.length >= VIDEO_TIMELINE_LIMITS.voice) return null;
  const block = {
    id: numberedId(`${idStem(id)}-voice-`, voice),
    start,
    end,
    text: '',
    file: source.file,
    in: source.in,
  };
  return [...voice, block];
}

/**
 * Returns only blocks that lie entirely within the scene, apart from the tolerance. Speech that
 * runs across an edge is left out.
 */
export const videoSceneVoice = (
  { voice }: Pick<VideoTimeline, 'voice'>,
  scene: Span,
): VideoVoiceBlock[] =>
  voice.filter(
    ({ start, end }) => start >= scene.start - TOLERANCE && end <= scene.end + TOLERANCE,
  );

/**
 * Drops the review of a scene on the main track, ranges included. An id that isn't on that track
 * gives null.
 */
export function keepVideoScene(timeline: VideoTimeline, sceneId: string): VideoTimeline | null {
  if (!timeline.scenes.some(({ id }) => id === sceneId)) return null;
  const scenes = timeline.scenes.map((scene) =>
    scene.id === sceneId ? without(scene, 'review') : scene,
  );
  return { ...timeline, scenes };
}
