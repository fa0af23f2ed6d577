/*
 * Puts a section of an earlier revision back into a timeline, lane by lane, so that no seam stays
 * where the cut was. Sound effects, scene layers and support clips are spliced from three runs of
 * clips. Voice, music and captions take a longer path: withRoom opens a gap in the current lane,
 * restoredPart moves each earlier item into it, and pieces of one item that meet there become one
 * again. Voice and captions are done before the layers, as spliceVideoLayers takes them.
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
} from './editTools';
import { splitVideoAudio, withPeaks } from './scenePieces';
import { joinedWords, middle } from './speech';
import { spliceVideoEffects, spliceVideoLayers, spliceVideoSupport } from './splices';

type Tracks = Pick<
  VideoTimeline,
  'voice' | 'captions' | 'music' | 'soundEffects' | 'sceneLayers' | 'supportClips'
>;

/** A section of an earlier revision, and the time at which it is inserted. */
interface Restored extends Span {
  /**
   * Counts on the clock of the current timeline, while start and end count on that of the earlier
   * revision; at - from converts between the two.
   */
  at: number;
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
  // With a section 10–13 inserted at 4, current clips keep their times up to 4, earlier ones move
  // by -6 to 4–7, and current ones from 4 on move by 3.
  const spliced = <C>(clips: readonly C[] = [], baseClips: readonly C[] = []) => [
    { clips, from: 0, to: at, shift: 0 },
    { clips: baseClips, from, to, shift: at - from },
    { clips, from: at, to: Number.POSITIVE_INFINITY, shift: length },
  ];
  // A lane that neither revision has stays absent from the result instead of becoming an empty
  // list.
  const has = (lane: 'soundEffects' | 'sceneLayers' | 'supportClips') =>
    timeline[lane] ?? base[lane];

  const voice = restoredSounds(timeline.voice, base.voice, stretch, (a, b) => a.text === b.text);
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
      soundEffects: spliceVideoEffects(spliced(timeline.soundEffects, base.soundEffects)),
    }),
    ...(has('supportClips') && {
      supportClips: spliceVideoSupport(spliced(timeline.supportClips, base.supportClips)),
    }),
  };
}

/**
 * joinedSound takes its settings from the earlier clip, so a clip whose gain or ducking has
 * changed since must not match, or joining would undo the change.
 */
const isSameMusic = (a: VideoMusicClip, b: VideoMusicClip) =>
  a.preset === b.preset && a.gainDb === b.gainDb && a.duck === b.duck && a.name === b.name;

/** Makes room for the inserted section: shifts items after it and extends items that span it. */
function withRoom<T extends Span>(item: T, { start: from, end: to, at }: Restored): T {
  const length = to - from;
  // The middle decides for an item with an edge within a millisecond of the insertion time. With 3
  // seconds inserted at 4, an item 4–6 moves to 7–9, while 2–6 grows to 2–9.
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
  const isWhole = start === item.start && end === item.end;
  // An uncut item is kept at any positive length, but a remnant within the tolerance is dropped.
  // An item 9–12 in a section 10–13 inserted at 4 is cut to 10–12 and placed at 4–6.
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
  // Split first, because withRoom would stretch a clip that still spans the insertion time, and it
  // would then fill the gap itself.
  let lane = splitVideoAudio(clips, at, at).map((clip) => withRoom(clip, stretch));
  for (const base of baseClips) {
    const part = restoredPart(base, stretch);
    if (!part) continue;
    const inPoint = toMilliseconds((base.in ?? 0) + Math.max(0, from - base.start));
    // A block with neither file nor preset has no source position to compare, so meeting in time
    // is enough for it.
    const isSound = base.file !== undefined || ('preset' in base && base.preset !== undefined);
    // Say a clip 9–14 with in 1 lost 10–13, which returns at 4. Its pieces now lie at 3–4 with in
    // 1 and 7–8 with in 5, and the part at 4–7 has in 2. Both are neighbours, as 1 + 1 = 2 and 2 +
    // 3 = 5.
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
    if (first) {
      const joined = joinedSound(base, { ...part, in: inPoint }, neighbours, at - from);
      lane = lane.filter((clip) => !neighbours.includes(clip));
      lane.push(joined);
    } else if (!lane.some((clip) => clip.id === base.id && covers(clip, part))) {
      // The id can belong to a piece that doesn't touch this part or differs in its settings; the
      // part then needs an id of its own.
      const isTaken = lane.some(({ id }) => id === base.id);
      const id = isTaken ? freshVideoPartId(base.id, lane) : base.id;
      lane.push(soundPart(base, id, part, inPoint));
    }
  }
  return lane.sort(byStart);
}

const covers = (clip: Span, part: Span) =>
  clip.start <= part.start + ROUNDING_SLACK && clip.end >= part.end - ROUNDING_SLACK;

/** Joins a restored part with the adjacent clips that it was cut from. */
function joinedSound<C extends VideoVoiceBlock | VideoMusicClip>(
  base: C,
  part: Span & { in: number },
  neighbours: readonly C[],
  shift: number,
): C {
  const start = Math.min(part.start, ...neighbours.map((clip) => clip.start));
  const end = Math.max(part.end, ...neighbours.map((clip) => clip.end));
  const whole = {
    start: toMilliseconds(base.start + shift),
    end: toMilliseconds(base.end + shift),
  };
  // The full extent is back, so the earlier clip returns with its own id, source position and
  // peaks, not with values worked out from rounded times.
  if (isNearTime(start, whole.start) && isNearTime(end, whole.end)) return { ...base, ...whole };
  // A neighbour in front moves the source back too: a part at 4 with in 2, joined from 3 on, gets
  // in 1.
  const inPoint = Math.max(0, toMilliseconds(part.in - (part.start - start)));
  return soundPart(base, neighbours[0]?.id ?? base.id, { start, end }, inPoint);
}

function soundPart<C extends VideoVoiceBlock | VideoMusicClip>(
  base: C,
  id: string,
  { start, end }: Span,
  inPoint: number,
): C {
  const peaks = cropVideoAudioPeaks(base, inPoint - (base.in ?? 0), end - start);
  const part = withPeaks({ ...base, id, start, end }, peaks);
  return inPoint || base.in !== undefined ? { ...part, in: inPoint } : part;
}

function restoredCaptions(
  captions: readonly VideoCaption[],
  baseCaptions: readonly VideoCaption[],
  stretch: Restored,
): VideoCaption[] {
  // Captions are not split, so one that spans the insertion time grows across it, while its words
  // are moved one by one.
  let lane = captions.map((caption) => {
    const moved = withRoom(caption, stretch);
    const words = caption.words?.map((word) => withRoom(word, stretch));
    return words ? { ...moved, words } : moved;
  });
  for (const base of baseCaptions) {
    const part = restoredPart(base, stretch);
    if (!part) continue;
    const words = base.words?.flatMap((word) => {
      const place = restoredPart(word, stretch);
      return place ? { ...word, ...place } : [];
    });
    // A caption with timed words is skipped when none of them reaches into the section.
    if (base.words?.length && !words?.length) continue;
    // Overlap counts as well as touching, since a caption that withRoom has stretched already
    // covers the place of the part.
    const relatives = lane.filter(
      (caption) =>
        isPartOf(caption.id, base.id) &&
        caption.start <= part.end + ROUNDING_SLACK &&
        caption.end >= part.start - ROUNDING_SLACK,
    );
    lane = lane.filter((caption) => !relatives.includes(caption));
    lane.push(joinedCaption({ ...base, ...part, words }, relatives, base, stretch, lane));
  }
  return lane.sort(byStart);
}

function joinedCaption(
  part: VideoCaption,
  relatives: readonly VideoCaption[],
  base: VideoCaption,
  stretch: Restored,
  others: readonly VideoCaption[],
): VideoCaption {
  const [first] = relatives;
  const isTaken = others.some(({ id }) => id === part.id);
  // The current caption wins over the restored one, so its id and other settings outlast the join;
  // only times, words and text are worked out anew.
  const kept = first ?? { ...part, id: isTaken ? freshVideoPartId(part.id, others) : part.id };
  const all = [part, ...relatives];
  const caption = {
    ...kept,
    start: Math.min(...all.map(({ start }) => start)),
    end: Math.max(...all.map(({ end }) => end)),
  };
  const words = all.flatMap((piece) => piece.words ?? []).sort(byStart);
  if (!words.length) return caption;
  const joined = joinedCutWords(words, base.words ?? [], stretch);
  return { ...caption, words: joined, text: joinedWords(joined) };
}

function joinedCutWords(
  words: readonly VideoCaptionWord[],
  baseWords: readonly VideoCaptionWord[],
  { start: from, at }: Restored,
): VideoCaptionWord[] {
  /** Whether two adjacent words with equal text were originally one. */
  const wasOneWord = (last: VideoCaptionWord, { text, start, end }: VideoCaptionWord) => {
    // Reaches 4 ms to either side of the seam, more than the slack in covers, so a seam between
    // two real words fails. For a seam at 10, the window 9.996–10.004 fits neither "no" at 9.5–10
    // nor "no" at 10–10.3, but a single word 9.5–10.3 covers it.
    const meeting = {
      start: Math.max(last.start, start - 2 * ROUNDING_SLACK) + from - at,
      end: Math.min(end, start + 2 * ROUNDING_SLACK) + from - at,
    };
    return baseWords.some((word) => word.text === text && covers(word, meeting));
  };
  // Holds copies, since joining lengthens the last entry in place.
  const joined: VideoCaptionWord[] = [];
  for (const word of words) {
    const last = joined.at(-1);
    const gap = last ? word.start - last.end : Number.POSITIVE_INFINITY;
    const meetsAgain = last !== undefined && gap <= ROUNDING_SLACK && wasOneWord(last, word);
    // Equal words that overlap by more than the slack are taken as one. Those that merely meet may
    // be a real repetition, as in "no no", so the earlier words must confirm them.
    if (last?.text === word.text && (gap < -ROUNDING_SLACK || meetsAgain))
      last.end = Math.max(last.end, word.end);
    else joined.push({ ...word });
  }
  return joined;
}
