import { t } from '@wemblix/i18n';
import type { ActionApprovalRule, ApprovalMode } from '@wemblix/schema/integrations';

import { toolLabel } from './toolNames';

type Rules = readonly ActionApprovalRule[];
type Subject = Pick<ActionApprovalRule, 'matchKind' | 'matchValue'>;

/** Whether two rules are about the same thing: the server takes no notice of capitals. */
export const isSameSubject = (a: Subject, b: Subject): boolean =>
  a.matchKind === b.matchKind && a.matchValue?.toLowerCase() === b.matchValue?.toLowerCase();

/** The list with a changed rule in its place, alone with its subject. */
export const withChangedRule = (
  rules: Rules,
  old: ActionApprovalRule,
  saved: ActionApprovalRule,
): ActionApprovalRule[] =>
  rules.flatMap((rule) => {
    if (rule.id === old.id) return saved;
    return isSameSubject(rule, old) ? [] : rule;
  });

/** The list with a new rule at its end, alone with its subject. */
export const withAddedRule = (rules: Rules, added: ActionApprovalRule): ActionApprovalRule[] => [
  ...rules.filter((rule) => !isSameSubject(rule, added)),
  added,
];

/** A rule in force is always shown, even one that does not say what it is about. */
export const ruleTitle = ({ matchKind, matchValue }: Subject): string => {
  if (!matchValue) return matchKind;
  return matchKind === 'tool' ? toolLabel(matchValue) : matchValue;
};

export function ruleEffectLabel(effect: ActionApprovalRule['effect']): string {
  switch (effect) {
    case 'always_allow':
      return t('Allow');
    case 'require_approval':
      return t('Ask');
    case 'deny':
      return t('Block');
    default:
      // A newer server may know others. None of the words above may stand for them.
      return effect;
  }
}

export function approvalModeLabel(mode: ApprovalMode): string {
  if (mode === 'never') return t('Never ask');
  return mode === 'auto' ? t('Auto') : t('Ask');
}

/** "Auto" needs a model that reviews actions, but a choice in force is always there. */
export const approvalModeChoices = (current: ApprovalMode, hasChecker: boolean): ApprovalMode[] =>
  hasChecker || current === 'auto' ? ['never', 'auto', 'ask'] : ['never', 'ask'];
