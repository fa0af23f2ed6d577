/*
 * Defines boards, tickets and comments as they are read, the inputs that list, create and change
 * them, and the text form of a ticket reference. Length limits apply to the inputs, while the
 * schemas for reading accept plain strings, so lowering a limit doesn't make existing records
 * unreadable. The exported types are input types, which describe a value before trimming and
 * defaults.
 */
import * as v from 'valibot';
import { Id, rules, text, trimmedText, wholeNumber } from '../shared/fields';

/** Columns of a board, in order. */
export const TICKET_STATUSES = ['todo', 'doing', 'review', 'blocked', 'done', 'closed'] as const;
export const TicketStatusSchema = v.picklist(TICKET_STATUSES);
export type TicketStatus = v.InferInput<typeof TicketStatusSchema>;

export const TICKET_PRIORITIES = ['low', 'normal', 'high', 'urgent'] as const;
export const TicketPrioritySchema = v.picklist(TICKET_PRIORITIES);
export type TicketPriority = v.InferInput<typeof TicketPrioritySchema>;

export const TICKET_TITLE_MAX_LENGTH = 200;
export const TICKET_DESCRIPTION_MAX_LENGTH = 20_000;
export const TICKET_COMMENT_MAX_LENGTH = 10_000;
/**
 * Highest number that parseTicketRef accepts, inclusive. TicketSchema itself only sets the lower
 * bound of 1.
 */
const TICKET_NUMBER_MAX = 2_147_483_647;

export const BoardSchema = v.object({
  id: Id,
  spaceId: Id,
  name: v.string(),
  ticketPrefix: v.string(),
  createdAt: v.string(),
  updatedAt: v.string(),
});
export type Board = v.InferInput<typeof BoardSchema>;

/**
 * Trims first, so " ops " passes as "ops". One letter plus up to 11 letters or digits gives at
 * most 12 characters. The case is kept as entered.
 */
const TicketPrefix = v.pipe(
  v.string(),
  v.trim(),
  v.regex(
    /^[a-z][a-z\d]{0,11}$/i,
    'Prefix must start with a letter and contain only letters and digits',
  ),
);

export const RenameBoardInput = v.pipe(
  v.object({ name: v.optional(trimmedText(1, 80)), ticketPrefix: v.optional(TicketPrefix) }),
  rules(({ name, ticketPrefix }, refuse) => {
    // Both fields are optional on their own, so this rule is what refuses an empty change.
    if (name === undefined && ticketPrefix === undefined) refuse('Provide a name or ticketPrefix');
  }),
);
export type RenameBoardInput = v.InferInput<typeof RenameBoardInput>;

/**
 * Both author ids must be present but may be null, and the schema doesn't require that exactly one
 * is set.
 */
export const TicketCommentSchema = v.object({
  id: Id,
  ticketId: Id,
  body: v.string(),
  authorBotId: v.nullable(Id),
  authorUserId: v.nullable(Id),
  authorName: v.nullable(v.string()),
  createdAt: v.string(),
  updatedAt: v.string(),
});
export type TicketComment = v.InferInput<typeof TicketCommentSchema>;

export const TicketSchema = v.object({
  id: Id,
  boardId: Id,
  spaceId: Id,
  number: wholeNumber(1),
  /** Prefix and number, such as "OPS-12". */
  ref: v.string(),
  title: v.string(),
  description: v.nullable(v.string()),
  status: TicketStatusSchema,
  priority: TicketPrioritySchema,
  assigneeBotId: v.nullable(Id),
  createdByBotId: v.nullable(Id),
  createdByUserId: v.nullable(Id),
  createdAt: v.string(),
  updatedAt: v.string(),
  completedAt: v.nullable(v.string()),
});
export type Ticket = v.InferInput<typeof TicketSchema>;

/**
 * All filters are optional, so an empty object is valid, and so is an empty `q`.
 */
export const ListTicketsInput = v.object({
  boardId: v.optional(Id),
  status: v.optional(TicketStatusSchema),
  assigneeBotId: v.optional(Id),
  q: v.optional(trimmedText(0, 200)),
});
export type ListTicketsInput = v.InferInput<typeof ListTicketsInput>;

export const ListTicketsOutput = v.object({ tickets: v.array(TicketSchema) });
export type ListTicketsOutput = v.InferInput<typeof ListTicketsOutput>;

export const GetTicketInput = v.pipe(
  v.object({ id: v.optional(Id), ref: v.optional(trimmedText(1, 120)) }),
  rules(({ id, ref }, refuse) => {
    // The negations turn both values into booleans, which are equal if both are missing or both
    // are given. With only `ref`, true is compared with false and the input passes.
    if (!id === !ref) refuse('Provide exactly one of id or ref');
  }),
);
export type GetTicketInput = v.InferInput<typeof GetTicketInput>;

const TicketTitle = trimmedText(1, TICKET_TITLE_MAX_LENGTH);
const TicketDescription = text(0, TICKET_DESCRIPTION_MAX_LENGTH);

/**
 * An omitted priority becomes "normal" when parsed. An assignee is required here, although a
 * ticket that is read may have none.
 */
export const CreateTicketInput = v.object({
  boardId: v.optional(Id),
  title: TicketTitle,
  description: v.optional(TicketDescription),
  priority: v.optional(TicketPrioritySchema, 'normal'),
  assigneeBotId: Id,
});
export type CreateTicketInput = v.InferInput<typeof CreateTicketInput>;

/**
 * Only `id` is required. Null is accepted for `description` and `priority`, but not for the title,
 * status or assignee, so this input can't clear an assignee.
 */
export const UpdateTicketInput = v.object({
  id: Id,
  title: v.optional(TicketTitle),
  description: v.nullish(TicketDescription),
  priority: v.nullish(TicketPrioritySchema),
  status: v.optional(TicketStatusSchema),
  assigneeBotId: v.optional(Id),
});
export type UpdateTicketInput = v.InferInput<typeof UpdateTicketInput>;

export const MoveTicketInput = v.object({ id: Id, status: TicketStatusSchema });
export type MoveTicketInput = v.InferInput<typeof MoveTicketInput>;

export const CommentTicketInput = v.object({
  ticketId: Id,
  body: trimmedText(1, TICKET_COMMENT_MAX_LENGTH),
});
export type CommentTicketInput = v.InferInput<typeof CommentTicketInput>;

/** A change in the event stream of a board. */
export const BoardEventSchema = v.object({
  spaceId: Id,
  boardId: v.optional(Id),
  ticketId: v.optional(Id),
  createdAt: v.string(),
});
export type BoardEvent = v.InferInput<typeof BoardEventSchema>;

/**
 * Accepts any string, so an unknown status counts as not completed.
 */
export const isTicketCompletedStatus = (status: string) => status === 'done' || status === 'closed';

/**
 * Keeps the case of the prefix, whereas parseTicketRef returns it in upper case: "ops" and 12 give
 * "ops-12", which is parsed to the prefix "OPS".
 */
export const ticketRef = (prefix: string, number: number) => `${prefix}-${number}`;

/** Parses a reference such as "ops-12". Returns null if it is invalid or has another prefix. */
export function parseTicketRef(text: string, expectedPrefix?: string) {
  // The first digit can't be 0, so "OPS-0" and "OPS-012" are refused and a number has only one
  // spelling. Without a match, the empty array leaves `letters` undefined.
  const [, letters, digits] = /^([a-z][a-z\d]*)-([1-9]\d*)$/i.exec(text.trim()) ?? [];
  if (!letters) return null;
  const prefix = letters.toUpperCase();
  const number = Number(digits);
  // Both sides are compared in upper case, so "ops-12" matches the expected prefix "Ops". Only
  // undefined skips the check; an empty expected prefix matches nothing.
  if (expectedPrefix !== undefined && prefix !== expectedPrefix.trim().toUpperCase()) return null;
  // Also refuses digit strings too long for an exact number, since their rounded value is still
  // above the maximum.
  return number <= TICKET_NUMBER_MAX ? { prefix, number } : null;
}
