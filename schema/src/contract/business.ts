/*
 * Declares the procedures for mailboxes, customer conversations and cameras, each addressed
 * through a bot. Mail is read in steps: `messages` returns summaries page by page, `message` the
 * detail of one, and `attachment` its file, found by the message id and the attachment id
 * together. The messaging procedures are partly nested one level deeper, which gives paths of
 * three parts such as "messagingWorkspace/lines/connect". Replies differ in how they report
 * failure: where `ok` is a boolean the caller has to check it, whereas `saveDiaryNote` allows only
 * true, so its failures have to arrive as errors.
 */
import { oc } from '@orpc/contract';
import * as v from 'valibot';
import {
  CameraDiaryReadOutputSchema,
  CameraEventSchema,
  CameraFaceEnrollInputSchema,
  CameraFaceSchema,
  CameraLookInputSchema,
  CameraPairDeviceInputSchema,
  CameraPairDeviceOutputSchema,
  CameraPtzInputSchema,
  CameraSceneAnalysisSchema,
  CameraSettingsUpdateInputSchema,
  CameraSpeakInputSchema,
  CameraWorkspaceOverviewSchema,
} from '../business/cameraBody';
import {
  MAIL_SEARCH_MAX_LENGTH,
  MailAccountSchema,
  MailAttachmentContentSchema,
  MailFolderSchema,
  MailMessageDetailSchema,
  MailMessageSummarySchema,
  MailWorkspaceStatusSchema,
} from '../business/mail';
import {
  InboxAddNumberLinkSchema,
  InboxAutomationSchema,
  InboxBroadcastDraftSchema,
  InboxBroadcastPreviewSchema,
  InboxBroadcastSchema,
  InboxBroadcastStartInputSchema,
  InboxBroadcastStopInputSchema,
  InboxBroadcastsSchema,
  InboxConversationRefSchema,
  InboxConversationsInputSchema,
  InboxConversationsPageSchema,
  InboxCreateTemplateInputSchema,
  InboxLineRefSchema,
  InboxListenerSchema,
  InboxOkSchema,
  InboxOverviewSchema,
  InboxPairingSchema,
  InboxReplyInputSchema,
  InboxSendTemplateInputSchema,
  InboxSentSchema,
  InboxSetStatusInputSchema,
  InboxTemplateHealthSchema,
  InboxTemplateRefSchema,
  InboxTemplateSchema,
  InboxTemplatesInputSchema,
  InboxTestSendInputSchema,
  InboxThreadInputSchema,
  InboxThreadSchema,
  InboxToggleAiInputSchema,
  InboxToggleAutomationInputSchema,
} from '../business/messagingInbox';
import { EmailAddress, Id, listOf, text, trimmedText, wholeNumber } from '../shared/fields';
import { botInput, ok } from './replies';

/**
 * Plain fields rather than a schema, so that `attachment`, `updateMessage` and `deleteMessage` can
 * spread them next to their own; `message` wraps them unchanged. The bot id belongs to the address
 * of a message because `connect` sets up mail access per bot. A required field added here becomes
 * mandatory in all four. In `updateMessage` the remaining fields are optional, and a missing one
 * differs from false: { seen: false } asks for a change, while leaving `seen` out says nothing
 * about it. `send` does not use this group; its `replyToMessageId` is a separate, optional field.
 */
const messageFields = { botId: Id, messageId: text(1, 120) };

/** Mailboxes of an API key. @internal */
export const mailWorkspace = {
  status: oc.input(botInput).output(MailWorkspaceStatusSchema),
  connect: oc
    .input(
      v.object({
        botId: Id,
        apiKey: trimmedText(20, 200),
        allowedAccounts: v.optional(listOf(EmailAddress, 0, 50)),
      }),
    )
    .output(MailWorkspaceStatusSchema),
  disconnect: oc.input(botInput).output(ok),
  messages: oc
    .input(
      v.object({
        botId: Id,
        account: v.optional(text(0, 320)),
        folder: v.optional(MailFolderSchema),
        flagged: v.optional(v.boolean()),
        unread: v.optional(v.boolean()),
        q: v.optional(text(0, MAIL_SEARCH_MAX_LENGTH)),
        limit: v.optional(wholeNumber(1, 100)),
        cursor: v.optional(text(0, 500)),
      }),
    )
    .output(
      v.object({ data: v.array(MailMessageSummarySchema), nextCursor: v.nullable(v.string()) }),
    ),
  message: oc.input(v.object(messageFields)).output(MailMessageDetailSchema),
  attachment: oc
    .input(v.object({ ...messageFields, attachmentId: text(1, 120) }))
    .output(MailAttachmentContentSchema),
  send: oc
    .input(
      v.object({
        botId: Id,
        from: text(1, 320),
        to: listOf(EmailAddress, 1, 50),
        cc: v.optional(listOf(EmailAddress, 0, 50)),
        subject: trimmedText(1, 300),
        text: v.optional(text(0, 100_000)),
        html: v.optional(text(0, 200_000)),
        replyToMessageId: v.optional(text(0, 120)),
      }),
    )
    .output(
      v.object({ id: v.string(), messageId: v.nullable(v.string()), accountEmail: v.string() }),
    ),
  updateMessage: oc
    .input(
      v.object({
        ...messageFields,
        seen: v.optional(v.boolean()),
        flagged: v.optional(v.boolean()),
        folder: v.optional(v.picklist(['inbox', 'spam', 'trash'])),
      }),
    )
    .output(ok),
  deleteMessage: oc
    .input(v.object({ ...messageFields, permanent: v.optional(v.boolean()) }))
    .output(ok),
  sync: oc.input(v.object({ botId: Id, account: v.optional(text(0, 320)) })).output(ok),
  createAccount: oc
    .input(
      v.object({
        botId: Id,
        domain: trimmedText(1, 255),
        prefix: trimmedText(1, 64),
        displayName: trimmedText(1, 120),
        password: text(8, 128),
      }),
    )
    .output(MailAccountSchema),
};

/** Customer conversations. @internal */
export const messagingWorkspace = {
  overview: oc.input(botInput).output(InboxOverviewSchema),
  conversations: oc.input(InboxConversationsInputSchema).output(InboxConversationsPageSchema),
  thread: oc.input(InboxThreadInputSchema).output(InboxThreadSchema),
  reply: oc.input(InboxReplyInputSchema).output(InboxSentSchema),
  sendTemplate: oc.input(InboxSendTemplateInputSchema).output(InboxSentSchema),
  markRead: oc.input(InboxConversationRefSchema).output(InboxOkSchema),
  setStatus: oc.input(InboxSetStatusInputSchema).output(InboxOkSchema),
  takeOver: oc.input(InboxConversationRefSchema).output(InboxOkSchema),
  toggleAi: oc.input(InboxToggleAiInputSchema).output(InboxOkSchema),
  templates: {
    list: oc.input(InboxTemplatesInputSchema).output(v.array(InboxTemplateSchema)),
    health: oc.input(InboxTemplateRefSchema).output(InboxTemplateHealthSchema),
    createDraft: oc.input(InboxCreateTemplateInputSchema).output(InboxTemplateSchema),
    submit: oc.input(InboxTemplateRefSchema).output(InboxTemplateSchema),
    testSend: oc.input(InboxTestSendInputSchema).output(InboxOkSchema),
  },
  automations: {
    list: oc.input(botInput).output(v.array(InboxAutomationSchema)),
    toggle: oc.input(InboxToggleAutomationInputSchema).output(InboxAutomationSchema),
  },
  broadcasts: {
    preview: oc.input(InboxBroadcastDraftSchema).output(InboxBroadcastPreviewSchema),
    start: oc.input(InboxBroadcastStartInputSchema).output(InboxBroadcastSchema),
    list: oc.input(botInput).output(InboxBroadcastsSchema),
    stop: oc.input(InboxBroadcastStopInputSchema).output(InboxOkSchema),
  },
  lines: {
    connect: oc.input(InboxLineRefSchema).output(InboxPairingSchema),
    disconnect: oc.input(InboxLineRefSchema).output(InboxOkSchema),
    addNumberLink: oc.input(botInput).output(InboxAddNumberLinkSchema),
  },
  listener: {
    status: oc.input(botInput).output(v.nullable(InboxListenerSchema)),
    connect: oc.input(botInput).output(InboxPairingSchema),
    disconnect: oc.input(botInput).output(InboxOkSchema),
  },
};

/**
 * Camera devices of a bot. If a device rejects a command, the response has `ok: false` and a
 * message. @internal
 */
export const cameraWorkspace = {
  overview: oc.input(botInput).output(CameraWorkspaceOverviewSchema),
  pairDevice: oc.input(CameraPairDeviceInputSchema).output(CameraPairDeviceOutputSchema),
  revokeDevice: oc.input(v.object({ botId: Id, deviceId: Id })).output(ok),
  updateSettings: oc.input(CameraSettingsUpdateInputSchema).output(ok),
  ptz: oc.input(CameraPtzInputSchema).output(v.object({ ok: v.boolean(), message: v.string() })),
  look: oc.input(CameraLookInputSchema).output(CameraSceneAnalysisSchema),
  speak: oc
    .input(CameraSpeakInputSchema)
    .output(v.object({ ok: v.boolean(), message: v.string(), voiceUsed: v.nullable(v.string()) })),
  wake: oc
    .input(v.object({ botId: Id, deviceId: v.optional(Id), awake: v.boolean() }))
    .output(v.object({ ok: v.boolean(), listenState: v.string() })),
  enrollFace: oc.input(CameraFaceEnrollInputSchema).output(CameraFaceSchema),
  deleteFace: oc.input(v.object({ botId: Id, faceId: Id })).output(ok),
  downloadFaceModels: oc
    .input(v.object({ botId: Id, deviceId: v.optional(Id) }))
    .output(v.object({ ok: v.boolean(), message: v.string() })),
  readDiary: oc
    .input(
      v.object({
        botId: Id,
        date: v.optional(v.pipe(v.string(), v.regex(/^\d{4}-\d\d-\d\d$/, 'Expected a date'))),
      }),
    )
    .output(CameraDiaryReadOutputSchema),
  searchDiary: oc.input(v.object({ botId: Id, query: trimmedText(1, 200) })).output(
    v.object({
      matches: v.array(v.object({ date: v.string(), path: v.string(), snippet: v.string() })),
      events: v.array(CameraEventSchema),
    }),
  ),
  saveDiaryNote: oc
    .input(v.object({ botId: Id, note: trimmedText(1, 1500) }))
    .output(v.object({ ok: v.literal(true), date: v.string(), path: v.string() })),
};
