/*
 * Reduces each timeline to the fields that count for picture and sound, then compares the two
 * results structurally. For most lanes the reduction takes named fields out, so a field added to
 * the schema later counts as a difference until it is listed here. Support clips work the other
 * way round and keep just the fields that are named. The voice clean-up is judged together with
 * the voice lane, because its settings may or may not matter depending on which files the blocks
 * play.
 */
import type { VideoScene, VideoTimeline, VideoVoiceClean } from '@wemblix/schema/video';

import { without } from './editTools';

/** Whether both timelines render to the same video. Names, review marks and owners are ignored. */
export const videoRenderUnchanged = (a: VideoTimeline, b: VideoTimeline): boolean =>
  isDeepEqual(renderInputs(a), renderInputs(b));

function renderInputs(timeline: VideoTimeline) {
  const { sceneLayers, supportClips, soundEffects, voice } = timeline;
  const voiceClean = renderedVoiceClean(timeline);
  // The order matters: the timeline is spread first and the reduced lanes overwrite it.
  // `voiceClean` is taken out beforehand, or the stored one would remain when the reduced one is
  // undefined. Support clips get their defaults filled in, so a missing layer equals layer 0.
  return {
    ...without(timeline, 'title', 'steps', 'focus', 'voiceClean'),
    ...(voiceClean && { voiceClean }),
    scenes: timeline.scenes.map(renderedScene),
    ...(sceneLayers && { sceneLayers: sceneLayers.map(renderedScene) }),
    ...(supportClips && {
      supportClips: supportClips.map(({ layer = 0, start, end, artifactId, sourceIn = 0 }) => ({
        layer,
        start,
        end,
        artifactId,
        sourceIn,
      })),
    }),
    voice: voice.map((block) => without(block, 'peaks', 'sceneId')),
    captions: timeline.captions.map((caption) => without(caption, 'sceneId')),
    music: timeline.music.map((clip) => without(clip, 'name', 'peaks')),
    ...(soundEffects && { soundEffects: soundEffects.map((clip) => without(clip, 'peaks')) }),
  };
}

const renderedScene = (scene: VideoScene) => without(scene, 'name', 'thumb', 'review', 'trim');

/** The parts of the voice clean-up that are audible. Undefined if the recording is unchanged. */
function renderedVoiceClean({
  voiceClean,
  voice,
}: VideoTimeline): Partial<VideoVoiceClean> | undefined {
  if (!voiceClean) return;
  const { level, source, file, aiFile, studioArtifactId } = voiceClean;
  // With source `a`, a block that plays `b` makes the clean-up count even at level `off`. Blocks
  // on `a` or without a file don't.
  const usesOtherFile =
    Boolean(source) && voice.some((block) => block.file && block.file !== source);
  if (level === 'off' && !usesOtherFile) return;
  // A change of `aiFile` is a difference only if some block plays that file and `file` doesn't
  // name it already.
  const usesAiFile =
    source && aiFile && aiFile !== file && voice.some((block) => block.file === aiFile);
  // The studio settings count only at level `ai` and with an artifact, so leftovers from another
  // level cause no difference.
  const { studioSpans, studioMode, studioVoiceId, studioTargetLanguage } = voiceClean;
  return {
    level,
    ...(source && { source }),
    ...(file && { file }),
    ...(usesAiFile && { aiFile }),
    ...(level === 'ai' &&
      studioArtifactId && {
        studioArtifactId,
        ...(studioSpans && { studioSpans }),
        ...(studioMode && { studioMode }),
        ...(studioVoiceId && { studioVoiceId }),
        ...(studioTargetLanguage && { studioTargetLanguage }),
      }),
  };
}

/** Compares like JSON, ignoring the order of keys. Undefined properties count as missing. */
function isDeepEqual(a: unknown, b: unknown): boolean {
  if (a === b) return true;
  // `typeof null` is `object`, so null needs its own check before the members are read.
  if (typeof a !== 'object' || typeof b !== 'object' || !a || !b) return false;
  if (Array.isArray(a) || Array.isArray(b))
    return (
      Array.isArray(a) &&
      Array.isArray(b) &&
      a.length === b.length &&
      a.every((item, index) => isDeepEqual(item, b[index]))
    );
  const membersOf = (value: object) =>
    Object.entries(value).filter(([, member]) => member !== undefined);
  const members = membersOf(a);
  const others = new Map(membersOf(b));
  // With equal counts, finding each key of `a` in `b` proves that `b` has no further keys.
  return (
    members.length === others.size &&
    members.every(([key, member]) => others.has(key) && isDeepEqual(member, others.get(key)))
  );
}
