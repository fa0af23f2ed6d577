import { toUtterances } from '../voice/utterances';
import { spokenMemory } from './echoes';
import { countWords } from './plainWords';
import { withoutLastWords } from './withoutEcho';

/** If the microphone picks up nothing of a speech this long, the user wears earphones. */
const AUDIBLE_LENGTH = 80;
/** Some loudspeakers, especially wireless ones, still play after the speech is reported as finished. */
const PLAYBACK_DELAY_MS = 1000;

type Filter = (heard: string) => string;
const asHeard: Filter = (heard) => heard;
const withoutEcho: Filter = (heard) => spokenMemory.withoutEcho(heard);

/**
 * Removes the bot's words from what the microphone picks up in a call. After each speech a new turn begins,
 * so that an answer in the bot's own words is not taken for its echo.
 */
export function createOwnVoice() {
  let said = '';
  let endedAt = 0;
  /** The latest text recognized during the speech. */
  let overheard = '';
  /** Applies to the current turn. If the turn begins in silence, its first words set the filter. */
  let filter: Filter | undefined;
  return {
    beginTurn(isSpeaking: boolean): void {
      filter = isSpeaking ? withoutEcho : undefined;
    },
    /** Call the returned function when the speech ends or is interrupted. */
    beginSaying(text: string): () => void {
      said = toUtterances(text).join(' ');
      overheard = '';
      filter = withoutEcho;
      return spokenMemory.beginSaying(said);
    },
    overhear(heard: string): void {
      overheard = heard;
    },
    /** Call this after each speech that was not interrupted. */
    needsNewTurn(): boolean {
      endedAt = Date.now();
      if (!overheard && said.length >= AUDIBLE_LENGTH) {
        filter = asHeard;
        return false;
      }
      // If two words remain, the user is already speaking. A single one is a misheard word of the bot.
      return countWords(withoutEcho(overheard)) < 2;
    },
    wordsOfUser(heard: string): string {
      const mayStillPlay = overheard && Date.now() < endedAt + PLAYBACK_DELAY_MS;
      filter ??= mayStillPlay ? (text) => withoutLastWords(text, said) : asHeard;
      return filter(heard).trim();
    },
  };
}
