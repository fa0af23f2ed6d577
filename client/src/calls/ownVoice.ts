import { toUtterances } from '../voice/utterances';
import { spokenMemory } from './echoes';

/** Of a reply this long, a device that hears its own loudspeaker has heard something before the end. */
const AUDIBLE_LENGTH = 80;

/**
 * Keeps the bot's voice out of what the user says in a call. Only words of a turn during which the bot
 * has spoken can be its own, and only where the device hears its loudspeaker: in silence, an answer in
 * the bot's own words is an answer.
 */
export function createOwnVoice() {
  let hearsItself = true;
  let hasSpokenInTurn = false;
  let wasAnythingHeard = false;
  return {
    beginTurn(isSpeaking: boolean): void {
      hasSpokenInTurn = isSpeaking;
    },
    /** Call what it gives at the end of the speech. It asks whether all was said to an open microphone. */
    beginSaying(text: string): (wasOverheard: boolean) => void {
      const said = toUtterances(text).join(' ');
      const end = spokenMemory.beginSaying(said);
      hasSpokenInTurn = true;
      wasAnythingHeard = false;
      return (wasOverheard) => {
        end();
        if (wasOverheard && !wasAnythingHeard && said.length >= AUDIBLE_LENGTH) hearsItself = false;
      };
    },
    /** All that was heard of the turn so far, while the bot speaks. */
    overhear(heard: string): void {
      wasAnythingHeard = true;
      hearsItself ||= spokenMemory.withoutEcho(heard) !== heard;
    },
    wordsOfUser: (heard: string): string =>
      (hearsItself && hasSpokenInTurn ? spokenMemory.withoutEcho(heard) : heard).trim(),
  };
}
