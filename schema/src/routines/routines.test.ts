/*
 * Table-driven checks of two valibot schemas and of a parser for provider error texts. The schema
 * tables pair an input with the exact issue texts it must produce, in order, and an empty list
 * means that the input is valid. The quota table pairs an error text with the reset time computed
 * against a fixed clock, or with undefined if no usable time is found.
 */
import * as v from 'valibot';
import { issueTexts } from '../shared/fields';
import { CreateRoutineInput, RoutineWatchSchema } from './routine';
import { providerQuotaResetAt } from './run';

/**
 * safeParse leaves issues undefined on success, so the fallback turns a valid value into an empty
 * list.
 */
const issuesOf = (schema: v.GenericSchema, value: unknown) =>
  issueTexts(v.safeParse(schema, value).issues ?? []);

/**
 * Complete except for a trigger, so the reported issues stem from the fields that a case adds or
 * leaves out.
 */
const order = { botId: 'b', name: 'Post', prompt: 'Read the post' };

test.each<[object, string[]]>([
  [{ webhookEnabled: true }, []],
  [{ messageProvider: 'Chat-App.2' }, []],
  [{ crons: ['0 9 * * *'], modelProvider: 'p', modelId: 'm' }, []],
  [{}, ['crons: Add a schedule, webhook, GitHub, message, or change trigger']],
  [
    { modelProvider: 'p', thinkingLevel: 'low' },
    [
      'modelId: Model provider and model id must both be set or both cleared',
      'crons: Add a schedule, webhook, GitHub, message, or change trigger',
    ],
  ],
  [
    { webhookEnabled: true, thinkingLevel: 'off' },
    ['thinkingLevel: Pick a model for this routine first'],
  ],
  [
    { crons: ['0 9 * * *'], watch: { kind: 'command', command: 'ls' } },
    ['watch: A change trigger checks on its own interval; remove the schedule'],
  ],
  ...['+02:00', 'Mars/Base', ' UTC'].map((timezone): [object, string[]] => [
    { webhookEnabled: true, timezone },
    ['timezone: Unknown timezone'],
  ]),
])('a new routine with %j: %j', (fields, issues) => {
  expect(issuesOf(CreateRoutineInput, { ...order, ...fields })).toEqual(issues);
});

test.each([
  [{ kind: 'files', paths: ['notes'] }, []],
  [{ kind: 'tool', tool: 'search', track: ['total'], everyMinutes: 1440 }, []],
  [
    { kind: 'files', paths: [], track: ['total'] },
    [
      'paths: Expected a length of 1 to 20',
      'paths: Add a file or folder to watch',
      'track: Tracked fields apply to a command or tool',
    ],
  ],
  [{ kind: 'command', tool: 'search' }, ['command: Add a command to run']],
  [{ kind: 'tool', command: 'ls' }, ['tool: Pick a tool to check']],
])('a watch with %j: %j', (watch, issues) => {
  expect(issuesOf(RoutineWatchSchema, watch)).toEqual(issues);
});

/**
 * In seconds this is 1700000000, so a reset at 1700007200 is 7200 s, or two hours, ahead. In the
 * case with both headers, x-ratelimit-reset wins with its 60 s, and the longer retry-after doesn't
 * serve as a fallback.
 */
const NOW = 1_700_000_000_000;
test.each([
  ['429 {"x-ratelimit-reset":"1700007200"}', NOW + 7_200_000],
  [String.raw`{"error":"{\"X-RateLimit-Reset\": \"1700007200000\"}"}`, NOW + 7_200_000],
  ['x-ratelimit-reset: 17000072000000', undefined],
  ['retry-after: 7200', NOW + 7_200_000],
  ['retry-after=7200.5', undefined],
  ['retry-after: 3600', undefined],
  ['retry-after: 9223372036854775807', undefined],
  ['retry-after: 7200, x-ratelimit-reset: 1700000060', undefined],
  ['quota exceeded', undefined],
])('for %s, the quota resets at %s', (errorText, time) => {
  expect(providerQuotaResetAt(errorText, NOW)).toBe(time);
});
