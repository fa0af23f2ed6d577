// Regional words that Spanish texts must not use. They have equivalents understood in all
// countries.
const AVOIDED =
  /(?<![\p{L}\p{N}])(?:ordenador|coste|artefact|subagent|(?:espacios?(?! de trabajo)|agentes?|marketplace|introduce|pulsa(?:r|d[oa]s?)?|(?<!-)bots?(?!-))(?![\p{L}\p{N}]))/giu;

/** Returns the words in a Spanish text that must not be used. Placeholders are ignored. */
export function spanishVocabularyViolations(text: string, allowed: readonly string[] = []) {
  let checked = text.replace(/\{[^}]*\}/g, '');
  for (const phrase of allowed) checked = checked.replaceAll(phrase, '');
  return checked.match(AVOIDED) ?? [];
}
