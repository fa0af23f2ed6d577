/*
 * Covers the question comparisons and the objective resume through tables and small lists.
 * aQuestion builds a complete question from the fields a case cares about, so the tables name just
 * what differs between two questions. The first two tables check pairs, one for a single bot and
 * one for a leader and a specialist. The later tests check what the list functions keep, in which
 * order, and which match they prefer. The last test passes its own clock to finiteObjectiveResume,
 * so it doesn't depend on the real time.
 */
import {
  deduplicatePendingQuestions,
  findAllSyncDuplicateQuestions,
  findSameBotDuplicateQuestion,
  leaderQuestionOverlapsSpecialist,
  type PendingQuestion,
  sameBotQuestionOverlaps,
} from './duplicateQuestions';
import { finiteObjectiveResume } from './objectiveResume';

/**
 * Spreads the given fields last, so they replace the defaults. Without an id, the question's text
 * serves as one, so questions with equal text need explicit ids wherever ids matter.
 */
const aQuestion = (own: Partial<PendingQuestion>): PendingQuestion => ({
  id: own.question ?? '',
  botId: 'ana',
  botName: 'Ana',
  isLeader: false,
  kind: 'ask',
  isApprovalOrSecret: false,
  question: '',
  ...own,
});

test.each<[boolean, Partial<PendingQuestion>, Partial<PendingQuestion>]>([
  [
    true,
    { question: 'a', topicKey: 'Presupuesto Q3' },
    { question: 'b', topicKey: 'presupuesto-q3' },
  ],
  [true, { question: 'Is it  so?' }, { question: ' is IT so?' }],
  [false, { question: 'Is it so?' }, { question: 'Is it so!' }],
  [false, { question: 'Same' }, { question: 'Same', botId: 'otto' }],
  [false, { question: 'Same' }, { question: 'Same', isApprovalOrSecret: true }],
  // With a shared reference code, one shared stem is enough. A month and year ("ene-2024") is no
  // code.
  [true, { question: 'Close ticket ABC-123?' }, { question: 'Reopen ticket?', context: 'abc-123' }],
  [
    false,
    { question: 'Close ticket ene-2024?' },
    { question: 'Reopen ticket?', context: 'ene-2024' },
  ],
  // Stemming ignores accents and endings, and drops short words except technical ones.
  [
    true,
    { question: 'internationalization, migración db' },
    { question: 'internal migracion of db' },
  ],
  [false, { question: 'is it 12 or 13 in 12-ene?' }, { question: 'it is 12 or 13 in 12-ene' }],
  // With different topics, nearly all words must match.
  [
    false,
    { question: 'invoice client logo color', topicKey: 'a' },
    { question: 'invoice client logo size', topicKey: 'b' },
  ],
  [
    true,
    { question: 'invoice client logo color', topicKey: 'a' },
    { question: 'color client invoice logo', topicKey: 'b' },
  ],
  // Two of five shared words are too few, unless the options overlap, too.
  [false, { question: 'red green blue white black' }, { question: 'red green sun moon star' }],
  [
    true,
    { question: 'red green blue white black', options: ['Berlin', 'Paris'] },
    { question: 'red green sun moon star', options: ['Paris', 'Rome'] },
  ],
])('duplicates of one bot: %s for %j and %j', (expected, a, b) => {
  expect(sameBotQuestionOverlaps(aQuestion(a), aQuestion(b))).toBe(expected);
});

// Ana's name makes the one shared stem, "launch", enough. "Anabel" merely contains the name, and
// "Al" is too short to count, so the next two rows fail. The hotel row passes on three shared
// stems, which come from the specialist's context.
test.each<[boolean, string, Partial<PendingQuestion>]>([
  [true, 'What does Ana need for the launch?', { question: 'Launch on Friday evening?' }],
  [false, 'What does Anabel need for the launch?', { question: 'Launch on Friday evening?' }],
  [false, 'What does Al need for the launch?', { question: 'Launch it?', botName: 'Al' }],
  [true, 'Pick hotel, flight, dates', { question: 'Where?', context: 'hotel, flight and dates' }],
  [false, 'Same words here', { question: 'Same words here', isLeader: true }],
])('the leader duplicates a specialist: %s for %j', (expected, question, specialist) => {
  const leaders = aQuestion({ question, botId: 'lead', isLeader: true });
  expect(leaderQuestionOverlapsSpecialist(leaders, aQuestion(specialist))).toBe(expected);
});

test('removes duplicates and keeps the order', () => {
  const older = aQuestion({ id: 'older', question: 'Book the train?' });
  const approval = aQuestion({
    id: 'approval',
    question: 'Book the train?',
    isApprovalOrSecret: true,
  });
  const newer = aQuestion({ id: 'newer', question: 'book the train?' });
  const queued = aQuestion({ id: 'queued', question: 'Book the train?', kind: 'queued' });
  // Differs from the queued question in bot and role, so it can only be a duplicate across bots.
  const leaders = aQuestion({ ...queued, id: 'leaders', botId: 'lead', isLeader: true });
  const list = [older, approval, newer, queued, leaders];
  const ids = (questions: PendingQuestion[]) => questions.map(({ id }) => id);
  // The leader's queued question yields to the specialist's, then "newer" wins over "older" and
  // "queued". The approval has the same text but stays.
  expect(ids(deduplicatePendingQuestions(list))).toEqual(['approval', 'newer']);
  // Within one bot, the leader's question has nothing to yield to.
  expect(ids(deduplicatePendingQuestions(list, { scope: 'bot' }))).toEqual([
    'approval',
    'newer',
    'leaders',
  ]);
  // Matches across bots come first, then those of the same bot in list order.
  expect(ids(findAllSyncDuplicateQuestions(newer, list))).toEqual(['leaders', 'older', 'queued']);
});

test('prefers a match by topic over one by words', () => {
  const list = [
    aQuestion({ id: 'words', question: 'Which hotel?', topicKey: 'trip' }),
    aQuestion({ id: 'topic', question: 'How many nights?', topicKey: 'Hotel' }),
  ];
  // Has the same text as the first entry, but its topic equals that of the second after
  // normalizing.
  const question = aQuestion({ question: 'Which hotel?', topicKey: 'hotel' });
  expect(findSameBotDuplicateQuestion(question, list)?.id).toBe('topic');
});

test('resumes an objective until it is completed or past its deadline', () => {
  const now = new Date('2026-03-10T12:00:00Z');
  const inMs = (ms: number) => new Date(now.getTime() + ms);
  expect(finiteObjectiveResume({ objectiveStatus: 'completed' }, now)).toHaveProperty('error');
  // The next run would fall exactly on the deadline, which is too late.
  expect(finiteObjectiveResume({ objectiveDeadlineAt: inMs(3000) }, now)).toHaveProperty('error');
  expect(finiteObjectiveResume({ objectiveDeadlineAt: inMs(4000), lastRunAt: now }, now)).toEqual({
    nextRunAt: inMs(3000),
    objectiveStatus: 'in_progress',
  });
});
