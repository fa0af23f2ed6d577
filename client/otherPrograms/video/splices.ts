/*
 * Builds new lanes by copying sections of existing ones one after another. splicedClips cuts the
 * clips to each segment and gives both the part in the old time and the place in the new one.
 * Support clips and effects then go through spliceMedia, scene layers through spliceVideoLayers,
 * and both rejoin pieces that turn out to be continuous. For layers, the origins of each piece are
 * kept so that speechRanges can hand the speech of the old scenes to the new ones.
 */
import type {
  VideoLayerScene,
  VideoScene,
  VideoSoundEffect,
  VideoSupportClip,
  VideoTimeline,
} from '@wemblix/schema/video';

import {
  byStart,
  freshVideoPartId,
  isNearTime,
  isPartOf,
  isSameTime,
  LEAST_PIECE,
  lengthOf,
  type Span,
  toMilliseconds,
  withMember,
} from './editTools';
import { joinedReview, retakeMarks } from './retakeMarks';
import { sliceVideoScene } from './scenePieces';
import { remapVideoSpeech, type VideoSpeechRange } from './speech';

/** A section of a lane to copy. `shift` is added to its times. */
export interface VideoSpliceSegment<C> {
  clips: readonly C[];
  /** In the time of `clips`. */
  from: number;
  to: number;
  shift: number;
}

interface SplicedClip<C> {
  clip: C;
  part: Span;
  place: Span;
}

/** Cuts the clips of all segments to the segments' ranges. Skips parts that are too short. */
function splicedClips<C extends Span>(segments: readonly VideoSpliceSegment<C>[]) {
  return segments.flatMap(({ clips, from, to, shift }) =>
    clips.flatMap((clip): SplicedClip<C>[] => {
      // For a segment from 5 to 12 with a shift of 10, a clip at 3 to 8 gives the part 5 to 8 and
      // the place 15 to 18.
      const part = { start: Math.max(from, clip.start), end: Math.min(to, clip.end) };
      if (lengthOf(part) <= LEAST_PIECE) return [];
      const place = {
        start: toMilliseconds(part.start + shift),
        end: toMilliseconds(part.end + shift),
      };
      return [{ clip, part, place }];
    }),
  );
}

/**
 * Returns new objects in a new array, so callers can add ids to it without touching the clips.
 */
const idsOf = <C extends { id: string }>(segments: readonly VideoSpliceSegment<C>[]) =>
  segments.flatMap(({ clips }) => clips.map(({ id }) => ({ id })));

interface MediaClip extends Span {
  id: string;
}

/** Concatenates sections of a lane. Adjacent pieces of the same clip are rejoined. */
function spliceMedia<C extends MediaClip, K extends keyof C>(
  segments: readonly VideoSpliceSegment<C>[],
  inPoint: K,
  isSameSource: (a: C, b: C) => boolean,
): C[] {
  const inOf = (clip: C) => (clip[inPoint] as number | undefined) ?? 0;
  const taken = idsOf(segments);
  const used = new Set<string>();
  const pieces: C[] = [];
  for (const { clip, part, place } of splicedClips(segments)) {
    // A clip at 3 to 8 with in point 2 that is cut at 5 continues at 4 in its source.
    const from = toMilliseconds(inOf(clip) + part.start - clip.start);
    // Touching in time isn't enough: the source must continue too. A piece of 3 seconds with in
    // point 4 can only be extended by one that begins at 7.
    const continued = pieces.findLast(
      (piece) =>
        isNearTime(piece.end, place.start) &&
        isSameSource(piece, clip) &&
        isPartOf(clip.id, piece.id) &&
        isNearTime(inOf(piece) + lengthOf(piece), from),
    );
    if (continued) {
      // Changing the piece in place is fine, as it is a copy made below and not the input clip.
      continued.end = place.end;
      continue;
    }
    // The first piece of a clip keeps its id; repeated ones get a fresh id.
    const id = used.has(clip.id) ? freshVideoPartId(clip.id, taken) : clip.id;
    used.add(id);
    taken.push({ id });
    const piece = { ...clip, ...place, id };
    // A clip without an in point doesn't get one as long as it still begins at 0.
    pieces.push(from || clip[inPoint] !== undefined ? { ...piece, [inPoint]: from } : piece);
  }
  return pieces;
}

export const spliceVideoSupport = (
  segments: readonly VideoSpliceSegment<VideoSupportClip>[],
): VideoSupportClip[] =>
  spliceMedia(segments, 'sourceIn', (a, b) => a.artifactId === b.artifactId && a.layer === b.layer);

/**
 * Effects with different gain stay apart, because a rejoined clip keeps the values of its first
 * piece.
 */
export const spliceVideoEffects = (
  segments: readonly VideoSpliceSegment<VideoSoundEffect>[],
): VideoSoundEffect[] =>
  spliceMedia(
    segments,
    'in',
    (a, b) => a.preset === b.preset && a.file === b.file && a.gainDb === b.gainDb,
  );

interface LayerPiece {
  scene: VideoLayerScene;
  /** The scenes that the piece consists of. Their speech is assigned to it. */
  origins: { clip: VideoLayerScene; part: Span }[];
}

/** Whether `next` continues the scene seamlessly. */
function continues(
  { scene, origins }: LayerPiece,
  next: VideoLayerScene,
  clip: VideoLayerScene,
  part: Span,
) {
  const last = origins.at(-1);
  // Blank scenes have no source that would reveal skipped time. If 0 to 2 and 3 to 5 of the same
  // clip are placed side by side, this comparison keeps them separate.
  const hasJump = last?.clip === clip && !isNearTime(last.part.end, part.start);
  const { source } = scene;
  return (
    !hasJump &&
    scene.layer === next.layer &&
    isNearTime(scene.end, next.start) &&
    isPartOf(clip.id, scene.id) &&
    source?.file === next.source?.file &&
    (!source || !next.source || isNearTime(source.in + lengthOf(scene), next.source.in))
  );
}

function joinedScenes(scene: VideoLayerScene, next: VideoLayerScene): VideoLayerScene {
  const length = toMilliseconds(lengthOf(scene));
  const joined = { ...scene, end: next.end };
  if (scene.source)
    joined.source = { ...scene.source, out: toMilliseconds(scene.source.in + lengthOf(joined)) };
  // Marks count from the start of their scene. After a first scene of 3 seconds, a mark at 0.5 in
  // the next one moves to 3.5.
  const marks = retakeMarks(next).map((mark) => ({
    ...mark,
    start: toMilliseconds(mark.start + length),
    end: toMilliseconds(mark.end + length),
  }));
  // The inner edges vanish in the join, so their trim records go too.
  const edges = {
    ...(scene.trim?.start && { start: scene.trim.start }),
    ...(next.trim?.end && { end: next.trim.end }),
  };
  return withMember(
    withMember(
      joined,
      'review',
      joinedReview([...retakeMarks(scene), ...marks], toMilliseconds(lengthOf(joined))),
    ),
    'trim',
    edges.start || edges.end ? edges : undefined,
  );
}

/** Concatenates sections of the scene layers, and splits the speech of a scene along with it. */
export function spliceVideoLayers(
  segments: readonly VideoSpliceSegment<VideoLayerScene>[],
  scenes: readonly VideoScene[],
  speech: Pick<VideoTimeline, 'voice' | 'captions'>,
): Required<Pick<VideoTimeline, 'sceneLayers' | 'voice' | 'captions'>> {
  const taken: { id: string }[] = [...scenes, ...idsOf(segments)];
  // Ids of main scenes count as used, so a layer scene that shares one gets a fresh id.
  const used = new Set(scenes.map(({ id }) => id));
  const pieces: LayerPiece[] = [];
  for (const { clip, part, place } of splicedClips(segments)) {
    // Snapping to the clip's own edges lets a difference within rounding count as whole, so the
    // clip is copied without slicing.
    const start = isSameTime(part.start, clip.start) ? clip.start : part.start;
    const end = isSameTime(part.end, clip.end) ? clip.end : part.end;
    const isWhole = start === clip.start && end === clip.end;
    const piece = { ...(isWhole ? clip : sliceVideoScene(clip, start, end, clip.id)), ...place };
    const continued = pieces.findLast((made) => continues(made, piece, clip, part));
    if (continued) {
      continued.scene = joinedScenes(continued.scene, piece);
      continued.origins.push({ clip, part });
      continue;
    }
    const id = used.has(clip.id) ? freshVideoPartId(clip.id, taken) : clip.id;
    used.add(id);
    taken.push({ id });
    pieces.push({ scene: { ...piece, id }, origins: [{ clip, part }] });
  }

  const ranges = speechRanges(pieces);
  // Speech whose scene has no piece gets no ranges, and remapVideoSpeech leaves it as it is.
  const rangesOf = ({ sceneId }: { sceneId?: string }) => ranges.get(sceneId ?? '');
  return {
    sceneLayers: pieces
      .map(({ scene }) => scene)
      .sort((a, b) => a.layer - b.layer || byStart(a, b)),
    voice: remapVideoSpeech(speech.voice, 'voice', rangesOf),
    captions: remapVideoSpeech(speech.captions, 'captions', rangesOf),
  };
}

/** Assigns the speech of each former scene. It may extend beyond edges that were not cut. */
function speechRanges(pieces: readonly LayerPiece[]): Map<string, VideoSpeechRange[]> {
  const ranges = new Map<string, VideoSpeechRange[]>();
  for (const { scene, origins } of pieces) {
    // If a clip from 0 to 10 is split at 4 and stays in place, the first range is open before 4
    // and the second open after it. A caption from 3 to 11 is then divided at 4, and its end past
    // 10 isn't lost.
    const isCutAtStart = !origins.some(({ clip, part }) => isSameTime(part.start, clip.start));
    const isCutAtEnd = !origins.some(({ clip, part }) => isSameTime(part.end, clip.end));
    // The ranges use the new scene times with a `delta` of 0, so the speech passed in must already
    // be in the new time.
    const range = {
      start: isCutAtStart ? scene.start : Number.NEGATIVE_INFINITY,
      end: isCutAtEnd ? scene.end : Number.POSITIVE_INFINITY,
      delta: 0,
      owner: scene.id,
    };
    // The set matters when a piece was joined from two parts of one clip: adding its range twice
    // would duplicate the speech.
    for (const id of new Set(origins.map(({ clip }) => clip.id)))
      ranges.set(id, [...(ranges.get(id) ?? []), range]);
  }
  return ranges;
}
