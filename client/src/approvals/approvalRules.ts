// For other programs: the rules that a space sets for what its bots may do. A refusal wins over
// everything; else the most specific rules decide, and among equals the one that asks.
import type { ActionApprovalRule } from '@wemblix/schema/integrations';
import { MessageError } from '@wemblix/schema/shared';
import { connectorKindFromToolName, connectorToolRequiresApproval } from './toolActions';

type Rules = readonly ActionApprovalRule[];

export interface ToolAction {
  toolName: string;
  /** Other names of the same tool. */
  toolAliases?: readonly string[];
  connectorKind?: string;
  /** Whether the tool only reads, if it says so. */
  readOnly?: boolean;
}

export interface ActionToJudge extends ToolAction {
  /** The web site that the action sends to, as rules store it. */
  site?: string;
  rules: Rules;
}

export interface ApprovalDetail {
  decision: 'allow' | 'ask' | 'deny';
  /** The effect that decided; "default" when no rule had a say. */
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

// These run code that can call any other tool.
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

/** The rules to name when an action was refused or has to wait. */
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

/** Judges one call that uses several tools. Of the tool that wraps them only a refusal counts. */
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

/** Is this a site that the run has no leave yet to send anything to? */
export const outboundSiteGate = ({
  trusted,
  rules,
  site,
}: {
  trusted: boolean;
  rules: Rules;
  site: string;
}): 'allow' | 'new' => (trusted || siteAlwaysAllowed(rules, site) ? 'allow' : 'new');

/** Why a routine cannot watch for changes with this tool: it checks with nobody there to ask. */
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
