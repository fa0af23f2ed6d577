/*
 * Runs the schemas and helper functions for bots, groups, avatars and agent imports on fixed
 * inputs and compares the exact results. Most tests are tables whose rows run independently, so an
 * edge case is added as a row. Refusals are compared as texts made of the path of the field and
 * its message, which means that rewording a message breaks a row here.
 */
import * as v from 'valibot';
import { issueTexts } from '../shared/fields';
import { AgentImportFilesSchema, agentImportErrorReason, isAgentImportPath } from './agentImport';
import { BotAvatarValueSchema, parseBotAvatarValue } from './avatarValue';
import { CreateBotInput, UpdateBotInput } from './bot';
import {
  botNameWithRole,
  botRoleFromJob,
  canTogglePause,
  deriveBotRole,
  isBotRoleWithinLimit,
  isWithinProactiveWindow,
  limitBotRole,
} from './botTraits';
import { DisabledBuiltinToolsSchema } from './builtinTools';
import { CreateGroupInput, defaultGroupName, UpdateGroupInput } from './groups';

/**
 * Shared by two rows: a provider without a model id and an id with a null provider give the same
 * issue, reported at `modelId`.
 */
const unpaired = ['modelId: Model provider and model id must both be set or both cleared'];
/**
 * One ASCII letter is repeated, so `length` is the size of the content in characters and in bytes.
 */
const file = (path: string, length = 1) => ({ path, content: 'x'.repeat(length) });

// The last column lists the expected issues; an empty list means that the value is accepted.
// Duplicate members are refused in a new group but allowed in `expectedBotIds`. Import paths
// differ by case, so `a.md` and `A.md` can be sent together. 40 files of 100,000 characters make
// 4,000,000 and pass, while 41 make 4,100,000 and fail. Those 41 also share one path, which shows
// that both problems are reported and the repeated path is reported once.
test.each<[v.GenericSchema, unknown, string[]]>([
  [UpdateBotInput, { botId: 'b', modelProvider: 'p' }, unpaired],
  [UpdateBotInput, { botId: 'b', modelProvider: null, modelId: 'm' }, unpaired],
  [UpdateBotInput, { botId: 'b', modelProvider: null, modelId: null }, []],
  [UpdateBotInput, { botId: 'b', modelProvider: 'p', modelId: 'm' }, []],
  [CreateBotInput, { name: 'Ada', id: `c${'a1'.repeat(12)}` }, []],
  [CreateGroupInput, { name: 'Team', botIds: ['a', 'a'] }, ['botIds: botIds must be distinct']],
  [UpdateGroupInput, { groupId: 'g', expectedBotIds: ['a', 'a'] }, []],
  [DisabledBuiltinToolsSchema, ['shell', 'Shell'], ['1: Unknown built-in tool: Shell']],
  [BotAvatarValueSchema, '#abc::shape_12', []],
  [BotAvatarValueSchema, '#abc::SHAPE_1', ['input: Invalid bot avatar']],
  [BotAvatarValueSchema, 'data:image/png;base64,AA==', []],
  [BotAvatarValueSchema, 'data:image/svg+xml;base64,AA==', ['input: Invalid bot avatar']],
  [BotAvatarValueSchema, '', ['input: Expected a length of 1 to 200000']],
  [AgentImportFilesSchema, [file('a.md'), file('A.md')], []],
  [AgentImportFilesSchema, Array.from({ length: 40 }, (_, i) => file(`${i}.md`, 100_000)), []],
  [
    AgentImportFilesSchema,
    Array.from({ length: 41 }, () => file('a.md', 100_000)),
    ['input: The files are too large to import.', 'input: Each file can be sent once.'],
  ],
])('case %#: a record is accepted, or refused with its message', (schema, value, issues) => {
  // A successful parse has no `issues`, hence the fallback to an empty list.
  expect(issueTexts(v.safeParse(schema, value).issues ?? [])).toEqual(issues);
});

test('updates trim new texts, but not the expected previous ones', () => {
  const texts = { name: ' Ada ', instructions: ' Help. ' };
  // Creation trims the name but keeps the spaces around the instructions, and fills in the
  // defaults of absent fields.
  expect(v.parse(CreateBotInput, texts)).toEqual({
    name: 'Ada',
    description: '',
    instructions: ' Help. ',
    notifyOnFinish: true,
    computerMode: 'team',
  });
  // Because creation keeps outer spaces, a previous text can contain them. Trimming the expected
  // text would make it differ from such a text.
  const change = { botId: 'b', ...texts, expectedInstructions: ' Old. ' };
  expect(v.parse(UpdateBotInput, change)).toEqual({
    botId: 'b',
    name: 'Ada',
    instructions: 'Help.',
    expectedInstructions: ' Old. ',
  });
});

// Names are trimmed before they are compared, so ' shell ' and 'shell' are one tool, which keeps
// its first position.
test('duplicates are removed from disabled tools', () => {
  expect(v.parse(DisabledBuiltinToolsSchema, [' shell ', 'read_file', 'shell'])).toEqual([
    'shell',
    'read_file',
  ]);
});

// The same `shape_20` becomes index 4, 2 or 8 depending on the set, so an index has a meaning only
// together with its set. A number with 20 digits or no number gives index 0, a missing color gets
// a default one, and the first of two shapes counts.
test.each([
  ['#abc', undefined, { kind: 'color', color: '#abc' }],
  ['#abcd', undefined, { kind: 'other', raw: '#abcd' }],
  [undefined as unknown as string, undefined, { kind: 'other', raw: '' }],
  ['#abc::shape_20', undefined, { kind: 'shape', color: '#abc', shapeIndex: 4 }],
  ['#abc::shape_20', 'wemblet', { kind: 'shape', color: '#abc', shapeIndex: 2 }],
  ['#abc::shape_20', 'mesoamerica', { kind: 'shape', color: '#abc', shapeIndex: 8 }],
  ['::shape_3', 'classic', { kind: 'shape', color: '#F97316', shapeIndex: 3 }],
  ['#abc::shape_1::shape_2', undefined, { kind: 'shape', color: '#abc', shapeIndex: 1 }],
  [`#abc::shape_${'9'.repeat(20)}`, undefined, { kind: 'shape', color: '#abc', shapeIndex: 0 }],
  ['#abc::shape_x', undefined, { kind: 'shape', color: '#abc', shapeIndex: 0 }],
] as const)('the avatar %s of the set %s', (value, set, parsed) => {
  expect(parseBotAvatarValue(value, set)).toEqual(parsed);
});

// The start hour is included and the end hour is not. A window from 22 to 6 passes midnight, and
// equal hours mean the whole day. 20:30 UTC is 05:30 in Tokyo, inside 5 to 6, and 15:30 UTC is
// 00:30 there, which must count as hour 0. Unknown and blank zones are treated as UTC.
test.each([
  ['07:59', 'UTC', 8, 21, false],
  ['08:00', 'UTC', 8, 21, true],
  ['21:00', 'UTC', 8, 21, false],
  ['05:59', 'UTC', 22, 6, true],
  ['06:00', 'UTC', 22, 6, false],
  ['12:00', 'UTC', 9, 9, true],
  ['20:30', ' Asia/Tokyo ', 5, 6, true],
  ['15:30', 'Asia/Tokyo', 0, 1, true],
  ['20:30', 'Asia/Nowhere', 20, 21, true],
  ['20:30', ' ', 20, 21, true],
])('at %s UTC in %s, the window from %i to %i is open: %s', (time, zone, start, end, open) => {
  expect(isWithinProactiveWindow(new Date(`2024-05-01T${time}:00Z`), zone, start, end)).toBe(open);
});

// A colon or a spaced dash ends the role, a hyphen within a word doesn't. "Customer-success
// specialist" has 27 characters; the third word would make it 42, so it is dropped whole. A single
// long word is cut at 32 instead.
test.each([
  ['Sales lead: handles inbound leads', 'Sales lead'],
  ['Asistente Conectado a Gmail', 'Asistente'],
  ['Agente que revisa facturas', 'Agente'],
  ['Inbox triage — daily', 'Inbox triage'],
  ['Customer-success specialist extraordinaire', 'Customer-success specialist'],
  ['Writes reports. Daily.', 'Writes reports. Daily'],
  ['x'.repeat(40), 'x'.repeat(32)],
  [null, ''],
])('the role in "%s" is "%s"', (description, role) => {
  expect(deriveBotRole(description)).toBe(role);
});

test('a role has three words and 32 characters, an emoji counting as one', () => {
  expect(limitBotRole('  Head  of \n sales ops ')).toBe('Head of sales');
  // A text within the limits is returned as it is, even with its trailing space; whitespace is
  // collapsed when words are cut.
  expect(limitBotRole('Sales lead ')).toBe('Sales lead ');
  // Each of these emojis takes two UTF-16 units, so `length` would be 64 here.
  expect(isBotRoleWithinLimit('🎉'.repeat(32))).toBe(true);
  expect(isBotRoleWithinLimit('🎉'.repeat(33))).toBe(false);
  expect(botRoleFromJob('a b c d')).toBe('a b c');
  // Unlike `deriveBotRole`, this keeps the text after a colon.
  expect(botRoleFromJob('Ops: nights')).toBe('Ops: nights');
});

test('the leader has the given role, and can be resumed but not paused', () => {
  // The `spawnKey` makes this bot the leader. Its own role 'Typed' doesn't appear in the names
  // below.
  const leader = { name: 'Ada', role: 'Typed', spawnKey: 'onboarding:first' };
  expect(botNameWithRole(leader, 'Leader')).toBe('Ada – Leader');
  expect(botNameWithRole(leader)).toBe('Ada');
  expect(botNameWithRole({ name: 'Bo', role: ' ' }, 'Leader')).toBe('Bo');
  expect(canTogglePause(leader)).toBe(false);
  expect(canTogglePause({ ...leader, pausedAt: '2024-05-01T00:00:00Z' })).toBe(true);
  expect(canTogglePause({ canEdit: false, pausedAt: '2024-05-01T00:00:00Z' })).toBe(false);
});

// 77 letters, a comma, a space and an emoji of two units make 81, one above the limit of 80. The
// emoji is dropped whole, and the space before it is trimmed.
test('the name of a new group is never cut within an emoji', () => {
  expect(defaultGroupName(['x'.repeat(77), '🎉'])).toBe(`${'x'.repeat(77)},`);
  expect(defaultGroupName([' Ada', 'Bo '])).toBe('Ada, Bo');
});

// The refused `.md` paths have an accepted extension, so it is their form that fails: dot or empty
// segments, an absolute path, a drive letter, a backslash or a NUL character.
test.each([
  ['SOUL.MD', true],
  ['a/b/notes.md', true],
  ['a/config.yaml', true],
  ['x/cron/jobs.json', true],
  ['Config.yaml', false],
  ['a/b/config.yaml', false],
  ['notes.txt', false],
  ['./a.md', false],
  ['a//b.md', false],
  ['a/../b.md', false],
  ['../.env', false],
  ['/a.md', false],
  ['C:a.md', false],
  ['a\\b.md', false],
  ['a\0.md', false],
])('the file %j may be imported: %s', (path, allowed) => {
  expect(isAgentImportPath(path)).toBe(allowed);
});

test('the reason of a failed import is extracted from any error', () => {
  const failure = (reason: string) => Object.assign(new Error('No'), { data: { reason } });
  expect(agentImportErrorReason(failure('name_just_taken'))).toBe('name_just_taken');
  // Unknown reasons, errors without data and values that aren't errors must give undefined instead
  // of throwing.
  for (const error of [failure('other'), new Error('No'), 'name_just_taken', null])
    expect(agentImportErrorReason(error)).toBeUndefined();
});
