import { cutText } from '../../shared/textMeasures';
import type { VideoCaption } from '../soundTrack';
import type { VideoTimeline } from '../timeline';
import { overlaps, type Span } from './spans';

type Captions = Pick<VideoTimeline, 'captions'>;

export interface TranscriptEntry extends Span {
  text: string;
}

const hasText = ({ text }: { text: string }) => text.trim() !== '';
const timedCaption = (caption: VideoCaption) =>
  caption.end > caption.start && (hasText(caption) || !!caption.words?.some(hasText));

export const hasVideoTranscript = ({ captions }: Captions): boolean => captions.some(timedCaption);

/** The transcript by caption. The text of a caption may be stored only in its words. */
export const videoTranscriptLines = ({ captions }: Captions): VideoCaption[] =>
  captions
    .filter(timedCaption)
    .map((caption) => ({
      ...caption,
      text: caption.text.trim() || (caption.words ?? []).map(({ text }) => text.trim()).join(' '),
    }))
    .sort((a, b) => a.start - b.start);

/** The transcript by word, or by caption if the words have no times. */
export const supportTranscript = (timeline: Captions): TranscriptEntry[] =>
  videoTranscriptLines(timeline).flatMap((line) => {
    const words = line.words?.filter((word) => word.end > word.start && hasText(word));
    return (words?.length ? words : [line]).map(({ start, end, text }) => ({
      start,
      end,
      text: text.trim(),
    }));
  });

/** Maximum length of a transcript excerpt in a plan. @internal */
export const QUOTE_LENGTH = 550;

/** @internal */
export const saidDuring = (transcript: readonly TranscriptEntry[], span: Span) =>
  transcript.filter((entry) => overlaps(entry, span));

/** @internal */
export const quoteOf = (entries: readonly TranscriptEntry[]) =>
  cutText(
    entries
      .map(({ text }) => text)
      .join(' ')
      .trim(),
    QUOTE_LENGTH,
  );
