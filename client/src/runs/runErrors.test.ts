/*
 * Runs error texts through the whole chain, from parsing and classification to the finished
 * summary, and checks the result as a user would read it. The large table fixes the order of the
 * rules, since many of its texts match more than one. Later tests cover reset dates, translation,
 * failed backup models, and which texts are hidden or translated. Times are relative to one fixed
 * moment, so the results don't depend on the day of the run.
 */
import {
  isImageInputConfirmation,
  isModelRequiredSendError,
  managedRunError,
  modelFallbackFailure,
  normalizeRunError,
  parseModelFallbackFailure,
  runErrorNotice,
} from './runErrors';
import { MISSING_MODEL_RUN_ERROR, MODEL_OUTPUT_LIMIT_ERROR } from './runErrorTexts';
import { STUCK_QUEUED_STOPPED } from './stuckWork';

const NOW = Date.parse('2026-03-10T12:00:00Z');
/**
 * Without a translator and a locale the summary stays in English.
 */
const summaryOf = (text: string) => normalizeRunError(text, undefined, undefined, NOW);
/**
 * Writes an error the way a run stores it: the status, a colon and the JSON report. An empty
 * status leaves out the prefix, so the rules have just the words to go by.
 */
const answer = (status: number | '', error: object) =>
  `${status && `${status}: `}${JSON.stringify({ error })}`;

const UNUSABLE = 'The model returned an unusable response. Try again.';
const GENERIC = 'The model provider returned an error.';
const TOO_LONG =
  "This conversation is too long for the model. Retrying won't help. Start a new chat or shorten your message.";

// Each row has the error text, the expected summary and the other expected fields. A field missing
// from the row must be missing from the result too, so `{}` means that no kind and no recovery
// were found.
test.each<[string, string, object]>([
  // Texts of the server itself.
  [` ${STUCK_QUEUED_STOPPED}\n`, STUCK_QUEUED_STOPPED, {}],
  [MISSING_MODEL_RUN_ERROR, MISSING_MODEL_RUN_ERROR, { recovery: 'connection' }],
  [MODEL_OUTPUT_LIMIT_ERROR, UNUSABLE, { kind: 'output', recovery: 'model' }],
  // Unsendable requests and unusable output.
  [
    'TypeError: Headers.append: "Bearer sk\nx" is an invalid header value.',
    'Your model provider rejected the API key. Check your connection settings.',
    { kind: 'auth', recovery: 'connection' },
  ],
  [
    'HarmonyError: unexpected tokens remaining in message header: []',
    UNUSABLE,
    { kind: 'output', recovery: 'model' },
  ],
  [
    answer(400, { message: 'Tool call validation failed: x' }),
    UNUSABLE,
    { kind: 'output', recovery: 'model' },
  ],
  ['The answer was cut off by max_output_tokens', UNUSABLE, { kind: 'output', recovery: 'model' }],
  // Rate limits, unless they are about money. A limit per minute is never about money.
  [
    answer(429, { message: 'Rate limit reached', type: 'openai_rate' }),
    'Your OpenAI is rate limiting requests. Try again shortly.',
    { kind: 'rate' },
  ],
  [
    answer('', { message: 'Limit 10 RPM. Add credits at openrouter.ai', status: 'RATE_LIMITED' }),
    'Your OpenRouter is rate limiting requests. Try again shortly.',
    { kind: 'rate' },
  ],
  [
    answer(429, { message: 'You exceeded your current quota', code: 'insufficient_quota' }),
    'Your model provider reached its credit limit.',
    { kind: 'credit', recovery: 'model' },
  ],
  [
    answer(429, { message: 'Your account is suspended' }),
    'Your model provider is rate limiting requests. Try again shortly.',
    { kind: 'rate' },
  ],
  [
    answer(429, { message: 'Add funds' }),
    'Your model provider is rate limiting requests. Try again shortly.',
    { kind: 'rate' },
  ],
  // Key and account limits.
  [
    answer(402, { message: 'Key limit exceeded (monthly limit)' }),
    'Your model provider key hit its monthly limit.',
    { kind: 'key', recovery: 'connection' },
  ],
  [
    answer(402, { message: 'You reached the monthly limit on this key' }),
    'Your model provider key hit its monthly limit.',
    { kind: 'key', recovery: 'connection' },
  ],
  [
    answer(403, { message: 'Spent', metadata: { limit_source: 'openrouter_key_limit' } }),
    'Your OpenRouter key hit its limit.',
    { kind: 'key', recovery: 'connection' },
  ],
  [
    'OpenAI API error (400): Your spend limit starts anew weekly',
    'Your model provider reached its weekly spending limit.',
    { kind: 'spending', recovery: 'model' },
  ],
  // Context limits.
  [
    answer(400, { message: 'Too high', param: 'max_tokens' }),
    "This model's context window is too small. Choose another model.",
    { kind: 'context', recovery: 'model' },
  ],
  [
    answer(413, {
      message: '12000 TPM. Upgrade at a.example/billing',
      code: 'rate_limit_exceeded',
    }),
    TOO_LONG,
    { kind: 'context' },
  ],
  [answer(400, { message: 'prompt is too long: 210000 tokens' }), TOO_LONG, { kind: 'context' }],
  // Rejected credentials.
  [
    answer(401, { type: 'authentication_error', message: 'invalid x-api-key' }),
    'Your model provider rejected the API key. Check your connection settings.',
    { kind: 'auth', recovery: 'connection' },
  ],
  [
    answer(400, { message: 'API key not valid. Please pass a valid API key.' }),
    'Your model provider rejected the API key. Check your connection settings.',
    { kind: 'auth', recovery: 'connection' },
  ],
  [
    'AccessDeniedException: not for you',
    'Your model provider denied access to this model.',
    { kind: 'access', recovery: 'model' },
  ],
  // Unsupported models.
  [
    answer('', { message: 'The model `gpt-4.9` does not exist' }),
    "Your model provider can't run this model.",
    { kind: 'model', recovery: 'model' },
  ],
  [
    '400 Unknown model: x',
    "Your model provider can't run this model.",
    { kind: 'model', recovery: 'model' },
  ],
  ['400 Unknown model parameter', GENERIC, {}],
  [answer(500, { message: 'This model is not available' }), GENERIC, {}],
  // Network and provider failures. A gateway embeds the provider's response as a string.
  [
    answer(500, { message: answer('', { type: 'overloaded_error', message: 'Anthropic: busy' }) }),
    'Your Anthropic is overloaded right now. Try again in a moment.',
    {},
  ],
  ['Connection error.', "Your model provider couldn't be reached. Check that it's running.", {}],
  ['terminated', 'Your model provider took too long to respond. Try again.', {}],
  ['', GENERIC, {}],
  ['500 [1, null]', GENERIC, {}],
])('summarizes %j', (text, summary, traits) => {
  // The period is taken out because the summary already shows it.
  const { period, ...found } = summaryOf(text);
  // The details are the text as given, including the spaces and the line break around the first
  // one.
  expect(found).toEqual({ summary, details: text, ...traits });
});

// In order: a date alone, a time one second ahead, a past date, a day that doesn't exist, a date
// in the metadata, and a time in epoch seconds. The last is 356,000 seconds after `NOW`, a little
// over four days, hence March 14.
test.each([
  ['resets at 2026-03-12', undefined, 'Resets Mar 12.'],
  ['Resets: 2026-03-10T12:00:01Z', undefined, 'Resets Mar 10.'],
  ['resets on 2026-02-28', undefined, undefined],
  ['resets on 2026-04-31', undefined, undefined],
  ['', { reset: '2026-03-31 00:00 UTC' }, 'Resets Mar 31.'],
  ['x-ratelimit-reset: 1773500000', undefined, 'Resets Mar 14.'],
])('reports when a limit resets: %j, %j', (message, metadata, expected) => {
  // The code makes this a credit limit and "Daily" sets the period, so the summary begins with
  // "Your model provider reached its daily credit limit."
  const { summary, resetAt } = summaryOf(
    answer(429, { message: `Daily quota. ${message}`, metadata, code: 'insufficient_quota' }),
  );
  // Takes what follows the limit sentence. Without a reset the summary ends at "limit." with no
  // space after it, so there is no second part and the result is undefined.
  expect(summary.split('limit. ')[1]).toBe(expected);
  expect(resetAt === undefined).toBe(!expected);
});

test('reads resets relative to the end of the run, and omits them once they have passed', () => {
  const HOUR = 3_600_000;
  // The run ended at `NOW`, and the error is read the given number of hours later.
  const read = (message: string, hoursLater: number) =>
    normalizeRunError(answer(429, { message }), undefined, 'en-US', NOW + hoursLater * HOUR, NOW);
  // 2400 seconds are 40 minutes after the end of the run. Such a short wait is a rate limit, and
  // it must stay one when read three hours later, when the reset has passed.
  const soon = `x-ratelimit-reset: ${NOW / 1000 + 2400}`;
  expect([-3, 0, 3].map((hours) => read(soon, hours).kind)).toEqual(['rate', 'rate', 'rate']);
  // 259,200 seconds are three days, so the limit resets on March 13 at 12:00 UTC. It is still
  // ahead after 71 hours and over after 73.
  const inThreeDays = 'Quota exceeded. retry-after: 259200';
  expect([1, 71, 73].map((hours) => read(inThreeDays, hours).summary)).toEqual([
    'Your model provider reached its spending limit. Resets Mar 13.',
    'Your model provider reached its spending limit. Resets Mar 13.',
    'Your model provider reached its spending limit.',
  ]);
  // The time is dropped together with its sentence, but the error is still a spending limit.
  expect(read(inThreeDays, 73).resetAt).toBeUndefined();
});

test('translates every text, including the provider name', () => {
  // Puts each translated text in angle brackets with its values behind it, so the result shows
  // which text was inserted into which.
  const translate = (text: string, params?: object) =>
    `<${text}${params ? ` ${Object.values(params)}` : ''}>`;
  const text = answer(402, { message: 'OpenAI: resets 2026-04-01' });
  // Read from the inside: the provider's name goes into the limit sentence, and that goes into the
  // sentence with the reset date. The date follows the German locale.
  expect(normalizeRunError(text, translate, 'de', NOW).summary).toBe(
    '<{summary} Resets {date}. <{provider} reached its spending limit. <Your OpenAI>>,1. Apr.>',
  );
});

// The ending depends on whether all backups failed, all were skipped, or both occurred.
test.each([
  [['failed', 'failed'], 'Your backup models also failed.'],
  [['skipped'], 'No backup model was usable for this request.'],
  [['failed', 'skipped'], 'Backup models failed or were unavailable for this request.'],
] as const)('reports that backup models %j', (statuses, ending) => {
  const backups = statuses.map((status) => ({ provider: 'p', modelId: 'm', reason: 'r', status }));
  const text = modelFallbackFailure('429 Slow down', backups);
  // The kind and the first sentence come from the error of the primary model alone. The backups
  // add the ending and one line each in the details.
  expect(summaryOf(text)).toEqual({
    summary: `Your model provider is rate limiting requests. Try again shortly. ${ending}`,
    details: ['429 Slow down', ...statuses.map(() => 'p m: r')].join('\n'),
    kind: 'rate',
  });
  // Parsing must return what was put in, including each status, which the readable details don't
  // show. Spaces around the text are ignored.
  expect(parseModelFallbackFailure(` ${text} `)).toEqual({
    primaryError: '429 Slow down',
    backups,
  });
});

// The key in the provider's message must not reach a member, so the generic text replaces it. The
// server's own text and a blank one are returned unchanged.
test('hides provider responses from members', () => {
  expect(managedRunError(answer(401, { message: 'Bad key sk-1' }))).toBe(GENERIC);
  expect(managedRunError(MISSING_MODEL_RUN_ERROR)).toBe(MISSING_MODEL_RUN_ERROR);
  expect(managedRunError(' ')).toBe(' ');
});

test('translates only texts of the server itself', () => {
  const translate = (text: string) => text.toUpperCase();
  // The trailing space doesn't keep the text from being recognized, and it isn't part of the
  // result.
  expect(runErrorNotice(`${STUCK_QUEUED_STOPPED} `, NOW, translate)).toBe(
    STUCK_QUEUED_STOPPED.toUpperCase(),
  );
  // A provider's text has no translation, so it must not reach the translator.
  expect(runErrorNotice('429 Slow down', NOW, translate)).toBe('429 Slow down');
});

test('recognizes the two send errors that the user can resolve', () => {
  // Both the status and the reason must match: the same reason with status 400 isn't accepted.
  const refusal = { status: 409, data: { reason: 'model_image_input_unsupported' } };
  expect(isImageInputConfirmation(refusal)).toBe(true);
  expect(isImageInputConfirmation({ ...refusal, status: 400 })).toBe(false);
  // The message may already be translated, so the error is recognized by its English template,
  // with spaces around it ignored.
  const template = ' Connect a model to start a run. ';
  expect(isModelRequiredSendError({ message: 'Verbinde ein Modell', data: { template } })).toBe(
    true,
  );
  expect(isModelRequiredSendError(null)).toBe(false);
});
