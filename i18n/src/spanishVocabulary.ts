// Words that the Spanish dictionary replaces by ones that every Spanish-speaking country uses.
const AVOIDED =
  /(?<![\p{L}\p{N}])(?:ordenador|coste|artefact|subagent|(?:espacios?(?! de trabajo)|agentes?|marketplace|introduce|pulsa(?:r|d[oa]s?)?|(?<!-)bots?(?!-))(?![\p{L}\p{N}]))/giu;

/** The avoided words of a Spanish text, as they stand in it; placeholders are left out. */
export function spanishVocabularyViolations(text: string, allowed: readonly string[] = []) {
  let checked = text.replace(/\{[^}]*\}/g, '');
  for (const phrase of allowed) checked = checked.replaceAll(phrase, '');
  return checked.match(AVOIDED) ?? [];
}
