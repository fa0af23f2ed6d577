import { t } from '@wemblix/i18n';
import type { ActionApprovalRule, ApprovalMode } from '@wemblix/schema/integrations';

import { toolLabel } from './toolNames';

type Rules = readonly ActionApprovalRule[];
type Subject = Pick<ActionApprovalRule, 'matchKind' | 'matchValue'>;

/** Whether two rules have the same subject. The server ignores case, too. */
export const isSameSubject = (a: Subject, b: Subject): boolean =>
  a.matchKind === b.matchKind && a.matchValue?.toLowerCase() === b.matchValue?.toLowerCase();

/** Replaces a rule and removes other rules with the same subject. */
export const withChangedRule = (
  rules: Rules,
  old: ActionApprovalRule,
  saved: ActionApprovalRule,
): ActionApprovalRule[] =>
  rules.flatMap((rule) => {
    if (rule.id === old.id) return saved;
    return isSameSubject(rule, old) ? [] : rule;
  });

/** Appends a rule and removes other rules with the same subject. */
export const withAddedRule = (rules: Rules, added: ActionApprovalRule): ActionApprovalRule[] => [
  ...rules.filter((rule) => !isSameSubject(rule, added)),
  added,
];

/** Falls back to the kind of rule, since an active rule must never be hidden. */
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
      // An effect added by a newer server.
      return effect;
  }
}

export function approvalModeLabel(mode: ApprovalMode): string {
  switch (mode) {
    case 'never':
      return t('Never ask');
    case 'auto':
      return t('Auto');
    case 'ask':
      return t('Ask');
    default:
      // A mode added by a newer server.
      return mode;
  }
}

/** "auto" needs a model that reviews actions, but the current mode is always listed. */
export const approvalModeChoices = (current: ApprovalMode, hasChecker: boolean): ApprovalMode[] => {
  const known: ApprovalMode[] =
    hasChecker || current === 'auto' ? ['never', 'auto', 'ask'] : ['never', 'ask'];
  return [...new Set([...known, current])];
};
