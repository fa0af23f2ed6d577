// Classifies tools by name. Connector tools are third-party and may declare whether they are
// read-only; a name that doesn't clearly read counts as a write.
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

/** Runs started by a webhook are unattended, so only harmless tools run without approval. */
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

/** Whether the tool's result may contain untrusted content (a prompt injection). */
export const toolResultTaintsRun = (toolName: string): boolean => !CLEAN_RESULT_TOOLS.has(toolName);

/** A tainted run could be tricked into leaking the account data that it reads. */
export const connectorReadRequiresApproval = (run: {
  tainted: boolean;
  connectorTrusted: boolean;
}): boolean => run.tainted && !run.connectorTrusted;

/** A follow-up run counts as started by the owner if the run before it does. */
export const isOwnerStartedRun = (
  trigger: string | null | undefined,
  followsOwnersRun: boolean,
): boolean =>
  trigger === 'follow_up' ? followsOwnersRun : trigger === 'user' || trigger === 'call_end';

/** Derives the connector from a tool name: "github" for "GitHub-create_issue". */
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
