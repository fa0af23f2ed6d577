import type { ActionApprovalRule } from '@wemblix/schema/integrations';

import { approvalModeChoices, ruleTitle, withAddedRule, withChangedRule } from '.';

const aRule = (id: string, matchValue: string, own: Partial<ActionApprovalRule> = {}) => ({
  id,
  effect: 'require_approval' as const,
  matchKind: 'tool' as const,
  matchValue,
  createdAt: '',
  ...own,
});

test('each subject keeps one rule, whatever its capitals', () => {
  const site = aRule('site', 'mail', { matchKind: 'site' });
  const rules = [aRule('1', 'Mail'), site, aRule('2', 'mail'), aRule('3', 'web_search')];
  const saved = aRule('4', 'mail', { effect: 'deny' });
  expect(withChangedRule(rules, rules[0]!, saved)).toEqual([saved, site, rules[3]]);
  expect(withAddedRule(rules, saved)).toEqual([site, rules[3], saved]);
  expect([rules[3]!, site].map(ruleTitle)).toEqual(['Web search', 'mail']);
});

test('a mode that needs a checker is offered where there is one, or where it is in force', () => {
  expect(approvalModeChoices('ask', false)).toEqual(['never', 'ask']);
  expect(approvalModeChoices('auto', false)).toEqual(['never', 'auto', 'ask']);
});
