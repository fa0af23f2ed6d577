/*
 * Replays stored events into the list of messages that a thread shows. Durable messages are
 * collected in order, while progress, tool calls and sub-agents live in maps until a durable
 * message, the end of a run or a clearing removes them. Sub-agents outlast the end of their run,
 * but in a settled state. The result has durable messages first, then remaining sub-agents, then
 * live messages, so it isn't sorted by `seq`.
 */
import type { Run } from '@wemblix/schema/routines';
import type { MessageBlock, ProductEvent, ThreadMessage } from '@wemblix/schema/thread';
import {
  cloudAgentBlockFromPayload,
  settleRunSubagents,
  subagentBlockFromPayload,
  withCloudAgent,
} from '../../src/thread/agentBlocks';
import {
  type LiveInput,
  progressMessageId,
  reduceLiveMessageBlocks,
} from '../../src/thread/liveMessages';
import { blocksOf } from '../../src/thread/messageList';
import { stopsRunHelpers } from '../../src/thread/runEvents';

// For clients that store the events of a thread. The phone applies events to a snapshot instead.

type StoredEvent = Omit<ProductEvent, 'createdAt' | 'payload'> & {
  createdAt: string | Date;
  payload: unknown;
};

/**
 * Null, arrays and plain values all become an empty object, so the code below can read properties
 * without checks.
 */
const payloadOf = ({ payload }: StoredEvent) =>
  typeof payload === 'object' && !Array.isArray(payload)
    ? ((payload ?? {}) as Record<string, unknown>)
    : {};

/**
 * Builds the messages of a thread from all its events, in order. With `runs`, sub-agents of runs
 * that are no longer running are marked as stopped.
 */
export function projectMessages(
  events: readonly StoredEvent[],
  runs?: readonly Pick<Run, 'id' | 'status'>[],
): ThreadMessage[] {
  const messages: ThreadMessage[] = [];
  /** Live messages and sub-agents, by id, until a durable message replaces them. */
  const live = new Map<string, ThreadMessage>();
  const subagents = new Map<string, ThreadMessage>();
  // Ids of sub-agents that a durable message already contains. Later events for them are ignored,
  // or they would appear twice.
  const kept = new Set<string>();

  // Replacing the value of an existing key is fine during the loop: a `Map` keeps the key's place
  // and doesn't visit it again.
  const stopSubagents = (runId: string | undefined) => {
    for (const [agentId, message] of subagents)
      for (const stopped of settleRunSubagents([message], runId)) subagents.set(agentId, stopped);
  };
  // An event without a run clears the live messages of all runs. The key must have the form that
  // `progressMessageId` produces.
  const dropLive = ({ runId }: StoredEvent) => {
    if (runId) live.delete(`progress:${runId}`);
    else live.clear();
  };

  for (const event of events) {
    if (stopsRunHelpers(event)) stopSubagents(event.runId);
    const payload = payloadOf(event);
    const { threadId, seq, botId, runId } = event;
    const createdAt =
      event.createdAt instanceof Date ? event.createdAt.toISOString() : event.createdAt;
    const messageOf = (
      id: string,
      blocks: MessageBlock[],
      role = 'bot' as ThreadMessage['role'],
    ): ThreadMessage => ({
      id,
      threadId,
      seq,
      role,
      blocks,
      ...(botId ? { botId } : undefined),
      ...(runId ? { runId } : undefined),
      createdAt,
    });

    switch (event.type) {
      case 'thread.message.created': {
        dropLive(event);
        const blocks = blocksOf(payload);
        for (const block of blocks)
          if (block.kind === 'subagent') {
            kept.add(block.agentId);
            subagents.delete(block.agentId);
          }
        const role = (payload.role ?? 'bot') as ThreadMessage['role'];
        messages.push(messageOf(String(payload.messageId ?? event.id), blocks, role));
        break;
      }
      case 'thread.cloud_agent': {
        const agent = cloudAgentBlockFromPayload(payload);
        messages.forEach((message, position) => {
          // An undefined result leaves the message alone. Otherwise a copy takes its position, so
          // the order stays the same.
          const blocks =
            message.id === payload.messageId ? withCloudAgent(message.blocks, agent) : undefined;
          if (blocks) messages[position] = { ...message, blocks };
        });
        break;
      }
      case 'thread.progress':
      case 'agent.tool.called': {
        const input: LiveInput =
          event.type === 'thread.progress'
            ? { type: 'progress', payload }
            : { type: 'tool', name: String(payload.name ?? '') };
        const id = progressMessageId(event);
        // Builds on the blocks collected so far, so successive deltas add up. The message takes
        // `seq` and the time from the latest event but keeps its first place in the map.
        live.set(id, messageOf(id, reduceLiveMessageBlocks(live.get(id)?.blocks ?? [], input)));
        break;
      }
      case 'thread.subagent': {
        const block = subagentBlockFromPayload(payload);
        if (!kept.has(block.agentId))
          subagents.set(block.agentId, messageOf(`subagent:${block.agentId}`, [block]));
        break;
      }
      case 'thread.cleared':
        messages.length = 0;
        live.clear();
        subagents.clear();
        kept.clear();
        break;
      case 'run.completed':
      case 'run.failed':
      case 'run.cancelled':
        dropLive(event);
    }
  }

  if (runs) {
    const working = new Set(runs.filter(({ status }) => status === 'running').map(({ id }) => id));
    // The run ids are gathered in a set first, so each run is settled once. A run that is absent
    // from `runs` counts as not running; sub-agents without a run are left as they are.
    for (const runId of new Set([...subagents.values()].map((message) => message.runId)))
      if (runId && !working.has(runId)) stopSubagents(runId);
  }
  // Live messages whose blocks are still empty have nothing to show and are left out.
  const written = [...live.values()].filter(({ blocks }) => blocks.length);
  return [...messages, ...subagents.values(), ...written];
}
