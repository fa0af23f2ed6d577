import type { BlockOfKind, MessageBlock, ThreadMessage } from '@wemblix/schema/thread';
import { preserveIdentitySource } from '../server/displayIdentity';
import { editUnsettled, isRunningSubagent, withEdits } from './messageList';

// Blocks for the helpers of a bot: sub-agents, which end with their run, and cloud agents, which
// continue without it.

type Payload = Readonly<Record<string, unknown>>;
type SubagentBlock = BlockOfKind<'subagent'>;
type CloudAgentBlock = BlockOfKind<'cloud_agent'>;

export function subagentBlockFromPayload(payload: Payload): SubagentBlock {
  const { agentId, name, task, status, progress, result } = payload;
  const block: SubagentBlock = {
    kind: 'subagent',
    agentId: String(agentId ?? ''),
    name: String(name ?? ''),
    task: String(task ?? ''),
    status: status === 'completed' || status === 'failed' ? status : 'running',
    ...(progress ? { progress: String(progress) } : undefined),
    ...(result ? { result: String(result) } : undefined),
  };
  return preserveIdentitySource(payload, block, ['name']);
}

export function settleRunSubagents(
  messages: ThreadMessage[],
  runId: string | undefined,
): ThreadMessage[] {
  if (!runId) return messages;
  const settled = (block: MessageBlock): MessageBlock =>
    isRunningSubagent(block)
      ? { ...(block as SubagentBlock), status: 'failed', result: 'stopped' }
      : block;
  const edits = editUnsettled(messages, (message) =>
    message.runId === runId && message.blocks.some(isRunningSubagent)
      ? { ...message, blocks: message.blocks.map(settled) }
      : message,
  );
  return withEdits(messages, edits);
}

/** Returns the address if it is safe to open: HTTPS, without credentials. */
export function cloudAgentHttpsUrl(address: string): string | undefined {
  if (!URL.canParse(address)) return undefined;
  const { protocol, username, password } = new URL(address);
  return protocol === 'https:' && !username && !password ? address : undefined;
}

export function cloudAgentBlockFromPayload(payload: Payload): CloudAgentBlock {
  const { agentId, title, status, url, branch, latestRunId } = payload;
  const prUrl = cloudAgentHttpsUrl(String(payload.prUrl ?? ''));
  return {
    kind: 'cloud_agent',
    agentId: String(agentId ?? ''),
    title: String(title ?? 'Cloud agent'),
    status:
      status === 'finished' || status === 'failed' || status === 'cancelled' || status === 'expired'
        ? status
        : 'running',
    url: cloudAgentHttpsUrl(String(url ?? '')) ?? '',
    ...(branch ? { branch: String(branch) } : undefined),
    ...(prUrl ? { prUrl } : undefined),
    ...(latestRunId ? { latestRunId: String(latestRunId) } : undefined),
  };
}

/** Updates the blocks of a cloud agent; undefined if there are none. */
export function withCloudAgent(
  blocks: MessageBlock[],
  agent: CloudAgentBlock,
): MessageBlock[] | undefined {
  const isAgent = (block: MessageBlock) =>
    block?.kind === 'cloud_agent' && block.agentId === agent.agentId;
  return blocks.some(isAgent) ? blocks.map((block) => (isAgent(block) ? agent : block)) : undefined;
}

/** Updates a cloud agent in every message. Always returns a new list. */
export function updateCloudAgentMessages(
  messages: ThreadMessage[],
  payload: Payload,
): ThreadMessage[] {
  const agent = cloudAgentBlockFromPayload(payload);
  const edits = editUnsettled(messages, (message) => {
    const blocks = withCloudAgent(message.blocks, agent);
    return blocks ? { ...message, blocks } : message;
  });
  return edits.size ? withEdits(messages, edits) : [...messages];
}
