/*
 * Computes the timeline that results from moving a scene along the main track, between layers or
 * from one to the other. movedScene first gets a Placement from insertedScene or placedScene, then
 * derives the sound, the transitions and the speech from it. Speech comes last, because blocks
 * that withoutSound adds to the voice lane pass through the same remapping. A scene that is placed
 * elsewhere leaves a gap scene on the main track, and a scene that enters the track from a layer
 * uses up the time of gaps. Null from a step makes the whole move fail, so no half-finished move
 * is returned.
 */
import {
  VIDEO_TIMELINE_LIMITS,
  type VideoClipMove,
  type VideoLayerScene,
  type VideoScene,
  type VideoTimeline,
  type VideoTransition,
} from '@wemblix/schema/video';

import {
  byStart,
  fittedStart,
  freshVideoPartId,
  isSameTime,
  LEAST_PIECE,
  lengthOf,
  overlaps,
  toNineDecimals,
  without,
} from './editTools';
import { detachSceneVoice, sliceVideoScene } from './scenePieces';
import { remapVideoSpeech, type VideoSpeechRange } from './speech';

/**
 * Covers the moves with a linked flag, which decides whether sound and speech travel with the
 * scene or stay at their old time.
 */
type SceneMove = Extract<VideoClipMove, { linked: boolean }>;
type InsertMove = Extract<SceneMove, { mode: 'insert' }>;
type PlaceMove = Exclude<SceneMove, InsertMove>;

/**
 * A scene from either lane. The layer is unset for scenes of the main track, which freeLayer
 * treats as having no preference.
 */
type AnyScene = VideoScene & { layer?: number };

/**
 * The start is the new start of the moved scene. Speech is shifted by its difference from the old
 * start.
 */
interface Placement {
  scenes: VideoScene[];
  sceneLayers: VideoLayerScene[];
  start: number;
}

/** Returns the same timeline if nothing changes, and null if the scene can't be moved there. */
export function movedScene(timeline: VideoTimeline, move: SceneMove): VideoTimeline | null {
  const lane: readonly AnyScene[] = timeline[move.lane] ?? [];
  const scene = lane.find(({ id }) => id === move.clipId);
  // A gap only stands for empty time on the main track, so it can't be moved itself.
  if (!scene || scene.gap) return null;
  const placement =
    move.mode === 'insert'
      ? insertedScene(timeline, scene, move)
      : placedScene(timeline, scene, move);
  if (placement === 'unchanged') return timeline;
  if (!placement) return null;
  // A linked scene keeps its own audio, so the voice lane passes through as it is. An unlinked
  // move may need room in that lane and fails without it.
  const tracks = move.linked
    ? { ...placement, voice: timeline.voice }
    : withoutSound(timeline, scene, move, placement);
  if (!tracks) return null;

  const { scenes, sceneLayers, voice } = tracks;
  // The speech step gets the new voice lane but the old scenes, since it compares their old starts
  // with those in the placement. An empty sceneLayers list is written only if the timeline already
  // had that member.
  return {
    ...timeline,
    scenes,
    transitions: movedTransitions(timeline, scenes, move),
    ...((sceneLayers.length > 0 || timeline.sceneLayers) && { sceneLayers }),
    ...movedSpeech({ ...timeline, voice }, scene, move, placement),
  };
}

/**
 * Shifts the scene without touching its source range. Both times are rounded, so repeated moves
 * don't pile up floating-point errors.
 */
const startingAt = <S extends VideoScene>(scene: S, start: number): S => ({
  ...scene,
  start: toNineDecimals(start),
  end: toNineDecimals(start + lengthOf(scene)),
});

/** Inserts the scene next to another on the main track and closes all gaps between scenes. */
function insertedScene(
  { scenes, sceneLayers = [] }: VideoTimeline,
  scene: AnyScene,
  { lane, targetId, side }: InsertMove,
): Placement | 'unchanged' | null {
  const target = scenes.findIndex(({ id }) => id === targetId);
  if (targetId === scene.id) return 'unchanged';
  if (target < 0) return null;
  // The scene already sits on the requested side of the target. For scenes a, b, c, moving b after
  // a finds b at index 1 and changes nothing.
  if (lane === 'scenes' && scenes[target + (side === 'after' ? 1 : -1)] === scene)
    return 'unchanged';
  // Reordering the main track keeps its total length. A scene from a layer adds time, so gaps must
  // give up the same amount or the insertion fails.
  const row = lane === 'scenes' ? scenes : withoutGapTime(scenes, scene);
  if (!row) return null;

  const moved = without(scene, 'layer');
  // The target index was found in the original list. It still fits here because used-up gaps are
  // undefined entries in the row, not removed ones, and because the moved scene is dropped only
  // during this pass.
  const order = row.flatMap((other, index) => {
    const kept = other && other !== scene ? [other] : [];
    if (index !== target) return kept;
    return side === 'after' ? [...kept, moved] : [moved, ...kept];
  });
  // Each scene starts where the previous one ends. With a 0–4, b 4–6 and c 6–9, moving c before a
  // gives c 0–3, a 3–7 and b 7–9. Scenes that already start at the right time stay the same
  // objects.
  let end = 0;
  const retimed = order.map((other) => {
    const placed = isSameTime(other.start, end) ? other : startingAt(other, end);
    end = placed.end;
    return placed;
  });
  return {
    scenes: retimed,
    sceneLayers: sceneLayers.filter((other) => other !== scene),
    start: retimed.find(({ id }) => id === scene.id)?.start ?? 0,
  };
}

/** Shortens gaps by the length of the scene, starting with the gap that it left. */
function withoutGapTime(
  scenes: readonly VideoScene[],
  scene: VideoScene,
): (VideoScene | undefined)[] | null {
  const row: (VideoScene | undefined)[] = [...scenes];
  const gaps = scenes.filter(({ gap }) => gap);
  const isOwn = ({ gapFor }: VideoScene) => gapFor === scene.id;
  let needed = toNineDecimals(lengthOf(scene));
  // The gap that the scene left goes first, so moving it back restores the track where possible.
  // If 5 seconds are needed and the gaps last 3 and 4, the first disappears and the second keeps
  // 2.
  for (const gap of [...gaps.filter(isOwn), ...gaps.filter((other) => !isOwn(other))]) {
    const taken = Math.min(needed, toNineDecimals(lengthOf(gap)));
    if (taken <= 0) break;
    needed = toNineDecimals(needed - taken);
    // Gaps are shortened at their end. A rest of at most LEAST_PIECE is dropped altogether, and
    // the retiming in insertedScene closes the tiny hole.
    const end = toNineDecimals(gap.end - taken);
    row[scenes.indexOf(gap)] =
      end - gap.start > LEAST_PIECE ? sliceVideoScene(gap, gap.start, end, gap.id) : undefined;
  }
  // All gaps together were too short, and inserting anyway would lengthen the main track.
  return needed > 0 ? null : row;
}

/** Moves the scene to a time, on a layer or over gaps of the main track. */
function placedScene(
  timeline: VideoTimeline,
  scene: AnyScene,
  move: PlaceMove,
): Placement | 'unchanged' | null {
  const { scenes, sceneLayers = [], duration } = timeline;
  const isMain = move.lane === 'scenes';
  const wanted = fittedStart(scene, move.start, duration);
  // Only placement on the main track cuts into gaps, so a scene on a layer isn't snapped to their
  // edges.
  const start = move.mode === 'place' ? besideGapEdge(wanted, scene, scenes) : wanted;
  const moved = start === scene.start ? scene : startingAt(scene, start);
  // Takes over the exact time of the scene on the main track. The gapFor member lets
  // withoutGapTime find it again if the scene returns.
  const gap: VideoScene = {
    id: freshVideoPartId(`${scene.id}-gap`, [...scenes, ...sceneLayers]),
    name: scene.name,
    gap: true,
    gapFor: scene.id,
    start: scene.start,
    end: scene.end,
  };
  // The gap replaces the scene before any collision check, so a scene can also move to a time that
  // overlaps its old place.
  const row = isMain ? scenes.map((other) => (other === scene ? gap : other)) : scenes;
  const otherLayers = sceneLayers.filter((other) => other !== scene);

  if (move.mode === 'layer') {
    // The scene itself is left out of the layers, or it would block its own layer when moved by
    // less than its length.
    const layer = freeLayer(
      { ...timeline, sceneLayers: otherLayers },
      moved,
      move.layer ?? scene.layer,
    );
    if (layer > VIDEO_TIMELINE_LIMITS.sceneLayers) return null;
    if (!isMain && layer === scene.layer && start === scene.start) return 'unchanged';
    const layers = [...otherLayers, { ...moved, layer }];
    return {
      scenes: row,
      sceneLayers: layers.sort((a, b) => a.layer - b.layer || byStart(a, b)),
      start,
    };
  }
  if (isMain && start === scene.start) return 'unchanged';
  // The ids of all scenes are passed along, including those on layers, because cutting a gap in
  // two needs a new id that none of them has.
  const filled = laidOverGaps(row, without(moved, 'layer'), [...row, ...sceneLayers]);
  return filled && { scenes: filled, sceneLayers: otherLayers, start };
}

/** Snaps the start to the edge of a gap if the remaining gap would be too short. */
function besideGapEdge(start: number, scene: VideoScene, scenes: readonly VideoScene[]): number {
  const length = toNineDecimals(lengthOf(scene));
  // A gap offers two starts: its own, and the one at which the scene ends with it. For a gap 10–15
  // and a scene of 3 seconds, these are 10 and 12. A gap shorter than the scene can give a
  // negative start, which is skipped below. Without the snap, laidOverGaps would drop the short
  // rest and leave a hole.
  const edges = scenes
    .filter((other) => other.gap || other === scene)
    .flatMap((gap) => [gap.start, gap === scene ? gap.start : toNineDecimals(gap.end - length)]);
  return edges.find((edge) => edge >= 0 && Math.abs(edge - start) <= LEAST_PIECE) ?? start;
}

/** The wanted layer if it is free at that time, or else the one above all occupied layers. */
function freeLayer(
  { sceneLayers = [], supportClips = [] }: Pick<VideoTimeline, 'sceneLayers' | 'supportClips'>,
  scene: VideoScene,
  wanted: number | undefined,
): number {
  // Support clips occupy layers just as scenes do, and a clip without a layer counts as layer 0.
  // With 1 and 3 busy, a wish for 2 is granted, while 3 or no wish gives 4.
  const busy = [...sceneLayers, ...supportClips]
    .filter((other) => overlaps(other, scene))
    .map(({ layer = 0 }) => layer);
  const above = Math.max(0, ...busy) + 1;
  return wanted === undefined || busy.includes(wanted) ? above : wanted;
}

/**
 * Puts the scene on the main track by cutting it out of the gaps below it, or returns null if it
 * would cover a real scene.
 */
function laidOverGaps(
  row: readonly VideoScene[],
  scene: VideoScene,
  used: readonly { id: string }[],
): VideoScene[] | null {
  if (row.some((other) => !other.gap && overlaps(other, scene))) return null;
  const taken = [...used];
  const around = row.flatMap((gap) => {
    if (!overlaps(gap, scene)) return gap;
    // For a gap 10–20 and a scene 13–16, the head 10–13 keeps the id of the gap and the tail 16–20
    // gets a new one. A single remaining piece keeps the old id.
    const hasHead = scene.start - gap.start > LEAST_PIECE;
    const hasTail = gap.end - scene.end > LEAST_PIECE;
    const tailId = hasHead && hasTail ? freshVideoPartId(gap.id, taken) : gap.id;
    taken.push({ id: tailId });
    return [
      ...(hasHead ? [sliceVideoScene(gap, gap.start, scene.start, gap.id)] : []),
      ...(hasTail ? [sliceVideoScene(gap, scene.end, gap.end, tailId)] : []),
    ];
  });
  return [...around, scene].sort(byStart);
}

/** Scenes that move without their audio leave it in the voice lane. Null if that lane is full. */
function withoutSound(
  timeline: VideoTimeline,
  moved: AnyScene,
  { lane, mode }: SceneMove,
  { scenes, sceneLayers, start }: Placement,
): (Placement & Pick<VideoTimeline, 'voice'>) | null {
  // True if the scene goes from the main track to a layer or the other way round. Its sound is
  // then detached even if its start stays the same.
  const changesTrack = (lane === 'scenes') === (mode === 'layer');
  const newStarts = new Map(scenes.map((scene) => [scene.id, scene.start]));
  newStarts.set(moved.id, start);
  const silent = new Set<string>();
  let { voice } = timeline;
  // An insertion also shifts other scenes of the main track, and their sound has to stay behind
  // too. The old scene objects are used, so each voice block gets the old time.
  for (const scene of lane === 'scenes' ? timeline.scenes : [...timeline.scenes, moved]) {
    const newStart = newStarts.get(scene.id);
    const stays =
      newStart === undefined ||
      (isSameTime(newStart, scene.start) && !(scene === moved && changesTrack));
    if (stays || !scene.audio || !scene.source) continue;
    const withSound = detachSceneVoice({ voice }, scene);
    if (!withSound) return null;
    // Each block is added to the lane that the previous one extended, so ids stay unique and the
    // limit counts them all.
    voice = withSound;
    silent.add(scene.id);
  }
  const silenced = <S extends VideoScene>(scene: S): S =>
    silent.has(scene.id) ? { ...scene, audio: false } : scene;
  return { scenes: scenes.map(silenced), sceneLayers: sceneLayers.map(silenced), start, voice };
}

function movedSpeech(
  { scenes, voice, captions, duration }: VideoTimeline,
  moved: AnyScene,
  { lane, mode, linked }: SceneMove,
  placement: Placement,
): Pick<VideoTimeline, 'voice' | 'captions'> {
  // Speech under a linked scene that goes to a layer becomes attached to it through this id. On
  // the main track, speech belongs to a scene by time alone.
  const owner = linked && mode === 'layer' ? moved.id : undefined;
  const ranges = linked ? mainRanges(scenes, moved, owner, placement) : [];
  const delta = linked ? toNineDecimals(placement.start - moved.start) : 0;

  const rangesOf = (item: { sceneId?: string; start: number; end: number }) => {
    if (item.sceneId === undefined)
      return ranges.some((range) => range.delta || range.owner) ? ranges : undefined;
    if (lane === 'scenes' || item.sceneId !== moved.id) return;
    // Speech may extend beyond its scene, but not beyond the video.
    const inside = Math.max(-item.start, Math.min(delta, toNineDecimals(duration - item.end)));
    return [{ start: item.start, end: item.end, delta: inside, owner }];
  };
  return {
    voice: remapVideoSpeech(voice, 'voice', rangesOf),
    captions: remapVideoSpeech(captions, 'captions', rangesOf),
  };
}

/** The offset of speech in each section of the main track. The ranges are contiguous. */
function mainRanges(
  scenes: readonly VideoScene[],
  moved: AnyScene,
  owner: string | undefined,
  placement: Placement,
): VideoSpeechRange[] {
  const newStarts = new Map(placement.scenes.map(({ id, start }) => [id, start]));
  newStarts.set(moved.id, placement.start);
  const ranges: VideoSpeechRange[] = [];
  for (const scene of scenes) {
    // A gap has no speech of its own to carry, so its section doesn't shift, even if an insertion
    // moves or shortens the gap.
    const newStart = scene.gap ? scene.start : (newStarts.get(scene.id) ?? scene.start);
    const delta = isSameTime(newStart, scene.start) ? 0 : toNineDecimals(newStart - scene.start);
    const newOwner = scene === moved ? owner : undefined;
    const last = ranges.at(-1);
    // Neighbours with the same shift and owner share a range, so speech across their boundary
    // isn't split. If c 6–9 moves before a 0–4 and b 4–6, there are two ranges: +3 up to 6, and −6
    // from there on.
    if (last && last.delta === delta && last.owner === newOwner) continue;
    const start = last ? scene.start : Number.NEGATIVE_INFINITY;
    if (last) last.end = start;
    ranges.push({ start, end: Number.POSITIVE_INFINITY, delta, owner: newOwner });
  }
  return ranges;
}

/** If only the order of scenes changed, transitions keep their boundary, otherwise their time. */
function movedTransitions(
  { scenes, transitions }: VideoTimeline,
  newScenes: readonly VideoScene[],
  { mode }: SceneMove,
): VideoTransition[] {
  if (mode !== 'insert' || newScenes.length !== scenes.length) return transitions;
  return transitions.map((transition) => {
    // A transition belongs to the end of the scene at this index. If it matches no scene end, the
    // index is −1 and the transition keeps its time.
    const index = scenes.findIndex(({ end }) => isSameTime(end, transition.at));
    return { ...transition, at: newScenes[index]?.end ?? transition.at };
  });
}
