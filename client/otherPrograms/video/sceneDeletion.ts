/*
 * Deletes a main scene, either by taking its time out of the lanes or by leaving a blank scene in
 * its place. When the gap is closed, one mapping of times serves scenes, transitions, focus,
 * sounds and captions, while layers, support clips and effects are spliced from the stretches
 * before and after the scene. Sounds also need a new source position if they lose their beginning.
 * `deleteVideoScene` normalizes the result, but `closedUp` returns it raw and expects a scene
 * object that is in the timeline.
 */
import {
  VIDEO_TIMELINE_TIME_TOLERANCE as TOLERANCE,
  type VideoCaption,
  type VideoMusicClip,
  type VideoScene,
  type VideoTimeline,
  type VideoVoiceBlock,
} from '@wemblix/schema/video';

import { cropVideoAudioPeaks } from './audioPeaks';
import { isSameTime, lengthOf, type Span, toMilliseconds } from './editTools';
import { normalizedTimeline } from './normalizedTimeline';
import { detachSceneVoice, splitVideoAudio, videoSceneVoice, withPeaks } from './scenePieces';
import { joinedWords, middle } from './speech';
import { spliceVideoEffects, spliceVideoLayers, spliceVideoSupport } from './splices';

/**
 * These options have an effect only if the gap is closed.
 */
export interface VideoDeletionOptions {
  /** Keeps the rest of words that overlap the deleted section. */
  keepPartialWords?: boolean;
}

/**
 * Deletes a main scene. With `closeUp`, later clips in every lane move up. Otherwise the scene
 * stays as a blank one, and its audio moves to the voice lane.
 */
export function deleteVideoScene(
  timeline: VideoTimeline,
  sceneId: string,
  closeUp: boolean,
  options: VideoDeletionOptions = {},
): VideoTimeline | null {
  const scene = timeline.scenes.find(({ id }) => id === sceneId);
  if (!scene) return null;
  return normalizedTimeline(
    timeline,
    closeUp ? closedUp(timeline, scene, options) : blanked(timeline, scene),
  );
}

function blanked(timeline: VideoTimeline, scene: VideoScene): VideoTimeline | null {
  // The audio is detached while the scene still has its source. If that isn't possible, the
  // deletion is given up.
  const voice = detachSceneVoice(timeline, scene);
  if (!voice) return null;
  // Just these fields survive, which makes the scene blank. Its times stay, so nothing after it
  // has to move.
  const { id, name, start, end } = scene;
  const scenes = timeline.scenes.map((other) =>
    other === scene ? { id, name, start, end } : other,
  );
  return { ...timeline, scenes, voice };
}

/** Removes the time of a main scene from all lanes. The result still needs `normalizedTimeline`. */
export function closedUp(
  timeline: VideoTimeline,
  scene: VideoScene,
  { keepPartialWords = false }: VideoDeletionOptions = {},
): VideoTimeline {
  const { start, end } = scene;
  const length = lengthOf(scene);
  // For a scene from 4 to 6, the time 3 stays, 5 becomes 4 and 9 becomes 7. Times up to the
  // tolerance after the end also collapse to the start, so a clip that overshoots slightly leaves
  // no sliver.
  const closedTime = (time: number) => {
    if (time <= start) return time;
    return time <= end + TOLERANCE ? start : toMilliseconds(time - length);
  };
  const closed = <T extends Span>(item: T): T => ({
    ...item,
    start: closedTime(item.start),
    end: closedTime(item.end),
  });

  // The index is taken before the scene is filtered out. From that position on, the remaining
  // scenes are the later ones, so rounding of times can't put a scene on the wrong side.
  const index = timeline.scenes.indexOf(scene);
  const scenes = timeline.scenes
    .filter((other) => other !== scene)
    .map((other, position) => (position < index ? other : closed(other)));
  const stretches = <C>(clips: readonly C[]) => [
    { clips, from: 0, to: start, shift: 0 },
    { clips, from: end, to: Number.POSITIVE_INFINITY, shift: -length },
  ];

  // The scene's own speech is deleted with it and must not be cropped like other blocks.
  const own = new Set(videoSceneVoice(timeline, scene));
  const voice = closedSounds(
    timeline.voice.filter((block) => !own.has(block)),
    scene,
    closed,
  );
  const captions = timeline.captions.flatMap(
    (caption) => closedCaption(caption, scene, closed, keepPartialWords) ?? [],
  );
  const { sceneLayers, supportClips, soundEffects, focus } = timeline;
  // Transitions at either boundary are dropped with the scene, so a caller that keeps these
  // boundaries must restore them. Without scenes the duration is 0.
  return {
    ...timeline,
    scenes,
    duration: scenes.at(-1)?.end ?? 0,
    transitions: timeline.transitions
      .filter(({ at }) => !isSameTime(at, start) && !isSameTime(at, end))
      .map((transition) => ({ ...transition, at: closedTime(transition.at) })),
    music: closedSounds(timeline.music, scene, closed),
    ...(sceneLayers
      ? spliceVideoLayers(stretches(sceneLayers), scenes, { voice, captions })
      : { voice, captions }),
    ...(supportClips && { supportClips: spliceVideoSupport(stretches(supportClips)) }),
    ...(soundEffects && { soundEffects: spliceVideoEffects(stretches(soundEffects)) }),
    ...(focus && { focus: { ...focus, at: closedTime(focus.at) } }),
  };
}

type Close = <T extends Span>(item: T) => T;

/** Cuts a section out of all audio clips. Each clip continues at its correct source time. */
function closedSounds<C extends VideoVoiceBlock | VideoMusicClip>(
  clips: readonly C[],
  cut: Span,
  close: Close,
): C[] {
  return splitVideoAudio(clips, cut.start, cut.end).flatMap((clip) => {
    const closed = close(clip);
    const length = lengthOf(closed);
    if (length <= TOLERANCE) return [];
    // An unchanged length means that the clip lay outside the cut, so its peaks and source
    // position still fit.
    if (toMilliseconds(length) === toMilliseconds(lengthOf(clip))) return closed;
    // Only a clip that began inside the cut loses its beginning. With a cut from 4 to 6, a clip
    // from 5 to 8 loses 1, ends up at 4 to 6 and starts 1 later in its source. A clip that merely
    // ends inside keeps its source position.
    const beganInside = clip.start >= cut.start - TOLERANCE && clip.start < cut.end;
    const offset = beganInside ? cut.end - clip.start : 0;
    const cropped = withPeaks(closed, cropVideoAudioPeaks(clip, offset, length));
    const isSound = clip.file !== undefined || ('preset' in clip && clip.preset !== undefined);
    return beganInside && isSound
      ? { ...cropped, in: toMilliseconds((clip.in ?? 0) + offset) }
      : cropped;
  });
}

function closedCaption(
  caption: VideoCaption,
  cut: Span,
  close: Close,
  keepPartialWords: boolean,
): VideoCaption | undefined {
  const closed = close(caption);
  if (!caption.words?.length) return lengthOf(closed) > TOLERANCE ? closed : undefined;
  const words = caption.words
    .filter((word) => {
      if (keepPartialWords) return lengthOf(close(word)) > TOLERANCE;
      // A word belongs to the side on which its middle lies. With a cut from 4 to 6, a word from
      // 5.9 to 6.3 stays and is then shortened to 4 to 4.3.
      return middle(word) < cut.start || middle(word) >= cut.end;
    })
    .map(close);
  const [first] = words;
  const last = words.at(-1);
  // A caption that has lost all its words is dropped, even if some of its time remains.
  if (!first || !last) return;
  // No word was lost, so the text stays as written instead of being rebuilt from the words.
  if (words.length === caption.words.length) return { ...closed, words };
  // Without partial words the caption shrinks to the words that are left, so it isn't shown during
  // speech it no longer contains.
  const span = keepPartialWords ? closed : { start: first.start, end: last.end };
  return { ...closed, start: span.start, end: span.end, words, text: joinedWords(words) };
}
