/*
 * Defines the questions that wait for a user's answer, and the requests to list, answer and
 * dismiss them. Queued questions and questions that block a run share the fields about their bot
 * and are told apart by `kind`. A list returns both sorts together with its counts. Answering and
 * dismissing are separate requests that refer to a question by id.
 */
import * as v from 'valibot';
import { Id, listOf, rules, text, trimmedText, wholeNumber } from '../shared/fields';
import { AskBlockSchema } from './messageBlocks';

export const OWNER_QUESTION_STATUSES = ['pending', 'answered', 'dismissed'] as const;
export const PENDING_QUESTION_DISMISS_REASONS = [
  'dismiss_only',
  'cancel_task',
  'stop_asking_access',
  'reschedule',
] as const;

export const PENDING_QUESTION_DISMISS_NOTE_MAX_LENGTH = 500;
export const OWNER_QUESTION_MAX_LENGTH = 280;
export const OWNER_QUESTION_CONTEXT_MAX_LENGTH = 400;
export const OWNER_QUESTION_OPTION_MAX_LENGTH = 80;
export const OWNER_QUESTION_MIN_OPTIONS = 2;
export const OWNER_QUESTION_MAX_OPTIONS = 4;
export const OWNER_QUESTION_OTHER_MAX_LENGTH = 4000;
export const OWNER_QUESTION_TOPIC_KEY_MAX_LENGTH = 80;

/**
 * Used for the options of a question as well as for the choices of an answer, so an id that is
 * valid in one is valid in the other.
 */
const OptionId = text(1, 64);
export const OwnerQuestionOptionSchema = v.object({
  id: OptionId,
  label: trimmedText(1, OWNER_QUESTION_OPTION_MAX_LENGTH),
});
export type OwnerQuestionOption = v.InferInput<typeof OwnerQuestionOptionSchema>;

/**
 * Its entries are spread into both sorts of question, which keeps these fields at the top level. A
 * field added here becomes part of both.
 */
export const PendingQuestionBotMetaSchema = v.object({
  botId: Id,
  botName: v.string(),
  botRole: v.nullish(v.string()),
  botColor: v.nullable(v.string()),
  botAvatarSet: v.nullable(v.string()),
  isLeader: v.boolean(),
});
export type PendingQuestionBotMeta = v.InferInput<typeof PendingQuestionBotMetaSchema>;

/** A question with predefined options that a bot has queued. */
export const QueuedPendingQuestionItemSchema = v.object({
  kind: v.literal('queued'),
  id: Id,
  ...PendingQuestionBotMetaSchema.entries,
  question: v.string(),
  context: v.nullable(v.string()),
  options: v.array(OwnerQuestionOptionSchema),
  createdAt: v.string(),
});
export type QueuedPendingQuestionItem = v.InferInput<typeof QueuedPendingQuestionItemSchema>;

/** A question that blocks a run. */
export const AskPendingQuestionItemSchema = v.object({
  kind: v.literal('ask'),
  id: text(1),
  ...PendingQuestionBotMetaSchema.entries,
  runId: Id,
  messageId: Id,
  question: v.string(),
  canDismiss: v.boolean(),
  block: AskBlockSchema,
  createdAt: v.string(),
});
/**
 * Unlike a queued question, its `id` only has to be non-empty text. The item and its `block` both
 * have the kind "ask", but only the item's kind selects the schema in PendingQuestionItemSchema.
 */
export type AskPendingQuestionItem = v.InferInput<typeof AskPendingQuestionItemSchema>;

export const PendingQuestionItemSchema = v.variant('kind', [
  QueuedPendingQuestionItemSchema,
  AskPendingQuestionItemSchema,
]);
export type PendingQuestionItem = v.InferInput<typeof PendingQuestionItemSchema>;

/** Returns the questions of the whole space if no bot is given. */
export const PendingQuestionsListInputSchema = v.object({ botId: v.optional(Id) });
export type PendingQuestionsListInput = v.InferInput<typeof PendingQuestionsListInputSchema>;

/**
 * The counts are sent as separate values and aren't checked against the length of `items`.
 */
export const PendingQuestionsListOutputSchema = v.object({
  scope: v.picklist(['bot', 'space']),
  items: v.array(PendingQuestionItemSchema),
  totalCount: wholeNumber(0),
  /** Number of open questions by bot id. */
  byBot: v.record(Id, wholeNumber(0)),
});
export type PendingQuestionsListOutput = v.InferInput<typeof PendingQuestionsListOutputSchema>;

const AnswerText = text(0, OWNER_QUESTION_OTHER_MAX_LENGTH);
/**
 * Choices, `other` and `answer` can be combined; the rule requires only one of them to have
 * content. Whether a choice belongs to the question can't be checked here, since the input has
 * only the question's id.
 */
export const AnswerPendingQuestionInputSchema = v.pipe(
  v.object({
    questionId: Id,
    choices: v.optional(listOf(OptionId, 0, OWNER_QUESTION_MAX_OPTIONS)),
    other: v.optional(AnswerText),
    answer: v.optional(AnswerText),
  }),
  rules(({ choices, other, answer }, refuse) => {
    // An empty list and blank text count as missing, so `choices: []` with `other: "  "` is
    // refused. The issue is reported at `choices`, even if only text was sent.
    if (!choices?.length && !other?.trim() && !answer?.trim())
      refuse('Provide at least one selected option or answer text', 'choices');
  }),
);
export type AnswerPendingQuestionInput = v.InferInput<typeof AnswerPendingQuestionInputSchema>;

export const AnswerPendingQuestionOutputSchema = v.object({
  ok: v.literal(true),
  questionId: Id,
  botId: Id,
  runId: v.optional(Id),
  taskId: v.optional(Id),
});
export type AnswerPendingQuestionOutput = v.InferInput<typeof AnswerPendingQuestionOutputSchema>;

/**
 * The fields don't depend on each other: the reason "reschedule" is accepted without
 * `rescheduleFor`, which is free text and isn't checked to be a date. `questionId` is text of up
 * to 160 characters instead of an Id, as the id of a blocking question is also plain text.
 */
export const DismissPendingQuestionInputSchema = v.object({
  questionId: trimmedText(1, 160),
  reason: v.optional(v.picklist(PENDING_QUESTION_DISMISS_REASONS)),
  note: v.optional(trimmedText(0, PENDING_QUESTION_DISMISS_NOTE_MAX_LENGTH)),
  rescheduleFor: v.optional(trimmedText(0, 120)),
});
export type DismissPendingQuestionInput = v.InferInput<typeof DismissPendingQuestionInputSchema>;

/**
 * `ok` can only be true, so a failure has to be reported in another way. If `dismissedCount` is
 * present, it is at least 1.
 */
export const DismissPendingQuestionOutputSchema = v.object({
  ok: v.literal(true),
  questionId: text(1),
  dismissedCount: v.optional(wholeNumber(1)),
  notifiedBot: v.optional(v.boolean()),
});
export type DismissPendingQuestionOutput = v.InferInput<typeof DismissPendingQuestionOutputSchema>;
