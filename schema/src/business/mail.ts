/*
 * Defines the data of the mail workspace and chooses how an attachment is displayed. Message
 * schemas grow in steps by spreading `entries`: the list entry gains its content and attachments,
 * then its conversation. Attachment metadata and attachment content are separate, so a message can
 * be loaded without the bytes of its files. Only the content schema limits the size.
 */
import * as v from 'valibot';
import { artifactPreviewKind } from '../artifacts/attachments';
import { number, text } from '../shared/fields';
import { base64UpTo } from './base64Size';

export const MAIL_SEARCH_MAX_LENGTH = 200;
/** 10 MiB after decoding. */
export const MAIL_ATTACHMENT_MAX_BYTES = 10_485_760;

export const MailFolderSchema = v.picklist(['inbox', 'sent', 'drafts', 'spam', 'trash']);
export type MailFolder = v.InferInput<typeof MailFolderSchema>;

export const MailAddressSchema = v.object({
  name: v.string(),
  address: v.string(),
});
export type MailAddress = v.InferInput<typeof MailAddressSchema>;

export const MailAccountSchema = v.object({
  id: v.string(),
  email: v.string(),
  displayName: v.string(),
  status: v.string(),
  quotaMb: number,
  usedMb: number,
  unread: number,
  domain: v.string(),
  domainId: v.string(),
  sendMode: v.string(),
  sesStatus: v.nullable(v.string()),
  lastSyncAt: v.nullable(v.string()),
});
export type MailAccount = v.InferInput<typeof MailAccountSchema>;

export const MailDomainSchema = v.object({
  id: v.string(),
  domain: v.string(),
  status: v.string(),
  dnsConfigured: v.boolean(),
  sendMode: v.string(),
  sesStatus: v.nullable(v.string()),
  maxEmails: number,
  expiresAt: v.nullable(v.string()),
  accountCount: number,
});
export type MailDomain = v.InferInput<typeof MailDomainSchema>;

/** A message in a list. */
export const MailMessageSummarySchema = v.object({
  id: v.string(),
  accountId: v.string(),
  accountEmail: v.string(),
  folder: MailFolderSchema,
  seen: v.boolean(),
  flagged: v.boolean(),
  from: MailAddressSchema,
  to: v.array(MailAddressSchema),
  cc: v.array(MailAddressSchema),
  subject: v.string(),
  snippet: v.string(),
  date: v.string(),
  hasAttachment: v.boolean(),
  answered: v.boolean(),
  messageId: v.nullish(v.string()),
  inReplyTo: v.nullish(v.string()),
  repliedAt: v.nullish(v.string()),
});
export type MailMessageSummary = v.InferInput<typeof MailMessageSummarySchema>;

/** Metadata of an attachment. Inline attachments are displayed within the text. */
export const MailAttachmentSchema = v.object({
  id: v.string(),
  filename: v.string(),
  contentType: v.string(),
  sizeBytes: number,
  inline: v.boolean(),
});
export type MailAttachment = v.InferInput<typeof MailAttachmentSchema>;

/**
 * A field added to MailMessageSummarySchema also becomes part of this schema and of the message
 * detail.
 */
export const MailThreadMessageSchema = v.object({
  ...MailMessageSummarySchema.entries,
  html: v.string(),
  text: v.string(),
  attachments: v.array(MailAttachmentSchema),
});
export type MailThreadMessage = v.InferInput<typeof MailThreadMessageSchema>;

/** A message with its conversation, which the server may truncate. */
export const MailMessageDetailSchema = v.object({
  ...MailThreadMessageSchema.entries,
  thread: v.optional(v.array(MailThreadMessageSchema)),
  threadTruncated: v.optional(v.boolean()),
});
/**
 * Messages in `thread` have no `thread` of their own, so the nesting ends after one level. Both
 * extra fields may be missing.
 */
export type MailMessageDetail = v.InferInput<typeof MailMessageDetailSchema>;

/**
 * The limit applies to the decoded size, not to the text. 10,485,760 bytes allow 13,981,014 base64
 * characters plus padding.
 */
export const MailAttachmentContentSchema = v.object({
  filename: text(1, 200),
  contentType: text(1, 200),
  contentBase64: base64UpTo(MAIL_ATTACHMENT_MAX_BYTES),
});
export type MailAttachmentContent = v.InferInput<typeof MailAttachmentContentSchema>;

/** Mailboxes of the connected API key. Only the first characters of the key are returned. */
export const MailWorkspaceStatusSchema = v.object({
  connected: v.boolean(),
  keyPrefix: v.nullable(v.string()),
  accountScope: v.array(v.string()),
  email: v.nullable(v.string()),
  accounts: v.array(MailAccountSchema),
  domains: v.array(MailDomainSchema),
  registerUrl: v.string(),
  dashboardUrl: v.string(),
});
export type MailWorkspaceStatus = v.InferInput<typeof MailWorkspaceStatusSchema>;

/** Selects the viewer for an attachment. */
export function mailAttachmentKind(
  contentType: string,
  filename = '',
): 'pdf' | 'image' | 'text' | 'other' {
  // Drops the parameters before comparing: 'Application/PDF; name=a.pdf' becomes
  // 'application/pdf'. The `s` flag lets the pattern run past line breaks in the parameters.
  const type = contentType.replace(/;.*/s, '').trim().toLowerCase();
  const preview = artifactPreviewKind(type);
  // Decided before the name is looked at, so an 'image/png' called 'a.xml' remains an image.
  if (preview === 'pdf' || preview === 'image') return preview;
  // HTML, Markdown and XML share the text viewer. The pattern covers types such as
  // 'application/atom+xml' but not 'image/svg+xml', which ends up as 'other'. The name helps when
  // the type says little: 'Feed.XML ' sent as 'application/octet-stream' is text.
  const isText =
    preview === 'text' ||
    preview === 'html' ||
    preview === 'markdown' ||
    /^application\/.*\+xml$/s.test(type) ||
    filename.trim().toLowerCase().endsWith('.xml');
  return isText ? 'text' : 'other';
}
