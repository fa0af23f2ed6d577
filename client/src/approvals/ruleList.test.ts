/*
 * Checks how the rule list replaces, adds and labels rules, including values that the types don't
 * allow but a server may send.
 */
import type { ActionApprovalRule } from '@wemblix/schema/integrations';

import {
  approvalModeChoices,
  approvalModeLabel,
  ruleEffectLabel,
  ruleTitle,
  withAddedRule,
  withChangedRule,
} from '.';

const aRule = (id: string, matchValue: string, own: Partial<ActionApprovalRule> = {}) => ({
  id,
  effect: 'require_approval' as const,
  matchKind: 'tool' as const,
  matchValue,
  createdAt: '',
  ...own,
});

test('keeps one rule per subject, ignoring case', () => {
  const site = aRule('site', 'mail', { matchKind: 'site' });
  const rules = [aRule('1', 'Mail'), site, aRule('2', 'mail'), aRule('3', 'web_search')];
  const saved = aRule('4', 'mail', { effect: 'deny' });
  // The saved rule takes the place of rule 1, and rule 2 goes because 'mail' equals 'Mail' without
  // case. The site rule has the same value but another kind, so it stays.
  expect(withChangedRule(rules, rules[0]!, saved)).toEqual([saved, site, rules[3]]);
  expect(withAddedRule(rules, saved)).toEqual([site, rules[3], saved]);
  expect([rules[3]!, site].map(ruleTitle)).toEqual(['Web search', 'mail']);
});

test('shows rules with unknown or missing fields', () => {
  // Removes the key itself, so that titles and comparisons meet an undefined value.
  const { matchValue: _, ...vague } = aRule('1', '', { effect: 'ask_twice' as 'deny' });
  const rules = [vague as ActionApprovalRule, aRule('2', 'web_search')];
  expect(rules.map(ruleTitle)).toEqual(['tool', 'Web search']);
  expect(rules.map(({ effect }) => ruleEffectLabel(effect))).toEqual(['ask_twice', 'Ask']);
  expect(withAddedRule(rules, aRule('3', 'shell'))).toHaveLength(3);
});

test('offers "auto" only with a checker model, and always the selected mode', () => {
  expect(approvalModeChoices('ask', false)).toEqual(['never', 'ask']);
  expect(approvalModeChoices('auto', false)).toEqual(['never', 'auto', 'ask']);
  // An unknown mode is appended after the known ones, while a known one such as 'ask' isn't listed
  // twice.
  const choices = approvalModeChoices('ask_twice' as 'ask', false);
  expect(choices.map(approvalModeLabel)).toEqual(['Never ask', 'Ask', 'ask_twice']);
});
