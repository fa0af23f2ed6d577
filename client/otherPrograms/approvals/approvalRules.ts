// Evaluates a space's approval rules: any matching "deny" rule wins. Otherwise the most specific
// rules decide, and among those, one that requires approval.
import type { ActionApprovalRule } from '@wemblix/schema/integrations';
import { MessageError } from '@wemblix/schema/shared';
import { connectorKindFromToolName, connectorToolRequiresApproval } from './toolActions';

type Rules = readonly ActionApprovalRule[];

export interface ToolAction {
  toolName: string;
  toolAliases?: readonly string[];
  connectorKind?: string;
  /** Whether the tool is read-only; undefined if it doesn't declare it. */
  readOnly?: boolean;
}

export interface ActionToJudge extends ToolAction {
  /** The web site that the action sends data to, in the format of `matchValue`. */
  site?: string;
  rules: Rules;
}

export interface ApprovalDetail {
  decision: 'allow' | 'ask' | 'deny';
  /** The effect of the decisive rules; "default" if no rule matched. */
  source: 'default' | ActionApprovalRule['effect'];
  matchingRules: ActionApprovalRule[];
  decisiveRules: ActionApprovalRule[];
}

const SPECIFICITY: Record<string, number> = { site: 4, tool: 3, connector: 2, category: 1 };
const specificity = ({ matchKind }: ActionApprovalRule) => SPECIFICITY[matchKind] ?? 0;
const mostSpecific = (rules: Rules): ActionApprovalRule[] => {
  const highest = Math.max(...rules.map(specificity));
  return rules.filter((rule) => specificity(rule) === highest);
};

// These can call any other tool from code.
const REMOTE_WORKBENCH_TOOLS = ['composio_remote_workbench', 'composio_remote_bash_tool'];

const CATEGORIES: Record<string, { connectors: readonly string[]; tools: RegExp }> = {
  email: {
    connectors: ['gmail', 'outlook', 'microsoft_outlook'],
    tools: /send.*mail|gmail_send|outlook_send/is,
  },
  purchase: {
    connectors: ['stripe', 'shopify', 'paypal', 'square'],
    tools: /purchase|pay_|charge|checkout|buy_/i,
  },
};

function matchesCategory(category: string, toolName: string, kind: string, readOnly?: boolean) {
  if (!Object.hasOwn(CATEGORIES, category)) return false;
  const { connectors, tools } = CATEGORIES[category]!;
  return (
    connectorToolRequiresApproval(toolName, readOnly) &&
    (connectors.includes(kind) || tools.test(toolName))
  );
}

function ruleMatches(rule: ActionApprovalRule, action: ActionToJudge): boolean {
  const { toolName, toolAliases = [], readOnly, site } = action;
  const kind = (action.connectorKind ?? connectorKindFromToolName(toolName)).toLowerCase();
  const name = toolName.toLowerCase();
  const value = rule.matchValue.toLowerCase();
  if (rule.matchKind === 'site') return site === value;
  if (rule.effect === 'deny' && REMOTE_WORKBENCH_TOOLS.includes(name)) return true;
  if (rule.matchKind === 'tool')
    return name === value || toolAliases.some((alias) => alias.toLowerCase() === value);
  if (rule.matchKind === 'connector') return kind === value;
  return rule.matchKind === 'category' && matchesCategory(value, toolName, kind, readOnly);
}

export function resolveActionApprovalDetail(action: ActionToJudge): ApprovalDetail {
  const matchingRules = action.rules.filter((rule) => ruleMatches(rule, action));
  if (!matchingRules.length)
    return { decision: 'allow', source: 'default', matchingRules, decisiveRules: [] };

  const denying = matchingRules.filter(({ effect }) => effect === 'deny');
  if (denying.length)
    return {
      decision: 'deny',
      source: 'deny',
      matchingRules,
      decisiveRules: mostSpecific(denying),
    };

  const asking = mostSpecific(matchingRules).filter(({ effect }) => effect === 'require_approval');
  return asking.length
    ? { decision: 'ask', source: 'require_approval', matchingRules, decisiveRules: asking }
    : { decision: 'allow', source: 'always_allow', matchingRules, decisiveRules: [] };
}

export const resolveActionApproval = (action: ActionToJudge): ApprovalDetail['decision'] =>
  resolveActionApprovalDetail(action).decision;

/** The rules to show to the user when an action was denied or needs approval. */
export const decisiveActionApprovalRules = ({ source, decisiveRules }: ApprovalDetail) =>
  source === 'require_approval' || source === 'deny'
    ? decisiveRules.filter(({ effect }) => effect === source)
    : [];

interface ToolInCall {
  name: string;
  aliases?: readonly string[];
  connectorKind?: string;
  readOnly?: boolean;
}

/** For a call that runs several tools. The wrapping tool matters only if it is denied. */
export function resolveActionApprovalForTools({
  tools,
  wrapper,
  site,
  rules,
}: {
  tools: readonly ToolInCall[];
  wrapper?: ToolInCall;
  site?: string;
  rules: Rules;
}): ApprovalDetail {
  const judge = ({ name, aliases, connectorKind, readOnly }: ToolInCall) =>
    resolveActionApprovalDetail({
      toolName: name,
      toolAliases: aliases,
      connectorKind,
      readOnly,
      site,
      rules,
    });
  const details = tools.map(judge);
  const isAllowedByRules =
    details.length > 0 && details.every(({ source }) => source === 'always_allow');
  const wrapping = wrapper && judge(wrapper);
  if (wrapping?.decision === 'deny') details.push(wrapping);

  const matchingRules = [...new Set(details.flatMap((detail) => detail.matchingRules))];
  const deciding =
    details.find(({ decision }) => decision === 'deny') ??
    details.find(({ decision }) => decision === 'ask');
  return deciding
    ? { ...deciding, matchingRules }
    : {
        decision: 'allow',
        source: isAllowedByRules ? 'always_allow' : 'default',
        matchingRules,
        decisiveRules: [],
      };
}

export const siteAlwaysAllowed = (rules: Rules, site: string): boolean =>
  rules.some(
    ({ effect, matchKind, matchValue }) =>
      effect === 'always_allow' && matchKind === 'site' && matchValue.toLowerCase() === site,
  );

/** Returns "new" if the run still needs approval to send data to the site. */
export const outboundSiteGate = ({
  trusted,
  rules,
  site,
}: {
  trusted: boolean;
  rules: Rules;
  site: string;
}): 'allow' | 'new' => (trusted || siteAlwaysAllowed(rules, site) ? 'allow' : 'new');

/**
 * Undefined if a change trigger can use the tool. Triggers run without a user who could approve.
 */
export function watchToolRefusal(action: ToolAction & { rules: Rules }): MessageError | undefined {
  const { toolName, readOnly } = action;
  const refusal = (template: string) => new MessageError(template, { toolName });
  if (readOnly !== true)
    return refusal(
      "{toolName} can change data, so a change trigger can't run it. Pick a read-only tool.",
    );
  const decision = resolveActionApproval(action);
  if (decision === 'deny')
    return refusal("{toolName} is blocked, so a change trigger can't run it.");
  return decision === 'ask'
    ? refusal("{toolName} needs approval under this space's rules, and a change check cannot ask.")
    : undefined;
}
