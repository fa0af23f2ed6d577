import type { VideoScene, VideoTimeline } from '@wemblix/schema/video';

import { freshVideoPartId, LEAST_PIECE, ROUNDING_SLACK, toMilliseconds } from './editTools';
import { closedUp } from './sceneDeletion';
import { sliceVideoScene } from './scenePieces';

/**
 * Removes a part of a main scene and closes the gap. Too short a rest at an edge is removed, too.
 */
export function removePart(
  timeline: VideoTimeline,
  scene: VideoScene,
  from: number,
  to: number,
): VideoTimeline {
  const start = from - scene.start <= LEAST_PIECE ? scene.start : from;
  const end = scene.end - to <= LEAST_PIECE ? scene.end : to;
  const hasHead = start > scene.start;
  const hasTail = end < scene.end;

  const taken = [...timeline.scenes, ...(timeline.sceneLayers ?? [])];
  const cut = sliceVideoScene(scene, start, end, freshVideoPartId(scene.id, taken));
  const tailId = hasHead ? freshVideoPartId(scene.id, [...taken, cut]) : scene.id;
  const pieces = [
    ...(hasHead ? [sliceVideoScene(scene, scene.start, start, scene.id)] : []),
    cut,
    ...(hasTail ? [sliceVideoScene(scene, end, scene.end, tailId)] : []),
  ];
  const scenes = timeline.scenes.flatMap((other) => (other === scene ? pieces : other));
  const closed = closedUp({ ...timeline, scenes }, cut, { keepPartialWords: true });
  if (!hasHead && !hasTail) return closed;
  // The scene's outer boundaries still exist, so their transitions are kept.
  const transitions = timeline.transitions.map((transition) =>
    transition.at >= end - ROUNDING_SLACK
      ? { ...transition, at: toMilliseconds(transition.at - end + start) }
      : transition,
  );
  return { ...closed, transitions };
}
