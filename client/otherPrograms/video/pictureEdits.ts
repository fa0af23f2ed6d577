/*
 * Applies one picture edit to a timeline: new framing or removal for scenes, and creation, change
 * or removal for the transitions between them. The edit's lane selects one of two paths, each of
 * which returns a changed copy or null. Both results pass through normalizedTimeline, which hands
 * null on and also returns null for a timeline that fails parsing.
 */
import type { VideoPictureEdit, VideoTimeline, VideoTransition } from '@wemblix/schema/video';

import { isSameTime, lengthOf, numberedId, without } from './editTools';
import { normalizedTimeline } from './normalizedTimeline';

type SceneEdit = Extract<VideoPictureEdit, { lane: 'scenes' }>;
type TransitionEdit = Extract<VideoPictureEdit, { lane: 'transitions' }>;

const DEFAULT_TRANSITION_SECONDS = 0.35;

/** Changes the framing of scenes, or their transitions. Returns null if the edit doesn't apply. */
export function editVideoPicture(
  timeline: VideoTimeline,
  edit: VideoPictureEdit,
): VideoTimeline | null {
  const edited =
    edit.lane === 'scenes' ? editedScenes(timeline, edit) : editedTransitions(timeline, edit);
  return normalizedTimeline(timeline, edited);
}

function editedScenes(
  timeline: VideoTimeline,
  { id, zoom, fit, remove }: SceneEdit,
): VideoTimeline | null {
  const { scenes, sceneLayers = [] } = timeline;
  const isLayer = id !== undefined && sceneLayers.some((scene) => scene.id === id);
  // Main scenes can't be removed here, and a removal without an id fails as well, since isLayer is
  // then false.
  if (remove) return isLayer ? withoutLayerScene(timeline, id) : null;
  // Holds just the given values, so an edit with zoom alone leaves an existing fit untouched.
  const framing = { ...(zoom !== undefined && { zoom }), ...(fit !== undefined && { fit }) };
  if (isLayer) {
    const framed = sceneLayers.map((scene) => (scene.id === id ? { ...scene, ...framing } : scene));
    return { ...timeline, sceneLayers: framed };
  }
  // Without an id this matches every main scene except gaps. The id of a gap matches nothing,
  // which gives null below.
  const isMeant = (scene: { id: string; gap?: true }) =>
    !scene.gap && (id === undefined || scene.id === id);
  if (!scenes.some(isMeant)) return null;
  return {
    ...timeline,
    scenes: scenes.map((scene) => (isMeant(scene) ? { ...scene, ...framing } : scene)),
  };
}

/** The scene's speech keeps its position but no longer belongs to a scene. */
function withoutLayerScene(timeline: VideoTimeline, id: string): VideoTimeline {
  const released = <T extends { sceneId?: string }>(items: T[]): T[] =>
    items.map((item) => (item.sceneId === id ? (without(item, 'sceneId') as T) : item));
  const sceneLayers = timeline.sceneLayers?.filter((scene) => scene.id !== id);
  return {
    ...without(timeline, 'sceneLayers'),
    ...(sceneLayers?.length && { sceneLayers }),
    voice: released(timeline.voice),
    captions: released(timeline.captions),
  };
}

function editedTransitions(timeline: VideoTimeline, edit: TransitionEdit): VideoTimeline | null {
  const { transitions } = timeline;
  const { id, incomingSceneId, kind, remove } = edit;
  const existing = transitions.find((transition) => transition.id === id);
  if (id !== undefined && !existing) return null;
  if (remove)
    return existing
      ? { ...timeline, transitions: transitions.filter((other) => other !== existing) }
      : null;
  if (!kind) return null;

  const meant = joins(timeline).filter(({ at, nextId }) => {
    if (existing) return isSameTime(existing.at, at);
    return incomingSceneId === undefined || nextId === incomingSceneId;
  });
  // Grows with each transition made, so that numberedId also sees the ids given earlier in this
  // pass.
  const taken = [...transitions];
  const made = meant.map(({ at, longest, number }): VideoTransition => {
    // A transition already at this boundary keeps its id and time, and its duration unless the
    // edit sets one.
    const found = existing ?? transitions.find((other) => isSameTime(other.at, at));
    const id = found?.id ?? numberedId('join-', taken, number);
    const transition = { id, at: found?.at ?? at, kind };
    taken.push(transition);
    const duration = edit.duration ?? found?.duration ?? DEFAULT_TRANSITION_SECONDS;
    // Next to a scene of 0.2 seconds, the default of 0.35 is cut to about 0.2. A cut carries no
    // duration.
    return kind === 'cut' ? transition : { ...transition, duration: Math.min(duration, longest) };
  });
  const [first] = made;
  if (!first) return null;
  // An edit without id or scene covers all boundaries, so the new list replaces the old one,
  // including entries that lie at no boundary.
  if (!existing && incomingSceneId === undefined) return { ...timeline, transitions: made };
  const isReplaced = transitions.some((other) => other.id === first.id);
  return {
    ...timeline,
    transitions: isReplaced
      ? transitions.map((other) => (other.id === first.id ? first : other))
      : [...transitions, first].sort((a, b) => a.at - b.at),
  };
}

/** The boundaries between adjacent main scenes, with the length of the shorter scene. */
const joins = ({ scenes }: VideoTimeline) =>
  scenes.flatMap((scene, index) => {
    const next = scenes[index + 1];
    // The last scene has no successor, and scenes that don't touch have no boundary.
    if (!next || !isSameTime(scene.end, next.start)) return [];
    const longest = Math.min(lengthOf(scene), lengthOf(next));
    return { at: scene.end, nextId: next.id, longest, number: index + 1 };
  });
