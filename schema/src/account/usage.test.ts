/*
 * Checks that each model's row in a usage summary must contain `totalTokens`, even if its value is
 * null.
 */
import * as v from 'valibot';
import { UsageSummarySchema } from './usage';

test('the totals of a model are required, but nullable', () => {
  const sums = { inputTokens: null, outputTokens: 1, costUsd: null, modelCalls: 1 };
  const summary = (row: object) => ({
    inputTokens: 1,
    outputTokens: 1,
    runs: 1,
    models: [{ ...sums, provider: 'p', model: 'm', ...row }],
  });
  expect(v.is(UsageSummarySchema, summary({ totalTokens: null }))).toBe(true);
  // The missing key counts as undefined, which `v.required` refuses.
  expect(v.is(UsageSummarySchema, summary({}))).toBe(false);
});
