// A bot may change its own description only on request.

const words = (...choices: string[]) =>
  `(?<![\\p{L}\\p{N}_])(?:${choices.join('|')})(?![\\p{L}\\p{N}_])`;

/**
 * Kept apart from the subtitles because only these words count as a request when a colon or equals
 * sign follows, as in "role: translator".
 */
const DESCRIPTION = ['papel', 'descripci[óo]n', 'rol', 'role', 'description'];
const SUBTITLE = ['subt[íi]tulo', 'subtitle'];

/**
 * The Spanish stems accept any ending, so "cámbiale" matches through "cámbi". The English verbs
 * must match as whole words.
 */
const CHANGE = words(
  '(?:c[aá]mbi|actual|pon|ed[ií]t|modif|corrig|d[eé]j|qu[ií]t|b[oó]rr|renombr|ajust|defin)[\\p{L}\\p{N}_]*',
  ...['change', 'update', 'set', 'edit', 'modify', 'replace', 'clear', 'remove', 'rename'],
);
const ROLE = words(...DESCRIPTION, ...SUBTITLE, 'etiqueta', 'tagline', 'bio');
const OWN_ROLE = `${words('tu', 'su', 'el', 'la', 'your', 'the')}\\s+${words(...DESCRIPTION, ...SUBTITLE)}`;
const BECOMES = words(
  ...['a', 'por', 'como', 'sea', 'es', 'ser[áa]', 'to', 'as', 'is', 'should be'],
);

/** "Change your role …", "your role is …", "Role: …", in English and Spanish. */
const REQUESTS = [
  new RegExp(`${CHANGE}[^.\\n]{0,45}?${ROLE}`, 'iu'),
  new RegExp(`${OWN_ROLE}[^.\\n]{0,30}?${BECOMES}`, 'iu'),
  new RegExp(`(?:^|[\\n,;])[^\\S\\n]*(?:${DESCRIPTION.join('|')})\\s*[:=]`, 'iu'),
];

/**
 * The patterns have no g or y flag, so test keeps no position between calls and they can be
 * reused.
 */
export const ownerRequestedDescriptionChange = (message: string): boolean =>
  REQUESTS.some((request) => request.test(message.trim()));
