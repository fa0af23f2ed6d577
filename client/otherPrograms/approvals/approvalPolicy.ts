// Decides whether a bot may run an action. "judge" leaves the decision to a model that reviews
// actions in place of the user.
import type { ActionAutoReviewSettings, ApprovalMode } from '@wemblix/schema/integrations';
import { type Fields, fieldsOf } from '../../src/state/fields';
import type { ApprovalDetail } from './approvalRules';

/** Tools that can send data of a run to an arbitrary web site. */
export const SITE_SENDING_TOOLS: readonly string[] = ['web_fetch', 'paid_request'];

type ApprovalPreference = Pick<ActionAutoReviewSettings, 'enabled' | 'skipApprovals'>;

export function approvalModeFromPreference(preference: ApprovalPreference): ApprovalMode {
  if (preference.skipApprovals) return 'never';
  return preference.enabled ? 'auto' : 'ask';
}

export const approvalPreferenceFromMode = (mode: ApprovalMode): ApprovalPreference => ({
  enabled: mode === 'auto',
  skipApprovals: mode === 'never',
});

export interface ActionFacts {
  resolved: Pick<ApprovalDetail, 'decision' | 'source'>;
  purchase: boolean;
  /** The action needs approval regardless of the rules. */
  mandatory: boolean;
  mode: ApprovalMode;
  /** Messages of other people can steer the run. */
  steerable: boolean;
  checkerConfigured: boolean;
  newDestination: boolean;
  consequential: boolean;
  /** Reviewed by the model if there is one; otherwise allowed without asking the user. */
  reviewOnly: boolean;
}

export function planActionGate(facts: ActionFacts): 'allow' | 'ask' | 'deny' | 'judge' {
  const { resolved, mode } = facts;
  if (resolved.decision === 'deny') return 'deny';
  if (facts.purchase) return 'ask';
  if (facts.mandatory) {
    if (mode !== 'never') return 'ask';
    return facts.steerable ? 'deny' : 'allow';
  }
  if (mode === 'never') return 'allow';
  if (resolved.decision === 'ask') return 'ask';

  const review = mode === 'auto' && facts.checkerConfigured ? 'judge' : 'ask';
  if (facts.newDestination) return review;
  if (resolved.source === 'always_allow') return 'allow';
  if (facts.consequential) return review;
  return facts.reviewOnly && review === 'judge' ? 'judge' : 'allow';
}

/** Without a clear review, only inconsequential actions are allowed. */
export function applyJudgeDecision({
  decision,
  consequential,
}: {
  decision: string | null | undefined;
  consequential: boolean;
}): 'allow' | 'ask' {
  if (decision === 'pass') return 'allow';
  return decision === 'ask' || consequential ? 'ask' : 'allow';
}

/** Runs started by a webhook can't ask the user. */
export function newSiteOutcome({
  decision,
  trigger,
}: {
  decision: string;
  trigger: string | null | undefined;
}): 'allow' | 'ask' | 'deny' {
  if (decision === 'allow') return 'allow';
  return trigger === 'webhook' ? 'deny' : 'ask';
}

const listIn = (args: unknown, field: string): Fields[] | undefined => {
  const list = fieldsOf(args)[field];
  return Array.isArray(list) ? list.map(fieldsOf) : undefined;
};
const trimmed = (value: unknown) => (typeof value === 'string' ? value.trim() : '');

/** Runs several other tools in one call. */
const MULTI_EXECUTE_TOOL = 'COMPOSIO_MULTI_EXECUTE_TOOL';
const toolSlugs = (args: unknown): string[] =>
  (listIn(args, 'tools') ?? [])
    .map((tool) => trimmed(tool.tool_slug).toUpperCase())
    .filter(Boolean);

/** `denied` contains the arguments of the denied calls. */
export function repeatsDeniedAction({
  denied,
  toolName,
  args,
}: {
  denied: readonly unknown[];
  toolName: string;
  args: unknown;
}): boolean {
  if (toolName !== MULTI_EXECUTE_TOOL) return denied.length > 0;
  const refused = denied.flatMap(toolSlugs);
  return toolSlugs(args).some((slug) => refused.includes(slug));
}

/** Returns the distinct actions of a batch. `complete` is true when every item names its action. */
export function batchActions({
  items,
  action,
  args,
}: {
  /** The field with the list of items. `action` is the field of an item that names its action. */
  items: string;
  action: string;
  args: unknown;
}): { actions: string[]; complete: boolean } {
  const names = (listIn(args, items) ?? []).map((item) => trimmed(item[action]));
  return {
    actions: [...new Set(names.filter(Boolean))],
    complete: names.length > 0 && names.every(Boolean),
  };
}
