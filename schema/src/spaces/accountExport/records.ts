/*
 * Validates the records of an exported space one at a time. The value of type selects the object
 * schema, and a record with an unknown type is refused. The record kinds share small building
 * blocks for nullable fields and dates, while free-form values such as message blocks must only
 * consist of JSON values. References such as threadId and pageId are checked as ids, not against
 * the other records.
 */
import * as v from 'valibot';
import { PageSourceSchema, PageTitleSchema } from '../../artifacts/pages';
import { BotWorkspaceSchema, checkInFields } from '../../bots/botTraits';
import { Id, IsoDate, integer, wholeNumber } from '../../shared/fields';

// The records of a space in an export archive.

/** Iterative, since untrusted values can be nested too deeply for recursion. */
function isJson(value: unknown): boolean {
  // The set is both the queue and the memory of visited values. Adding a value twice has no
  // effect, so shared parts are checked once and a cyclic object can't keep the loop running.
  const values = new Set([value]);
  // A Set also iterates over values added during the loop. For [{ text: 'Tea' }, null, 1.5] it
  // visits the array, the object, null, 1.5 and finally 'Tea'.
  for (const item of values) {
    // Objects and arrays only contribute their parts. Whatever is not an object, null, a string or
    // a boolean must be a finite number; Number.isFinite converts nothing, so it also returns
    // false for undefined, functions and bigints.
    if (typeof item === 'object' && item !== null)
      for (const part of Object.values(item)) values.add(part);
    else if (!(item === null || typeof item === 'string' || typeof item === 'boolean'))
      if (!Number.isFinite(item)) return false;
  }
  return true;
}
/**
 * Null is a valid value, but undefined is refused, which makes a message without blocks invalid.
 */
const Json = v.custom<NonNullable<unknown> | null>(isJson, 'Expected a JSON value');

/**
 * The key must be present in the record, even if its value is null. The same applies to the next
 * two schemas.
 */
const OptionalId = v.nullable(Id);
const OptionalDate = v.nullable(IsoDate);
const OptionalText = v.nullable(v.string());
/**
 * Limits the versions of pages to 2^31 - 1. The version of an artifact has no such upper limit.
 */
const VersionNumber = wholeNumber(1, 2_147_483_647);
/**
 * For records without a change date. If such a record contains updatedAt, it is still accepted,
 * but the key is dropped from the output.
 */
const created = { createdAt: IsoDate };
const changed = { createdAt: IsoDate, updatedAt: IsoDate };

/**
 * A bot without dailyCheckIns is read as true, and role and workspace may be missing or null. A
 * new field needs a similar allowance, since a required one would make existing archives without
 * it unreadable.
 */
const BotRecord = v.object({
  type: v.literal('bot'),
  id: Id,
  name: v.string(),
  description: v.string(),
  role: v.nullish(v.string()),
  instructions: v.string(),
  color: v.string(),
  avatarSet: v.string(),
  notifyOnFinish: v.boolean(),
  pinned: v.boolean(),
  position: integer,
  sectionId: OptionalId,
  archivedAt: OptionalDate,
  parentBotId: OptionalId,
  memoryScope: OptionalText,
  voiceId: OptionalText,
  autoSpeak: v.boolean(),
  workspace: v.nullish(BotWorkspaceSchema),
  modelProvider: OptionalText,
  modelId: OptionalText,
  thinkingLevel: OptionalText,
  disabledBuiltinTools: v.array(v.string()),
  teamChatAmbientEnabled: v.boolean(),
  teamChatRules: v.string(),
  crossSpaceCommunication: v.boolean(),
  dailyCheckIns: v.optional(v.boolean(), true),
  ...checkInFields,
  fleetManagement: v.boolean(),
  ...created,
});

/** A record in the file of a space. */
export const AccountExportRecordSchema = v.variant('type', [
  v.object({
    type: v.literal('bot_section'),
    id: Id,
    name: v.string(),
    position: integer,
    ...created,
  }),
  BotRecord,
  v.object({
    type: v.literal('chat_group'),
    id: Id,
    name: v.string(),
    pinned: v.boolean(),
    sectionId: OptionalId,
    archivedAt: OptionalDate,
    botIds: v.array(Id),
    ...created,
  }),
  v.object({
    type: v.literal('thread'),
    id: Id,
    botId: OptionalId,
    groupId: OptionalId,
    historyCompactedUpToSeq: v.nullable(integer),
    historyCompactionSummary: OptionalText,
    ...created,
  }),
  v.object({
    type: v.literal('message'),
    id: Id,
    threadId: Id,
    seq: integer,
    role: v.string(),
    blocks: Json,
    botId: OptionalId,
    replyToMessageId: OptionalId,
    replyQuote: OptionalText,
    ...created,
  }),
  v.object({
    type: v.literal('page'),
    id: Id,
    botId: OptionalId,
    groupId: OptionalId,
    title: PageTitleSchema,
    pinnedAt: OptionalDate,
    currentVersion: VersionNumber,
    ...changed,
  }),
  v.object({
    type: v.literal('page_version'),
    id: Id,
    pageId: Id,
    version: VersionNumber,
    title: PageTitleSchema,
    source: PageSourceSchema,
    ...created,
  }),
  v.object({
    type: v.literal('artifact'),
    id: Id,
    botId: OptionalId,
    groupId: OptionalId,
    name: v.string(),
    description: OptionalText,
    mimeType: v.string(),
    size: wholeNumber(0),
    hash: v.string(),
    rootArtifactId: OptionalId,
    version: wholeNumber(1),
    ...created,
  }),
  v.object({
    type: v.literal('memory_document'),
    id: Id,
    botId: OptionalId,
    scope: v.string(),
    path: v.string(),
    content: v.string(),
    revision: integer,
    ...changed,
  }),
  v.object({
    type: v.literal('memory_revision'),
    id: Id,
    documentId: Id,
    revision: integer,
    content: v.string(),
    sourceThreadId: OptionalId,
    ...created,
  }),
  v.object({
    type: v.literal('routine'),
    id: Id,
    botId: Id,
    threadId: OptionalId,
    name: v.string(),
    prompt: v.string(),
    crons: v.array(v.string()),
    timezone: v.string(),
    active: v.boolean(),
    notify: v.boolean(),
    messageProvider: OptionalText,
    modelProvider: OptionalText,
    modelId: OptionalText,
    thinkingLevel: OptionalText,
    watch: Json,
    ...created,
  }),
  v.object({
    type: v.literal('scratchpad_item'),
    id: Id,
    botId: Id,
    title: v.string(),
    status: v.string(),
    notes: v.string(),
    ...changed,
  }),
  v.object({
    type: v.literal('agent_skill'),
    id: Id,
    name: v.string(),
    description: v.string(),
    content: v.string(),
    files: Json,
    ...created,
  }),
  v.object({ type: v.literal('board'), id: Id, name: v.string(), ticketPrefix: v.string() }),
  v.object({
    type: v.literal('ticket'),
    id: Id,
    number: wholeNumber(1),
    title: v.string(),
    description: OptionalText,
    status: v.string(),
    priority: OptionalText,
    assigneeBotId: OptionalId,
    createdByBotId: OptionalId,
    /** Whether the file was created by the exporting user instead of a bot. */
    createdByExporter: v.boolean(),
    ...changed,
    completedAt: OptionalDate,
  }),
  v.object({
    type: v.literal('ticket_comment'),
    id: Id,
    ticketId: Id,
    authorBotId: OptionalId,
    authoredByExporter: v.boolean(),
    body: v.string(),
    ...created,
  }),
]);
/**
 * The type before parsing: dailyCheckIns is optional here, although a parsed bot has it.
 */
export type AccountExportRecord = v.InferInput<typeof AccountExportRecordSchema>;
