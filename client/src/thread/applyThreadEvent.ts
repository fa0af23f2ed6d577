import type { MessageBlock, ThreadMessage, ThreadSnapshot } from '@wemblix/schema/thread';
import { replyMetadata } from '../messages/replyPreviews';
import {
  settleRunSubagents,
  subagentBlockFromPayload,
  updateCloudAgentMessages,
} from './agentBlocks';
import {
  type LiveInput,
  liveMessageEdits,
  progressMessageId,
  reduceLiveMessageBlocks,
} from './liveMessages';
import {
  blocksOf,
  editUnsettled,
  positionOfMessage,
  upsertMessageById,
  withEdits,
} from './messageList';
import {
  runEnded,
  runStarted,
  runWaiting,
  stopsRunHelpers,
  type ThreadEvent,
  takeoverReleased,
} from './runEvents';

/** Live messages aren't part of the durable history: they have no `threadId` and no `seq`. */
function liveMessage(
  id: string,
  createdAt: string | undefined,
  blocks: MessageBlock[],
  { botId, runId }: ThreadEvent,
): ThreadMessage {
  const message: Partial<ThreadMessage> = { id, role: 'bot', blocks, createdAt: createdAt ?? '' };
  if (botId) message.botId = botId;
  if (runId) message.runId = runId;
  return message as ThreadMessage;
}

/** Updates the live message of the run and moves it to the end. */
function withProgress(messages: ThreadMessage[], event: ThreadEvent, input: LiveInput) {
  const id = progressMessageId(event);
  const { previous, edits } = liveMessageEdits(messages, id);
  const createdAt = previous?.createdAt ?? event.createdAt;
  const blocks = reduceLiveMessageBlocks(previous?.blocks ?? [], input);
  return withEdits(messages, edits, liveMessage(id, createdAt, blocks, event));
}

function withSubagent(messages: ThreadMessage[], event: ThreadEvent) {
  const payload = event.payload ?? {};
  const agentId = String(payload.agentId ?? event.id ?? 'live');
  const id = `subagent:${agentId}`;
  let { createdAt } = event;
  const edits = editUnsettled(messages, (message) => {
    if (message.id !== id) return message;
    createdAt = message.createdAt;
    return undefined;
  });
  const name = payload.name ?? 'subagent';
  const block = subagentBlockFromPayload({ ...payload, agentId, name });
  return withEdits(messages, edits, liveMessage(id, createdAt, [block], event));
}

/** Builds the message of an event. Fields that an update omits keep their values. */
function durableMessage(
  threadId: string,
  id: string,
  event: ThreadEvent,
  existing: ThreadMessage | undefined,
): ThreadMessage {
  const { payload = {}, runId } = event;
  const { seq, callId } = payload;
  const fields = {
    id,
    threadId: existing?.threadId ?? threadId,
    seq: typeof seq === 'number' ? seq : existing?.seq,
    createdAt: existing?.createdAt ?? event.createdAt ?? '',
    runId,
    role: payload.role ?? 'bot',
    callId: typeof callId === 'string' ? callId : existing?.callId,
    blocks: blocksOf(payload),
    botId: event.botId ?? (payload.botId ? String(payload.botId) : undefined),
    ...replyMetadata(payload, existing),
  };
  const given = Object.entries(fields).filter(([, value]) => value !== undefined);
  return Object.fromEntries(given) as unknown as ThreadMessage;
}

const messageIdOf = ({ id, seq = 0, payload }: ThreadEvent) =>
  String(payload?.messageId ?? id ?? `msg:${seq}`);

function withMessage({ threadId, messages, olderCursor }: ThreadSnapshot, event: ThreadEvent) {
  const id = messageIdOf(event);
  const position = positionOfMessage(messages, id);
  const message = durableMessage(threadId, id, event, messages[position]);

  // The message replaces the live messages of its run and of its sub-agents.
  const subagents = message.blocks.flatMap((block) =>
    block.kind === 'subagent' ? `subagent:${block.agentId}` : [],
  );
  const { edits } = liveMessageEdits(messages, progressMessageId(event), ...subagents);

  if (position >= 0 && !edits.has(position))
    return withEdits(messages, edits.set(position, message));
  // An update to history that isn't loaded is skipped: appended to the end, it would look new.
  const newest = messages.findLast(({ seq }) => typeof seq === 'number');
  const isInGap = event.type === 'thread.message.updated' && newest && message.seq < newest.seq;
  const isUnloaded = position < 0 && (isInGap || message.seq < (olderCursor ?? 0));
  return withEdits(messages, edits, isUnloaded ? undefined : message);
}

function apply(snapshot: ThreadSnapshot, event: ThreadEvent): ThreadSnapshot {
  const cursor = event.seq ?? snapshot.cursor;
  const { payload = {} } = event;
  const { messages } = snapshot;
  switch (event.type) {
    case 'thread.cleared':
      return { ...snapshot, cursor, messages: [], olderCursor: null, run: null, activeRuns: [] };
    case 'run.started':
      return runStarted(snapshot, event, cursor);
    case 'run.waiting_input':
    case 'computer.takeover.requested':
      return runWaiting(snapshot, event, cursor);
    case 'computer.takeover.released':
      return takeoverReleased(snapshot, event, cursor);
    case 'run.completed':
    case 'run.failed':
    case 'run.cancelled':
      return runEnded(snapshot, event, cursor);
    case 'thread.progress': {
      const input: LiveInput = { type: 'progress', payload };
      return { ...snapshot, cursor, messages: withProgress(messages, event, input) };
    }
    case 'agent.tool.called': {
      const input: LiveInput = { type: 'tool', name: String(payload.name ?? '') };
      return { ...snapshot, cursor, messages: withProgress(messages, event, input) };
    }
    case 'agent.tool.completed':
      return { ...snapshot, cursor };
    case 'thread.subagent':
      return { ...snapshot, cursor, messages: withSubagent(messages, event) };
    case 'thread.cloud_agent':
      return { ...snapshot, cursor, messages: updateCloudAgentMessages(messages, payload) };
    case 'thread.message.created':
    case 'thread.message.updated':
      return { ...snapshot, cursor, messages: withMessage(snapshot, event) };
    default:
      return snapshot;
  }
}

/**
 * Applies one event of the stream. Returns the same snapshot if nothing changed. Events are applied
 * in the order of arrival, even stale ones; the next refresh corrects the result.
 */
export function applyMobileThreadEvent<Snapshot extends ThreadSnapshot | null | undefined>(
  snapshot: Snapshot,
  event: ThreadEvent,
): Snapshot {
  if (!snapshot || event.type === 'heartbeat') return snapshot;
  const messages = stopsRunHelpers(event)
    ? settleRunSubagents(snapshot.messages, event.runId)
    : snapshot.messages;
  const settled = messages === snapshot.messages ? snapshot : { ...snapshot, messages };
  return apply(settled, event) as Snapshot;
}

/**
 * Applies an event that precedes the cursor of the snapshot. Messages before `freshFrom` were
 * loaded at another time than the rest, and may not include its change yet.
 */
export function applyPastThreadEvent<Snapshot extends ThreadSnapshot>(
  snapshot: Snapshot,
  event: ThreadEvent,
  freshFrom: number,
): Snapshot {
  if (event.type !== 'thread.message.created' && event.type !== 'thread.message.updated')
    return snapshot;
  const { threadId, messages } = snapshot;
  const id = messageIdOf(event);
  const existing = messages[positionOfMessage(messages, id)];
  if (!existing || !(existing.seq < freshFrom)) return snapshot;
  const message = durableMessage(threadId, id, event, existing);
  return { ...snapshot, messages: upsertMessageById(messages, message) };
}
