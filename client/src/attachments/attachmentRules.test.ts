/*
 * Checks how a file's name and reported type combine into one allowed type, and that types,
 * extensions and labels agree.
 */
import { ATTACHMENT_ALLOWED_MIME_TYPES } from '@wemblix/schema/artifacts';
import {
  artifactTypeLabel,
  attachmentExtensionForMimeType,
  inferAttachmentMimeType,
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
  // Types without an extension are labeled with up to six characters after the slash, or from the
  // start if there is none. "constructor" checks that no property inherited from Object is taken
  // for an extension.
  expect(
    ['audio/mp4', 'video/quicktime', 'weird', 'constructor'].map((type) => artifactTypeLabel(type)),
  ).toEqual(['M4A', 'QUICKT', 'WEIRD', 'CONSTR']);
});
