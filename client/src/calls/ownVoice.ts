import { toUtterances } from '../voice/utterances';
import { findInterruption, isCommand } from './bargeIn';
import { approvalQuestion } from './callReplies';
import { findEcho, findNewestEcho } from './findEcho';
import { type HeardWord, textOf, wordsIn } from './heardWords';

// While the bot speaks, the microphone stays on, and may pick up its words from the loudspeaker. An answer
// without its first words can mean the opposite, so they are removed only if time and text both allow it:
//
// - Of the words that were recognized during the speech, those up to the best match with the bot's text are
//   its echo. If a pause follows, the search includes words from shortly after the speech.
// - The next words are part of the echo only if they complete the bot's text.
//
// Once the bot's voice was recognized in a call, what remains may still be a misheard echo. It is an answer if it
// continues after the last possible echo, if it follows the bot's last word, if enough of its words are not in the
// bot's text, or if the user had begun to speak before the bot.

/** Speech recognition lags behind: the bot's last words may be recognized this long after its speech. */
const RECOGNITION_DELAY_MS = 900;
/** Slow recognizers complete the echo later, but at most this long after the speech. */
const MAX_DELAY_MS = 3000;
/** Words that are recognized together were spoken one after another, at least this long apart. */
const WORD_MS = 130;
/** Two matching words in a row are an echo. If others are between them, it takes more. */
const MIN_ECHO_SCORE = 1.8;
/** The late end of an echo must have this score, or match word for word. */
const MIN_END_SCORE = 4;
/** The request for an approval may be recognized even later: its "go ahead" must not count as a yes. */
const APPROVAL_DELAY_MS = 1500;

interface TimedWord extends HeardWord {
  /** When it was first recognized. */
  at: number;
  /** Undefined if it was recognized since the bot's latest message. */
  isOfUser?: boolean;
}

const lettersOf = (words: readonly HeardWord[]) =>
  textOf(words)
    .replace(/[^\p{L}\p{N}]/gu, '')
    .toLowerCase();

/** "Don't" matches two words, but is only one. */
const areSeveral = (words: readonly HeardWord[]) => words.filter(({ text }) => text).length > 1;

/** Separates the user's words from the bot's in a call. Call `hear` with each recognized text of a turn. */
export function createOwnVoice() {
  /** True once the bot's voice was recognized in this call. Until then, the user probably wears earphones. */
  let isAudible = false;
  let said: HeardWord[] = [];
  let isApproval = false;
  /** Infinity during a speech. */
  let endedAt = 0;
  let words: TimedWord[] = [];

  const isSaid = ({ start }: HeardWord) => said.some((word) => word.start === start);

  function separate() {
    /** True if the user had begun to speak before the bot. */
    const isFirst = words.some(({ isOfUser }) => isOfUser);
    let first = words.filter(({ isOfUser }) => isOfUser !== undefined).length;
    // The user may finish the sentence over the bot's first words.
    while (isFirst && first < words.length && !isSaid(words[first]!)) first += 1;
    const heard = words.slice(first);
    const countUntil = (time: number) => heard.filter(({ at }) => at < time).length;
    const during = countUntil(endedAt);
    const soon = countUntil(endedAt + RECOGNITION_DELAY_MS);
    const pause = during && soon < heard.length ? heard[soon]!.at - heard[soon - 1]!.at : 0;
    const possible = pause >= RECOGNITION_DELAY_MS ? soon : during;
    let { length, spoken, score } = findNewestEcho(heard.slice(0, possible), said);
    if (score < MIN_ECHO_SCORE || !areSeveral(heard.slice(0, length))) length = spoken = 0;

    const left = said.slice(spoken);
    const end = findEcho(heard.slice(length, countUntil(endedAt + MAX_DELAY_MS)), left);
    const isEcho = isAudible || length > 0 || heard[0]?.start === left[0]?.start;
    if (
      soon &&
      isEcho &&
      end.spoken === left.length &&
      end.score >= Math.min(left.length, MIN_END_SCORE)
    ) {
      length += end.length;
      spoken = said.length;
    }
    isAudible ||= length > 0;
    // The bot's last word may be recognized as two: "weitermachen" as "weiter machen".
    const lastTwo = heard.slice(length - 1, length + 1);
    const isSplit = lastTwo[1]?.text && lettersOf(lastTwo) === lettersOf(said.slice(-1));
    if (length > 0 && spoken === said.length && isSplit) length += 1;

    const rest = heard.slice(length);
    // If the user has said the bot's last word before the bot did, the rest may be the bot's own end.
    const mayBeEnd = areSeveral(rest) && rest.at(-1)!.start === said.at(-1)?.start;
    const isAnswer =
      !isAudible ||
      soon < heard.length ||
      (spoken === said.length && !mayBeEnd) ||
      rest.filter((word) => !isSaid(word)).length >= (during ? 3 : 1);
    return {
      isFirst,
      heard,
      ofUser: [...words.slice(0, first).filter(({ isOfUser }) => isOfUser !== false), ...rest],
      /** False if the remaining words may be a misheard echo. */
      hasSpoken: isFirst || (rest.length > 0 && isAnswer),
      /** True if the first remaining word may be the bot's, too. */
      isUnsure: isAudible && spoken < said.length && length < soon && isSaid(heard[length]!),
    };
  }

  return {
    /** True if the user has spoken since the bot's speech. */
    hasSpoken: () => separate().hasSpoken,
    /** True if the user interrupts the bot. Single words count only in a final result: they may still change. */
    interrupts(isFinal = false): boolean {
      const { isFirst, heard, ofUser } = separate();
      const { isEnough, text, hasEcho } = findInterruption(heard, said, isAudible);
      isAudible ||= hasEcho;
      if (isEnough || (isFirst && ofUser.length > 2)) return true;
      return isFinal && (isFirst || isCommand(text) || isCommand(textOf(heard)));
    },
    /** What the user has said so far. Empty if a yes to an approval may be the bot's own "go ahead". */
    text(): string {
      const { isFirst, heard, ofUser, isUnsure } = separate();
      const text = textOf(ofUser);
      if (!isApproval) return text;
      const ending = findInterruption(heard, said).text;
      // A misheard echo must not turn a "no" into a yes: "go ahead no".
      if (isCommand(ending)) return ending;
      // A single word is not an echo: "OK" is the most frequent answer.
      const isOwnText = !isFirst && !ending && heard.length > 1;
      if (isOwnText && heard.at(-1)!.at < endedAt + APPROVAL_DELAY_MS) return '';
      // `spokenDecision` takes this for neither yes nor no.
      return isUnsure ? `… ${text}` : text;
    },
    beginTurn(): void {
      words = [];
    },
    /** Call the returned function when the speech ends or is interrupted. */
    beginSaying(text: string): () => void {
      const { hasSpoken, ofUser } = separate();
      words = words.map((word) => ({ ...word, isOfUser: hasSpoken && ofUser.includes(word) }));
      // The end of the previous message may still be recognized.
      const previous = performance.now() < endedAt + RECOGNITION_DELAY_MS ? said : [];
      const all = [...previous, ...wordsIn(toUtterances(text).join(' '))];
      said = all;
      isApproval = text === approvalQuestion();
      endedAt = Number.POSITIVE_INFINITY;
      return () => {
        // Another speech may have replaced this one.
        if (said === all) endedAt = performance.now();
      };
    },
    hear(text: string): void {
      const now = performance.now();
      words = wordsIn(text).map((word, index, { length }) => ({
        ...word,
        at: words[index]?.at ?? now - (length - 1 - index) * WORD_MS,
        isOfUser: words[index]?.isOfUser,
      }));
    },
  };
}
