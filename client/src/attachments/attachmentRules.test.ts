import {
  ATTACHMENT_ALLOWED_MIME_TYPES,
  ATTACHMENT_MAX_BASE64_LENGTH,
} from '@wemblix/schema/artifacts';
import {
  artifactTypeLabel,
  attachmentCountFromEnv,
  attachmentExtensionForMimeType,
  decodeAttachmentBase64,
  inferAttachmentMimeType,
  uploadSizeFromEnv,
} from './attachmentRules';

test.each([
  ['notes.MD', 'text/plain', 'text/markdown'],
  ['notes.md', 'text/html', 'text/html'],
  ['notes.md', 'application/octet-stream', 'text/markdown'],
  ['data.csv', 'application/vnd.ms-excel', 'text/csv'],
  ['song.bin', 'audio/mp3', 'audio/mpeg'],
  ['page.html', 'text/html; charset=utf-8', 'text/html'],
  ['photo.heic', 'image/heic', null],
  ['archive.tar.gz', undefined, null],
  ['scan', 'application/pdf', 'application/pdf'],
])('infers the type of %s, reported as %s: %s', (name, reported, type) => {
  expect(inferAttachmentMimeType(name, reported)).toBe(type);
});

test('every allowed type can be inferred from its own extension', () => {
  for (const type of ATTACHMENT_ALLOWED_MIME_TYPES)
    expect(inferAttachmentMimeType(`a${attachmentExtensionForMimeType(type)}`)).toBe(type);
  expect(
    ['audio/mp4', 'video/quicktime', 'weird', 'constructor'].map((type) => artifactTypeLabel(type)),
  ).toEqual(['M4A', 'QUICKT', 'WEIRD', 'CONSTR']);
});

const EMPTY = 'Attachment content is empty';
const INVALID = 'Attachment content is not valid base64';
const TOO_LARGE = 'Attachment exceeds the 10 MiB limit';

test('rejects invalid content, and large content before decoding it', () => {
  const refusals: [string, string][] = [
    ['  ', EMPTY],
    ['QQ', INVALID],
    ['QQ=A', INVALID],
    ['Q===', INVALID],
    ['QU JDRA=', INVALID],
    ['QUJ-', INVALID],
    ['*'.repeat(ATTACHMENT_MAX_BASE64_LENGTH + 1), TOO_LARGE],
    ['A'.repeat(ATTACHMENT_MAX_BASE64_LENGTH), TOO_LARGE],
  ];
  for (const [content, reason] of refusals)
    expect(() => decodeAttachmentBase64(content)).toThrow(reason);
});

test('decodes valid base64', () => {
  expect([...decodeAttachmentBase64(' /+8A\n')]).toEqual([255, 239, 0]);
  expect([...decodeAttachmentBase64('QR==')]).toEqual([65]);
});

test('reads limits from the environment', () => {
  const count = (text?: string) => attachmentCountFromEnv({ MAX_ATTACHMENTS_PER_MESSAGE: text });
  const size = (text?: string) => uploadSizeFromEnv({ MAX_UPLOAD_SIZE_MB: text });
  expect([count(), count(' '), count(' 12 '), count('007')]).toEqual([4, 4, 12, 7]);
  expect([size(), size('25'), size('4294967295')]).toEqual([
    10 * 2 ** 20,
    25 * 2 ** 20,
    4_294_967_295 * 2 ** 20,
  ]);
  for (const text of ['0', '101', '1e2', '-3', '4.0'])
    expect(() => count(text)).toThrow('integer from 1 to 100');
  for (const text of ['0', '4294967296', '2 5'])
    expect(() => size(text)).toThrow('safe byte range');
});
