// The phone sends a spoken answer to the server, which interprets it.

const MAX_WORDS = 6;

/** Matches texts that start with one of the words. */
const startsWith = (words: string) =>
  new RegExp(`^¡?(?:${words.split(', ').join('|')})(?![\\p{L}\\p{N}])`, 'iu');

const YES = startsWith(
  'yes, yeah, yep, yup, ok, okay, sure, do it, go ahead, approve, confirmed, affirmative, ' +
    'sí, vale, okey, de acuerdo, adelante, hazlo, confirmo, aprobado',
);
const NO = startsWith(
  "no, nope, nah, cancel, stop, don't, do not, reject, deny, negative, " +
    'cancela, cancelar, cancélalo, rechaza, rechazado, mejor no, detente',
);

/** Interprets a short spoken answer. Questions and longer answers are neither yes nor no. */
export function spokenDecision(heard: string): 'yes' | 'no' | undefined {
  const answer = heard.trim();
  if (!answer || /[?¿]/.test(answer) || answer.split(/\s+/).length > MAX_WORDS) return undefined;
  if (YES.test(answer)) return 'yes';
  return NO.test(answer) ? 'no' : undefined;
}
