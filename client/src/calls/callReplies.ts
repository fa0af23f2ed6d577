import { t } from '@wemblix/i18n';
import type { AskBlock, MessageBlock, ThreadMessage, ThreadSnapshot } from '@wemblix/schema/thread';
import { isApprovalAskBlock, isSecretAskBlock } from '../approvals/askBlocks';
import { blockText, isToolActivityBlock } from '../messages/messageText';
import { isActive } from '../runs/runStatus';
import { groupVoiceChats } from './voiceChats';

/** Returns the bot's latest message in an ongoing call. */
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

/** Returns the message with the run's pending approval request, if the run belongs to this call. */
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

/** Text that the bot says in a call. */
export interface CallWords {
  /** Prevents the text from being spoken twice. */
  id: string;
  text: string;
  runId?: string;
}

export const approvalQuestion = () => t('I need your OK for this. Should I go ahead?');

const spokenText = ({ blocks }: ThreadMessage) =>
  blockText({ blocks: blocks.filter((block) => !isToolActivityBlock(block)) }).trim();

const isOpenQuestion = (block: MessageBlock): block is AskBlock =>
  block.kind === 'ask' && block.status !== 'answered';
/** Secrets must not be said aloud, and image requests are answered on their card. */
const canBeAnsweredAloud = (question: AskBlock): boolean =>
  !question.imageRequest && !isSecretAskBlock(question);

/**
 * Returns what the bot says next in a call: its reply to the user's last turn, or the input that the run
 * is waiting for. `last` is the id of the text that was spoken last.
 */
export function nextCallWords(
  { messages, run, activeRuns = run ? [run] : [] }: ThreadSnapshot,
  callId: string,
  last?: string,
): CallWords | undefined {
  const turn = messages.findLast(({ role, ...each }) => role === 'user' && each.callId === callId);
  const isReply = ({ role, runId }: ThreadMessage) =>
    role === 'bot' && runId !== undefined && runId === turn?.runId;
  // Some servers set `runId` on only one of the two messages.
  const latest = latestSpokenCallReply(messages, callId);
  const newest = messages.findLast(isReply) ?? (turn?.runId && latest?.runId ? undefined : latest);
  const runId = newest?.runId ?? turn?.runId;
  const status = (activeRuns.find(({ id }) => id === runId) ?? (runId ? undefined : run))?.status;
  const say = (id: string | undefined, text: string): CallWords | undefined =>
    id && id !== last && text ? { id, text, runId } : undefined;

  const needsUser = t('I need you for this. Please open our chat.');
  // While a bot waits for the user at its computer, its other runs don't start.
  const hasBegun = newest !== undefined || (status !== undefined && status !== 'queued');
  const isAtComputer = activeRuns.some(
    (other) => other.status === 'waiting_takeover' && (other.id === runId || !hasBegun),
  );
  if (turn && isAtComputer) return say(`takeover after ${turn.id}`, needsUser);
  if (status !== 'waiting_input')
    return newest && !(status && isActive(status)) ? say(newest.id, spokenText(newest)) : undefined;

  const approval = pendingCallApproval(messages, callId, runId);
  if (approval) return say(approval.id, approvalQuestion());
  const asking = messages.findLast((each) => isReply(each) && each.blocks.some(isOpenQuestion));
  const question = asking?.blocks.find(isOpenQuestion);
  if (!asking || !question || !canBeAnsweredAloud(question)) return say(newest?.id, needsUser);
  // Includes unspoken messages before the question, and the answers to choose from.
  const heard = messages.findLastIndex((message) => message === turn || message.id === last);
  const unheard = messages.slice(heard + 1, messages.indexOf(asking) + 1).filter(isReply);
  const answers = question.actions?.map(({ label }) => label) ?? [];
  return say(asking.id, [...unheard.map(spokenText), ...answers].filter(Boolean).join('\n'));
}
