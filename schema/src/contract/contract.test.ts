import type { AnySchema } from '@orpc/contract';
import * as v from 'valibot';
import { issueTexts } from '../shared/fields';
import { appContract, type ProcedureInput, type ProcedureName } from './appContract';

function inputOf(name: ProcedureName) {
  let entry: unknown = appContract;
  for (const key of name.split('/')) entry = (entry as Record<string, unknown>)[key];
  const { inputSchema } = (entry as { '~orpc': { inputSchema: AnySchema } })['~orpc'];
  return inputSchema as unknown as v.GenericSchema;
}
const refusals = (name: ProcedureName, input: unknown) =>
  issueTexts(v.safeParse(inputOf(name), input).issues ?? []);

const ids = (count: number) => Array.from({ length: count }, (_, index) => `id-${index}`);
const bot = { botId: 'b' };
const answer = { ...bot, runId: 'r', messageId: 'm', answer: '' };
const field = { label: 'Email', value: 'ana@example.com', hidden: false };
const noTriggers = {
  routineId: 'r',
  crons: [],
  webhookEnabled: false,
  githubEnabled: false,
  messageProvider: null,
  watch: null,
};
const device = { deviceId: '3f0c1a52-9a55-4f0e-8c5b-0d8f6f1f2a11' };

const TARGET = 'botId: Provide exactly one of botId or groupId';
const ANSWER = 'input: Send either an answer or a dismissal';
const TOKEN = 'input: Invalid value';

test.each<[ProcedureName, unknown, ...string[]]>([
  ['threads/get', { groupId: 'g' }],
  ['threads/get', {}, TARGET],
  ['threads/get', { ...bot, groupId: 'g' }, TARGET],
  ['botSections/create', { ...bot, groupId: 'g', name: 'Work' }, TARGET],
  ['artifacts/get', { artifactId: 'a' }, TARGET],

  ['threads/send', { ...bot, text: 'Hi', mentions: ['b2', { kind: 'routine', id: 'r' }] }],
  ['threads/send', { ...bot, text: '  ', artifactIds: ids(100) }],
  [
    'threads/send',
    { ...bot, text: '  ', artifactIds: [] },
    'text: Provide text or at least one attachment',
  ],
  [
    'threads/send',
    { ...bot, text: 'Hi', replyQuote: 'Hello' },
    'replyQuote: replyQuote requires replyToMessageId',
  ],
  [
    'threads/sendWithRoutines',
    { ...bot, clientNonce: 'n', routineIds: ['r'], replyQuote: 'Hello' },
  ],
  ['threads/sendWithRoutines', { clientNonce: 'n', routineIds: ['r'] }, TARGET],

  ['threads/answer', { ...answer, answer: ' ' }],
  ['threads/answer', { ...answer, choices: ['A'] }],
  ['threads/answer', { ...answer, other: ' ' }, ANSWER],
  ['threads/answer', { ...answer, dismiss: true }],
  ['threads/answer', { ...answer, dismiss: true, clientNonce: 'n' }, ANSWER],
  ['threads/answer', { ...answer, dismiss: true, answer: 'No' }, ANSWER],
  ['threads/answer', { ...answer, dismiss: true, choices: ['A'] }, ANSWER],
  ['threads/answer', { ...answer, fields: [field], remember: false, clientNonce: 'n' }],
  ['threads/answer', { ...answer, fields: [field], answer: 'secret' }, ANSWER],
  ['threads/answer', { ...answer, fields: [field], username: 'ana' }, ANSWER],
  ['threads/answer', { ...answer, username: 'ana', answer: 'secret', remember: false }],
  ['threads/answer', { ...answer, username: 'ana' }, ANSWER],
  [
    'threads/answer',
    { ...answer, answer: 'Yes', remember: false },
    'remember: Only a website login can be used without saving it',
  ],

  ['preferences/update', { timezone: null }],
  ['preferences/update', { theme: 'dark' }, 'input: Nothing to update'],
  ['spaces/create', { name: 'Home', idempotencyKey: device.deviceId }],
  [
    'spaces/create',
    { name: 'Home', templateId: 't', idempotencyKey: device.deviceId },
    'idempotencyKey: A space made from a template takes no idempotency key',
  ],
  ['organizations/acceptSeat', { code: ` ${'a-_9'.repeat(10)}xyz ` }],
  ['organizations/acceptSeat', { code: 'a'.repeat(42) }, 'code: Expected an invitation code'],

  [
    'routines/update',
    noTriggers,
    'crons: Add a schedule, webhook, GitHub, message, or change trigger',
  ],
  ['routines/update', { ...noTriggers, watch: undefined }],
  // The server knows the routine's model; a change of the level alone is sound.
  ['routines/update', { routineId: 'r', thinkingLevel: 'high' }],

  ['agentSkills/get', { name: ' ' }, 'skillId: Provide skillId or name'],
  ['agentSkills/get', { name: 'notes' }],
  [
    'voice/connect',
    { provider: 'openai-compatible', baseUrl: ' ' },
    'baseUrl: Enter a server URL.',
  ],
  ['voice/connect', { provider: 'elsewhere' }],

  ['notifications/registerCallPush', { ...device, platform: 'ios', voipToken: 'aF'.repeat(32) }],
  [
    'notifications/registerCallPush',
    { ...device, platform: 'android', voipToken: 'aF'.repeat(32) },
    TOKEN,
  ],
  ['notifications/registerCallPush', { ...device, platform: 'android', expoToken: 'token[1]' }],
])('%s takes %j or tells why not', (name, input, ...expected) => {
  expect(refusals(name, input)).toEqual(expected);
});

test('taking over a computer names either the bot alone or all that the answer expects', () => {
  const expected = { expectedComputerId: 'c', expectedRunId: 'r', recoveryId: 'y' };
  const refused = (input: object) => refusals('computer/takeover', input).length > 0;
  expect(refused(bot)).toBe(false);
  expect(refused({ ...bot, ...expected })).toBe(false);
  expect(refused({ ...bot, expectedRunId: 'r' })).toBe(true);
  expect(refused({ ...bot, ...expected, force: true })).toBe(true);
});

test('an MCP server is created for a bot, with the defaults of its transport', () => {
  const server: ProcedureInput<'mcp/servers/create'> = {
    botId: 'b',
    transport: 'stdio',
    slug: 'files',
    name: ' Files ',
    command: 'files-server',
  };
  expect(v.parse(inputOf('mcp/servers/create'), server)).toMatchObject({
    botId: 'b',
    name: 'Files',
    args: [],
    enabled: true,
  });
});
