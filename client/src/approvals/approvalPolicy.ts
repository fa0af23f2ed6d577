// For other programs: whether a bot may do what it is about to do. "judge" leaves the question to a
// model that reviews actions in place of the user.
import type { ActionAutoReviewSettings, ApprovalMode } from '@wemblix/schema/integrations';
import { type Fields, fieldsOf } from '../state/fields';
import type { ApprovalDetail } from './approvalRules';

/** Tools that can carry what a run knows to a web site of its choice. */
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
  /** What the rules of the space say. */
  resolved: Pick<ApprovalDetail, 'decision' | 'source'>;
  purchase: boolean;
  /** The action needs approval whatever the rules say. */
  mandatory: boolean;
  mode: ApprovalMode;
  /** Someone else's messages can steer the run. */
  steerable: boolean;
  /** There is a model that can review actions. */
  checkerConfigured: boolean;
  /** It sends to a site that the run has not sent to before. */
  newDestination: boolean;
  consequential: boolean;
  /** Worth a look by the reviewing model, but not worth asking the user. */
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

/** What follows from the review; one that came to no decision lets only harmless actions pass. */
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

/** Whether data may go to a site that is new to the run; a webhook's run has nobody to ask. */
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

/** One call of this tool runs several others. */
const MULTI_EXECUTE_TOOL = 'COMPOSIO_MULTI_EXECUTE_TOOL';
const toolSlugs = (args: unknown): string[] =>
  (listIn(args, 'tools') ?? [])
    .map((tool) => trimmed(tool.tool_slug).toUpperCase())
    .filter(Boolean);

/** Does the bot try again what it was refused? `denied` holds the arguments of refused calls. */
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

/** The different actions of a batch; it is complete when every item names one. */
export function batchActions({
  items,
  action,
  args,
}: {
  /** The fields that hold the items, and in each item its action. */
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
