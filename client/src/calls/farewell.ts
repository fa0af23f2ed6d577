/** After a farewell, the call ends at the latest after this time. */
export const CALL_FAREWELL_TIMEOUT_MS = 20_000;
const MOST_WORDS = 8;

/**
 * Both lists hold words as they are after cleaning: lower case, without accents, with straight
 * apostrophes. "Bye" is in both, so "bye bye" is a filler and a closing.
 */
const FILLERS = [
  ...['thank you', 'for today', 'for now', 'alright', 'perfect', 'thanks', 'great', 'okay'],
  ...['cool', 'bye', 'ok', 'muchas gracias', 'gracias', 'por hoy', 'por ahora', 'perfecto'],
  ...['genial', 'listo', 'bueno', 'dale'],
];
const CLOSINGS = [
  ...["that'll be all", 'that will be all', "that's all for now", "that's everything"],
  ...["that's all", "that's it", 'talk to you later', 'catch you later', 'talk later', 'goodbye'],
  ...['good bye', 'see you', 'see ya', 'end the call', 'end call', 'hang up', "i'm done"],
  ...["we're done", 'nothing else', 'bye'],
  ...['eso es todo', 'eso seria todo', 'eso era todo', 'es todo', 'nada mas', 'hasta luego'],
  ...['hasta pronto', 'hasta manana', 'nos vemos', 'hablamos luego', 'adios', 'chao', 'chau'],
  ...['termina la llamada', 'corta la llamada', 'cuelga', 'ya termine', 'ya terminamos'],
];
const filler = `(?:${FILLERS.join('|')})`;
/**
 * Exactly one closing is needed, so "ok thanks" fails. No other words may remain, so "bye the
 * flour" does not end the call.
 */
const FAREWELL = new RegExp(`^(?:${filler} )*(?:${CLOSINGS.join('|')})(?: ${filler})*$`);

/** True if the user says goodbye or asks to end the call. */
export function isFarewell(text: string): boolean {
  // This must test the raw text, because the cleaning below removes question marks.
  if (/[?¿]/.test(text)) return false;
  // Accents are removed before other characters become spaces, or "adiós" would be split into
  // "adio s".
  const words = text
    .toLowerCase()
    .normalize('NFD')
    .replace(/\p{M}+/gu, '')
    .replace(/[‘’]/g, "'")
    .replace(/[^a-z0-9'\s]+/g, ' ')
    .split(/\s+/)
    .filter(Boolean);
  return words.length <= MOST_WORDS && FAREWELL.test(words.join(' '));
}
