/*
 * Puts a section of an earlier timeline back into the lanes beside the main scenes. Layers,
 * effects and support clips are spliced from three stretches: the current clips before the
 * insertion point, the earlier clips of the section, and the current clips after it. Voice, music
 * and captions first make room, and then each restored part is joined with the neighbours it was
 * cut from. Such relatives are recognised by their ids, so a part must keep an id derived from its
 * original clip. Times of the earlier revision and of the current one are mixed here, and `at -
 * start` converts the first into the second.
 */
import {
  VIDEO_TIMELINE_TIME_TOLERANCE as TOLERANCE,
  type VideoCaption,
  type VideoCaptionWord,
  type VideoMusicClip,
  type VideoTimeline,
  type VideoVoiceBlock,
} from '@wemblix/schema/video';

import { cropVideoAudioPeaks } from './audioPeaks';
import {
  byStart,
  freshVideoPartId,
  isNearTime,
  isPartOf,
  LEAST_PIECE,
  lengthOf,
  ROUNDING_SLACK,
  type Span,
  toMilliseconds,
  withMember,
} from './editTools';
import type { VideoSceneEdge } from './lengthenedScene';
import { splitVideoAudio, withPeaks } from './scenePieces';
import { joinedWords, middle } from './speech';
import { spliceVideoEffects, spliceVideoLayers, spliceVideoSupport } from './splices';

/**
 * The main scenes, transitions and duration are not among these lanes, so they are left to the
 * caller.
 */
type Tracks = Pick<
  VideoTimeline,
  'voice' | 'captions' | 'music' | 'soundEffects' | 'sceneLayers' | 'supportClips'
>;

type Sound = Span & { id: string; file?: string; preset?: string } & Partial<
    Pick<VideoMusicClip, 'name' | 'gainDb' | 'duck'>
  >;

/** A section of an earlier revision, and the time at which it is inserted. */
interface Restored extends Span {
  /**
   * A time in the current timeline, while `start` and `end` are times in the earlier revision.
   * With start 4, end 6 and `at` 10, the section lands at 10 to 12.
   */
  at: number;
  /** The edge of the scene that was trimmed. */
  edge: VideoSceneEdge;
  /** The section with what is still hidden next to it. */
  cutStart: number;
  /**
   * Like `cutStart`, a time in the earlier revision. The words between `end` and this time help to
   * decide whether two word halves belong together.
   */
  cutEnd: number;
}

/**
 * Inserts a section of an earlier revision. Later clips are shifted, and clips that the cut had
 * split are rejoined.
 */
export function restoreTracks(
  timeline: VideoTimeline,
  base: VideoTimeline,
  stretch: Restored,
): Tracks {
  const { start: from, end: to, at } = stretch;
  const length = toMilliseconds(to - from);
  // For a section from 4 to 6 that is inserted at 4, current clips stay up to 4, earlier ones fill
  // 4 to 6, and current ones from 4 on move by 2.
  const spliced = <C>(clips: readonly C[] = [], baseClips: readonly C[] = []) => [
    { clips, from: 0, to: at, shift: 0 },
    { clips: baseClips, from, to, shift: at - from },
    { clips, from: at, to: Number.POSITIVE_INFINITY, shift: length },
  ];
  // A lane is returned if either revision has it, even an empty one. If neither has it, it stays
  // absent instead of becoming an empty list.
  const has = (lane: 'soundEffects' | 'sceneLayers' | 'supportClips') =>
    timeline[lane] ?? base[lane];

  // Both are restored before the layers, because `spliceVideoLayers` takes them and its result
  // stands in for them.
  const voice = restoredSounds(timeline.voice, base.voice, stretch, isSameVoice);
  const captions = restoredCaptions(timeline.captions, base.captions, stretch);
  return {
    music: restoredSounds(timeline.music, base.music, stretch, isSameMusic),
    ...(has('sceneLayers')
      ? spliceVideoLayers(spliced(timeline.sceneLayers, base.sceneLayers), timeline.scenes, {
          voice,
          captions,
        })
      : { voice, captions }),
    ...(has('soundEffects') && {
      soundEffects: spliceVideoEffects(
        spliced(
          timeline.soundEffects,
          withCurrentMix(base.soundEffects, timeline.soundEffects, stretch),
        ),
      ),
    }),
    ...(has('supportClips') && {
      supportClips: spliceVideoSupport(spliced(timeline.supportClips, base.supportClips)),
    }),
  };
}

/**
 * Name and volume may have been changed since the cut, so they are those of the remaining parts.
 */
function withCurrentMix<C extends Sound>(
  baseClips: readonly C[] = [],
  clips: readonly C[] = [],
  { at, edge }: Restored,
): C[] {
  return baseClips.map((base) => {
    // If the earlier revision has both `m` and `m-part-1`, the current `m-part-1` belongs to its
    // own original and must not lend its mix to `m`. A different file or preset means that the
    // sound was replaced, so its mix doesn't apply either.
    const parts = clips.filter(
      ({ id, file, preset }) =>
        (id === base.id || !baseClips.some((other) => other.id === id)) &&
        isPartOf(id, base.id) &&
        file === base.file &&
        preset === base.preset,
    );
    // The span of zero length finds parts that reach or cross the insertion point. Sorted by
    // start, the part that ends there precedes the one that begins there, which the choice by edge
    // relies on.
    const touching = parts.filter((clip) => covers(clip, { start: at, end: at })).sort(byStart);
    // If two parts meet there, the one in the trimmed scene counts.
    const part = touching.at(edge === 'end' ? 0 : -1) ?? parts[0];
    // Nothing is left of this clip, so the mix of the earlier revision is the only one there is.
    if (!part) return base;
    const named = withMember(base, 'name', part.name);
    return withMember(withMember(named, 'gainDb', part.gainDb), 'duck', part.duck);
  });
}

const isSameVoice = (a: VideoVoiceBlock, b: VideoVoiceBlock) =>
  a.text === b.text && (a.gainDb ?? 0) === (b.gainDb ?? 0);

/**
 * The restored clip already has the mix of one remaining part. If the part on the other side has a
 * different volume, it is not joined, so its own setting survives.
 */
const isSameMusic = (a: VideoMusicClip, b: VideoMusicClip) =>
  a.preset === b.preset && a.gainDb === b.gainDb && a.duck === b.duck && a.name === b.name;

/** Makes room for the inserted section: shifts items after it and extends items that span it. */
function withRoom<T extends Span>(item: T, { start: from, end: to, at }: Restored): T {
  // With a section of 2 inserted at 4, an item from 1 to 3 stays and one from 5 to 7 moves to 7 to
  // 9. An item from 3 to 6, with more than LEAST_PIECE on both sides, grows to 3 to 8. An item
  // that reaches over by no more than LEAST_PIECE goes to the side of its middle instead of being
  // stretched.
  const length = to - from;
  const isBefore = item.end <= at + LEAST_PIECE && middle(item) <= at;
  if (isBefore) return item;
  const isLater = item.start >= at - LEAST_PIECE && middle(item) > at;
  return {
    ...item,
    start: isLater ? toMilliseconds(item.start + length) : item.start,
    end: toMilliseconds(item.end + length),
  };
}

/** The restored part of an earlier clip or word, at its new position. */
function restoredPart(item: Span, { start: from, end: to, at }: Restored): Span | undefined {
  const start = Math.max(from, item.start);
  const end = Math.min(to, item.end);
  // A clip or word that lies wholly in the section is kept however short it is. A cropped rest
  // must be longer than the tolerance, or slivers would appear at the edges.
  const isWhole = start === item.start && end === item.end;
  if (end - start <= (isWhole ? 0 : TOLERANCE)) return;
  return { start: toMilliseconds(start + at - from), end: toMilliseconds(end + at - from) };
}

function restoredSounds<C extends VideoVoiceBlock | VideoMusicClip>(
  clips: readonly C[],
  baseClips: readonly C[],
  stretch: Restored,
  isSame: (a: C, b: C) => boolean,
): C[] {
  const { start: from, at } = stretch;
  // Splitting at the insertion point comes first, so that the sound after it moves along instead
  // of one longer clip playing on into the section.
  let lane = splitVideoAudio(clips, at, at).map((clip) => withRoom(clip, stretch));
  // The mix is looked up in `clips` and not in `lane`, whose later clips have already moved away
  // from `at`.
  for (const base of withCurrentMix(baseClips, clips, stretch)) {
    const part = restoredPart(base, stretch);
    if (!part) continue;
    // A clip from 2 to 8 with `in` 1, restored from 4 on, continues at source time 3. A clip that
    // begins inside the section keeps its own `in`.
    const inPoint = toMilliseconds((base.in ?? 0) + Math.max(0, from - base.start));
    // A block with neither file nor preset has no source position, so meeting in time is enough to
    // join it.
    const isSound = base.file !== undefined || ('preset' in base && base.preset !== undefined);
    // A neighbour must also fit in source time. A clip from 0 to 4 with `in` 0 leads into a part
    // at 4 whose in point is 4. With `in` 1 it would end at source time 5 and stay separate.
    const neighbours = lane.filter((clip) => {
      if (!isPartOf(clip.id, base.id) || clip.file !== base.file || !isSame(clip, base))
        return false;
      const clipIn = clip.in ?? 0;
      const leads =
        isNearTime(clip.end, part.start) &&
        (!isSound || isNearTime(clipIn + lengthOf(clip), inPoint));
      const follows =
        isNearTime(clip.start, part.end) &&
        (!isSound || isNearTime(clipIn, inPoint + lengthOf(part)));
      return leads || follows;
    });
    const [first] = neighbours;
    // The neighbours leave the lane before the id is checked, because the joined clip replaces
    // them and may take over their id.
    lane = lane.filter((clip) => !neighbours.includes(clip));
    const isTaken = lane.some(({ id }) => id === base.id);
    // Without neighbours the part is added on its own, unless the clip with the original id
    // already covers its place. Adding it then would lay the same sound over itself.
    if (first) {
      const whole = isTaken ? { ...base, id: first.id } : base;
      lane.push(joinedSound(whole, { ...part, in: inPoint }, neighbours, at - from));
    } else if (!lane.some((clip) => clip.id === base.id && covers(clip, part))) {
      const id = isTaken ? freshVideoPartId(base.id, lane) : base.id;
      lane.push(soundPart(base, id, part, inPoint));
    }
  }
  return lane.sort(byStart);
}

const unionOf = (spans: readonly Span[]): Span => ({
  start: Math.min(...spans.map(({ start }) => start)),
  end: Math.max(...spans.map(({ end }) => end)),
});

const covers = (clip: Span, part: Span) =>
  clip.start <= part.start + ROUNDING_SLACK && clip.end >= part.end - ROUNDING_SLACK;

/** Joins a restored part with the adjacent clips that it was cut from. */
function joinedSound<C extends VideoVoiceBlock | VideoMusicClip>(
  base: C,
  part: Span & { in: number },
  neighbours: readonly C[],
  shift: number,
): C {
  const { start, end } = unionOf([part, ...neighbours]);
  const whole = {
    start: toMilliseconds(base.start + shift),
    end: toMilliseconds(base.end + shift),
  };
  // Once the pieces fill the original span again, the original clip is returned, with its full
  // peaks and its own `in`.
  if (isNearTime(start, whole.start) && isNearTime(end, whole.end)) return { ...base, ...whole };
  // The in point moves back by as much as the start does: a part at 4 with in point 5, joined with
  // a neighbour that starts at 1, gets in point 2.
  const inPoint = Math.max(0, toMilliseconds(part.in - (part.start - start)));
  return soundPart(base, neighbours[0]?.id ?? base.id, { start, end }, inPoint);
}

function soundPart<C extends VideoVoiceBlock | VideoMusicClip>(
  base: C,
  id: string,
  { start, end }: Span,
  inPoint: number,
): C {
  // The peaks begin at the clip's own `in`, so the crop offset is relative to that and not to the
  // start of the file.
  const peaks = cropVideoAudioPeaks(base, inPoint - (base.in ?? 0), end - start);
  const part = withPeaks({ ...base, id, start, end }, peaks);
  return inPoint || base.in !== undefined ? { ...part, in: inPoint } : part;
}

function restoredCaptions(
  captions: readonly VideoCaption[],
  baseCaptions: readonly VideoCaption[],
  stretch: Restored,
): VideoCaption[] {
  // Captions are not split at the insertion point. One that spans it grows, while its words are
  // placed one by one.
  let lane = captions.map((caption) => {
    const moved = withRoom(caption, stretch);
    const words = caption.words?.map((word) => withRoom(word, stretch));
    return words ? { ...moved, words } : moved;
  });
  for (const base of baseCaptions) {
    const place = restoredPart(base, stretch);
    if (!place) continue;
    const words = base.words?.flatMap((word) => {
      const wordPlace = restoredPart(word, stretch);
      return wordPlace ? { ...word, ...wordPlace } : [];
    });
    // A caption with word times needs at least one word in the section. Otherwise its text would
    // appear without belonging to any speech there.
    if (base.words?.length && !words?.length) continue;
    const text = words?.length ? joinedWords(words) : base.text;
    const part = { ...base, ...place, words, text };

    const touching = lane.filter(
      (caption) =>
        isPartOf(caption.id, base.id) &&
        caption.start <= place.end + ROUNDING_SLACK &&
        caption.end >= place.start - ROUNDING_SLACK,
    );
    // A touching caption without words takes precedence and is extended alone, and the other
    // touching captions stay as they are.
    const written = touching.find((caption) => !caption.words?.length);
    const relatives = written ? [written] : touching;
    const joined = joinedCaption(part, relatives, base, stretch);
    // If joining fails, the relatives stay in the lane and the part becomes a caption of its own,
    // with a fresh id if the original one is in use.
    if (joined) lane = lane.filter((caption) => !relatives.includes(caption));
    const isTaken = lane.some(({ id }) => id === base.id);
    lane.push(joined ?? { ...part, id: isTaken ? freshVideoPartId(base.id, lane) : base.id });
  }
  return lane.sort(byStart);
}

/**
 * A caption without word times was written by hand, so it keeps its text. Undefined if the words
 * would overlap, for example because their scene was moved.
 */
function joinedCaption(
  part: VideoCaption,
  relatives: readonly VideoCaption[],
  base: VideoCaption,
  stretch: Restored,
): VideoCaption | undefined {
  const [first] = relatives;
  if (!first) return;
  const all = [part, ...relatives];
  // The first relative is the basis, so the joined caption keeps its current id and other fields.
  // Only its span grows.
  const longer = { ...first, ...unionOf(all) };
  if (!first.words?.length) return longer;
  const words = joinedCutWords(
    all.flatMap((piece) => piece.words ?? []).sort(byStart),
    base.words ?? [],
    stretch,
  );
  const isInOrder = words.every(
    ({ start }, index) => start >= (words[index - 1]?.end ?? start) - TOLERANCE,
  );
  return isInOrder ? { ...longer, words, text: joinedWords(words) } : undefined;
}

/** Rejoins words that an edge of the restored section had cut. */
function joinedCutWords(
  words: readonly VideoCaptionWord[],
  baseWords: readonly VideoCaptionWord[],
  { start: from, end: to, at, cutStart, cutEnd }: Restored,
): VideoCaptionWord[] {
  // Times at which halves can meet in the new timeline, each with the adjoining hidden stretch in
  // earlier times. A section from 4 to 6 inserted at 10 has these joints at 10 and 12.
  const edges = [
    { time: at, start: cutStart, end: from },
    { time: at + to - from, start: to, end: cutEnd },
  ];
  /** Whether the word and the one before it, which has the same text, were originally one. */
  const continues = ({ text, start }: VideoCaptionWord) =>
    edges.some((edge) => {
      const isAtEdge = (word: VideoCaptionWord) =>
        word.text === text &&
        word.start <= edge.end + TOLERANCE &&
        word.end >= edge.start - TOLERANCE;
      // Two earlier words with the same text at this edge, as in "no no", were separate words and
      // must not be merged. A single one was cut in two.
      return Math.abs(start - edge.time) <= LEAST_PIECE && baseWords.filter(isAtEdge).length < 2;
    });
  const joined: VideoCaptionWord[] = [];
  for (const word of words) {
    const last = joined.at(-1);
    const gap = last ? word.start - last.end : Number.POSITIVE_INFINITY;
    // Words with the same text that overlap are merged in any case. If they merely touch, they
    // must also continue each other at an edge. A real gap keeps them apart.
    const isRest = gap < -ROUNDING_SLACK || (gap <= ROUNDING_SLACK && continues(word));
    // The end is changed in place, which is why words are pushed as copies.
    if (last?.text === word.text && isRest) last.end = Math.max(last.end, word.end);
    else joined.push({ ...word });
  }
  return joined;
}
