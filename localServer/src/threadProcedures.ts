/*
 * Handles the chat procedures: each finds its thread through `world.chat` or a helper, or resolves
 * a call, and leaves the changes to the thread, the bots' work or the world. Three procedures
 * share `send`, which either answers a bot's open question or starts new runs. Procedures with a
 * client nonce run inside `world.once`, each under its own name. Loading a chat merges stored
 * messages with the partial replies of active runs, and `subscribe` continues from the cursor.
 */
import { ORPCError } from '@orpc/server';
import { isSecretAskBlock } from '@wemblix/client/approvals';
import { callIdFromClientNonce } from '@wemblix/client/calls';
import {
  copyableMobileMessageText,
  replyAttachment,
  resolveGroupTargetBotIds,
} from '@wemblix/client/messages';
import { isActive, isRunWaitingOnUser, MODEL_REQUIRED_SEND_ERROR } from '@wemblix/client/runs';
import { isAttachmentImageMimeType } from '@wemblix/schema/artifacts';
import type {
  ThreadSendInput,
  ThreadSendResult,
  ThreadTargetInput,
} from '@wemblix/schema/contract';
import {
  type MessageBlock,
  type ThreadMessage,
  type ThreadSnapshot,
  truncateReplyQuote,
} from '@wemblix/schema/thread';
import { encodeLoginSecret } from '@wemblix/schema/vault';
import { closeCall } from './botCalls';
import { done, type Place, signedIn } from './context';
import { startRoutine } from './routineProcedures';
import type { Thread } from './thread';
import { notFound, type World } from './world';

/**
 * Runs without awaiting anything, so the cursor and the messages describe the same moment. A
 * client that subscribes from this cursor neither misses nor repeats stored events.
 */
function snapshot({ world, spaceId }: Place, target: ThreadTargetInput): ThreadSnapshot {
  const { thread, group } = world.chat(target, spaceId);
  const { messages, olderCursor } = thread.newestPage();
  const runs = world.jobs.map(({ run }) => run).filter(({ threadId }) => threadId === thread.id);
  const activeRuns = runs.filter(({ status }) => isActive(status));
  const last = runs.at(-1);
  // Prefers the latest run that has left the queue. If all active runs are queued, the first of
  // them is current.
  const current = activeRuns.findLast(({ status }) => status !== 'queued') ?? activeRuns[0];
  // If no run is active, or the current one waits for the user, a failure of the latest run is
  // shown instead. While a run makes progress, it takes precedence over the failure.
  const isHeldUp = !current || isRunWaitingOnUser(current.status);
  return {
    threadId: thread.id,
    cursor: thread.cursor(),
    messages: [...messages, ...thread.liveMessages(activeRuns)],
    olderCursor,
    run: isHeldUp && last?.status === 'failed' ? last : (current ?? null),
    activeRuns,
    ...(group
      ? { groupId: group.id, groupName: group.name, members: world.groupRecord(group).members }
      : { botId: target.botId }),
  };
}

const reply = (
  thread: Thread,
  { replyToMessageId, replyQuote, fromPage }: Partial<ThreadSendInput>,
): Partial<ThreadMessage> => {
  // The empty object lets callers spread the result without checking whether the message is a
  // reply.
  if (!replyToMessageId) return {};
  const target = thread.message(replyToMessageId);
  if (!target) throw notFound('The message that you answer is gone');
  const { role, botId, blocks } = target;
  const text = truncateReplyQuote(copyableMobileMessageText(target));
  // Copies the quoted content into the new message, so the preview survives a later edit of the
  // original.
  const replyPreview = { role, botId, text, attachment: replyAttachment(blocks), page: fromPage };
  return { replyToMessageId, replyQuote, replyPreview };
};

function attachment(world: World, id: string): MessageBlock {
  const artifact = world.artifacts.get(id);
  if (!artifact) throw notFound('An attachment is gone');
  const { name, mimeType, size } = artifact;
  return isAttachmentImageMimeType(mimeType)
    ? { kind: 'image', artifactId: id, mimeType, name }
    : { kind: 'file', artifactId: id, mimeType, name, size };
}

/** Adds the user's message and starts the runs of the addressed bots. */
function send({ world, work, spaceId }: Place, input: ThreadSendInput): ThreadSendResult {
  // Checked first, so that a refused message leaves nothing behind in the chat.
  if (world.models.needsModel())
    throw new ORPCError('BAD_REQUEST', { message: MODEL_REQUIRED_SEND_ERROR });
  const { thread, group } = world.chat(input, spaceId);
  const { text = '', artifactIds = [], mentions = [] } = input;
  world.messaging.receive(text);
  // Throws for a missing attachment before a message is posted or a run is started. The same goes
  // for a missing reply target below.
  const blocks: MessageBlock[] = artifactIds.map((id) => attachment(world, id));
  // The text goes before the attachments. Text of only spaces adds no block, but other text is
  // stored untrimmed.
  if (text.trim()) blocks.unshift({ kind: 'text', text });
  const answered = reply(thread, input);
  const callId = callIdFromClientNonce(input.clientNonce);
  // Messages of a call are linked to it by their run.
  const ofCall = (runId: string) => (callId ? { callId, runId } : {});

  // Only text in a direct chat can answer an open question. A message with just attachments, or
  // one in a group, starts runs instead.
  const askedIn = !group && text.trim() ? work.lastOpenQuestion(thread) : undefined;
  // The question's message leads to the run that asked it. If no job has that run, the message is
  // handled like any other.
  const asking = askedIn && world.jobs.find(({ run }) => run.id === thread.message(askedIn)?.runId);
  if (asking) {
    const { id: runId, taskId } = asking.run;
    // Posted before the bot receives the answer, so that the user's message precedes whatever the
    // bot adds in response.
    const { seq } = thread.post({ role: 'user', blocks, ...answered, ...ofCall(runId) });
    work.answer(askedIn, { answer: text });
    return { taskId, runId, seq, runIds: [runId] };
  }

  // Mentions arrive either as ids or as objects with an id. A direct chat has just its own bot as
  // a target.
  const botIds = group
    ? resolveGroupTargetBotIds({
        members: world.groupRecord(group).members.map(({ botId, name }) => ({ id: botId, name })),
        explicitMentions: mentions.map((mention) =>
          typeof mention === 'string' ? mention : mention.id,
        ),
        text,
      })
    : [thread.botId];
  // The runs start before the message is posted, because a message from a call needs the id of the
  // first run. This order also lets an empty list of bots fail before anything is posted.
  const runs = botIds.map((botId) => work.start({ thread, botId, prompt: text }));
  const [first] = runs;
  if (!first) throw new ORPCError('CONFLICT', { message: 'Nobody is in this group' });
  const message = thread.post({ role: 'user', blocks, ...answered, ...ofCall(first.id) });
  const runIds = runs.map(({ id }) => id);
  // `taskId` and `runId` refer to the first bot only; `runIds` names the runs of all addressed
  // bots.
  return { taskId: first.taskId, runId: first.id, seq: message.seq, runIds };
}

const { threads } = signedIn;

export const threadProcedures = {
  threads: {
    head: threads.head.handler(({ context: { world, spaceId }, input }) => {
      const { thread } = world.chat(input, spaceId);
      return { threadId: thread.id, cursor: thread.cursor() };
    }),
    get: threads.get.handler(({ context, input }) => snapshot(context, input)),
    messages: threads.messages.handler(({ context: { world, spaceId }, input }) => {
      const { thread } = world.chat(input, spaceId);
      if (input.around) return thread.pageAround(input.around);
      // Compares with undefined because 0 is a valid cursor: it gives an empty page, not the
      // newest one. `around` takes precedence if both are present.
      return input.before === undefined ? thread.newestPage() : thread.pageBefore(input.before);
    }),
    subscribe: threads.subscribe.handler(({ context: { world, spaceId }, input, signal }) =>
      world.chat(input, spaceId).thread.follow(input.cursor, signal),
    ),

    send: threads.send.handler(({ context, input }) =>
      context.world.once('threads/send', input.clientNonce, () => send(context, input)),
    ),
    sendWithRoutines: threads.sendWithRoutines.handler(({ context, input }) =>
      context.world.once('threads/sendWithRoutines', input.clientNonce, () => ({
        routineRunIds: input.routineIds.map((id) => startRoutine(context, id).id),
        send: input.text?.trim() || input.artifactIds?.length ? send(context, input) : undefined,
      })),
    ),
    followUp: threads.followUp.handler(({ context, input }) =>
      context.world.once('threads/followUp', input.clientNonce, () => {
        send(context, input);
        return done;
      }),
    ),
    react: threads.react.handler(({ context: { world, spaceId }, input }) =>
      world.once('threads/react', input.clientNonce, () => {
        const { thread } = world.chat(input, spaceId);
        // A reaction is stored as a user message that replies to the target. It bypasses `send`,
        // so no bot starts a run.
        const blocks: MessageBlock[] = [{ kind: 'text', text: input.reaction }];
        const answered = reply(thread, { replyToMessageId: input.messageId });
        thread.post({ role: 'user', blocks, ...answered });
        return done;
      }),
    ),
    answer: threads.answer.handler(({ context: { world, work, spaceId }, input }) =>
      world.once('threads/answer', input.clientNonce, () => {
        const { thread } = world.chat(input, spaceId);
        const { messageId, answer, fields, choices, other, dismiss, remember } = input;
        // Looked up before the answer is passed on, so that the check below sees the question as
        // the user answered it.
        const asked = thread.message(messageId)?.blocks.find(isSecretAskBlock);
        const nextAction = work.answer(messageId, {
          answer,
          choices,
          other,
          dismissed: dismiss,
          remembered: remember,
        });
        // Leaving out `remember` counts as consent; only an explicit false prevents storing. A
        // login with several fields is encoded into one value, while a single secret is stored as
        // it was typed.
        if (asked?.credential && !dismiss && remember !== false)
          world.settings.account.vault.put({
            destination: asked.credential,
            value: fields ? encodeLoginSecret({ fields }) : answer,
          });
        return { ...done, nextAction };
      }),
    ),
    answerCall: threads.answerCall.handler(({ context: { world }, input }) => {
      const { opening, reason } = world.botCalls.resolve(input.callId, 'answered').incomingCall;
      return { opening, reason };
    }),
    endCall: threads.endCall.handler(({ context: { world, spaceId }, input }) => {
      closeCall(world.chat({ botId: input.botId }, spaceId).thread, input.callId);
      return done;
    }),
    stop: threads.stop.handler(({ context: { world, work, spaceId }, input }) => {
      work.stop(world.chat(input, spaceId).thread);
      return done;
    }),
    clear: threads.clear.handler(({ context: { world, work, spaceId }, input }) => {
      const { thread } = world.chat(input, spaceId);
      // Stopping comes first, so that anything it records is cleared too instead of appearing in
      // the emptied chat.
      work.stop(thread);
      thread.clear();
      return done;
    }),

    markRead: threads.markRead.handler(({ context: { world, spaceId }, input }) => ({
      ...done,
      unreadAfterSeq: world.chat(input, spaceId).thread.markRead(),
    })),
    markUnread: threads.markUnread.handler(({ context: { world, spaceId }, input }) => {
      world.chat(input, spaceId).thread.markUnread(input.messageId);
      return done;
    }),
  },
};
