/*
 * Checks how stored image captions, locale tags and quality labels become localized text. The
 * caption tests go from a language tag to a set of texts, and from there to the numbers in a
 * caption. The receipt tests pass a pair of message blocks through studioReceiptCaption, and the
 * last table merges a request's labels with the built-in ones.
 */
import type { MessageBlock } from '@wemblix/schema/thread';

import { studioImageCopy, studioImageLabels, studioReceiptCaption, studioVersionCaption } from '.';
import { STUDIO_IMAGE_COPY } from './imageCaptionTexts';

test.each([
  ['pt-PT', 'pt-BR'],
  ['es-419', 'es'],
  ['iw', 'he'],
  ['zh-HK', 'zh-TW'],
  ['zh-Hans-CN', 'zh-CN'],
  ['ar', 'en'],
  [undefined, 'en'],
] as const)('uses %s captions in %s', (tag, locale) => {
  expect(studioImageCopy(tag)).toBe(STUDIO_IMAGE_COPY[locale]);
});

test.each(Object.keys(STUDIO_IMAGE_COPY))(
  'captions in %s name the version and the total',
  (tag) => {
    // Matching ASCII digits also rules out captions that format numbers in a locale's native
    // digits.
    expect(studioVersionCaption(tag, 3).match(/\d+/g)).toEqual(['3']);
    // Sorted because a language may name the total before the version.
    expect(studioVersionCaption(tag, 2, 4).match(/\d+/g)?.sort()).toEqual(['2', '4']);
  },
);

const GENERATED = 'Generated-a_1.PNG';
// A caption is rewritten if the file name fits the generated pattern and 1 ≤ n ≤ total ≤ the image
// limit. A line break in the label prevents the match, because the dot in the pattern doesn't
// cover it.
test.each([
  ['Version 2 of 3', GENERATED, 'Version 2 of 3'],
  ['Version 2 of 3 · Square post', GENERATED, 'Version 2 of 3'],
  ['Versión 1 de 2', 'generated-a.webp', 'Version 1 of 2'],
  ['Version 2 of 3', 'boat.png', undefined],
  ['Version 2 of 3', 'generated-a b.png', undefined],
  ['Version 2 of 3 · Square\npost', GENERATED, undefined],
  ['Version 0 of 2', GENERATED, undefined],
  ['Version 3 of 2', GENERATED, undefined],
  ['Version 1 of 9', GENERATED, undefined],
])('caption of %j with %s: %s', (text, name, caption) => {
  const textBlock: MessageBlock = { kind: 'text', text };
  const image: MessageBlock = { kind: 'image', artifactId: 'a', mimeType: 'image/png', name };
  expect(studioReceiptCaption('bot', [textBlock, image], 'en')).toBe(caption);
  expect(studioReceiptCaption('user', [textBlock, image], 'en')).toBeUndefined();
  expect(studioReceiptCaption('bot', [image, textBlock], 'en')).toBeUndefined();
  // Structured numbers win over the text and skip the file name check, so even the boat.png row
  // gets a caption.
  const numbered = { ...textBlock, imageVersion: { index: 1, total: 2 } };
  expect(studioReceiptCaption('bot', [numbered, image], 'de')).toBe('Version 1 von 2');
});

// A resolution survives in parentheses at the end, with a capital K; everything before it is
// replaced by the localized name.
test.each([
  ['Best (2K)', 'High (2K)'],
  ['Best (1024 × 1536)', 'High (1024 × 1536)'],
  ['Best (2k)', 'High'],
  ['Best (2048px)', 'High'],
  ['Best 2K', 'High'],
])('labels the quality %j as %j', (high, label) => {
  const labels = { formats: {}, engines: { ink: 'Ink' }, qualities: { high, ultra: 'Ultra (8K)' } };
  const { engines, qualities } = studioImageLabels('en', { labels });
  expect(engines).toMatchObject({ auto: 'Automatic', ink: 'Ink' });
  expect(qualities).toEqual({
    low: 'Low',
    medium: 'Medium',
    high: label,
    ultra: 'Ultra (8K)',
  });
});
