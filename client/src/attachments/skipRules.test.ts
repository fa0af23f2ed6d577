/*
 * Checks which picked files are skipped and why, how many are accepted, and how the reasons are
 * shown. The limits allow 4 attachments, of which 2 are already pending, so two more fit.
 */
import { type Translate, t as translate } from '@wemblix/i18n';
import {
  type AttachmentLimits,
  attachmentSkipReason,
  base64Size,
  filterPickedAttachments,
  formatAttachmentSkip,
} from './skipRules';

/**
 * 10,485,760 bytes are 10 × 1024 × 1024, the largest size still accepted.
 */
const limits: AttachmentLimits = { pending: 2, maxBytes: 10_485_760, maxCount: 4 };
const png = { name: 'a.png', size: 1, mimeType: 'image/png', contentBase64: 'YQ==' };

// The order of the reasons matters: a full composer outranks size, and size outranks an
// unsupported type.
test.each([
  [{}, null],
  [{ size: 10_485_760 }, null],
  [{ size: 10_485_761 }, 'over 10 MiB'],
  [{ size: 10_485_761, mimeType: null }, 'over 10 MiB'],
  [{ mimeType: null }, 'unsupported type'],
])('skips a file with %j: %s', (own, reason) => {
  expect(attachmentSkipReason({ ...png, ...own }, limits)).toBe(reason);
  const full = { ...limits, pending: 4 };
  expect(attachmentSkipReason({ ...png, ...own }, full)).toBe('max 4 attachments');
});

// Unreadable and empty files don't use up a place, so c.png is still accepted. Only d.png is
// called without room, which tells the reader callback not to load it.
test("accepts files up to the limit and doesn't read the rest", async () => {
  const readCalls: boolean[] = [];
  const files = ['a.png', 'b.xyz', 'empty.png', 'c.png', 'd.png'];
  const result = await filterPickedAttachments(files, limits, async (name, hasRoom) => {
    readCalls.push(hasRoom);
    if (name === 'b.xyz') return { name, reason: 'could not read' };
    return { ...png, name, size: name === 'empty.png' ? 0 : 1 };
  });
  expect(readCalls).toEqual([true, true, true, true, false]);
  expect(result.attachments.map(({ name }) => name)).toEqual(['a.png', 'c.png']);
  expect(new Set(result.attachments.map(({ id }) => id)).size).toBe(2);
  expect(result.skipped).toEqual([
    { name: 'b.xyz', reason: 'could not read' },
    { name: 'empty.png', reason: 'could not read' },
    { name: 'd.png', reason: 'max 4 attachments' },
  ]);
});

// Four base64 characters hold three bytes, less one per padding sign: "YQ==" gives 3 - 2 = 1.
test('computes the decoded size without padding', () => {
  expect(['', 'YQ==', 'YWI=', 'YWJj'].map(base64Size)).toEqual([0, 1, 2, 3]);
});

/**
 * Brackets mark each translated string, which shows that "camera" is translated as a name but file
 * names are not.
 */
const t: Translate = (key, params) => `[${translate(key, params)}]`;

test.each([
  ['camera', 'permission denied', '[[Camera] (permission denied)]'],
  ['a.png', 'over 10 MiB', '[a.png (over 10 MiB)]'],
  ['a.xyz', 'unsupported type', '[a.xyz (unsupported type)]'],
  ['a.png', 'max 4 attachments', '[a.png (max 4 attachments)]'],
  ['a.png', 'could not read', 'a.png ([could not read])'],
])('formats the skipped file %s: %s', (name, reason, text) =>
  expect(formatAttachmentSkip({ name, reason }, t)).toBe(text),
);
