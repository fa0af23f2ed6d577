/*
 * Tests the choice of a preview by MIME type, the attachment limits and the check for empty
 * messages.
 */
import {
  artifactPreviewKind,
  attachmentMaxCount,
  attachmentSizeLabel,
  isAllowedAttachmentMimeType,
  validateThreadsSendInput,
} from './attachments';

// The log type counts as text by its prefix, YAML by the list of text-like types. SVG is not among
// the image types.
test.each([
  ['Text/HTML; charset=utf-8', 'html'],
  ['image/webp', 'image'],
  ['image/svg+xml', 'none'],
  ['text/x-log', 'text'],
  ['application/x-yaml', 'text'],
  ['video/quicktime', 'none'],
])('a file of type %s is shown as %s', (mimeType, kind) => {
  expect(artifactPreviewKind(mimeType)).toBe(kind);
});

test('allowed attachments', () => {
  expect(isAllowedAttachmentMimeType('image/png')).toBe(true);
  // Unlike the preview, this check compares the exact string, so parameters are refused.
  expect(isAllowedAttachmentMimeType('image/png; charset=x')).toBe(false);
  expect(attachmentMaxCount()).toBe(4);
  expect(attachmentMaxCount({ maxAttachmentsPerMessage: 10 })).toBe(10);
  expect(attachmentSizeLabel(1_572_864)).toBe('1.5 MiB');
});

test('a message requires a text or a file', () => {
  expect(validateThreadsSendInput({ text: ' \n' })).toBe(false);
  expect(validateThreadsSendInput({ text: ' ', artifactIds: ['a'] })).toBe(true);
});
