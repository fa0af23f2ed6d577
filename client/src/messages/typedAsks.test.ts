import type { AskBlock } from '@wemblix/schema/thread';
import { createAnswerNonces } from './answerNonces';
import { type AskOutcome, isReservedAsk, typedAnswer, typedAskResult } from './typedAsks';

const t = (text: string, { answer = '' }: Readonly<Record<string, string>> = {}) =>
  text.replace('{answer}', answer);
const ask = (own: Partial<AskBlock> = {}): AskBlock => ({ kind: 'ask', text: 'Well?', ...own });
const secret = (own: Partial<AskBlock> = {}) => ask({ input: 'secret', ...own });
const code = secret({ oneTimeCode: { origin: 'https://a.example' } });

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

test.each<[AskBlock, AskOutcome | undefined, string]>([
  [ask({ answer: 'Ada' }), undefined, 'Answered: Ada'],
  [ask(), undefined, 'Answered: Done'],
  [secret({ answer: 'hunter2' }), undefined, 'Saved'],
  [secret(), 'answeredWithoutSaving', 'Sent'],
  [secret({ remembered: false }), undefined, 'Sent'],
  [code, 'answered', 'Sent'],
  [secret({ dismissed: true }), undefined, 'Dismissed'],
  [secret(), 'dismissed', 'Dismissed'],
])('%j, %s here, ends as “%s”', (given, outcome, result) =>
  expect(typedAskResult(given, outcome, t)).toBe(result),
);

test('a secret that has a place to go is for whoever started the run', () =>
  expect([code, secret(), ask()].map((given) => isReservedAsk(given, false))).toEqual([
    true,
    false,
    false,
  ]));

test('an answer keeps its name until another is given or asked for; that of a secret tells nothing', () => {
  const nonceOf = createAnswerNonces();
  const named = (blocks: AskBlock[], ...answers: string[]) =>
    new Set(answers.map((answer) => nonceOf({ id: 'message', blocks }, { answer }))).size;
  expect(named([ask()], 'yes', 'yes', 'no', 'yes')).toBe(3);
  const nameOf = (status: AskBlock['status']) =>
    nonceOf({ id: 'message', blocks: [ask({ status }), ask()] }, { answer: 'yes' });
  expect(nameOf('pending')).not.toBe(nameOf('answered'));
  expect(named([secret()], 'yes', 'yes')).toBe(2);
});
