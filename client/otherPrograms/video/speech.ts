/*
 * Moves, splits and reassigns voice blocks and captions, and collects the spoken text of scenes.
 * remapVideoSpeech asks its caller for the ranges of an item, and movedPieces intersects the item
 * with them, cutting first and shifting afterwards. Voice is cut by advancing its in point and
 * cropping its peaks, captions by sharing out their words. Ranges are in the item's time before
 * the shift.
 */
import {
  VIDEO_TIMELINE_TIME_TOLERANCE as TOLERANCE,
  type VideoCaption,
  type VideoTimeline,
  type VideoVoiceBlock,
} from '@wemblix/schema/video';

import { cropVideoAudioPeaks } from './audioPeaks';
import { byStart, freshVideoPartId, toNineDecimals, withMember } from './editTools';
import { videoSceneIndexAt } from './playback';
import { withPeaks } from './scenePieces';

/** Speech within this time range moves by `delta` and is assigned to `owner`. */
export interface VideoSpeechRange {
  start: number;
  end: number;
  delta: number;
  /** A scene id. */
  owner?: string;
}

interface SpeechItems {
  voice: VideoVoiceBlock;
  captions: VideoCaption;
}
type Speech = VideoVoiceBlock & Partial<Pick<VideoCaption, 'words'>>;

export const joinedWords = (words: readonly { text: string }[]) =>
  words.map(({ text }) => text).join(' ');

export const middle = ({ start, end }: { start: number; end: number }) => (start + end) / 2;

/**
 * Moves speech by the ranges that `rangesOf` returns for it, splitting it at their boundaries.
 * Items that can't be split stay unchanged. Returns the same array if nothing moved.
 */
export function remapVideoSpeech<K extends keyof SpeechItems>(
  items: SpeechItems[K][],
  kind: K,
  rangesOf: (item: SpeechItems[K]) => readonly VideoSpeechRange[] | undefined,
): SpeechItems[K][] {
  // Holds new pieces as well as the items, so that two splits can't receive the same fresh id. It
  // is a copy, which leaves `items` untouched.
  const taken: { id: string }[] = [...items];
  let hasMoved = false;
  const moved = items.flatMap((item) => {
    const ranges = rangesOf(item);
    const pieces = ranges && movedPieces(item, kind, ranges, taken);
    // Undefined keeps the item, but an empty list removes it: that happens when no range overlaps
    // it.
    if (!pieces) return item;
    hasMoved = true;
    return pieces as SpeechItems[K][];
  });
  return hasMoved ? moved.sort(byStart) : items;
}

/** The pieces of a moved item, or undefined if it doesn't change. */
function movedPieces(
  item: Speech,
  kind: keyof SpeechItems,
  ranges: readonly VideoSpeechRange[],
  taken: { id: string }[],
): Speech[] | undefined {
  // A voice block needs a file to be cut, and a caption needs timed words.
  const canBeCut = kind === 'voice' ? item.file !== undefined : Boolean(item.words?.length);
  const pieces: Speech[] = [];
  for (const range of ranges) {
    const start = Math.max(item.start, range.start);
    const end = Math.min(item.end, range.end);
    if (end <= start) continue;
    const isWhole = start - item.start <= TOLERANCE && item.end - end <= TOLERANCE;
    // The range covers the item without changing its time or owner, so there is nothing to do.
    if (isWhole && range.delta === 0 && range.owner === item.sceneId) return;
    if (!isWhole && end - start <= TOLERANCE) continue;
    if (!isWhole && !canBeCut) return;
    const piece = isWhole
      ? shiftedSpeech(item, range.delta)
      : shiftedSpeech(cutSpeech(item, kind, start, end, range), range.delta);
    // A caption piece that received no words is dropped, while a caption that had none from the
    // start is kept.
    if (piece.words?.length === 0 && item.words?.length) continue;
    // The first piece keeps the id, so references to the item stay valid.
    const id = pieces.length ? freshVideoPartId(item.id, taken) : item.id;
    const owned = withMember({ ...piece, id }, 'sceneId', range.owner);
    pieces.push(owned);
    taken.push(owned);
    // Later ranges would only duplicate an item that was already taken whole.
    if (isWhole) break;
  }
  return pieces;
}

/**
 * Rounding keeps sums clean: 0.1 + 0.2 is stored as 0.3.
 */
const shifted = <T extends { start: number; end: number }>(record: T, by: number): T => ({
  ...record,
  start: toNineDecimals(record.start + by),
  end: toNineDecimals(record.end + by),
});

export function shiftedSpeech<T extends Pick<Speech, 'start' | 'end' | 'words'>>(
  item: T,
  by: number,
): T {
  const moved = shifted(item, by);
  return moved.words ? { ...moved, words: moved.words.map((word) => shifted(word, by)) } : moved;
}

function cutSpeech(
  item: Speech,
  kind: keyof SpeechItems,
  start: number,
  end: number,
  range: VideoSpeechRange,
): Speech {
  const piece = { ...item, start, end };
  if (kind === 'voice') {
    // For a block at 10 to 20 with `in` 3, a piece from 14 has an offset of 4 and starts at 7 in
    // the file.
    const offset = start - item.start;
    const peaks = cropVideoAudioPeaks(item, offset, end - start);
    return withPeaks({ ...piece, in: toNineDecimals((item.in ?? 0) + offset) }, peaks);
  }
  const all = item.words ?? [];
  // The middle of a word decides, and the end is exclusive, so a word across the border of two
  // adjoining ranges goes to one of them. Its times are then clamped to the piece.
  const words = all
    .filter((word) => middle(word) >= range.start && middle(word) < range.end)
    .map((word) => ({
      ...word,
      start: Math.min(Math.max(word.start, start), end),
      end: Math.min(Math.max(word.end, start), end),
    }));
  // If no word was lost, the original text stays, as joining the words could change its spacing.
  return { ...piece, words, text: words.length < all.length ? joinedWords(words) : item.text };
}

/**
 * Returns one string per scene, in scene order. An assigned caption goes to its scene whatever its
 * time; others are placed by their middle, word by word if possible.
 */
export function videoSceneSpeech({ scenes, captions }: VideoTimeline): string[] {
  const pieces = scenes.map((): string[] => []);
  const indexes = new Map(scenes.map(({ id }, index) => [id, index]));
  // An unknown scene leads to index -1, where there is no list, so its text is skipped.
  const add = (index: number | undefined, text: string) => pieces[index ?? -1]?.push(text);
  for (const { sceneId, words = [], text, start, end } of captions) {
    if (sceneId !== undefined) add(indexes.get(sceneId), words.length ? joinedWords(words) : text);
    else if (!words.length) add(videoSceneIndexAt(scenes, middle({ start, end })), text);
    else for (const word of words) add(videoSceneIndexAt(scenes, middle(word)), word.text);
  }
  return pieces.map((texts) => texts.join(' '));
}
