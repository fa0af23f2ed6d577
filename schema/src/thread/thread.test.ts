/*
 * Exercises the thread schemas and their helper functions with minimal inputs. Most cases go
 * through `issuesOf`, which turns a parse into a list of issue texts, so a table row can state the
 * exact refusal or an empty list for valid input. Other cases parse directly to check defaults and
 * conversions, or call the message helpers.
 */
import * as v from 'valibot';
import { issueTexts } from '../shared/fields';
import { HistorySearchInputSchema } from './historyQueries';
import { canReactToThreadMessage, ThreadMessageSchema, truncateReplyQuote } from './message';
import { MessageBlock } from './messageBlocks';
import { AnswerPendingQuestionInputSchema } from './pendingQuestions';
import { MessageReactionSchema } from './reactions';
import { SearchHitSchema } from './searchHits';
import { ProductEventSchema } from './threadEvents';

/**
 * `safeParse` returns issues instead of throwing and leaves them undefined on success, so an empty
 * array means that the value is valid.
 */
const issuesOf = (schema: v.GenericSchema, value: unknown) =>
  issueTexts(v.safeParse(schema, value).issues ?? []);

/**
 * Rows are empty objects because only their number matters to the limit.
 */
const rows = (length: number) => Array.from({ length }, () => ({}));
/**
 * `data` sets the rows of the block itself, while `spec` can carry further rows at its top level
 * or in its marks.
 */
const chart = (data: number, spec: object) => ({ kind: 'chart', name: '', spec, data: rows(data) });
const TOO_MANY_ROWS = 'blocks.0: Chart data exceeds the 5,000-row limit';
const replaces = (updatedAt: string) => ({
  kind: 'ask',
  text: '',
  replaces: { id: '', origin: '', updatedAt },
});

// Rows from all three places count together: 3000 + 1000 + 1000 is exactly 5000 and passes, while
// 3000 + 2001 is 5001 and fails. Data that isn't an array, and marks that are null or strings, add
// no rows and must not make the check throw.
test.each<[string, object, unknown[]]>([
  ['a chart at the limit', chart(3000, { data: rows(1000), marks: [{ data: rows(1000) }] }), []],
  ['marks without rows', chart(5000, { data: 'url', marks: [null, 'dot', { data: {} }] }), []],
  ['rows beside the data', chart(3000, { data: rows(2001) }), [TOO_MANY_ROWS]],
  ['rows in the marks', chart(3000, { marks: [null, { data: rows(2001) }] }), [TOO_MANY_ROWS]],
  [
    'an image beyond the total',
    { kind: 'text', text: '', imageVersion: { index: 3, total: 2 } },
    [expect.stringMatching(/^blocks\.0\.imageVersion: /)],
  ],
  ['a login saved at a UTC time', replaces('2024-05-01T10:00:00Z'), []],
  [
    'a login saved at an offset',
    replaces('2024-05-01T10:00:00+00:00'),
    [expect.stringMatching(/^blocks\.0\.replaces\.updatedAt: /)],
  ],
  ['an unknown kind', { kind: 'poll' }, [expect.stringMatching(/^blocks\.0\.kind: /)]],
])('a message with %s', (_, block, issues) => {
  const message = { id: 'm', threadId: 't', seq: 0, role: 'bot', createdAt: '', blocks: [block] };
  expect(issuesOf(ThreadMessageSchema, message)).toEqual(issues);
});

// The other fields are given, so the status in the result can only come from the default of the
// schema.
test('an approval without a status is pending', () => {
  const block = { kind: 'mcp_approval', name: '', serverId: 's', transport: 'sse', endpoint: null };
  expect(v.parse(MessageBlock, { ...block, needsOAuth: false })).toMatchObject({
    status: 'pending',
  });
});

test.each([
  ['m', 'text', true],
  ['progress:r', 'text', false],
  ['subagent:a', 'text', false],
  ['m', 'channel_message', false],
])('the message %s with a %s block takes reactions: %s', (id, kind, allowed) => {
  // The tested kind comes second, after a `meta` block, so a check that looks at the first block
  // alone would fail. The cast is needed because the blocks lack their other fields.
  const blocks = [{ kind: 'meta', text: '' }, { kind }] as MessageBlock[];
  expect(canReactToThreadMessage({ id, blocks })).toBe(allowed);
});

test('a quote is never truncated within an emoji', () => {
  // The limit is 2000 UTF-16 units. With 1999 letters, "bc" makes 2001 and loses its last letter.
  // The party emoji takes two units, so a cut at 2000 would leave half of it; the whole emoji is
  // dropped and 1999 letters remain.
  const text = 'a'.repeat(1999);
  expect(truncateReplyQuote(`${text}bc`)).toBe(`${text}b`);
  expect(truncateReplyQuote(`${text}🎉`)).toBe(text);
});

// The strict activity check applies just to `thread.meta` events whose activity has a `thinking`
// key. Such an event needs a run id and no extra keys; without that key, or with another type, the
// same payload shapes pass.
test.each([
  ['thread.meta', 'r', { activity: { thinking: true } }, true],
  ['thread.meta', undefined, { activity: { thinking: true } }, false],
  ['thread.meta', 'r', { activity: { thinking: 'yes' } }, false],
  ['thread.meta', 'r', { activity: { thinking: true, more: 1 } }, false],
  ['thread.meta', 'r', { activity: { thinking: true }, text: '' }, false],
  ['thread.meta', undefined, { activity: { more: 1 }, text: '' }, true],
  ['thread.progress', undefined, { activity: { thinking: 'yes' } }, true],
])('the event %s of run %s with %j is valid: %s', (type, runId, payload, valid) => {
  const event = { id: 'e', spaceId: 's', threadId: 't', botId: 'b', seq: 0, createdAt: '' };
  expect(issuesOf(ProductEventSchema, { ...event, type, runId, payload })).toEqual(
    valid ? [] : ['payload: Invalid run activity'],
  );
});

test('the heart has the emoji variation selector', () => {
  // The picklist compares exact strings, so the bare heart character is a different value from the
  // one with the selector.
  expect(v.is(MessageReactionSchema, '\u2764\uFE0F')).toBe(true);
  expect(v.is(MessageReactionSchema, '\u2764')).toBe(false);
});

test.each([
  [{ botId: 'b' }, true],
  [{ groupId: 'g' }, true],
  [{ botId: 'b', groupId: 'g' }, false],
  [{}, false],
])('a search hit in %j is valid: %s', (chat, valid) => {
  expect(issuesOf(SearchHitSchema, { kind: 'link', title: '', snippet: '', ...chat })).toEqual(
    valid ? [] : ['botId: Provide exactly one of botId or groupId'],
  );
});

// Empty choices are fine as long as there is answer text, but a single space doesn't count as
// text.
test.each([
  [{ choices: ['yes'] }, true],
  [{ choices: [], answer: 'Yes' }, true],
  [{ choices: [], other: ' ' }, false],
])('the answer %j is valid: %s', (answer, valid) => {
  expect(issuesOf(AnswerPendingQuestionInputSchema, { questionId: 'q', ...answer })).toEqual(
    valid ? [] : ['choices: Provide at least one selected option or answer text'],
  );
});

test('a history search removes duplicates and converts dates to date-times', () => {
  // Queries are compared after trimming and without regard to case, and the first spelling is
  // kept. A plain date becomes midnight UTC, and 01:00 at +02:00 becomes 23:00 UTC on the previous
  // day.
  const search = {
    queries: ['Invoice', ' tax ', 'invoice', 'Tax'],
    after: '2024-05-01',
    before: '2024-05-02T01:00:00+02:00',
  };
  expect(v.parse(HistorySearchInputSchema, search)).toEqual({
    queries: ['Invoice', 'tax'],
    after: '2024-05-01T00:00:00.000Z',
    before: '2024-05-01T23:00:00.000Z',
  });
});

// Having neither query field and having both give the same issue. 30 February has the shape of a
// date but doesn't exist, so it is refused too.
test.each([
  [{}, 'input: Provide exactly one of query or queries'],
  [{ query: 'a', queries: ['b'] }, 'input: Provide exactly one of query or queries'],
  [{ query: 'a', before: '2024-02-30' }, 'before: Invalid ISO date boundary'],
  [
    { queries: ['a', 'b', 'c'].map((letter) => letter + 'é'.repeat(499)) },
    'queries: History queries must fit within 3000 UTF-8 bytes combined',
  ],
])('refuses the history search %j', (search, issue) => {
  expect(issuesOf(HistorySearchInputSchema, search)).toEqual([issue]);
});
