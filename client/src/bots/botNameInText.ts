import { literalPattern } from '../text/literalPattern';

// For other programs: what a server does when a bot gets a new name.

/** Too common to be told from the word itself. */
const GENERIC_NAMES = new Set([
  ...['new bot', 'nuevo wemblet', 'nuevo bot', 'bot', 'wemblet', 'assistant', 'asistente'],
  ...['leader', 'líder', 'lider'],
]);

/** What introduces a name, in English and Spanish. */
const CUES = [
  ...['eres', 'soy', 'll[aá]mate', 'te llamas', 'me llamo', 'mi nombre es', 'tu nombre es'],
  ...['nombre(?: actual)?\\s*[:=]', 'identidad\\s*[:=]'],
  ...['you are', "you're", 'i am', "i'm", 'your name is', 'my name is', 'named', 'called'],
  ...['name\\s*[:=]', 'identity\\s*[:=]'],
]
  .join('|')
  .replaceAll(' ', '\\s+');

/** Sticks to a place right behind a cue, whatever marks a name there as one. */
const BEHIND_CUE = new RegExp(`(?<=(?<![\\p{L}\\p{N}_])(?:${CUES})\\s+[*_\`"'«“]*)`, 'iuy');
/** Sticks to the start of a word that is no part of a file name, an address or a handle. */
const WORD_START = /(?<![\p{L}\p{N}_/@-]|[\p{L}\p{N}]\.)/uy;
const WORD_END = '(?![\\p{L}\\p{N}_/@-]|\\.[\\p{L}\\p{N}])';

const isAt = (place: RegExp, text: string, index: number) => {
  place.lastIndex = index;
  return place.test(text);
};

/**
 * Carries the new name of a bot into a text about it, such as its instructions. A name in small letters
 * may be a common word, and changes only where the text introduces the bot.
 */
export function syncBotNameInText(text: string, oldName: string, newName: string): string {
  const before = oldName.trim();
  const after = newName.trim();
  if (!before || !after || before === after) return text;
  if (before.length < 2 || GENERIC_NAMES.has(before.toLowerCase())) return text;

  const isProper = /\p{Lu}/u.test(before);
  const capitals = before.toUpperCase();
  const isShouted = (name: string) =>
    name === capitals && before.length >= 3 && before !== capitals;
  // Each place once: the new name may hold the old one.
  const places = new RegExp(literalPattern(before) + WORD_END, 'giu');
  return text.replace(places, (name: string, index: number) => {
    if (isAt(BEHIND_CUE, text, index)) return after;
    if (!isProper || !isAt(WORD_START, text, index)) return name;
    if (name === before) return after;
    return isShouted(name) ? after.toUpperCase() : name;
  });
}
