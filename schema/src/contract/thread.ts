/*
 * Declares conversations with bots and groups, their pending questions, search and link icons.
 * Most thread inputs share targetFields and end in exactlyOneTarget, while the call procedures
 * take a botId. A client reads a snapshot or the head, then passes a cursor to subscribe to
 * receive later events; older messages come from messages. Rules that span several fields run
 * after the object schema in a pipe, so the inferred types do not express them.
 */
import { eventIterator, oc } from '@orpc/contract';
import * as v from 'valibot';
import { ATTACHMENT_COUNT_CEILING } from '../artifacts/attachments';
import { Id, integer, listOf, rules, text, trimmedText, wholeNumber } from '../shared/fields';
import { REPLY_QUOTE_MAX_LENGTH } from '../thread/message';
import {
  ASK_CHOICE_LIMIT,
  ASK_OTHER_MAX_LENGTH,
  SalesStatementId,
  VideoTimelineArtifactId,
} from '../thread/messageBlocks';
import {
  AnswerPendingQuestionInputSchema,
  AnswerPendingQuestionOutputSchema,
  DismissPendingQuestionInputSchema,
  DismissPendingQuestionOutputSchema,
  PendingQuestionsListInputSchema,
  PendingQuestionsListOutputSchema,
} from '../thread/pendingQuestions';
import { MessageReactionSchema } from '../thread/reactions';
import { SearchQueryOutputSchema } from '../thread/searchHits';
import { ProductEventSchema } from '../thread/threadEvents';
import { ThreadMessagePageSchema, ThreadSnapshotSchema } from '../thread/threadSnapshot';
import { LOGIN_FIELD_LIMIT, LoginFieldInput } from '../vault/vaultValues';
import { ClientNonce, exactlyOneTarget, ok, ThreadTargetInput, targetFields } from './replies';

/** @internal */
export const MentionTarget = v.object({
  kind: v.picklist(['bot', 'group', 'routine', 'connector']),
  id: Id,
});
export type MentionTarget = v.InferInput<typeof MentionTarget>;

/**
 * Kept as plain entries because two inputs build on them with different rules. ThreadSendInput
 * demands content, whereas ThreadSendWithRoutinesInput makes the nonce required and adds
 * routineIds.
 */
const sendFields = {
  ...targetFields,
  /** The sale that is open in the viewer. */
  visibleSaleId: v.optional(SalesStatementId),
  /**
   * The timeline that is open in the video editor: null if the editor shows its library or is
   * closed, absent outside of the video workspace.
   */
  visibleVideoTimelineId: v.nullish(VideoTimelineArtifactId),
  imageHandling: v.optional(v.picklist(['confirm', 'file'])),
  text: v.optional(v.string()),
  artifactIds: v.optional(listOf(Id, 0, ATTACHMENT_COUNT_CEILING)),
  /** A plain id refers to a bot. */
  mentions: v.optional(listOf(v.union([Id, MentionTarget]), 0, 64)),
  replyToMessageId: v.optional(Id),
  replyQuote: v.optional(trimmedText(1, REPLY_QUOTE_MAX_LENGTH)),
  /** Sent by a page that a bot created. */
  fromPage: v.optional(v.literal(true)),
  clientNonce: v.optional(ClientNonce),
};

/** @internal */
export const ThreadSendInput = v.pipe(
  v.object(sendFields),
  exactlyOneTarget(),
  rules((message, refuse) => {
    // Text of spaces and an empty attachment list both count as nothing: { text: ' ', artifactIds:
    // [] } is refused, while one attachment without text passes. The trim serves the test; the
    // text itself keeps its spaces.
    if (!message.text?.trim() && !message.artifactIds?.length)
      refuse('Provide text or at least one attachment', 'text');
    // A quote needs the message it was taken from; a reply without a quote is fine.
    if (message.replyQuote !== undefined && message.replyToMessageId === undefined)
      refuse('replyQuote requires replyToMessageId', 'replyQuote');
  }),
);
/**
 * An object with neither text nor attachments satisfies this type and fails at validation.
 */
export type ThreadSendInput = v.InferInput<typeof ThreadSendInput>;

/** @internal */
export const ThreadSendResult = v.object({
  taskId: Id,
  runId: Id,
  /** Sequence number of the message. */
  seq: integer,
  /** All runs that the message has started. */
  runIds: v.optional(v.array(Id)),
});
/**
 * runIds may be absent, so fall back to runId when tracking the started runs.
 */
export type ThreadSendResult = v.InferInput<typeof ThreadSendResult>;

/** A message that starts routines can be empty. @internal */
export const ThreadSendWithRoutinesInput = v.pipe(
  v.object({ ...sendFields, clientNonce: ClientNonce, routineIds: listOf(Id, 1, 64) }),
  exactlyOneTarget(),
);
/**
 * At least one routine id is required, which is why the content check of ThreadSendInput is not
 * repeated. In the reply, send is optional, so clients cannot count on a message having been sent.
 */
export type ThreadSendWithRoutinesInput = v.InferInput<typeof ThreadSendWithRoutinesInput>;

/**
 * Without before or around, the request names no position. around can point to a message by id or
 * by sequence number.
 */
const ThreadMessagesInput = v.pipe(
  v.object({
    ...targetFields,
    /** `olderCursor` of a page or snapshot; returns the page before it. */
    before: v.optional(wholeNumber(0)),
    includePeerRuns: v.optional(v.boolean()),
    includePeerReceipts: v.optional(v.boolean()),
    /** Returns the page around a message. */
    around: v.optional(v.object({ messageId: v.optional(Id), seq: v.optional(wholeNumber(0)) })),
  }),
  exactlyOneTarget(),
);

/**
 * One input serves plain answers, offered choices, website logins and dismissals. answer is a
 * required string, so the forms that do not use it send ''. The rules below decide which
 * combinations are valid.
 */
const AnswerInput = v.pipe(
  v.object({
    ...targetFields,
    runId: Id,
    messageId: Id,
    answer: v.string(),
    clientNonce: v.optional(ClientNonce),
    /** Filled-in fields of a website login. */
    fields: v.optional(listOf(LoginFieldInput, 1, LOGIN_FIELD_LIMIT)),
    username: v.optional(text(1, 512)),
    /** Uses the login once, without saving it. */
    remember: v.optional(v.literal(false)),
    dismiss: v.optional(v.literal(true)),
    choices: v.optional(listOf(text(1, 64), 1, ASK_CHOICE_LIMIT)),
    /** Free text instead of the offered choices. */
    other: v.optional(text(0, ASK_OTHER_MAX_LENGTH)),
  }),
  exactlyOneTarget(),
  rules(({ answer, clientNonce, fields, username, remember, dismiss, choices, other }, refuse) => {
    // A login is recognized by fields or username. Sending remember: false with just a plain
    // answer is refused.
    if (remember === false && !fields && username === undefined)
      refuse('Only a website login can be used without saving it', 'remember');
    // True for at least one choice or for other text that is not blank.
    const picked = Boolean(choices?.length || other?.trim());
    // True when answer, username and choices are all unused, which leaves room for fields or a
    // dismissal.
    const onlyLoginFields = answer === '' && username === undefined && !picked;
    // A dismissal must carry no answer data and no clientNonce. With fields, nothing else may
    // answer; otherwise a non-empty answer or a pick is needed. So { answer: '', dismiss: true }
    // and { answer: '', choices: ['a'] } pass, while { answer: 'yes', dismiss: true } and {
    // answer: '' } are refused.
    const sound = dismiss
      ? onlyLoginFields && !fields && clientNonce === undefined
      : fields
        ? onlyLoginFields
        : answer !== '' || picked;
    // No field is named, since the conflict lies between several.
    if (!sound) refuse('Send either an answer or a dismissal');
  }),
);

/**
 * Without nextAction the client has nothing further to do. When it is present, all its ids are
 * required.
 */
const AnswerReply = v.object({
  ok: v.literal(true),
  /** Instructs the client to take over the bot's computer. */
  nextAction: v.optional(
    v.object({
      type: v.literal('takeover'),
      botId: Id,
      computerId: Id,
      runId: Id,
      recoveryId: Id,
    }),
  ),
});

/**
 * Shared by endCall, answerCall and declineCall. A colon is refused: 'call-1' passes, 'call:1'
 * does not.
 */
const CallId = v.pipe(text(1, 200), v.excludes(':'));

/** Conversations with bots and groups. @internal */
export const threads = {
  head: oc.input(ThreadTargetInput).output(v.object({ threadId: Id, cursor: wholeNumber(-1) })),
  get: oc.input(ThreadTargetInput).output(ThreadSnapshotSchema),
  messages: oc.input(ThreadMessagesInput).output(ThreadMessagePageSchema),
  /** `cursor` is the sequence number of the last event received, or -1. */
  subscribe: oc
    .input(v.pipe(v.object({ ...targetFields, cursor: wholeNumber(-1) }), exactlyOneTarget()))
    .output(eventIterator(ProductEventSchema)),
  send: oc.input(ThreadSendInput).output(ThreadSendResult),
  sendWithRoutines: oc
    .input(ThreadSendWithRoutinesInput)
    .output(v.object({ routineRunIds: v.array(Id), send: v.optional(ThreadSendResult) })),
  react: oc
    .input(
      v.pipe(
        v.object({
          ...targetFields,
          messageId: Id,
          reaction: MessageReactionSchema,
          clientNonce: ClientNonce,
        }),
        exactlyOneTarget(),
      ),
    )
    .output(v.object({ ok: v.literal(true), runIds: v.optional(v.array(Id)) })),
  stop: oc.input(ThreadTargetInput).output(ok),
  followUp: oc
    .input(
      v.pipe(
        v.object({ ...targetFields, text: text(1), clientNonce: v.optional(ClientNonce) }),
        exactlyOneTarget(),
      ),
    )
    .output(ok),
  endCall: oc
    .input(
      v.object({
        botId: Id,
        callId: CallId,
        durationSeconds: v.optional(wholeNumber(0, 7 * 24 * 60 * 60)),
      }),
    )
    .output(ok),
  answerCall: oc
    .input(v.object({ botId: Id, callId: CallId }))
    .output(v.object({ opening: v.string(), reason: v.string() })),
  declineCall: oc
    .input(v.object({ botId: Id, callId: CallId, outcome: v.picklist(['declined', 'missed']) }))
    .output(ok),
  clear: oc.input(ThreadTargetInput).output(ok),
  answer: oc.input(AnswerInput).output(AnswerReply),
  markRead: oc
    .input(ThreadTargetInput)
    .output(v.object({ ok: v.literal(true), unreadAfterSeq: v.nullable(integer) })),
  markUnread: oc
    .input(v.pipe(v.object({ ...targetFields, messageId: v.optional(Id) }), exactlyOneTarget()))
    .output(ok),
};

/** Unanswered questions of bots. @internal */
export const pendingQuestions = {
  list: oc.input(PendingQuestionsListInputSchema).output(PendingQuestionsListOutputSchema),
  answer: oc.input(AnswerPendingQuestionInputSchema).output(AnswerPendingQuestionOutputSchema),
  dismiss: oc.input(DismissPendingQuestionInputSchema).output(DismissPendingQuestionOutputSchema),
};

/** @internal */
export const search = {
  query: oc.input(v.object({ q: text(0, 200) })).output(SearchQueryOutputSchema),
};

/** Icons of linked sites. @internal */
export const links = {
  favicon: oc
    .input(v.object({ origin: text(0, 267) }))
    .output(v.object({ icon: v.nullable(v.string()), retry: v.optional(v.boolean()) })),
};
