import { t } from '@wemblix/i18n';
import type { AskBlock, MessageBlock, ThreadMessage, ThreadSnapshot } from '@wemblix/schema/thread';
import { isApprovalAskBlock, isSecretAskBlock } from '../approvals/askBlocks';
import { blockText, isToolActivityBlock } from '../messages/messageText';
import { isActive } from '../runs/runStatus';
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

/** What the bot says aloud. */
export interface CallWords {
  /** Tells it from what is said next. */
  id: string;
  text: string;
  runId?: string;
}

/** The names of tools are no words of the bot. */
const spokenText = ({ blocks }: ThreadMessage) =>
  blockText({ blocks: blocks.filter((block) => !isToolActivityBlock(block)) }).trim();

const isOpenQuestion = (block: MessageBlock): block is AskBlock =>
  block.kind === 'ask' && block.status !== 'answered';
/** A secret is for nobody else's ears, and a picture is ordered by hand. */
const isAnsweredAloud = (question: AskBlock): boolean =>
  !question.imageRequest && !isSecretAskBlock(question);

/**
 * What there is to say next in a call: the answer to the user's last turn, or what its run waits for.
 * `last` is the id of what was said last.
 */
export function nextCallWords(
  { messages, run, activeRuns = run ? [run] : [] }: ThreadSnapshot,
  callId: string,
  last?: string,
): CallWords | undefined {
  const turn = messages.findLast(({ role, ...each }) => role === 'user' && each.callId === callId);
  const isReply = ({ role, runId }: ThreadMessage) =>
    role === 'bot' && runId !== undefined && runId === turn?.runId;
  // A server may name the run of only one of them.
  const latest = latestSpokenCallReply(messages, callId);
  const newest = messages.findLast(isReply) ?? (turn?.runId && latest?.runId ? undefined : latest);
  const runId = newest?.runId ?? turn?.runId;
  const status = (activeRuns.find(({ id }) => id === runId) ?? (runId ? undefined : run))?.status;
  const say = (id: string | undefined, text: string): CallWords | undefined =>
    id && id !== last && text ? { id, text, runId } : undefined;

  const needsUser = t('I need you for this. Please open our chat.');
  // A bot that waits at its computer begins nothing else either.
  const hasBegun = newest !== undefined || (status !== undefined && status !== 'queued');
  const isAtComputer = activeRuns.some(
    (other) => other.status === 'waiting_takeover' && (other.id === runId || !hasBegun),
  );
  if (turn && isAtComputer) return say(`takeover after ${turn.id}`, needsUser);
  if (status !== 'waiting_input')
    return newest && !(status && isActive(status)) ? say(newest.id, spokenText(newest)) : undefined;

  const approval = pendingCallApproval(messages, callId, runId);
  if (approval) return say(approval.id, t('I need your OK for this. Should I go ahead?'));
  const asking = messages.findLast((each) => isReply(each) && each.blocks.some(isOpenQuestion));
  const question = asking?.blocks.find(isOpenQuestion);
  if (!asking || !question || !isAnsweredAloud(question)) return say(newest?.id, needsUser);
  // With what leads to the question, and the answers that it offers.
  const heard = messages.findLastIndex((message) => message === turn || message.id === last);
  const unheard = messages.slice(heard + 1, messages.indexOf(asking) + 1).filter(isReply);
  const answers = question.actions?.map(({ label }) => label) ?? [];
  return say(asking.id, [...unheard.map(spokenText), ...answers].filter(Boolean).join('\n'));
}
