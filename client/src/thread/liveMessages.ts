import type {
  MessageBlock,
  ProductEvent,
  ThreadMessage,
  ThreadSnapshot,
} from '@wemblix/schema/thread';
import { editUnsettled, withEdits } from './messageList';
import { appendTextSegment, appendToolCallSegment } from './toolSteps';

// Each active run has one live message. It contains finished text and steps, and at most one
// "progress" block at its end: the text that is still being written, with the tool calls that are
// held back until its sentence is complete.

type Payload = Readonly<Record<string, unknown>>;
export type LiveInput = { type: 'progress'; payload: Payload } | { type: 'tool'; name: string };

export const progressMessageId = ({ runId, id }: Partial<Pick<ProductEvent, 'runId' | 'id'>>) =>
  `progress:${runId ?? id ?? 'live'}`;

/** Appends a delta, or replaces the whole text. */
export const progressMessageText = ({ delta, text }: Payload, previous = ''): string =>
  typeof delta === 'string' ? previous + delta : String(text ?? '');

export const endsSentence = (text: string): boolean =>
  !text.trim() || /[.!?]["'”’)\]]*\s*$/.test(text);

const textLength = (blocks: readonly MessageBlock[]) =>
  blocks.reduce(
    (length, block) =>
      block.kind === 'text' || block.kind === 'progress' ? length + block.text.length : length,
    0,
  );

/** Keeps only the steps, including pending tool calls. */
function withoutText(blocks: readonly MessageBlock[]): MessageBlock[] {
  const last = blocks.at(-1);
  const waiting = (last?.kind === 'progress' && last.pendingToolNames) || [];
  return waiting.reduce(
    appendToolCallSegment,
    blocks.filter(({ kind }) => kind !== 'text' && kind !== 'progress'),
  );
}

export function reduceLiveMessageBlocks(blocks: MessageBlock[], input: LiveInput): MessageBlock[] {
  const payload = input.type === 'progress' ? input.payload : undefined;
  const kept = payload?.reset === true ? withoutText(blocks) : blocks;
  const last = kept.at(-1);
  const progress = last?.kind === 'progress' ? last : undefined;
  const finished = progress ? kept.slice(0, -1) : kept;

  let text = progress?.text ?? '';
  if (payload) {
    text = progressMessageText(payload, text);
    if (typeof payload.delta !== 'string') text = text.slice(textLength(finished));
  }
  const activity = payload ? payload.activity === true : progress?.activity === true;
  const pendingToolNames = progress?.pendingToolNames ?? [];
  const toolNames = input.type === 'tool' ? [...pendingToolNames, input.name] : pendingToolNames;

  if (toolNames.length && endsSentence(text))
    return toolNames.reduce(
      appendToolCallSegment,
      activity ? finished : appendTextSegment(finished, text),
    );
  if (!text) return finished;
  return [
    ...finished,
    {
      kind: 'progress',
      text,
      ...(activity ? { activity } : undefined),
      ...(toolNames.length ? { pendingToolNames: toolNames } : undefined),
    },
  ];
}

/** Whether the bot is writing a reply, as opposed to using a tool. */
export function liveMessageComposing(blocks: readonly MessageBlock[]): boolean {
  const last = blocks.at(-1);
  return (
    last?.kind === 'progress' &&
    !last.activity &&
    !last.pendingToolNames?.length &&
    last.text.trim() !== ''
  );
}

/**
 * Places the replies that are being written last, and keeps those that are already shown in order.
 * Each event moves its reply to the end, so the replies of several bots would keep changing places.
 */
export function withRepliesInPlace<Snapshot extends ThreadSnapshot | null | undefined>(
  snapshot: Snapshot,
  shown: ThreadSnapshot | null | undefined,
): Snapshot {
  if (!snapshot) return snapshot;
  const isBeingWritten = ({ id }: ThreadMessage) => id.startsWith('progress:');
  const written = snapshot.messages.filter(isBeingWritten);
  if (!written.length) return snapshot;
  const shownIds = (shown?.messages ?? []).filter(isBeingWritten).map(({ id }) => id);
  const placeOf = ({ id }: ThreadMessage) =>
    shownIds.includes(id) ? shownIds.indexOf(id) : shownIds.length;
  written.sort((one, other) => placeOf(one) - placeOf(other));
  const finished = snapshot.messages.filter((message) => !isBeingWritten(message));
  return { ...snapshot, messages: [...finished, ...written] };
}

/** The activity that the bot reports at the moment. */
export function liveActivityLine(messages: readonly ThreadMessage[]): string | undefined {
  const last = messages.findLast(({ id }) => id.startsWith('progress:'))?.blocks.at(-1);
  return (last?.kind === 'progress' && last.activity && last.text.trim()) || undefined;
}

/**
 * Returns the live message with one of these ids, and the edits that remove it along with live
 * messages that belong to no run.
 */
export function liveMessageEdits(messages: readonly ThreadMessage[], ...ids: readonly string[]) {
  let previous: ThreadMessage | undefined;
  const edits = editUnsettled(messages, (message) => {
    if (ids.includes(message.id)) previous = message;
    else if (message.runId || !message.id.startsWith('progress:')) return message;
    return undefined;
  });
  return { previous, edits };
}

export function takeLiveMessage(
  messages: ThreadMessage[],
  id: string,
): { previous?: ThreadMessage; remaining: ThreadMessage[] } {
  const { previous, edits } = liveMessageEdits(messages, id);
  return { previous, remaining: withEdits(messages, edits) };
}
