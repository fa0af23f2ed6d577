import { toUtterances } from '../voice/utterances';
import { spokenMemory } from './echoes';
import { countWords } from './plainWords';
import { countHeard, isMisheardEcho, withoutFirstWords } from './withoutEcho';

/** Speech recognition lags behind: the bot's last words may arrive this long after its speech. */
const RECOGNITION_DELAY_MS = 900;
/** If silence ends a turn this soon after a speech, a single word may be a misheard word of the bot. */
const SINGLE_WORD_MS = 2500;
/** If the microphone picks up nothing of a speech this long, the user wears earphones. */
const AUDIBLE_LENGTH = 80;

/**
 * Removes the bot's words from what the microphone picks up in a call. The user may answer before the bot
 * has finished, so the turn continues after the speech. Later words are the user's, even if the bot has used
 * them before.
 */
export function createOwnVoice() {
  let said = '';
  let isOverheard = false;
  /** Infinity during a speech. */
  let endedAt = 0;
  /** How many words at the start of the turn are not the user's. Undefined if this must be determined again. */
  let ignored: number | undefined = 0;

  function countIgnored(heard: string): number {
    if (Date.now() < endedAt + RECOGNITION_DELAY_MS) ignored = undefined;
    ignored ??= countHeard(heard) - countHeard(spokenMemory.withoutEcho(heard));
    return ignored;
  }

  return {
    beginTurn(): void {
      ignored = 0;
    },
    /** Call the returned function when the speech ends or is interrupted. */
    beginSaying(text: string): () => void {
      said = toUtterances(text).join(' ');
      isOverheard = false;
      endedAt = Number.POSITIVE_INFINITY;
      const end = spokenMemory.beginSaying(said);
      return () => {
        endedAt = isOverheard || said.length < AUDIBLE_LENGTH ? Date.now() : 0;
        end();
      };
    },
    /** Call this when words are recognized during a speech. */
    overhear(): void {
      isOverheard = true;
      ignored = undefined;
    },
    wordsOfUser: (heard: string): string => withoutFirstWords(heard, countIgnored(heard)).trim(),
    /** Call this after silence. If the user has not spoken, the words so far are ignored from now on. */
    hasUserSpoken(heard: string): boolean {
      const echoLength = countIgnored(heard);
      const count = countWords(withoutFirstWords(heard, echoLength));
      const isRecent = Date.now() < endedAt + SINGLE_WORD_MS;
      const mayBeEcho = isRecent && count === 1 && isMisheardEcho(heard, echoLength, said);
      if (count > 0 && !mayBeEcho) return true;
      ignored = countHeard(heard);
      return false;
    },
  };
}
