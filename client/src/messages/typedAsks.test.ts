/*
 * Checks what typed answers to a bot's questions send, how their results are worded, who may
 * answer and when a nonce is reused. Plain questions, secrets and one-time codes run through the
 * same functions, as each kind has its own rules.
 */
import { t } from '@wemblix/i18n';
import type { AskBlock } from '@wemblix/schema/thread';
import { createAnswerNonces } from './answerNonces';
import { type AskOutcome, isReservedAsk, typedAnswer, typedAskResult } from './typedAsks';

const ask = (own: Partial<AskBlock> = {}): AskBlock => ({ kind: 'ask', text: 'Well?', ...own });
const secret = (own: Partial<AskBlock> = {}) => ask({ input: 'secret', ...own });
const code = secret({ oneTimeCode: { origin: 'https://a.example' } });

// Plain answers are trimmed, but a secret is sent exactly as typed, since a blank may be part of
// it. Codes are also checked for their form.
test.each([
  [ask(), ' Ada ', 'Ada'],
  [ask(), '  ', undefined],
  [secret(), ' ', ' '],
  [secret(), '', undefined],
  [code, '12 34', '12 34'],
  [code, '123', undefined],
  [code, 'ab--cd', undefined],
  [code, '1234567890123', undefined],
])('%j answered with “%s” sends %j', (given, typed, sent) =>
  expect(typedAnswer(given, typed)).toBe(sent),
);

// The result of a secret never repeats its value: `hunter2` becomes “Saved”.
test.each<[AskBlock, AskOutcome | undefined, string]>([
  [ask({ answer: 'Ada' }), undefined, 'Answered: Ada'],
  [ask(), undefined, 'Answered: Done'],
  [secret({ answer: 'hunter2' }), undefined, 'Saved'],
  [secret(), 'answeredWithoutSaving', 'Sent'],
  [secret({ remembered: false }), undefined, 'Sent'],
  [code, 'answered', 'Sent'],
  [secret({ dismissed: true }), undefined, 'Dismissed'],
  [secret(), 'dismissed', 'Dismissed'],
])('the result of %j, local outcome %s, is “%s”', (given, outcome, result) =>
  expect(typedAskResult(given, outcome, t)).toBe(result),
);

test('a secret with a destination is reserved for the user who started the run', () =>
  expect([code, secret(), ask()].map((given) => isReservedAsk(given, false))).toEqual([
    true,
    false,
    false,
  ]));

test('a retried answer keeps its nonce, except for secrets', () => {
  const nonceOf = createAnswerNonces();
  const countNonces = (blocks: AskBlock[], ...answers: string[]) =>
    new Set(answers.map((answer) => nonceOf({ id: 'message', blocks }, { answer }))).size;
  // Only an immediate repeat shares a nonce: the last `yes` follows `no` and gets a third one.
  expect(countNonces([ask()], 'yes', 'yes', 'no', 'yes')).toBe(3);
  const nonceWith = (status: AskBlock['status']) =>
    nonceOf({ id: 'message', blocks: [ask({ status }), ask()] }, { answer: 'yes' });
  // The same answer gets a new nonce once a question's status has changed.
  expect(nonceWith('pending')).not.toBe(nonceWith('answered'));
  expect(countNonces([secret()], 'yes', 'yes')).toBe(2);
});
