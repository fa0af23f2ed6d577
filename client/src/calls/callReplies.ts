import type { ThreadMessage } from '@wemblix/schema/thread';
import { isApprovalAskBlock } from '../approvals/askBlocks';
import { groupVoiceChats } from './voiceChats';

/** What the bot said last in a call that goes on. */
export function latestSpokenCallReply(
  messages: readonly ThreadMessage[],
  callId: string,
): ThreadMessage | undefined {
  const last = groupVoiceChats(messages).findLast(
    (item) => item.kind === 'voiceChat' && item.callId === callId,
  );
  if (last?.kind !== 'voiceChat' || last.marker) return undefined;
  return last.messages.findLast(({ role }) => role === 'bot');
}

/** The message in which a run asks for an approval, if the run answers a turn of this call. */
export function pendingCallApproval(
  messages: readonly ThreadMessage[],
  callId: string,
  runId: string | undefined,
): ThreadMessage | undefined {
  const isOfCall = messages.some(
    (message) => message.role === 'user' && message.callId === callId && message.runId === runId,
  );
  if (!runId || !isOfCall) return undefined;
  return messages.findLast(
    (message) =>
      message.role === 'bot' &&
      message.runId === runId &&
      message.blocks.some(
        (block) => block.kind === 'ask' && block.status !== 'answered' && isApprovalAskBlock(block),
      ),
  );
}
