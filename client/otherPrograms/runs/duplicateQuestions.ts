// Finds duplicate questions: bots may ask the same thing twice in other words, or through their
// leader. Questions are compared by topic, by reference codes ("ABC-123"), and by word stems in
// Spanish and English.

export interface PendingQuestion {
  /**
   * Must be unique within a list, since findAllSyncDuplicateQuestions drops repeats by it.
   */
  id: string;
  botId: string;
  botName: string;
  isLeader: boolean;
  /** "ask" for a question in a chat; any other was queued. */
  kind: string;
  /** Approvals and secret requests are never duplicates. */
  isApprovalOrSecret: boolean;
  /**
   * Compared after normalizeTopicKey. Questions without a topic are compared by text, codes and
   * words.
   */
  topicKey?: string | null;
  question: string;
  /**
   * Counts for reference codes and between leader and specialist, but not for the shared words of
   * one bot's questions.
   */
  context?: string | null;
  options?: readonly string[] | null;
}

/**
 * Entries are looked up after plainLetters and before the cut to a stem, so they must be whole
 * words in lower case without accents, such as "manana".
 */
const STOP_WORDS = new Set(
  `
  que para con los las del una uno unos unas por como esta este esto estos estas ese eso esos
  esas aqui alla sobre entre hasta desde donde cuando cuanto quien cual solo mas pero sino
  porque pues hoy ayer manana ahora luego despues antes todo toda todos todas cada otro otra
  otros otras mismo misma son hay ser fue sido tiene tienen tengo hacer hago hace hacemos puedo
  puede pueden podemos quieres quiero quiere necesito necesita sigue siguen falta debe deben
  usar dar ver pregunta preguntas pendiente pendientes wemblet wemblets lider respuesta
  respuestas opcion opciones the and for with this that these those from your you how what when
  where which who should want need are was were have has had can could would will into about
  only question questions pending leader bot bots lunes martes miercoles jueves viernes sabado
  domingo enero febrero marzo abril mayo junio julio agosto septiembre octubre noviembre
  diciembre monday tuesday wednesday thursday friday saturday sunday january february march
  april may june july august september october november december ene feb mar abr jun jul ago sep
  oct nov dic
  `
    .trim()
    .split(/\s+/),
);
const SHORT_WORDS = ['om', 'qa', 'ci', 'cd', 'ip', 'db', 'vm', 'ui', 'ux', 'pc'];
/**
 * Cutting to six characters makes "internationalization" and "internal" the same stem, "intern".
 * Unrelated words with an equal start merge as well.
 */
const STEM_LENGTH = 6;

const MONTH = '(?:ene|feb|mar|abr|may|jun|jul|ago|sep|oct|nov|dic|jan|apr|aug|dec)';
/**
 * Matches "12-ene" and "12-ene-2024", which would otherwise count as words.
 */
const DAY_OF_MONTH = new RegExp(String.raw`^\d{1,2}-${MONTH}(?:-\d{2,4})?$`);
const MONTH_OF_YEAR = new RegExp(String.raw`^${MONTH}-\d{2,4}$`);

/**
 * NFD splits "ó" into "o" and a combining accent, which can then be removed. Without that step,
 * accented letters would stay and break the match.
 */
const plainLetters = (text: string) =>
  text
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase();

/**
 * "Presupuesto Q3" and "presupuesto-q3" both become "presupuestoq3".
 */
export const normalizeTopicKey = (text: string): string =>
  plainLetters(text).replace(/[^a-z\d]/g, '');

const isStem = (word: string) =>
  (word.length > 2 || SHORT_WORDS.includes(word)) &&
  !STOP_WORDS.has(word) &&
  !/^\d+$/.test(word) &&
  !DAY_OF_MONTH.test(word);
/**
 * Keeps hyphenated words whole, so that isStem can recognize a date. The cut comes last because
 * the stop words and dates are matched at full length.
 */
const stems = (text: string) => {
  const words = plainLetters(text).match(/[a-z\d]+(?:-[a-z\d]+)*/g) ?? [];
  return new Set(words.filter(isStem).map((word) => word.slice(0, STEM_LENGTH)));
};

/**
 * Codes are compared in full, since a stem would cut "abc-123" to "abc-12" and confuse it with
 * "abc-124".
 */
const referenceCodes = (text: string) => {
  const codes = plainLetters(text).match(/\b[a-z]{2,5}-\d{2,6}\b/g) ?? [];
  return new Set(codes.filter((code) => !MONTH_OF_YEAR.test(code)));
};

const sharedCount = (a: ReadonlySet<string>, b: ReadonlySet<string>) =>
  [...a].filter((member) => b.has(member)).length;

const withContext = ({ question, context }: PendingQuestion) => `${question} ${context ?? ''}`;
const inOneLine = (text: string) => text.replace(/\s+/g, ' ').trim().toLowerCase();
const topicOf = ({ topicKey }: PendingQuestion) => normalizeTopicKey(topicKey ?? '');

/**
 * Two questions without a topic must not match by topic, hence the first check.
 */
const isSameQuestion = (a: PendingQuestion, b: PendingQuestion) =>
  (topicOf(a) !== '' && topicOf(a) === topicOf(b)) ||
  inOneLine(a.question) === inOneLine(b.question);

const sharesCode = (a: PendingQuestion, b: PendingQuestion) =>
  sharedCount(referenceCodes(withContext(a)), referenceCodes(withContext(b))) > 0;

/** The overlap of the words in the offered options, from 0 to 1. */
function optionsOverlap(a: PendingQuestion, b: PendingQuestion): number {
  const [ofA, ofB] = [a, b].map(({ options }) => stems(options?.join(' ') ?? ''));
  if (!ofA?.size || !ofB?.size) return 0;
  // Dividing by the smaller set lets a short list match a longer one that contains it. "Berlin,
  // Paris" and "Paris, Rome" share one of two stems, which gives 0.5.
  return sharedCount(ofA, ofB) / Math.min(ofA.size, ofB.size);
}

/**
 * The default covers positions before the start and after the end of a text, so both edges end a
 * word.
 */
const isLetterOrDigit = (character = '') => /[a-z\d]/.test(character);

function isNamedIn(text: string, botName: string): boolean {
  const words = plainLetters(text);
  const name = plainLetters(botName).trim();
  if (name.length < 3) return false;
  // Goes on after a hit inside a longer word: in "Anabel and Ana", the first "ana" is followed by
  // a letter, the second is not.
  for (let at = words.indexOf(name); at >= 0; at = words.indexOf(name, at + 1))
    if (!isLetterOrDigit(words[at - 1]) && !isLetterOrDigit(words[at + name.length])) return true;
  return false;
}

/**
 * The arguments are not interchangeable: the specialist's context counts as known words, while the
 * leader's context counts just for codes and in the last rule.
 */
export function leaderQuestionOverlapsSpecialist(
  leaderQuestion: PendingQuestion,
  specialistQuestion: PendingQuestion,
): boolean {
  if (leaderQuestion.botId === specialistQuestion.botId || specialistQuestion.isLeader)
    return false;
  // Unlike for one bot, a shared code is enough here without any shared stem.
  if (
    isSameQuestion(leaderQuestion, specialistQuestion) ||
    sharesCode(leaderQuestion, specialistQuestion)
  )
    return true;
  const asked = stems(leaderQuestion.question);
  const known = stems(withContext(specialistQuestion));
  if (!asked.size || !known.size) return false;
  const shared = sharedCount(asked, known);
  // The less the words agree, the more other evidence is needed. Three shared stems must be 30% of
  // the smaller set, two need similar options or the bot's name, and one needs the name in the
  // question itself.
  return (
    (shared >= 3 && shared / Math.min(asked.size, known.size) >= 0.3) ||
    (shared >= 2 && optionsOverlap(leaderQuestion, specialistQuestion) >= 0.35) ||
    (shared >= 1 && isNamedIn(leaderQuestion.question, specialistQuestion.botName)) ||
    (shared >= 2 && isNamedIn(withContext(leaderQuestion), specialistQuestion.botName))
  );
}

export function sameBotQuestionOverlaps(a: PendingQuestion, b: PendingQuestion): boolean {
  if (a.botId !== b.botId || a.isApprovalOrSecret || b.isApprovalOrSecret) return false;
  if (isSameQuestion(a, b)) return true;
  const ofA = stems(a.question);
  const ofB = stems(b.question);
  if (!ofA.size || !ofB.size) return false;
  const shared = sharedCount(ofA, ofB);
  // A missing topic doesn't count as a different one.
  const isOtherTopic = topicOf(a) !== '' && topicOf(b) !== '' && topicOf(a) !== topicOf(b);
  if (shared >= (isOtherTopic ? 2 : 1) && sharesCode(a, b)) return true;
  // Shared stems relative to all distinct stems. Two sets of four with three in common give 3 / (4
  // + 4 - 3) = 0.6.
  const likeness = shared / (ofA.size + ofB.size - shared);
  if (isOtherTopic) return shared >= 4 && likeness >= 0.65;
  const overlap = shared / Math.min(ofA.size, ofB.size);
  // With two shared stems of five each, the overlap is 0.4 and the likeness 2 / 8 = 0.25, so the
  // options decide.
  return (
    (shared >= 3 && overlap >= 0.5) ||
    (shared >= 2 && likeness >= 0.5) ||
    (shared >= 2 && overlap >= 0.4 && optionsOverlap(a, b) >= 0.35)
  );
}

/** `list` must not contain the question itself. */
export function findSameBotDuplicateQuestion<Question extends PendingQuestion>(
  question: PendingQuestion,
  list: readonly Question[],
): Question | undefined {
  const topic = topicOf(question);
  const isSameTopic = (other: Question) =>
    other.botId === question.botId && !other.isApprovalOrSecret && topicOf(other) === topic;
  // Searches the whole list by topic first, so a later match by topic beats an earlier one by
  // words. Without a topic, that search is skipped, or it would match other questions that lack
  // one.
  return (
    (topic ? list.find(isSameTopic) : undefined) ??
    list.find((other) => sameBotQuestionOverlaps(question, other))
  );
}

/**
 * Returns the first match in list order. Other leaders and the leader's own questions don't match.
 */
export const findLeaderOverlapWithSpecialists = <Question extends PendingQuestion>(
  leaderQuestion: PendingQuestion,
  list: readonly Question[],
): Question | undefined =>
  list.find((other) => leaderQuestionOverlapsSpecialist(leaderQuestion, other));

export const findCrossBotSyncDuplicates = <Question extends PendingQuestion>(
  question: PendingQuestion,
  list: readonly Question[],
): Question[] =>
  list.filter((other) => {
    // Two leaders or two specialists are not compared with each other.
    if (other.id === question.id || other.isLeader === question.isLeader) return false;
    return question.isLeader
      ? leaderQuestionOverlapsSpecialist(question, other)
      : leaderQuestionOverlapsSpecialist(other, question);
  });

export function findAllSyncDuplicateQuestions<Question extends PendingQuestion>(
  question: PendingQuestion,
  list: readonly Question[],
): Question[] {
  const found = new Map<string, Question>();
  const ofSameBot = list.filter((other) => sameBotQuestionOverlaps(question, other));
  // The map keeps the order of insertion, so matches across bots lead. The question may be in the
  // list and is skipped by its id.
  for (const other of [...findCrossBotSyncDuplicates(question, list), ...ofSameBot])
    if (other.id !== question.id && !found.has(other.id)) found.set(other.id, other);
  return [...found.values()];
}

/** Removes questions that the leader queued while a specialist already asks them. */
export const filterLeaderDuplicateQuestions = <Question extends PendingQuestion>(
  list: readonly Question[],
): Question[] =>
  list.filter(
    (question) =>
      !question.isLeader ||
      question.isApprovalOrSecret ||
      question.kind === 'ask' ||
      !findLeaderOverlapWithSpecialists(question, list),
  );

/** Keeps the newest of each set of duplicates, preferring questions in a chat over queued ones. */
export function deduplicatePendingQuestions<Question extends PendingQuestion>(
  list: readonly Question[],
  { scope = 'space' }: { scope?: string } = {},
): Question[] {
  const questions = scope === 'space' ? filterLeaderDuplicateQuestions(list) : [...list];
  const kept = new Set<Question>();
  // Expects the oldest first and walks backwards, so a later question is kept before its older
  // duplicates are compared with it. Reversing in place is harmless to the caller, as both calls
  // pass a fresh array.
  const keepNewest = (candidates: Question[]) => {
    for (const question of candidates.reverse())
      if (![...kept].some((other) => sameBotQuestionOverlaps(question, other))) kept.add(question);
  };
  const comparable = questions.filter(({ isApprovalOrSecret }) => !isApprovalOrSecret);
  // Must run before the queued ones: a question in a chat then wins even over a newer queued
  // duplicate.
  keepNewest(comparable.filter(({ kind }) => kind === 'ask'));
  keepNewest(comparable.filter(({ kind }) => kind !== 'ask'));
  // Filters the list again instead of returning the set, which restores the original order and the
  // approvals.
  return questions.filter((question) => question.isApprovalOrSecret || kept.has(question));
}
