/*
 * Moves the start or end of a main scene, either shifting the rest of the video or leaving a blank
 * scene in the gap. trimVideoScene checks the distance against videoSceneTrimLimits, then hands a
 * Trim to the linked or the unlinked path. There a positive cut shortens the scene and a negative
 * one brings hidden material back. Either path may return null, which refuses the whole trim.
 * Otherwise the scene's trim record is rewritten, so that a later call knows how much is hidden
 * and which revision to restore it from.
 */
import {
  VIDEO_TIMELINE_LIMITS,
  type VideoScene,
  type VideoTimeline,
  type VideoTransition,
  type VideoTrimEdge,
} from '@wemblix/schema/video';

import {
  freshVideoPartId,
  isNearTime,
  LEAST_PIECE,
  lengthOf,
  ROUNDING_SLACK,
  toMilliseconds,
  withMember,
} from './editTools';
import { cutOf, lengthened, type VideoSceneEdge, videoTrimRestoreSpan } from './lengthenedScene';
import { fittedDuration, normalizedTimeline, sceneBoundary } from './normalizedTimeline';
import { removePart } from './removePart';
import { restoreTracks } from './restoreTracks';
import { detachSceneVoice, sliceVideoScene } from './scenePieces';

/**
 * A record made in the other mode counts as none, so material hidden by a linked trim can't be
 * pulled back by an unlinked one, or the reverse.
 */
const trimRecord = ({ trim }: VideoScene, edge: VideoSceneEdge, linked: boolean) => {
  const record = trim?.[edge];
  return record?.linked === linked ? record : undefined;
};

/** In seconds; positive is later. At least one frame of the scene remains. */
export function videoSceneTrimLimits(
  scene: VideoScene,
  edge: VideoSceneEdge,
  linked: boolean,
  fps: number,
): { min: number; max: number } {
  if (!scene.source) return { min: 0, max: 0 };
  const cut = Math.max(0, toMilliseconds(lengthOf(scene) - 1 / fps));
  const hidden = trimRecord(scene, edge, linked)?.hidden ?? 0;
  // For a 4 second scene at 25 fps with 1 second hidden, the start may move by -1 to 3.96 and the
  // end by -3.96 to 1. Subtracting from 0 gives 0 where a minus sign would give -0.
  return edge === 'start' ? { min: 0 - hidden, max: cut } : { min: 0 - cut, max: hidden };
}

interface Trim {
  timeline: VideoTimeline;
  scene: VideoScene;
  edge: VideoSceneEdge;
  /** The position of the edge before the trim. */
  time: number;
  delta: number;
  /** Earlier trims of the same edge and mode. */
  record: VideoTrimEdge | undefined;
  base: VideoTimeline | undefined;
}

interface Trimmed {
  timeline: VideoTimeline;
  /** The blank scene next to the edge, if any is left. */
  gapId?: string;
}

/**
 * Moves an edge of a main scene. With `linked`, the rest of the video shifts; otherwise a blank
 * scene fills the gap. Restoring material requires `base`, the revision in the edge's trim record.
 * `revision` is the current one.
 */
export function trimVideoScene(
  timeline: VideoTimeline,
  sceneId: string,
  edge: VideoSceneEdge,
  delta: number,
  linked: boolean,
  revision: string,
  base?: VideoTimeline,
): VideoTimeline | null {
  const scene = timeline.scenes.find(({ id }) => id === sceneId);
  if (!scene?.source || !Number.isFinite(delta)) return null;
  const moved = toMilliseconds(delta);
  const { min, max } = videoSceneTrimLimits(scene, edge, linked, timeline.fps);
  // A move beyond the limits is refused, not clamped, so callers have to clamp it themselves.
  if (moved === 0 || moved < min || moved > max) return null;

  const record = trimRecord(scene, edge, linked);
  const trim = { timeline, scene, edge, time: scene[edge], delta: moved, record, base };
  const cut = cutOf(edge, moved);
  const trimmed = linked ? linkedTrim(trim, cut) : unlinkedTrim(trim, cut);
  if (!trimmed) return null;

  const { gapId } = trimmed;
  // Frame steps are rounded, so the last one may end next to the original edge. Without a gap left,
  // the scene is complete again.
  const isWhole = !linked && gapId === undefined;
  // With 2 seconds hidden, a cut of -0.5 leaves 1.5.
  const hidden = isWhole ? 0 : toMilliseconds((record?.hidden ?? 0) + cut);
  // While something stays hidden, the revision and scene id of the first trim are kept, because
  // `hidden` is counted from there. Once nothing is hidden, the record that the scene had in
  // `base` returns, so an older trim can be undone next.
  const edgeRecord: VideoTrimEdge | undefined = hidden
    ? {
        revision: record?.revision ?? revision,
        sceneId: record?.sceneId ?? sceneId,
        hidden,
        linked,
        ...(gapId !== undefined && { gapId }),
      }
    : base?.scenes.find(({ id }) => id === record?.sceneId)?.trim?.[edge];
  const { scenes } = trimmed.timeline;
  return normalizedTimeline(timeline, {
    ...trimmed.timeline,
    transitions:
      base && cut < 0
        ? regrownTransitions(trimmed.timeline, trim, base)
        : trimmed.timeline.transitions,
    scenes: scenes.map((other) =>
      other.id === sceneId ? withTrimRecord(other, edge, edgeRecord) : other,
    ),
  });
}

function withTrimRecord(
  scene: VideoScene,
  edge: VideoSceneEdge,
  record: VideoTrimEdge | undefined,
): VideoScene {
  const trim = withMember(scene.trim ?? {}, edge, record);
  // A scene without a record at either edge gets no empty `trim` object.
  return withMember(scene, 'trim', trim.start || trim.end ? trim : undefined);
}

function linkedTrim(trim: Trim, cut: number): Trimmed | null {
  const { timeline, scene, edge, time, delta } = trim;
  if (cut < 0) return linkedRestore(trim, -cut);
  // The removed span lies inside the scene. For a scene from 4 to 10 and a cut of 2, that is 4 to
  // 6 at the start edge and 8 to 10 at the end edge.
  const from = edge === 'start' ? time : toMilliseconds(time + delta);
  return { timeline: removePart(timeline, scene, from, toMilliseconds(from + cut)) };
}

function linkedRestore(
  { timeline, scene, edge, time, delta, record, base }: Trim,
  length: number,
): Trimmed | null {
  const span = base && videoTrimRestoreSpan(scene, edge, delta, base);
  // What remains hidden lies on the far side of the restored span. If 3 seconds are hidden and 1
  // returns at the start edge as 6 to 7 of the base, the cut reaches from 6 - 2 = 4 to 7.
  const stillHidden = (record?.hidden ?? 0) - length;
  if (!span || timeline.duration + length > VIDEO_TIMELINE_LIMITS.duration) return null;
  const later = (value: number) => toMilliseconds(value + length);
  const index = timeline.scenes.indexOf(scene);
  const scenes = timeline.scenes.map((other, position) => {
    if (position < index) return other;
    if (position > index) return { ...other, start: later(other.start), end: later(other.end) };
    // The scene keeps its start even if its start edge is restored: the added length pushes its
    // end and everything after it later.
    return { ...lengthened(scene, edge, delta, base), end: later(scene.end) };
  });
  // A transition exactly at the edge moves with a restored end, but stays with a restored start,
  // since that start keeps its position.
  const isMoved = (at: number) =>
    edge === 'end' ? at >= time - ROUNDING_SLACK : at > time + ROUNDING_SLACK;
  const { focus } = timeline;
  return {
    timeline: {
      ...timeline,
      ...restoreTracks(timeline, base, {
        ...span,
        at: time,
        edge,
        cutStart: span.start - (edge === 'start' ? stillHidden : 0),
        cutEnd: span.end + (edge === 'end' ? stillHidden : 0),
      }),
      scenes,
      duration: later(timeline.duration),
      transitions: timeline.transitions.map((transition) =>
        isMoved(transition.at) ? { ...transition, at: later(transition.at) } : transition,
      ),
      ...(focus && { focus: focus.at >= time ? { ...focus, at: later(focus.at) } : focus }),
    },
  };
}

function unlinkedTrim(
  { timeline, scene, edge, time, delta, record, base }: Trim,
  cut: number,
): Trimmed | null {
  const { scenes } = timeline;
  const index = scenes.indexOf(scene);
  const blank = record?.gapId ? scenes[edge === 'start' ? index - 1 : index + 1] : undefined;
  // If the blank scene has been changed or is no longer next to the edge, the gap can't be closed
  // reliably, so the trim is refused.
  if (record?.gapId && !(blank && isBlankOf(blank, record))) return null;
  const gapId =
    blank?.id ?? freshVideoPartId(scene.id, [...scenes, ...(timeline.sceneLayers ?? [])]);

  // The side of the blank scene that faces away from this scene stays fixed. Without a blank
  // scene, the old edge takes that role.
  const farEdge = blank?.[edge] ?? time;
  const wanted = toMilliseconds(time + delta);
  // Snapping avoids a leftover gap that is too short. With a blank scene from 4 to 6, moving the
  // start from 6 to 5 leaves a gap from 4 to 5, while moving it to 4 leaves none.
  const newEdge = Math.abs(wanted - farEdge) <= LEAST_PIECE ? farEdge : wanted;
  const gap: VideoScene = {
    id: gapId,
    name: scene.name,
    start: Math.min(farEdge, newEdge),
    end: Math.max(farEdge, newEdge),
  };

  const voice = detachSceneVoice(timeline, scene);
  if (!voice) return null;
  // Growing uses the snapped distance, not `delta`, so that the length of the scene agrees with
  // its new edge.
  const resized =
    cut < 0
      ? { ...lengthened(scene, edge, newEdge - time, base), [edge]: newEdge }
      : sliceVideoScene(
          scene,
          edge === 'start' ? newEdge : scene.start,
          edge === 'start' ? scene.end : newEdge,
          scene.id,
        );
  // The new voice list and the cleared `audio` flag belong together; both have to end up in the
  // same timeline.
  const trimmed = scene.audio ? { ...resized, audio: false } : resized;
  const gaps = lengthOf(gap) > 0 ? [gap] : [];
  const pair = edge === 'start' ? [...gaps, trimmed] : [trimmed, ...gaps];
  return {
    ...(gaps.length > 0 && { gapId }),
    timeline: {
      ...timeline,
      voice,
      scenes: scenes.flatMap((other) => {
        // The scene is replaced by itself plus the rebuilt gap, and the former blank scene is
        // dropped so that it doesn't appear twice.
        if (other === scene) return pair;
        return other === blank ? [] : other;
      }),
      // A transition between the two moves with the edge, and is removed with the blank scene.
      transitions: blank
        ? timeline.transitions.flatMap((transition) => {
            if (!isNearTime(transition.at, time)) return transition;
            return gaps.length ? { ...transition, at: newEdge } : [];
          })
        : timeline.transitions,
    },
  };
}

/**
 * The length must still equal the hidden time, because the scene grows back into exactly that
 * space.
 */
const isBlankOf = (scene: VideoScene, { gapId, hidden }: VideoTrimEdge) =>
  scene.id === gapId &&
  !scene.source &&
  !scene.review &&
  !scene.audio &&
  isNearTime(lengthOf(scene), hidden);

/** Restores the duration of transitions that had been shortened to fit a short scene. */
function regrownTransitions(
  { transitions }: VideoTimeline,
  { timeline: before }: Trim,
  base: VideoTimeline,
): VideoTransition[] {
  return transitions.map((transition) => {
    const { id, kind, duration = 0 } = transition;
    const original = base.transitions.find((other) => other.id === id && other.kind === kind);
    const at = before.transitions.find((other) => other.id === id)?.at;
    // The boundary is looked up in the timeline before the trim, as `at` may have moved since.
    const boundary = at === undefined ? undefined : sceneBoundary(before.scenes, at);
    if (!boundary || !original?.duration || duration >= original.duration) return transition;
    const limit = fittedDuration(Number.POSITIVE_INFINITY, ...boundary.map(lengthOf));
    // Only a duration that sat at the limit of its neighbours counts as shortened. If the original
    // was 1 second and the limit 0.4, a duration of 0.4 returns to 1, but 0.3 stays.
    return isNearTime(duration, limit)
      ? { ...transition, duration: original.duration }
      : transition;
  });
}
