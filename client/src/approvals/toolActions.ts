// For other programs: what is known of a tool by its name alone. Tools of connectors come from outside
// and may say whether they only read; a name that does not clearly read counts as changing something.
import {
  APPROVAL_TOOLS,
  CLEAN_RESULT_TOOLS,
  EXPLICIT_APPROVAL_TOOLS,
  FREE_TOOLS,
  UNATTENDED_TOOLS,
} from './toolLists';

const READS = /(?:^|[_-])(?:get|list|search|find|read)(?:[_-]|$)/i;
const WRITES =
  /(?:^|[_-])(?:accept|add|approve|archive|assign|buy|cancel|charge|checkout|close|commit|copy|create|delete|deploy|disable|enable|execute|forward|grant|invite|link|mark|merge|modify|move|patch|pay|post|publish|purchase|put|register|reject|remove|rename|replace|reply|reset|revoke|run|schedule|send|set|share|start|stop|submit|subscribe|trigger|unassign|unlink|unsubscribe|update|upload|upsert|write)(?:[_-]|$)/i;
const DOES_SEVERAL_THINGS = /[_-](?:and|or|then)[_-]/i;

export const connectorToolRequiresApproval = (toolName: string, readOnly?: boolean): boolean =>
  readOnly === false ||
  WRITES.test(toolName) ||
  DOES_SEVERAL_THINGS.test(toolName) ||
  !READS.test(toolName);

export const toolRequiresExplicitApproval = (toolName: string): boolean =>
  EXPLICIT_APPROVAL_TOOLS.has(toolName);

export function toolRequiresApproval(
  toolName: string,
  isConnectorTool: boolean,
  readOnly?: boolean,
): boolean {
  if (FREE_TOOLS.has(toolName)) return false;
  if (toolRequiresExplicitApproval(toolName) || APPROVAL_TOOLS.has(toolName)) return true;
  return isConnectorTool && connectorToolRequiresApproval(toolName, readOnly);
}

/** A webhook starts runs with nobody there: then only harmless tools run unasked. */
export function unattendedTriggerToolRequiresApproval(
  trigger: string | null | undefined,
  toolName: string,
  isConnectorTool: boolean,
  readOnly?: boolean,
): boolean {
  if (trigger !== 'webhook') return false;
  return isConnectorTool
    ? connectorToolRequiresApproval(toolName, readOnly)
    : !UNATTENDED_TOOLS.has(toolName);
}

/** Has the run read something that a stranger may have written, to mislead it? */
export const toolResultTaintsRun = (toolName: string): boolean => !CLEAN_RESULT_TOOLS.has(toolName);

/** Such a run could be made to carry off what it reads from an account. */
export const connectorReadRequiresApproval = (run: {
  tainted: boolean;
  connectorTrusted: boolean;
}): boolean => run.tainted && !run.connectorTrusted;

/** A follow-up belongs to its owner if the run that it follows does. */
export const isOwnerStartedRun = (
  trigger: string | null | undefined,
  followsOwnersRun: boolean,
): boolean =>
  trigger === 'follow_up' ? followsOwnersRun : trigger === 'user' || trigger === 'call_end';

/** The connector that a tool belongs to, by its name: "github" for "GitHub-create_issue". */
export function connectorKindFromToolName(
  toolName: string,
  knownKinds: readonly string[] = [],
): string {
  const name = toolName.toLowerCase();
  const [known] = knownKinds
    .map((kind) => kind.toLowerCase())
    .filter((kind) => name === kind || name.startsWith(`${kind}_`) || name.startsWith(`${kind}-`))
    .sort((a, b) => b.length - a.length);
  if (known !== undefined) return known;
  const prefix = /^([a-z\d]+(?:_[a-z\d]+)?)-/.exec(name)?.[1];
  return prefix ?? name.replace(/_.*/s, '');
}
