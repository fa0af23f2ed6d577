/*
 * Decides how much of a rendered preview survives an edit. One path compares the timelines before
 * and after to choose the layers to play live. The other strips the live layers from both
 * timelines, compares what is left, and otherwise tries to explain the difference by scene
 * deletions alone, cutting the same sections out of the preview's spans. A layer must be stripped
 * from both sides alike, or its edits would count as changes to the rendered picture or sound.
 */
import type { VideoLiveLayers, VideoMix, VideoTimeline } from '@wemblix/schema/video';

import { overlaps, without } from './editTools';
import { cutVideoPreviewSpans, type VideoPreviewSpans } from './previewSpans';
import { videoRenderUnchanged } from './renderInputs';
import { deleteVideoScene } from './sceneDeletion';

// A rendered preview can often be reused after an edit: layers that it doesn't contain are played
// live on top, and deleted scenes are skipped.

export const VIDEO_EDITOR_BASE_MARKER = 'wemblix-editor-base-captions-fx-v1';
export const VIDEO_LAYERED_BASE_MARKER = 'wemblix-editor-base-layers-v2';
export const VIDEO_VOICE_GAIN_BASE_MARKER = 'wemblix-editor-base-voice-gain-v3';

interface AddedSound {
  preset?: string;
  artifactId?: string;
}
const isPlayable = ({ preset, artifactId }: AddedSound) => Boolean(preset || artifactId);

/** Removes everything that is played live, which leaves what the preview contains. */
function bakedTimeline(timeline: VideoTimeline, live: VideoLiveLayers | undefined): VideoTimeline {
  if (!live) return timeline;
  // The timeline and its mix are copied separately, because the deletions below would otherwise
  // change the caller's objects.
  const baked = { ...timeline };
  const mix: VideoMix = { ...timeline.mix };
  if (live.voiceGain || live.music || live.soundEffects) delete mix.manualGain;
  if (live.voiceGain) {
    delete mix.voiceGainDb;
    baked.voice = timeline.voice.map((block) => without(block, 'gainDb'));
  }
  // An empty mix is dropped, so a timeline whose mix held nothing but live settings compares like
  // one without a mix.
  if (Object.keys(mix).length) baked.mix = mix;
  else delete baked.mix;
  if (live.captions) {
    baked.captions = [];
    delete baked.captionStyle;
  }
  // Clips with neither preset nor artifact stay in and still take part in the comparison.
  if (live.music) baked.music = timeline.music.filter((clip) => !isPlayable(clip));
  if (live.cutaways) delete baked.supportClips;
  if (live.soundEffects)
    baked.soundEffects = (timeline.soundEffects ?? []).filter((clip) => !isPlayable(clip));
  const { voiceClean } = timeline;
  // A voiceClean of level 'ai' without a studio artifact stays in, even if the voice is live.
  if (live.voice && (voiceClean?.level === 'off' || voiceClean?.studioArtifactId))
    delete baked.voiceClean;
  return baked;
}

/** Whether voice gain can be applied live to a preview that was rendered without any. */
export function canAdoptVideoVoiceGain(
  { mix, voice, music, soundEffects = [], scenes, sceneLayers = [] }: VideoTimeline,
  liveLayers: VideoLiveLayers | undefined,
): boolean {
  // A block with its own file that overlaps an audible main scene rules out live gain.
  const speaksOver = (block: VideoTimeline['voice'][number]) =>
    block.file !== undefined &&
    scenes.some((scene) => scene.audio && !scene.gap && overlaps(scene, block));
  // Music and effects must both be live already, no voice gain may be set yet, and voice blocks
  // must follow each other without overlap. A gain of 0 counts as none.
  return (
    Boolean(liveLayers?.music && liveLayers.soundEffects) &&
    !mix?.voiceGainDb &&
    !voice.some(({ gainDb }) => gainDb) &&
    [...music, ...soundEffects].every(isPlayable) &&
    !sceneLayers.some(({ audio }) => audio) &&
    voice.every((block, index) => block.start >= (voice[index - 1]?.end ?? 0)) &&
    !voice.some(speaksOver)
  );
}

export interface VideoPreview {
  previewArtifactId?: string | null;
  liveLayers?: VideoLiveLayers;
  spans?: VideoPreviewSpans | null;
  /** Rendered before layers were separated. */
  legacy?: boolean;
}

/** The layers to play live so that the preview of `before` can be reused for `after`. */
export function videoPreviewLayersForEdit(
  before: VideoTimeline,
  after: VideoTimeline,
  { previewArtifactId, liveLayers: live, spans, legacy }: VideoPreview,
): VideoLiveLayers | undefined {
  const awaitsAi = before.voiceClean?.level === 'ai' && !before.voiceClean.studioArtifactId;
  const studio = after.voiceClean;
  // The studio voice must belong to this very preview. The Boolean check keeps two missing ids
  // from counting as a match.
  const hasStudioVoice =
    !awaitsAi &&
    studio?.level === 'ai' &&
    Boolean(studio.studioArtifactId && previewArtifactId) &&
    studio.studioPreviewArtifactId === previewArtifactId;
  const voice = Boolean(live?.voice) || hasStudioVoice;
  const voiceGain =
    Boolean(live?.voiceGain) ||
    (!legacy && canAdoptVideoVoiceGain(before, live) && hasNewVoiceGain(before, after));

  // Here just voice and voice gain can become live; the other layers keep their state. An empty
  // list of spans takes this path too.
  if (legacy || spans) {
    const isNew = (voice && !live?.voice) || (voiceGain && !live?.voiceGain);
    if (!isNew) return live;
    return liveLayers({
      captions: live?.captions,
      soundEffects: live?.soundEffects,
      music: live?.music,
      cutaways: live?.cutaways,
      voice,
      voiceGain,
    });
  }
  // If the earlier timeline already had a playable clip, the preview may contain it, and playing
  // the layer live would double the sound.
  const isNewlyPlayable = (clips: AddedSound[] = [], earlier: AddedSound[] = []) =>
    clips.some(isPlayable) && !earlier.some(isPlayable);
  const layers = {
    captions:
      live?.captions ||
      (Boolean(after.captions.length || after.captionStyle) && !hasVisibleCaption(before)),
    soundEffects: live?.soundEffects || isNewlyPlayable(after.soundEffects, before.soundEffects),
    music: live?.music || isNewlyPlayable(after.music, before.music),
    cutaways:
      live?.cutaways || (Boolean(after.supportClips?.length) && !before.supportClips?.length),
    voice,
    voiceGain,
  };
  return Object.values(layers).some(Boolean) ? liveLayers(layers) : undefined;
}

type Layers = { [Layer in keyof VideoLiveLayers]?: boolean };

/**
 * Captions and sound effects are always present as booleans, the other layers just when live:
 * music alone gives { captions: false, soundEffects: false, music: true }.
 */
const liveLayers = ({ captions = false, soundEffects = false, ...others }: Layers) => ({
  captions,
  soundEffects,
  ...(Object.fromEntries(Object.entries(others).filter(([, isLive]) => isLive)) as Layers),
});

/**
 * Blocks are compared by index, not by id.
 */
const hasNewVoiceGain = (before: VideoTimeline, after: VideoTimeline) =>
  before.mix?.voiceGainDb !== after.mix?.voiceGainDb ||
  after.voice.some(({ gainDb }, index) => gainDb !== before.voice[index]?.gainDb);

/**
 * A caption's own style wins over the timeline's, and without either it counts as visible.
 */
const hasVisibleCaption = ({ captions, captionStyle }: VideoTimeline) =>
  captions.some(({ style }) => style?.visible ?? captionStyle?.visible ?? true);

/**
 * The spans of a preview of `before` that show `after`. Null: the whole preview can be reused.
 * False: a new preview must be rendered.
 */
export function videoDraftAfter(
  before: VideoTimeline,
  spans: VideoPreviewSpans | null | undefined,
  after: VideoTimeline,
  liveLayers?: VideoLiveLayers,
): VideoPreviewSpans | null | false {
  const shown = bakedTimeline(before, liveLayers);
  const wanted = bakedTimeline(after, liveLayers);
  if (videoRenderUnchanged(shown, wanted)) return spans ? [...spans] : null;
  // Deletions must leave at least one scene and fewer than before, so any other difference needs a
  // new render.
  if (!wanted.scenes.length || wanted.scenes.length >= shown.scenes.length) return false;

  const kept = new Set(wanted.scenes.map(({ id }) => id));
  let draft: VideoPreviewSpans = spans ? [...spans] : [[0, shown.duration]];
  let current = shown;
  for (const { id } of shown.scenes) {
    // Looked up in the current state, not in the first one, because earlier deletions may have
    // moved the scene or removed it.
    const scene = current.scenes.find((other) => other.id === id);
    if (kept.has(id) || !scene) continue;
    // The cut comes before the deletion, since the scene's times refer to the timeline that the
    // draft still shows.
    draft = cutVideoPreviewSpans(draft, scene.start, scene.end);
    const closed = deleteVideoScene(current, id, true);
    if (!closed) return false;
    current = closed;
  }
  // Replaying the deletions must lead exactly to the wanted timeline. If a caption that isn't live
  // changed as well, the result is false.
  return draft.length > 0 && videoRenderUnchanged(current, wanted) && draft;
}
