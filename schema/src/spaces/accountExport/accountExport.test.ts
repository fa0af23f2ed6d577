/*
 * Parses sample records of an account export, then checks the format and version of a manifest and
 * the path of a home file. The samples are valid as they stand, and the cases add or replace a
 * field, so that a refusal can be traced to that field.
 */
import * as v from 'valibot';
import { AccountExportManifestSchema, accountExportPaths } from './archive';
import { AccountExportRecordSchema } from './records';

const createdAt = '2024-01-02T03:04:05Z';
const base = { id: 'a', createdAt, updatedAt: createdAt };
/**
 * Has no role, workspace or dailyCheckIns. The first two may be absent, and the last is set to
 * true by parsing.
 */
const bot = {
  ...base,
  type: 'bot',
  name: 'Iris',
  description: '',
  instructions: '',
  color: '#fff',
  avatarSet: 'classic',
  notifyOnFinish: true,
  pinned: false,
  position: 0,
  sectionId: null,
  archivedAt: null,
  parentBotId: null,
  memoryScope: null,
  voiceId: null,
  autoSpeak: false,
  modelProvider: null,
  modelId: null,
  thinkingLevel: null,
  disabledBuiltinTools: [],
  teamChatAmbientEnabled: false,
  teamChatRules: '',
  crossSpaceCommunication: false,
  fleetManagement: false,
};
/**
 * The title contains a line break and extra spaces, which parsing reduces to "Tea list". The
 * version is the greatest one accepted.
 */
const page = {
  ...base,
  type: 'page',
  botId: null,
  groupId: null,
  title: ' Tea\n  list ',
  pinnedAt: null,
  currentVersion: 2_147_483_647,
};
const message = {
  ...base,
  type: 'message',
  threadId: 't',
  seq: 1,
  role: 'user',
  blocks: [{ text: 'Tea' }, null, 1.5],
  botId: null,
  replyToMessageId: null,
  replyQuote: null,
};
/**
 * Arrays nested 50,000 levels deep, which could overflow the call stack of a recursive check.
 */
const nested = JSON.parse('['.repeat(50_000) + ']'.repeat(50_000));

// The last column lists only the output fields to compare. Null expects a refusal, and {} expects
// success without comparing fields.
test.each<[string, object, object | null]>([
  ['a bot of an older server', { ...bot, extra: 1 }, { name: 'Iris', dailyCheckIns: true }],
  ['a bot that checks in at odd times', { ...bot, proactiveIntervalMinutes: 45 }, null],
  ['a page', page, { title: 'Tea list' }],
  ['a page without a title', { ...page, title: '\n' }, null],
  ['a page of too many versions', { ...page, currentVersion: 2_147_483_648 }, null],
  ['a message', message, { blocks: message.blocks }],
  ['a message of many levels', { ...message, blocks: nested }, {}],
  ['a message without blocks', { ...message, blocks: undefined }, null],
  ['a message that JSON can not hold', { ...message, blocks: [Number.NaN] }, null],
  ['a record of another kind', { ...base, type: 'song' }, null],
])('reads %s', (_, record, expected) => {
  const result = v.safeParse(AccountExportRecordSchema, record);
  expect(result.success).toBe(expected !== null);
  if (!expected) return;
  expect(result.output).toMatchObject(expected);
  // Unknown keys are dropped, not refused: the bot with the added key is accepted, but the key
  // must not reach the output.
  expect(result.output).not.toHaveProperty('extra');
});

test('archives of other formats are rejected', () => {
  const manifest = {
    format: 'wemblet-account-export',
    version: 1,
    exportedAt: createdAt,
    user: { name: 'Ann', email: 'ann@example.com', timezone: null },
    spaces: [],
  };
  const isRead = (changes: object) =>
    v.is(AccountExportManifestSchema, { ...manifest, ...changes });
  expect([isRead({}), isRead({ version: 2 }), isRead({ format: 'zip' })]).toEqual([
    true,
    false,
    false,
  ]);
  expect(accountExportPaths.homeFile('s1', 'b1', 'notes/a.md')).toBe(
    'spaces/s1/homes/b1/notes/a.md',
  );
});
