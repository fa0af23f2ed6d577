import { randomUUID } from 'node:crypto';
import type {
  ActionApprovalRule,
  ActionAutoReviewSettings,
  ApprovalMode,
} from '@wemblix/schema/integrations';
import type { SettingsScope, SpaceSetting } from '@wemblix/schema/shared';
import { createVault, fillVault } from './vault';

/** Settings of an account, or overrides of a space. */
function createSettings() {
  return {
    vault: createVault(),
    approvalMode: 'ask' as ApprovalMode,
    approvalRules: [] as ActionApprovalRule[],
    /** Settings that the space overrides. */
    overrides: new Set<SpaceSetting>(),
  };
}

/** The settings of an account and its spaces. */
export function createOwnSettings() {
  const account = createSettings();
  const spaces = new Map<string, ReturnType<typeof createSettings>>();
  const ofSpace = (spaceId: string) => {
    const own = spaces.get(spaceId) ?? createSettings();
    spaces.set(spaceId, own);
    return own;
  };
  return {
    account,
    ofSpace,
    of: (scope: SettingsScope | undefined, spaceId: string) =>
      scope === 'space' ? ofSpace(spaceId) : account,
    /** Whether a model for the review of actions is available. */
    hasChecker: true,
  };
}
type OwnSettings = ReturnType<typeof createOwnSettings>;

export const autoReviewSettings = (
  mode: ApprovalMode,
  checkerAvailable: boolean,
): ActionAutoReviewSettings => ({
  mode,
  enabled: mode === 'auto',
  checkerAvailable,
  skipApprovals: mode === 'never',
});

const aRule = (rule: Omit<ActionApprovalRule, 'id' | 'createdAt'>): ActionApprovalRule => ({
  id: randomUUID(),
  createdAt: new Date().toISOString(),
  ...rule,
});

/** Adds a rule, replacing any rule with the same subject. */
export function setRule(
  rules: ActionApprovalRule[],
  rule: Omit<ActionApprovalRule, 'id' | 'createdAt'>,
): ActionApprovalRule {
  const isSame = ({ matchKind, matchValue }: ActionApprovalRule) =>
    matchKind === rule.matchKind && matchValue.toLowerCase() === rule.matchValue.toLowerCase();
  const old = rules.find(isSame);
  if (old) return Object.assign(old, rule);
  const added = aRule(rule);
  rules.push(added);
  return added;
}

/** Adds vault items and approval rules of every kind. */
export function fillOwnSettings({ account }: OwnSettings) {
  fillVault(account.vault);
  account.approvalRules.push(
    aRule({ effect: 'require_approval', matchKind: 'tool', matchValue: 'browser_fill' }),
    aRule({ effect: 'always_allow', matchKind: 'connector', matchValue: 'gmail' }),
    aRule({ effect: 'deny', matchKind: 'site', matchValue: 'casino.example' }),
    aRule({ effect: 'require_approval', matchKind: 'category', matchValue: 'purchase' }),
  );
}
