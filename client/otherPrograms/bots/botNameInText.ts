import { literalPattern } from '../../src/text/literalPattern';

/** Too common to distinguish the name from the word. */
const GENERIC_NAMES = new Set([
  ...['new bot', 'nuevo wemblet', 'nuevo bot', 'bot', 'wemblet', 'assistant', 'asistente'],
  ...['leader', 'líder', 'lider'],
]);

/** Phrases that introduce a name, in English and Spanish. */
const CUES = [
  ...['eres', 'soy', 'll[aá]mate', 'te llamas', 'me llamo', 'mi nombre es', 'tu nombre es'],
  ...['nombre(?: actual)?\\s*[:=]', 'identidad\\s*[:=]'],
  ...['you are', "you're", 'i am', "i'm", 'your name is', 'my name is', 'named', 'called'],
  ...['name\\s*[:=]', 'identity\\s*[:=]'],
]
  .join('|')
  .replaceAll(' ', '\\s+');

/** Matches right after a cue, including opening quotes and emphasis. */
const BEHIND_CUE = new RegExp(`(?<=(?<![\\p{L}\\p{N}_])(?:${CUES})\\s+[*_\`"'«“]*)`, 'iuy');
/** Matches at the start of a word that is not part of a file name, URL or handle. */
const WORD_START = /(?<![\p{L}\p{N}_/@-]|[\p{L}\p{N}]\.)/uy;
const WORD_END = '(?![\\p{L}\\p{N}_/@-]|\\.[\\p{L}\\p{N}])';

const isAt = (place: RegExp, text: string, index: number) => {
  place.lastIndex = index;
  return place.test(text);
};

/**
 * Replaces a bot's old name in a text about it, such as its instructions. A lowercase name may be a
 * common word, so it is replaced only where the text introduces the bot.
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
  // Replaces in one pass, since the new name may contain the old one.
  const places = new RegExp(literalPattern(before) + WORD_END, 'giu');
  return text.replace(places, (name: string, index: number) => {
    if (isAt(BEHIND_CUE, text, index)) return after;
    if (!isProper || !isAt(WORD_START, text, index)) return name;
    if (name === before) return after;
    return isShouted(name) ? after.toUpperCase() : name;
  });
}
