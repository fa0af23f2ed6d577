import type { ThreadMessage } from '@wemblix/schema/thread';
import { messageHasInlineControls } from '../messages/blockKinds';
import { truncatePlainText } from '../text/cutText';
import { speechFromBlocks } from '../voice/spokenBlocks';

// What is said in a call is stored in the chat as messages with a `callId`. The bot's replies may lack it:
// they are matched by their `runId`. The last message of a call has a `voice_call` block.

/** Consecutive messages of one call. */
export interface VoiceChatGroup {
  kind: 'voiceChat';
  /** Unique: other messages can split a call into several groups. */
  key: string;
  callId: string;
  messages: ThreadMessage[];
  /** The last message of the call; undefined while it is ongoing. */
  marker?: ThreadMessage;
}
export type VoiceChatItem = { kind: 'message'; message: ThreadMessage } | VoiceChatGroup;

const callOf = ({ role, blocks: [first] }: ThreadMessage) =>
  role === 'bot' && first?.kind === 'voice_call' ? first : undefined;

const isPinnedToChat = ({ blocks }: ThreadMessage) =>
  blocks.some((block) => block.kind === 'text' && block.pinnedToChat);

/** Groups the messages of each call. Other messages stay separate. */
export function groupVoiceChats(messages: readonly ThreadMessage[]): VoiceChatItem[] {
  const items: VoiceChatItem[] = [];
  const counts = new Map<string, number>();
  let open: VoiceChatGroup | undefined;
  /** The runs that the open call has started. */
  let runIds = new Set<string>();

  const join = (chat: VoiceChatGroup, message: ThreadMessage) => {
    const { callId, runId, blocks } = message;
    chat.messages.push(message);
    if (callOf(message)) {
      chat.marker = message;
      open = undefined;
    } else if (callId === chat.callId && runId && blocks[0]?.kind !== 'call_request')
      runIds.add(runId);
  };

  for (const message of messages) {
    const { callId, runId, role, blocks } = message;
    const isOfCall = role === 'bot' && runId !== undefined && runIds.has(runId);
    const isApart = isOfCall && !callId && isPinnedToChat(message);
    if (
      open &&
      !isApart &&
      (callId === open.callId || (isOfCall && !messageHasInlineControls(blocks)))
    ) {
      join(open, message);
    } else if (callId) {
      const count = (counts.get(callId) ?? 0) + 1;
      counts.set(callId, count);
      const key = count > 1 ? `call:${callId}:${count}` : `call:${callId}`;
      open = { kind: 'voiceChat', key, callId, messages: [] };
      items.push(open);
      runIds = new Set();
      join(open, message);
    } else {
      if (!isApart) open = undefined;
      items.push({ kind: 'message', message });
    }
  }
  return items;
}

const MAX_SUMMARY_LENGTH = 120;

/** Returns the title of the call, or else the first sentence that the bot said. */
export function voiceChatSummary({ messages, marker }: VoiceChatGroup): string {
  const title = marker && callOf(marker)?.title.trim();
  if (title) return title;
  const reply = messages.find((message) => message.role === 'bot' && message !== marker);
  const said = reply ? speechFromBlocks(reply.blocks).trim() : '';
  const sentence = /^[\s\S]*?[.!?](?=\s|$)/.exec(said)?.[0] ?? said;
  return sentence.length > MAX_SUMMARY_LENGTH
    ? `${truncatePlainText(sentence, MAX_SUMMARY_LENGTH - 1).trimEnd()}…`
    : sentence;
}

/** In whole seconds. */
export function voiceChatDuration({ messages, marker }: VoiceChatGroup): number {
  const [first] = messages;
  const request = first?.blocks[0];
  const reported =
    (marker && callOf(marker)?.durationSeconds) ??
    (request?.kind === 'call_request' ? request.durationSeconds : undefined);
  if (reported !== undefined) return reported;
  const [from, to] = [first, messages.at(-1)].map((message) =>
    Date.parse(message?.createdAt ?? ''),
  );
  const seconds = Math.floor(((to ?? 0) - (from ?? 0)) / 1000);
  return Math.max(0, seconds || 0);
}
