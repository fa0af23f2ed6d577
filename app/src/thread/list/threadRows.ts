import { isSecretAskBlock } from '@wemblix/client/approvals';
import {
  callRequestBlock,
  groupVoiceChats,
  isUnansweredCall,
  type VoiceChatGroup,
} from '@wemblix/client/calls';
import {
  answerableAskMessageIds,
  channelMessageSender,
  dismissableAskMessageIds,
  isFromBlockedSender,
  openAskCount,
} from '@wemblix/client/messages';
import { isActive, isRunWaitingOnUser } from '@wemblix/client/runs';
import { isSameValue } from '@wemblix/client/state';
import {
  isLiveMessage,
  progressMessageId,
  type ThreadTranscript,
  timeSeparatorIds,
  unreadDividerMessageId,
} from '@wemblix/client/thread';
import type { t as translate } from '@wemblix/i18n';
import type { MessageBlock, ThreadMessage, ThreadSnapshot } from '@wemblix/schema/thread';
import { useState } from 'react';

import { useBlockedSenders } from '../../messages/blockedSenders';
import { botOf, type KnownBot, type MessageThread } from '../../messages/messageProps';
import type { MessageRowProps } from '../../messages/messageRow';
import { runsOf } from '../threadFacts';
import { previewMessageText } from '../writing/messagePreview';

/** A message, with the props that depend on the rest of the conversation. */
export interface ThreadRow extends Omit<MessageRowProps, 'thread' | 'actions'> {
  /** React key; defaults to the message ID. */
  rowKey?: string;
}

interface ThreadRowsInput {
  snapshot: ThreadSnapshot | undefined;
  /** True for the saved copy, which may show answered questions as open. */
  showingSaved: boolean;
  /** True for the messages around a jump target, among which calls have no cards. */
  isWindow: boolean;
  /** The bots that wait for an answer, according to the inbox. */
  waitingBotIds: readonly string[];
  transcript: ThreadTranscript;
  thread: MessageThread;
  userId: string;
  /** Senders in chat apps whose messages are hidden. */
  blockedSenders: ReadonlySet<string>;
  /** The bot of the conversation, and the status of its run. */
  currentBot?: KnownBot;
  currentBotStatus?: string | null;
  /** The `seq` of the last message that had been read when the screen gained focus. */
  readSeq?: number | null;
  markedUnreadMessageId?: string;
  t: typeof translate;
}

/** Returns the rows of a conversation, oldest first. */
export function threadRows(input: ThreadRowsInput): ThreadRow[] {
  const { snapshot, transcript, userId, readSeq, markedUnreadMessageId, blockedSenders } = input;
  const { reactions, mentions, exchanges } = transcript;
  const visibleMessages = transcript.visibleMessages.filter(
    (message) =>
      !isFromBlockedSender(message, blockedSenders) && !isHiddenCall(message, input.isWindow),
  );
  const answerable = answerableAskMessageIds(snapshot);
  const dismissable = dismissableAskMessageIds(snapshot, userId);
  const separated = timeSeparatorIds(visibleMessages);
  const dividerId = unreadDividerMessageId(
    unheard(visibleMessages),
    readSeq,
    snapshot?.olderCursor,
  );
  const loaded = new Map(snapshot?.messages.map((message) => [message.id, message]));
  const activeRuns = runsOf(snapshot).filter(({ status }) => isActive(status));
  const runOf = ({ runId }: ThreadMessage) => activeRuns.find(({ id }) => id === runId);

  return visibleMessages.map((message) => {
    const { id, replyToMessageId } = message;
    const run = runOf(message);
    const answered = replyToMessageId ? loaded.get(replyToMessageId) : undefined;
    return {
      message,
      canAnswer: canAnswer(message, input, answerable),
      canDismiss: dismissable.has(id),
      // Only set for questions, so that the end of a run doesn't rerender its other messages.
      isAwaited: openAskCount(message) > 0 && (input.showingSaved || run !== undefined),
      separator: separated.has(id),
      unreadDivider: id === dividerId,
      markedUnread: id === markedUnreadMessageId,
      waitingForUser: isRunWaitingOnUser(run?.status ?? ''),
      replyAuthor: replyToMessageId && replyAuthor(message, answered, input),
      replyFallbackText: answered && previewMessageText(answered, input.t),
      messageReactions: reactions.get(id),
      mentions: mentions.get(id),
      peerExchange: exchanges.get(id),
      ...activityOf(message, input),
    };
  });
}

/** Omits what bots have said in calls: the user has heard it, so it isn't new. */
const unheard = (messages: readonly ThreadMessage[]) =>
  groupVoiceChats(messages).flatMap((item) =>
    item.kind === 'message'
      ? item.message
      : item.messages.filter((message) => message.role === 'user' || isUnansweredCall(message)),
  );

const isHiddenCall = (message: ThreadMessage, isWindow: boolean): boolean =>
  isUnansweredCall(message) && (isWindow || callRequestBlock(message.blocks)?.status === 'ringing');

function canAnswer(
  message: ThreadMessage,
  input: ThreadRowsInput,
  answerable: ReadonlySet<string>,
): ThreadRow['canAnswer'] {
  if (input.thread.readOnly) return false;
  if (!input.showingSaved || openAskCount(message) === 0) return answerable.has(message.id);
  return isExpectedAsk(message, input) ? 'unconfirmed' : undefined;
}

/**
 * Whether a question of the saved copy, which contains no runs, is probably still open: its bot
 * waits, and has not asked anything in a later run.
 */
function isExpectedAsk(
  { botId, runId, blocks }: ThreadMessage,
  { snapshot, thread, waitingBotIds }: ThreadRowsInput,
): boolean {
  const lastAsk = snapshot?.messages.findLast(
    (message) => message.botId === botId && message.blocks.some(({ kind }) => kind === 'ask'),
  );
  return (
    waitingBotIds.includes(botId ?? thread.botId ?? '') &&
    lastAsk?.runId === runId &&
    !blocks.some(isShownOnceConfirmed)
  );
}

/** Secrets are not entered before, and only the server knows which voices it has. */
const isShownOnceConfirmed = (block: MessageBlock) =>
  block.kind === 'ask' &&
  (block.actions?.some(({ voiceId }) => voiceId) || isSecretAskBlock(block));

function replyAuthor(
  { replyPreview }: ThreadMessage,
  answered: ThreadMessage | undefined,
  { thread, t }: ThreadRowsInput,
): string {
  if ((replyPreview ?? answered)?.role === 'user')
    return (answered && channelMessageSender(answered.blocks)) ?? t('You');
  const author = botOf(thread, replyPreview?.botId ?? answered?.botId);
  return author?.name || thread.botName || t('Bot');
}

/** Returns the avatar beside a reply that is being written. Groups show the bot's name instead. */
function activityOf(
  { id, botId }: ThreadMessage,
  { snapshot, thread, currentBot, currentBotStatus }: ThreadRowsInput,
): Partial<ThreadRow> | undefined {
  const activityBotId = botId ?? thread.botId;
  if (thread.groupId || !activityBotId || !id.startsWith('progress:')) return undefined;
  const bot =
    snapshot?.members?.find((member) => member.botId === activityBotId) ??
    (currentBot?.id === activityBotId ? currentBot : undefined);
  const run = runsOf(snapshot).find((each) => each.botId === activityBotId);
  return {
    activityBotId,
    activityColor: bot?.color,
    activityAvatarSet: bot?.avatarSet,
    activityStatus: run?.status ?? currentBotStatus,
  };
}

/**
 * Returns a function that reuses the objects of unchanged rows, which then don't rerender. A
 * finished reply gets the key of its streamed text, so that its row isn't remounted.
 */
export function createRowMemory() {
  let held: readonly ThreadRow[] = [];
  let written = 0;
  return (rows: readonly ThreadRow[]): readonly ThreadRow[] => {
    const known = new Map(held.map((row) => [row.message.id, row]));
    const keyOf = ({ id, runId }: ThreadMessage) => {
      if (isLiveMessage({ id })) return `${id} ${written++}`;
      const liveId = progressMessageId({ runId });
      const live = known.get(liveId);
      if (!live || rows.some(({ message }) => message.id === liveId)) return undefined;
      known.delete(liveId);
      return live.rowKey;
    };
    held = rows.map((row) => {
      const before = known.get(row.message.id);
      const rowKey = before ? before.rowKey : keyOf(row.message);
      const keyed = rowKey ? { ...row, rowKey } : row;
      return before && isSameValue(before, keyed) ? before : keyed;
    });
    return held;
  };
}

export function useThreadRows(
  input: Omit<ThreadRowsInput, 'blockedSenders'>,
): readonly ThreadRow[] {
  const [retain] = useState(() => createRowMemory());
  const blockedSenders = useBlockedSenders();
  return retain(threadRows({ ...input, blockedSenders }));
}

/** All messages of a call share a row. */
interface VoiceChatRow {
  voiceChat: VoiceChatGroup;
  separator: boolean;
  unreadDivider: boolean;
}
export type LiveRow = ThreadRow | VoiceChatRow;

export const liveRowKey = (row: LiveRow): string =>
  'voiceChat' in row ? row.voiceChat.key : (row.rowKey ?? row.message.id);

export function withVoiceChats(rows: readonly ThreadRow[]): readonly LiveRow[] {
  if (!rows.some(({ message }) => message.callId)) return rows;
  const byId = new Map(rows.map((row) => [row.message.id, row]));
  return groupVoiceChats(rows.map(({ message }) => message)).map((item): LiveRow => {
    if (item.kind === 'message') return byId.get(item.message.id)!;
    const spoken = item.messages.map(({ id }) => byId.get(id));
    const separator = spoken[0]?.separator ?? false;
    return { voiceChat: item, separator, unreadDivider: spoken.some((row) => row?.unreadDivider) };
  });
}
