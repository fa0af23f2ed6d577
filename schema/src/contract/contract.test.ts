/*
 * Checks the input schemas of the assembled contract without a server or handlers. Procedures are
 * looked up by their slash-separated name, their schema is run on a sample input, and the issues
 * are compared as short texts. A large table covers acceptance and exact error wording, and
 * separate tests cover the size of the contract, the strict union for taking over a computer, and
 * the defaults filled in by parsing. The shared samples are spread into rows, so changing one
 * affects each row built on it.
 */
import type { AnySchema } from '@orpc/contract';
import * as v from 'valibot';
import { issueTexts } from '../shared/fields';
import { appContract, type ProcedureInput, type ProcedureName } from './appContract';

/**
 * Finds a procedure by walking the nested contract one name segment at a time, then reads the
 * schema that oRPC keeps under `~orpc`. For example, `mcp/servers/create` goes through
 * `appContract.mcp`, `.servers` and `.create`. The casts are needed because the path is only known
 * as a string while walking.
 */
function inputOf(name: ProcedureName) {
  let entry: unknown = appContract;
  for (const key of name.split('/')) entry = (entry as Record<string, unknown>)[key];
  // A name that leads nowhere leaves `entry` undefined, so this line throws and the test fails
  // instead of passing with no issues.
  const { inputSchema } = (entry as { '~orpc': { inputSchema: AnySchema } })['~orpc'];
  return inputSchema as unknown as v.GenericSchema;
}
/**
 * `issues` is undefined when parsing succeeds, so the fallback turns acceptance into an empty
 * list. Otherwise each text starts with the path of the field, or with `input` when the issue
 * belongs to the whole object.
 */
const refusals = (name: ProcedureName, input: unknown) =>
  issueTexts(v.safeParse(inputOf(name), input).issues ?? []);

/**
 * Builds distinct ids counted from zero: `ids(100)` gives `id-0` to `id-99`.
 */
const ids = (count: number) => Array.from({ length: count }, (_, index) => `id-${index}`);
const bot = { botId: 'b' };
/**
 * The empty `answer` is deliberate: rows add a choice, fields or a dismissal to it, and a
 * dismissal that also carries a filled answer is refused.
 */
const answer = { ...bot, runId: 'r', messageId: 'm', answer: '' };
const field = { label: 'Email', value: 'ana@example.com', hidden: false };
/**
 * Every trigger is switched off explicitly, which is what `routines/update` refuses. Setting one
 * of them to undefined, as a later row does with `watch`, makes the same change acceptable.
 */
const noTriggers = {
  routineId: 'r',
  crons: [],
  webhookEnabled: false,
  githubEnabled: false,
  messageProvider: null,
  watch: null,
};
/**
 * The id has to be a real UUID for `registerCallPush`. The `spaces/create` rows reuse it as their
 * idempotency key.
 */
const device = { deviceId: '3f0c1a52-9a55-4f0e-8c5b-0d8f6f1f2a11' };

const video = { ...bot, artifactId: 'a' };
const business = { ...bot, businessId: 'b' };

/**
 * The text starts with `botId` even when both ids are missing or both are given, since
 * `exactlyOneTarget` reports the issue on that field.
 */
const TARGET = 'botId: Provide exactly one of botId or groupId';
const ANSWER = 'input: Send either an answer or a dismissal';
/**
 * The rule for call push tokens names no field, so its message is attached to the whole input.
 */
const TOKEN = 'input: Invalid value';

// Each row holds a procedure name, an input and then the expected issue texts. A row without texts
// says that the input is accepted. Accepted and refused rows often differ in a single field, which
// pins down the rule that decides, so keep such neighbours together when editing.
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
  // The level is valid without a model, since the server uses that of the routine.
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

  ['videoWorkspace/updateCaptionStyle', { ...bot, captionStyle: {} }],
  [
    'videoWorkspace/updateCaptionStyle',
    { ...bot, captionStyle: {}, text: 'Hi', remove: true },
    'captionId: Select a caption to change its text',
    'captionId: Select a caption to remove it',
  ],
  ['videoWorkspace/importMusic', { ...video, trackId: 'default:vida-de-lujo' }],
  ['videoWorkspace/importMusic', { ...video, trackId: '00000000-0000-0000-0000-00000000000f' }],
  [
    'videoWorkspace/importMusic',
    { ...video, trackId: 'default:other' },
    'trackId: Expected the id of a track',
  ],
  [
    'videoWorkspace/planRestyle',
    { ...video, analysis: { scope: 'all', count: 8 } },
    'analysis: Only the moments scope takes a count, and it needs one.',
  ],
  ['videoWorkspace/applySharedStockSupport', { ...video, sharedVideoId: 's', start: 0 }],
  [
    'videoWorkspace/applySharedStockSupport',
    { ...video, sharedVideoId: 's' },
    'input: Either sceneId or start must be provided',
  ],
  [
    'videoWorkspace/uploadSupportClip',
    { ...video, sourceArtifactId: 's' },
    'input: Either sceneId or start must be provided',
  ],
  // The ad platform validates the date.
  ['adsWorkspace/getDashboard', { ...business, from: '2024-13-45' }],
  [
    'adsWorkspace/getDashboard',
    { ...business, from: '2024-1-05' },
    'from: Expected a date like 2024-02-29',
  ],
  [
    'adsWorkspace/getCampaignDetail',
    { ...business, campaignId: '0123' },
    'campaignId: Expected the id of a campaign',
  ],
  [
    'adsWorkspace/selectGoogleAccount',
    { ...business, requestId: 'r', customerId: '123-456-7890' },
    'customerId: Expected the ten digits of an account',
  ],
  ['adsWorkspace/metaMutateAdSet', { ...business, operation: 'pause', adsetId: 'a' }],
  [
    'adsWorkspace/metaMutateAdSet',
    { ...business, operation: 'delete', adsetId: 'a' },
    'confirmed: Required',
  ],
  [
    'messagingWorkspace/templates/testSend',
    { ...bot, templateId: 't', phone: '12345' },
    'phone: Expected a phone number',
  ],
  // The error names the field, but must not contain a key or password.
  [
    'mailWorkspace/connect',
    { ...bot, apiKey: 'secret', allowedAccounts: ['secret'] },
    'apiKey: Expected a length of 20 to 200',
    'allowedAccounts.0: Expected an e-mail address',
  ],
  [
    'mailWorkspace/createAccount',
    { ...bot, domain: 'd', prefix: 'p', displayName: 'n', password: 'secret' },
    'password: Expected a length of 8 to 128',
  ],
  [
    'salesWorkspace/updatePaymentConfig',
    { ...business, stripe: { testSk: ['secret'] } },
    'stripe.testSk: Expected string',
  ],
])('%s accepts %j, or returns an error', (name, input, ...expected) => {
  // The comparison covers the full list in order, so an additional issue or a changed wording
  // fails the row. This is also what shows that a refused key or password does not appear in the
  // message.
  expect(refusals(name, input)).toEqual(expected);
});

test('the contract is complete', () => {
  // An entry with `~orpc` is a procedure and counts as one; any other object is a group whose
  // members are summed. The `mcp` group, for example, gives 6 for servers, 5 for assignments and 3
  // for oauth, so 14. The test compares the number of top-level groups first and the number of
  // procedures second.
  const count = (entry: object): number =>
    '~orpc' in entry ? 1 : Object.values(entry).reduce((sum, each) => sum + count(each), 0);
  // Update these numbers after adding a procedure.
  expect([Object.keys(appContract).length, count(appContract)]).toEqual([66, 490]);
});

test('taking over a computer requires either the bot or all expected ids', () => {
  const expected = { expectedComputerId: 'c', expectedRunId: 'r', recoveryId: 'y' };
  // Only the fact of a refusal is checked here, so the wording of the union's error may change
  // freely.
  const refused = (input: object) => refusals('computer/takeover', input).length > 0;
  expect(refused(bot)).toBe(false);
  expect(refused({ ...bot, ...expected })).toBe(false);
  // One expected id without the other two must not be treated as a plain takeover by `botId`.
  expect(refused({ ...bot, expectedRunId: 'r' })).toBe(true);
  // Even a complete set of ids is refused with an unknown key, which holds only as long as the
  // union members stay strict.
  expect(refused({ ...bot, ...expected, force: true })).toBe(true);
});

test('creating an MCP server applies the defaults of its transport', () => {
  // The annotation is a check of its own: it compiles only if the input type lets callers omit
  // `args` and `enabled`.
  const server: ProcedureInput<'mcp/servers/create'> = {
    botId: 'b',
    transport: 'stdio',
    slug: 'files',
    name: ' Files ',
    command: 'files-server',
  };
  // Parsing returns the transformed value, so this sees the trimmed name and the filled-in
  // defaults. `botId` must survive as well, although it comes from the second half of the
  // intersection in the contract. `toMatchObject` ignores further keys, so other defaults may be
  // added without changing this test.
  expect(v.parse(inputOf('mcp/servers/create'), server)).toMatchObject({
    botId: 'b',
    name: 'Files',
    args: [],
    enabled: true,
  });
});
