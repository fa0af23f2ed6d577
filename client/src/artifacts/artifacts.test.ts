/*
 * Exercises the artifact helpers through the folder's index, mostly as tables whose rows hold the
 * input and the expected result. The naming, image and inline tables call one function per row.
 * The preview tests share a helper that encodes plain text as base64, so they cover decoding as
 * well as cutting.
 */
import type { MessageBlock } from '@wemblix/schema/thread';

import { anArtifact } from '../testing';
import {
  artifactCacheFileName,
  artifactShareFileName,
  artifactThreadTarget,
  computePreview,
  fitImageSize,
  isInlineImageBlock,
  matchesArtifactQuery,
  withSandboxedArtifactCsp,
} from './index';

// Characters other than ASCII letters, digits, underscores and hyphens become underscores, so
// "art:7/b" gives "art_7_b". A type with a parameter is not recognized, so the last row gets no
// extension.
test.each([
  ['art:7/b', 'image/png', 'art_7_b.png'],
  ['', 'application/x-tar', 'attachment'],
  ['a', 'text/plain; charset=utf-8', 'a'],
])('caches file %j of type %s as %s', (id, mimeType, name) => {
  expect(artifactCacheFileName(id, mimeType)).toBe(name);
});

/**
 * Three emoji of two UTF-16 code units and two joiners make 8 units. After 75 letters that would
 * be 83, over the limit of 80, so the whole family is dropped.
 */
const family = '👩‍👩‍👧';
test.each([
  [' Quarterly report.PDF ', 'application/pdf', 'Quarterly_report.pdf'],
  ['..notes', 'text/plain', 'notes.txt'],
  ['***', 'application/zip', 'attachment.zip'],
  // Path traversal.
  ['/..', 'application/x-tar', 'attachment'],
  ['a'.repeat(100), 'text/plain', `${'a'.repeat(80)}.txt`],
  // Grapheme clusters are not split: joined emoji, flags, keycaps, accents, letters with joiners.
  [`Trip ${family}!`, 'text/plain', `Trip_${family}.txt`],
  [`${'a'.repeat(75)}${family}`, 'text/plain', `${'a'.repeat(75)}.txt`],
  ['🇲🇽 1️⃣ 👍🏽', 'text/plain', '🇲🇽_1️⃣_👍🏽.txt'],
  ['🏴󠁧󠁢󠁳󠁣󠁴󠁿', 'text/plain', '🏴󠁧󠁢󠁳󠁣󠁴󠁿.txt'],
  ['می‌خواهم', 'text/plain', 'می‌خواهم.txt'],
  ['a\u{200D} b', 'text/plain', 'a_b.txt'],
  ['四半期'.repeat(40), 'text/plain', `${'四半期'.repeat(26)}四半.txt`],
  ['©\u{FE0E} 2026', 'text/plain', '2026.txt'],
])('shares %j of type %s as %s', (name, mimeType, shared) => {
  expect(artifactShareFileName(name, mimeType)).toBe(shared);
});

// Sides below 1 count as 1, and results are rounded but stay at least 1: 3000 × 1 is scaled by
// 1/30, and the height of 0.03 becomes 1.
test.each([
  [0, 0, 1, 1],
  [400, 200, 100, 50],
  [50, 20, 50, 20],
  [3000, 1, 100, 1],
])('fits an image of %i × %i into 100 × 100 as %i × %i', (width, height, ...fitted) => {
  expect(Object.values(fitImageSize({ width, height }, 100, 100))).toEqual(fitted);
});

test('searches files by name and description', () => {
  const file = anArtifact({ name: 'Budget.csv', description: null });
  const found = (query: string) => matchesArtifactQuery(file, query);
  expect(['  ', ' budGET', 'plan'].map(found)).toEqual([true, true, false]);
  expect(matchesArtifactQuery({ ...file, description: 'Our plan' }, 'PLAN ')).toBe(true);
  // The cast gets past the type to check that a missing name doesn't stop the search in the
  // description.
  const nameless = { name: undefined as unknown as string, description: 'Our plan' };
  expect(matchesArtifactQuery(nameless, 'plan')).toBe(true);
});

test("assigns a group's file to the group, not to its bot", () => {
  expect(artifactThreadTarget({ botId: 'b', groupId: 'g' })).toEqual({ groupId: 'g' });
  expect(artifactThreadTarget({ botId: null, groupId: null })).toBeNull();
});

test.each([
  ['IMAGE/PNG; x=1', 'a', true],
  ['image/svg+xml', 'a', false],
  ['image/png', '', false],
  [undefined, 'a', false],
])('renders an image of type %s with artifact %j inline: %s', (mimeType, artifactId, is) => {
  expect(isInlineImageBlock({ kind: 'image', artifactId, mimeType } as MessageBlock)).toBe(is);
});

// The doctype has to stay in front of the policy, since browsers use quirks mode for a page that
// doesn't start with one.
test.each([
  ['  <!DOCTYPE HTML ><p>', /^ {2}<!DOCTYPE HTML ><meta [^>]*><p>$/],
  ['<html>', /^<!DOCTYPE html><meta [^>]*><html>$/],
])('inserts the policy before any content of %j', (html, expected) => {
  expect(withSandboxedArtifactCsp(html)).toMatch(expected);
});

const preview = (mimeType: string, text: string) =>
  computePreview({ mimeType, contentBase64: Buffer.from(text).toString('base64') });

// A cut text gains two code units, a line feed and an ellipsis, so 100,000 becomes 100,002. "🙂a"
// has 3 units, and a cut at 100,000 would fall inside an emoji, so 99,999 are kept.
test.each([
  ['text/markdown', '\u3000語\n\n', 124_999, 499_996],
  ['text/markdown', '語\r\n\r\n', 100_001, 500_002],
  // Each list and table is rendered as a whole.
  ['text/markdown', '- é\n', 30_000, 100_002],
  ['text/markdown', '1. é\n\n', 30_000, 100_002],
  ['text/csv', '語', 100_001, 100_002],
  // A split surrogate pair would be rendered as a box.
  ['application/json', '🙂', 50_001, 100_002],
  ['text/plain', '🙂a', 40_000, 100_001],
  ['text/html', 'é', 200_000, 200_000],
])(
  'previews a %s file of %s, %i times, with %i UTF-16 code units',
  (mimeType, letter, times, length) => {
    const text = letter.repeat(times);
    const shown = preview(mimeType, text);
    if (!('text' in shown)) throw new Error(`No text, but ${shown.kind}`);
    expect(shown.text.length).toBe(length);
    const [kept, isCut] = [shown.text.replace(/\n…$/, ''), shown.text.endsWith('\n…')];
    expect(text.startsWith(kept)).toBe(true);
    // The ellipsis must appear exactly when something was removed.
    expect(isCut).toBe(kept.length < text.length);
  },
);

// Blank lines inside a fence don't end the block, so 120,000 units of code are cut. The second
// text has about 384,000 units, but no block over 100,000, and stays whole.
test('cuts a long block of code, but not a text with many short ones', () => {
  const codeOf = (lines: number) => `\`\`\`js\n${'a;\n\n'.repeat(lines)}\`\`\`\nThen:\n`;
  const shown = preview('text/markdown', codeOf(30_000));
  expect('text' in shown && shown.text.length).toBe(100_002);
  // The first block lacks its closing fence, and ends with the next one.
  const text = `\`\`\`\nnpm start\n\n${codeOf(10).repeat(4000)}${'So\n\n'.repeat(40_000)}`;
  expect(preview('text/markdown', text)).toEqual({ kind: 'markdown', text });
});
