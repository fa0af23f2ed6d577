/*
 * Checks which content the decoder refuses, what it returns, and how the two environment limits
 * are parsed. The expected messages also pin the order of the decoder's checks: emptiness, encoded
 * length, base64 form, decoded size.
 */
import { ATTACHMENT_MAX_BASE64_LENGTH } from '@wemblix/schema/artifacts';
import {
  attachmentCountFromEnv,
  decodeAttachmentBase64,
  uploadSizeFromEnv,
} from './receivedAttachments';

const EMPTY = 'Attachment content is empty';
const INVALID = 'Attachment content is not valid base64';
const TOO_LARGE = 'Attachment exceeds the 10 MiB limit';

test('rejects invalid content, and large content before decoding it', () => {
  // The asterisks are invalid base64 but must be reported as too large, which shows that the
  // length is checked first. Unpadded content at the length limit decodes to slightly over 10 MiB,
  // so it takes the check after decoding.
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
  // The unused low bits of "R" are not zero; they are dropped.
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
  // `Number` would read "1e2" as 100 and "4.0" as 4, but only plain digits are accepted.
  for (const text of ['0', '101', '1e2', '-3', '4.0'])
    expect(() => count(text)).toThrow('integer from 1 to 100');
  for (const text of ['0', '4294967296', '2 5'])
    expect(() => size(text)).toThrow('safe byte range');
});
