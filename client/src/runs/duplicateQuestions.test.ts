/*
 * Pins down when two pending questions count as the same, which of them is kept, and when an
 * objective may go on. The pair tests compare two questions of one bot, or one of the leader with
 * one of a specialist. The list tests then check which duplicate survives and which match is found
 * first.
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
 * By default a plain question of one specialist bot, with its text as the id, so each case states
 * only what matters to it.
 */
const asked = (own: Partial<PendingQuestion>): PendingQuestion => ({
  id: own.question ?? '',
  botId: 'ana',
  botName: 'Ana',
  isLeader: false,
  kind: 'ask',
  isApprovalOrSecret: false,
  question: '',
  ...own,
});

// Each row has the expected result and two questions. The first rows show that case, spacing and
// the hyphen in a topic key don't matter, but the final punctuation of a question does. Questions
// of different bots, or with an approval on one side, don't overlap even if their text is
// identical.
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
  // One shared stem is enough with a shared code, which a month of a year is not.
  [true, { question: 'Close ticket ABC-123?' }, { question: 'Reopen ticket?', context: 'abc-123' }],
  [
    false,
    { question: 'Close ticket ene-2024?' },
    { question: 'Reopen ticket?', context: 'ene-2024' },
  ],
  // Stems: accents and endings do not count, short words only if they name something technical.
  [
    true,
    { question: 'internationalization, migración db' },
    { question: 'internal migracion of db' },
  ],
  [false, { question: 'is it 12 or 13 in 12-ene?' }, { question: 'it is 12 or 13 in 12-ene' }],
  // Other topics need nearly the same words.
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
  // Two of five words alone are too few, but not if the answers are alike.
  [false, { question: 'red green blue white black' }, { question: 'red green sun moon star' }],
  [
    true,
    { question: 'red green blue white black', options: ['Berlin', 'Paris'] },
    { question: 'red green sun moon star', options: ['Paris', 'Rome'] },
  ],
])('one bot asks twice: %s, %j and %j', (expected, a, b) => {
  expect(sameBotQuestionOverlaps(asked(a), asked(b))).toBe(expected);
});

// Naming the specialist helps a match, but only as a whole word: "Anabel" doesn't count as "Ana".
// The last row has identical texts and still expects false, because the second question is also a
// leader's.
test.each<[boolean, string, Partial<PendingQuestion>]>([
  [true, 'What does Ana need for the launch?', { question: 'Launch on Friday evening?' }],
  [false, 'What does Anabel need for the launch?', { question: 'Launch on Friday evening?' }],
  [false, 'What does Al need for the launch?', { question: 'Launch it?', botName: 'Al' }],
  [true, 'Pick hotel, flight, dates', { question: 'Where?', context: 'hotel, flight and dates' }],
  [false, 'Same words here', { question: 'Same words here', isLeader: true }],
])('the leader asks what a specialist asks: %s, %j', (expected, question, specialist) => {
  const leaders = asked({ question, botId: 'lead', isLeader: true });
  expect(leaderQuestionOverlapsSpecialist(leaders, asked(specialist))).toBe(expected);
});

test('keeps one of each question, in order', () => {
  // All five have the same text apart from case, so the bot, the kind and the approval flag decide
  // what is kept.
  const older = asked({ id: 'older', question: 'Book the train?' });
  const approval = asked({ id: 'approval', question: 'Book the train?', isApprovalOrSecret: true });
  const newer = asked({ id: 'newer', question: 'book the train?' });
  const queued = asked({ id: 'queued', question: 'Book the train?', kind: 'queued' });
  const leaders = asked({ ...queued, id: 'leaders', botId: 'lead', isLeader: true });
  const list = [older, approval, newer, queued, leaders];
  const ids = (questions: PendingQuestion[]) => questions.map(({ id }) => id);
  // The newer question replaces the older one and the queued one. The approval stays although its
  // text is the same.
  expect(ids(deduplicatePendingQuestions(list))).toEqual(['approval', 'newer']);
  // Within the scope of a bot, the leader's question is no duplicate of the specialist's and
  // stays.
  expect(ids(deduplicatePendingQuestions(list, { scope: 'bot' }))).toEqual([
    'approval',
    'newer',
    'leaders',
  ]);
  // The leader's duplicate comes first although it is last in the list. The question itself and
  // the approval are left out.
  expect(ids(findAllSyncDuplicateQuestions(newer, list))).toEqual(['leaders', 'older', 'queued']);
});

test('looks for the topic before the words', () => {
  // The first entry has the same text but another topic, the second the same topic but another
  // text. Finding the second shows that the whole list is searched by topic first.
  const list = [
    asked({ id: 'words', question: 'Which hotel?', topicKey: 'trip' }),
    asked({ id: 'topic', question: 'How many nights?', topicKey: 'Hotel' }),
  ];
  const question = asked({ question: 'Which hotel?', topicKey: 'hotel' });
  expect(findSameBotDuplicateQuestion(question, list)?.id).toBe('topic');
});

test('goes on with an objective until it is reached or late', () => {
  const now = new Date('2026-03-10T12:00:00Z');
  const inMs = (ms: number) => new Date(now.getTime() + ms);
  expect(finiteObjectiveResume({ objectiveStatus: 'completed' }, now)).toHaveProperty('error');
  // A deadline 3 seconds away already counts as too late. With 4 seconds left, the next run is set
  // 3 seconds ahead, one second before the deadline.
  expect(finiteObjectiveResume({ objectiveDeadlineAt: inMs(3000) }, now)).toHaveProperty('error');
  expect(finiteObjectiveResume({ objectiveDeadlineAt: inMs(4000), lastRunAt: now }, now)).toEqual({
    nextRunAt: inMs(3000),
    objectiveStatus: 'in_progress',
  });
});
