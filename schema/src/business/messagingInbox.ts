/*
 * Defines the valibot schemas for a customer messaging inbox: phone lines, conversations, message
 * threads, templates, automations and broadcasts. Request schemas carry a botId and put bounds on
 * ids, text and page sizes, while result schemas mostly check shape and leave the length of text
 * open. Each exported schema has a type inferred from its input side, so the runtime check and the
 * static type change together. Small reference schemas and the broadcast draft are spread into
 * larger inputs, so a change to one reaches every input built from it. Nothing is checked until a
 * caller parses a value with one of these schemas.
 */
import * as v from 'valibot';
import { Id, IsoDate, listOf, namedTexts, text, trimmedText, wholeNumber } from '../shared/fields';

/**
 * Bounds the text in InboxReplyInputSchema. Code that limits typing before a request should import
 * this constant, since a copied number could drift from what the schema accepts.
 */
export const INBOX_REPLY_MAX_LENGTH = 4000;
/**
 * The upper bound of a requested page, not a default. The limit field is optional and the schema
 * fills nothing in, so whoever handles the request must choose a size when it is missing.
 */
export const INBOX_CONVERSATIONS_PAGE_MAX = 50;
export const INBOX_THREAD_PAGE_MAX = 100;

/** Id in the external messaging service. */
const ServiceId = text(1, 200);
/**
 * Shared by the counters below. Fields that wrap it in v.nullable keep null apart from 0, so null
 * must not be shown or summed as zero.
 */
const count = wholeNumber(0);

/**
 * A picklist rejects every other string, and the failure reaches the object around it: one line
 * with an unlisted status makes the whole overview fail to parse. States from elsewhere must be
 * mapped to these values first.
 */
export const InboxLineStatusSchema = v.picklist([
  'connected',
  'disconnected',
  'connecting',
  'error',
]);
export type InboxLineStatus = v.InferInput<typeof InboxLineStatusSchema>;

export const InboxLineKindSchema = v.picklist(['qr', 'api', 'sms', 'other']);
export type InboxLineKind = v.InferInput<typeof InboxLineKindSchema>;

/**
 * Describes the inbox connection as a whole, apart from the status of single lines. It says
 * 'not_connected' where a line says 'disconnected', so values can't be passed from one to the
 * other unchanged.
 */
export const InboxConnectionStateSchema = v.picklist(['connected', 'not_connected', 'unavailable']);
export type InboxConnectionState = v.InferInput<typeof InboxConnectionStateSchema>;

export const InboxConversationStatusSchema = v.picklist(['open', 'resolved']);
export type InboxConversationStatus = v.InferInput<typeof InboxConversationStatusSchema>;

/**
 * 'all' exists only as a filter and is no status of a conversation. Comparing a filter directly
 * with a conversation's status would therefore match nothing for 'all'.
 */
export const InboxConversationFilterSchema = v.picklist(['open', 'resolved', 'all']);
export type InboxConversationFilter = v.InferInput<typeof InboxConversationFilterSchema>;

export const InboxMessageKindSchema = v.picklist(['text', 'template', 'media', 'note', 'system']);
export type InboxMessageKind = v.InferInput<typeof InboxMessageKindSchema>;

export const InboxMediaTypeSchema = v.picklist([
  'image',
  'video',
  'audio',
  'document',
  'sticker',
  'other',
]);
export type InboxMediaType = v.InferInput<typeof InboxMediaTypeSchema>;

/**
 * Serves both as the status of a returned template and as the filter in InboxTemplatesInputSchema,
 * so a new value here widens what can be returned and what can be asked for.
 */
export const InboxTemplateStatusSchema = v.picklist([
  'draft',
  'pending',
  'approved',
  'rejected',
  'paused',
  'disabled',
  'other',
]);
export type InboxTemplateStatus = v.InferInput<typeof InboxTemplateStatusSchema>;

/**
 * 'other' can be read but not created: InboxCreateTemplateInputSchema has its own narrower list
 * with only 'marketing' and 'utility'.
 */
export const InboxTemplateCategorySchema = v.picklist(['marketing', 'utility', 'other']);
export type InboxTemplateCategory = v.InferInput<typeof InboxTemplateCategorySchema>;

export const InboxBroadcastStatusSchema = v.picklist([
  'scheduled',
  'queued',
  'running',
  'waiting',
  'paused',
  'completed',
  'cancelled',
  'failed',
]);
export type InboxBroadcastStatus = v.InferInput<typeof InboxBroadcastStatusSchema>;

/**
 * These are requests, not states: a caller sends 'pause', while a broadcast reports 'paused'. The
 * two lists must not be mixed.
 */
export const InboxBroadcastActionSchema = v.picklist(['pause', 'cancel', 'resume']);
export type InboxBroadcastAction = v.InferInput<typeof InboxBroadcastActionSchema>;

/** A phone number for messages from customers. */
export const InboxLineSchema = v.object({
  id: v.string(),
  name: v.string(),
  phone: v.nullable(v.string()),
  status: InboxLineStatusSchema,
  kind: InboxLineKindSchema,
  isListener: v.boolean(),
  updatedAt: v.nullable(v.string()),
});
/**
 * The nullable fields must be present even without a value, because v.nullable accepts null but
 * rejects a missing key. Fields under v.optional in the request schemas work the other way round:
 * the key may be missing, but null fails.
 */
export type InboxLine = v.InferInput<typeof InboxLineSchema>;

/** The only line that can act as the listener. */
export const InboxListenerSchema = v.object({
  status: InboxLineStatusSchema,
  lineName: v.nullable(v.string()),
  phone: v.nullable(v.string()),
  groupsReady: v.nullable(count),
  lastRunAt: v.nullable(v.string()),
});
/**
 * Holds the name of a line but not its id, so it can't be joined by id to the lines of the
 * overview.
 */
export type InboxListener = v.InferInput<typeof InboxListenerSchema>;

/** Permissions of the caller. */
export const InboxCapabilitiesSchema = v.object({
  isOwner: v.boolean(),
  canViewInbox: v.boolean(),
  canReply: v.boolean(),
  canResolve: v.boolean(),
  canTakeOver: v.boolean(),
  canViewTemplates: v.boolean(),
  canCreateTemplates: v.boolean(),
  canSendTemplates: v.boolean(),
  canTestSendTemplates: v.boolean(),
  canManageAutomations: v.boolean(),
  canManageLines: v.boolean(),
  canConnectLines: v.boolean(),
  canAddNumbers: v.boolean(),
  canManageListener: v.boolean(),
});
export type InboxCapabilities = v.InferInput<typeof InboxCapabilitiesSchema>;

/**
 * Denies everything, for use where no permissions are known. The type annotation makes the
 * compiler demand an entry here for each permission added to the schema. It is one shared,
 * unfrozen object, so copy it before changing a flag.
 */
export const NO_INBOX_CAPABILITIES: InboxCapabilities = {
  isOwner: false,
  canViewInbox: false,
  canReply: false,
  canResolve: false,
  canTakeOver: false,
  canViewTemplates: false,
  canCreateTemplates: false,
  canSendTemplates: false,
  canTestSendTemplates: false,
  canManageAutomations: false,
  canManageLines: false,
  canConnectLines: false,
  canAddNumbers: false,
  canManageListener: false,
};

export const InboxOverviewSchema = v.object({
  connection: InboxConnectionStateSchema,
  notice: v.nullable(v.string()),
  capabilities: InboxCapabilitiesSchema,
  lines: v.array(InboxLineSchema),
  listener: v.nullable(InboxListenerSchema),
});
export type InboxOverview = v.InferInput<typeof InboxOverviewSchema>;

/** A conversation in a list. Replies are only allowed while its window is open. */
export const InboxConversationSummarySchema = v.object({
  id: v.string(),
  lineId: v.string(),
  lineName: v.string(),
  contactName: v.string(),
  contactPhone: v.string(),
  isGroup: v.boolean(),
  lastMessagePreview: v.string(),
  lastMessageAt: v.nullable(v.string()),
  unreadCount: count,
  status: InboxConversationStatusSchema,
  assignedTo: v.nullable(v.string()),
  aiEnabled: v.boolean(),
  windowOpen: v.boolean(),
  windowExpiresAt: v.nullable(v.string()),
});
/**
 * windowOpen is plain data and does not turn false by itself when windowExpiresAt passes. A list
 * that stays on screen needs fresh data, or its own comparison with the clock, before it offers a
 * reply.
 */
export type InboxConversationSummary = v.InferInput<typeof InboxConversationSummarySchema>;

/**
 * Only botId is required. The search text has a lower bound of 0, so a cleared search box can send
 * an empty string instead of dropping the key.
 */
export const InboxConversationsInputSchema = v.object({
  botId: Id,
  lineId: v.optional(ServiceId),
  search: v.optional(trimmedText(0, 200)),
  status: v.optional(InboxConversationFilterSchema),
  since: v.optional(IsoDate),
  cursor: v.optional(text(1, 500)),
  limit: v.optional(wholeNumber(1, INBOX_CONVERSATIONS_PAGE_MAX)),
});
export type InboxConversationsInput = v.InferInput<typeof InboxConversationsInputSchema>;

/**
 * To get the following page, nextCursor goes back as cursor. When it is null there is nothing to
 * send, and the key must be left out, since the optional cursor rejects null.
 */
export const InboxConversationsPageSchema = v.object({
  conversations: v.array(InboxConversationSummarySchema),
  nextCursor: v.nullable(v.string()),
  serverTime: v.string(),
});
export type InboxConversationsPage = v.InferInput<typeof InboxConversationsPageSchema>;

/**
 * Nothing ties kind to media: the schema accepts kind 'media' with media set to null. Readers must
 * test media itself before they use its type or caption.
 */
export const InboxThreadMessageSchema = v.object({
  id: v.string(),
  direction: v.picklist(['in', 'out']),
  kind: InboxMessageKindSchema,
  text: v.string(),
  media: v.nullable(
    v.object({
      type: InboxMediaTypeSchema,
      caption: v.nullable(v.string()),
      filename: v.nullable(v.string()),
    }),
  ),
  sentAt: v.string(),
  status: v.nullable(v.string()),
  author: v.nullable(v.string()),
});
export type InboxThreadMessage = v.InferInput<typeof InboxThreadMessageSchema>;

/** Requests the page before a cursor. */
export const InboxThreadInputSchema = v.object({
  botId: Id,
  conversationId: ServiceId,
  before: v.optional(text(1, 500)),
  limit: v.optional(wholeNumber(1, INBOX_THREAD_PAGE_MAX)),
});
export type InboxThreadInput = v.InferInput<typeof InboxThreadInputSchema>;

/**
 * Pages run backwards here: prevCursor goes into the before field of the next request, whereas the
 * conversation list moves on through nextCursor and cursor.
 */
export const InboxThreadSchema = v.object({
  conversation: InboxConversationSummarySchema,
  messages: v.array(InboxThreadMessageSchema),
  prevCursor: v.nullable(v.string()),
});
export type InboxThread = v.InferInput<typeof InboxThreadSchema>;

/**
 * Inputs that act on one conversation spread the entries of this schema. That copies the field
 * schemas only, so a check added around the whole object with v.pipe would not reach them.
 */
export const InboxConversationRefSchema = v.object({
  botId: Id,
  conversationId: ServiceId,
});
export type InboxConversationRef = v.InferInput<typeof InboxConversationRefSchema>;

export const InboxReplyInputSchema = v.object({
  ...InboxConversationRefSchema.entries,
  text: trimmedText(1, INBOX_REPLY_MAX_LENGTH),
});
export type InboxReplyInput = v.InferInput<typeof InboxReplyInputSchema>;

/** Values of template variables by name. */
export const InboxTemplateValuesSchema = namedTexts(text(1, 60), text(0, 1000));
export type InboxTemplateValues = v.InferInput<typeof InboxTemplateValuesSchema>;

/**
 * The schema can't tell which variables the chosen template has. Whether each name in the
 * template's variables list has a value must be checked where the template is known.
 */
export const InboxSendTemplateInputSchema = v.object({
  ...InboxConversationRefSchema.entries,
  templateId: ServiceId,
  variables: v.optional(InboxTemplateValuesSchema),
});
export type InboxSendTemplateInput = v.InferInput<typeof InboxSendTemplateInputSchema>;

/**
 * Uses the status list and not the filter list, so 'all' is rejected here.
 */
export const InboxSetStatusInputSchema = v.object({
  ...InboxConversationRefSchema.entries,
  status: InboxConversationStatusSchema,
});
export type InboxSetStatusInput = v.InferInput<typeof InboxSetStatusInputSchema>;

/**
 * Carries the wanted state instead of asking for a flip, so a repeated request asks for the same
 * result as the first.
 */
export const InboxToggleAiInputSchema = v.object({
  ...InboxConversationRefSchema.entries,
  enabled: v.boolean(),
});
export type InboxToggleAiInput = v.InferInput<typeof InboxToggleAiInputSchema>;

/**
 * ok can only be true, so this shape can't express a failure, which has to reach the caller
 * another way. Success does not guarantee an id: messageId may be null.
 */
export const InboxSentSchema = v.object({
  ok: v.literal(true),
  messageId: v.nullable(v.string()),
});
export type InboxSent = v.InferInput<typeof InboxSentSchema>;

export const InboxOkSchema = v.object({
  ok: v.literal(true),
});
export type InboxOk = v.InferInput<typeof InboxOkSchema>;

export const InboxTemplateSchema = v.object({
  id: v.string(),
  name: v.string(),
  language: v.string(),
  category: v.nullable(InboxTemplateCategorySchema),
  status: InboxTemplateStatusSchema,
  preview: v.string(),
  variables: v.array(v.string()),
  lineName: v.nullable(v.string()),
});
export type InboxTemplate = v.InferInput<typeof InboxTemplateSchema>;

export const InboxTemplatesInputSchema = v.object({
  botId: Id,
  conversationId: v.optional(ServiceId),
  status: v.optional(InboxTemplateStatusSchema),
});
export type InboxTemplatesInput = v.InferInput<typeof InboxTemplatesInputSchema>;

export const InboxTemplateHealthSchema = v.object({
  quality: v.picklist(['high', 'medium', 'low', 'unknown']),
  notes: v.array(v.string()),
});
export type InboxTemplateHealth = v.InferInput<typeof InboxTemplateHealthSchema>;

/** A template that still requires the approval of the messaging service. */
export const InboxCreateTemplateInputSchema = v.object({
  botId: Id,
  lineId: ServiceId,
  name: v.pipe(
    trimmedText(1, 512),
    v.regex(/^[a-z\d_]+$/, 'Use lower-case letters, digits and "_"'),
  ),
  language: trimmedText(2, 10),
  category: v.picklist(['marketing', 'utility']),
  body: trimmedText(1, 1024),
  examples: v.optional(listOf(trimmedText(1, 200), 0, 10)),
  footer: v.optional(trimmedText(0, 60)),
});
/**
 * The name goes through trimmedText before the regular expression sees it. "order_update_2"
 * passes, while "Order-update" fails twice, on the capital letter and on the hyphen.
 */
export type InboxCreateTemplateInput = v.InferInput<typeof InboxCreateTemplateInputSchema>;

export const InboxTemplateRefSchema = v.object({
  botId: Id,
  templateId: ServiceId,
});
export type InboxTemplateRef = v.InferInput<typeof InboxTemplateRefSchema>;

/**
 * Trimming comes first because a space before the plus sign would fail the pattern. The plus is
 * optional and not counted; the 7 to 20 characters after it include spaces, brackets and hyphens.
 * "+1 (555) 010-0000" has 16 of them and passes, while "555 12" has 6 and fails.
 */
export const InboxTestSendInputSchema = v.object({
  ...InboxTemplateRefSchema.entries,
  phone: v.pipe(v.string(), v.trim(), v.regex(/^\+?[\d ()-]{7,20}$/, 'Expected a phone number')),
});
export type InboxTestSendInput = v.InferInput<typeof InboxTestSendInputSchema>;

export const InboxAutomationSchema = v.object({
  id: v.string(),
  name: v.string(),
  enabled: v.boolean(),
  runs: count,
});
export type InboxAutomation = v.InferInput<typeof InboxAutomationSchema>;

export const InboxToggleAutomationInputSchema = v.object({
  botId: Id,
  automationId: ServiceId,
  enabled: v.boolean(),
});
export type InboxToggleAutomationInput = v.InferInput<typeof InboxToggleAutomationInputSchema>;

/** Recipients of a broadcast. */
export const InboxAudienceSchema = v.object({
  segment: v.optional(v.picklist(['all', 'prospect', 'client'])),
  tags: v.optional(listOf(trimmedText(1, 40), 0, 10)),
  inactiveDays: v.optional(wholeNumber(0, 3650)),
  skipReceived: v.optional(v.boolean()),
});
/**
 * Every field is optional, so an empty object is a valid audience, and its meaning is left to the
 * code that selects recipients. inactiveDays may be 0, so test it against undefined and not for
 * truthiness.
 */
export type InboxAudience = v.InferInput<typeof InboxAudienceSchema>;

export const InboxBroadcastDraftSchema = v.object({
  botId: Id,
  templateId: ServiceId,
  lineId: v.optional(ServiceId),
  audience: InboxAudienceSchema,
  variables: v.optional(InboxTemplateValuesSchema),
});
export type InboxBroadcastDraft = v.InferInput<typeof InboxBroadcastDraftSchema>;

/**
 * limit and remainingToday may be null, which differs from 0: a remainder of 0 is a known figure,
 * null is none. Check for null before comparing recipients with them.
 */
export const InboxBroadcastPreviewSchema = v.object({
  recipients: count,
  limit: v.nullable(count),
  remainingToday: v.nullable(count),
  sample: v.array(v.object({ name: v.string(), phone: v.string() })),
  lineName: v.nullable(v.string()),
  alreadyRunning: v.boolean(),
});
export type InboxBroadcastPreview = v.InferInput<typeof InboxBroadcastPreviewSchema>;

/** Starts a broadcast. Fails if the number of recipients differs from that of the preview. */
export const InboxBroadcastStartInputSchema = v.object({
  ...InboxBroadcastDraftSchema.entries,
  expectedRecipients: wholeNumber(1),
});
/**
 * The count from the preview comes back as expectedRecipients, so a preview of 120 is started with
 * 120. The lower bound is 1, which means that a preview with 0 recipients can't be started.
 */
export type InboxBroadcastStartInput = v.InferInput<typeof InboxBroadcastStartInputSchema>;

/**
 * The counters are independent fields, and no check makes them add up. With total 100, sent 60 and
 * failed 5, a progress display has 35 recipients still unaccounted for.
 */
export const InboxBroadcastSchema = v.object({
  id: v.string(),
  templateName: v.string(),
  lineName: v.nullable(v.string()),
  status: InboxBroadcastStatusSchema,
  total: count,
  sent: count,
  failed: count,
  startedAt: v.nullable(v.string()),
  finishedAt: v.nullable(v.string()),
  scheduledFor: v.nullable(v.string()),
});
export type InboxBroadcast = v.InferInput<typeof InboxBroadcastSchema>;

export const InboxBroadcastsSchema = v.object({
  broadcasts: v.array(InboxBroadcastSchema),
  dailyLimit: v.nullable(v.object({ used: count, limit: count, remaining: count })),
});
export type InboxBroadcasts = v.InferInput<typeof InboxBroadcastsSchema>;

/**
 * Despite its name, this input also carries 'resume'. The action may be missing and no default is
 * filled in, so the handler has to settle that case.
 */
export const InboxBroadcastStopInputSchema = v.object({
  botId: Id,
  broadcastId: ServiceId,
  action: v.optional(InboxBroadcastActionSchema),
});
export type InboxBroadcastStopInput = v.InferInput<typeof InboxBroadcastStopInputSchema>;

export const InboxLineRefSchema = v.object({
  botId: Id,
  lineId: ServiceId,
});
export type InboxLineRef = v.InferInput<typeof InboxLineRefSchema>;

/** QR code for pairing a line. */
export const InboxPairingSchema = v.object({
  status: InboxLineStatusSchema,
  qrDataUrl: v.nullable(v.string()),
  error: v.nullable(v.string()),
});
export type InboxPairing = v.InferInput<typeof InboxPairingSchema>;

/**
 * expiresInSeconds is a duration, not a point in time. A client must add it to the time of
 * receipt: a value of 600 means ten minutes from then.
 */
export const InboxAddNumberLinkSchema = v.object({
  url: v.string(),
  expiresInSeconds: wholeNumber(1),
});
export type InboxAddNumberLink = v.InferInput<typeof InboxAddNumberLinkSchema>;
