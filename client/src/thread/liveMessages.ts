import type { MessageBlock, ProductEvent, ThreadMessage } from '@wemblix/schema/thread';
import { editUnsettled, withEdits } from './messageList';
import { appendTextSegment, appendToolCallSegment } from './toolSteps';

// While a bot works, its run has one live message. It holds what is finished, as text and steps, and
// at its end at most one "progress" block: the text still being written, with the tool calls that
// wait for that text to reach the end of a sentence.

type Payload = Readonly<Record<string, unknown>>;
export type LiveInput = { type: 'progress'; payload: Payload } | { type: 'tool'; name: string };

export const progressMessageId = ({ runId, id }: Partial<Pick<ProductEvent, 'runId' | 'id'>>) =>
  `progress:${runId ?? id ?? 'live'}`;

/** The text after a piece of it, or all of it, has arrived. */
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

/** Only the steps survive, those that were still waiting included. */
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

/** Is a reply being written, rather than a tool used? */
export function liveMessageComposing(blocks: readonly MessageBlock[]): boolean {
  const last = blocks.at(-1);
  return (
    last?.kind === 'progress' &&
    !last.activity &&
    !last.pendingToolNames?.length &&
    last.text.trim() !== ''
  );
}

/** What the bot says that it is doing just now. */
export function liveActivityLine(messages: readonly ThreadMessage[]): string | undefined {
  const last = messages.findLast(({ id }) => id.startsWith('progress:'))?.blocks.at(-1);
  return (last?.kind === 'progress' && last.activity && last.text.trim()) || undefined;
}

/** The live message with one of these ids, and the edits that take it out, with those of no run. */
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
