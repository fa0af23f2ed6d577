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

test.each([
  ['art:7/b', 'image/png', 'art_7_b.png'],
  ['', 'application/x-tar', 'attachment'],
  ['a', 'text/plain; charset=utf-8', 'a'],
])('the device keeps file %j of type %s as %s', (id, mimeType, name) => {
  expect(artifactCacheFileName(id, mimeType)).toBe(name);
});

const family = '👩‍👩‍👧';
test.each([
  [' Quarterly report.PDF ', 'application/pdf', 'Quarterly_report.pdf'],
  ['..notes', 'text/plain', 'notes.txt'],
  ['***', 'application/zip', 'attachment.zip'],
  // A name that would lead to another folder.
  ['/..', 'application/x-tar', 'attachment'],
  ['a'.repeat(100), 'text/plain', `${'a'.repeat(80)}.txt`],
  // Characters stay whole: joined emoji, flags, keycaps, accents, letters with joiners.
  [`Trip ${family}!`, 'text/plain', `Trip_${family}.txt`],
  [`${'a'.repeat(75)}${family}`, 'text/plain', `${'a'.repeat(75)}.txt`],
  ['🇲🇽 1️⃣ 👍🏽', 'text/plain', '🇲🇽_1️⃣_👍🏽.txt'],
  ['🏴󠁧󠁢󠁳󠁣󠁴󠁿', 'text/plain', '🏴󠁧󠁢󠁳󠁣󠁴󠁿.txt'],
  ['می‌خواهم', 'text/plain', 'می‌خواهم.txt'],
  ['a\u{200D} b', 'text/plain', 'a_b.txt'],
  ['四半期'.repeat(40), 'text/plain', `${'四半期'.repeat(26)}四半.txt`],
  ['©\u{FE0E} 2026', 'text/plain', '2026.txt'],
])('%j of type %s is shared as %s', (name, mimeType, shared) => {
  expect(artifactShareFileName(name, mimeType)).toBe(shared);
});

test.each([
  [0, 0, 1, 1],
  [400, 200, 100, 50],
  [50, 20, 50, 20],
  [3000, 1, 100, 1],
])('a picture of %i × %i fits into 100 × 100 as %i × %i', (width, height, ...fitted) => {
  expect(Object.values(fitImageSize({ width, height }, 100, 100))).toEqual(fitted);
});

test('a file is found by name and description', () => {
  const file = anArtifact({ name: 'Budget.csv', description: null });
  const found = (query: string) => matchesArtifactQuery(file, query);
  expect(['  ', ' budGET', 'plan'].map(found)).toEqual([true, true, false]);
  expect(matchesArtifactQuery({ ...file, description: 'Our plan' }, 'PLAN ')).toBe(true);
  const nameless = { name: undefined as unknown as string, description: 'Our plan' };
  expect(matchesArtifactQuery(nameless, 'plan')).toBe(true);
});

test('a file of a group belongs to the group, whoever made it', () => {
  expect(artifactThreadTarget({ botId: 'b', groupId: 'g' })).toEqual({ groupId: 'g' });
  expect(artifactThreadTarget({ botId: null, groupId: null })).toBeNull();
});

test.each([
  ['IMAGE/PNG; x=1', 'a', true],
  ['image/svg+xml', 'a', false],
  ['image/png', '', false],
  [undefined, 'a', false],
])(
  'a picture of type %s with the file %j is drawn in its message: %s',
  (mimeType, artifactId, is) => {
    expect(isInlineImageBlock({ kind: 'image', artifactId, mimeType } as MessageBlock)).toBe(is);
  },
);

test.each([
  ['  <!DOCTYPE HTML ><p>', /^ {2}<!DOCTYPE HTML ><meta [^>]*><p>$/],
  ['<html>', /^<!DOCTYPE html><meta [^>]*><html>$/],
])('the policy stands before all that %j could load', (html, expected) => {
  expect(withSandboxedArtifactCsp(html)).toMatch(expected);
});

const preview = (mimeType: string, text: string) =>
  computePreview({ mimeType, contentBase64: Buffer.from(text).toString('base64') });

test.each([
  ['text/markdown', 'é', 100_000, 100_000],
  ['text/csv', '語', 100_001, 100_002],
  // Half a character would be drawn as a box.
  ['application/json', '🙂', 50_001, 100_002],
  ['text/plain', '🙂a', 40_000, 100_001],
  ['text/html', 'é', 200_000, 200_000],
])(
  'a file of type %s with %s, %i times, shows %i units of text',
  (mimeType, letter, times, length) => {
    const text = letter.repeat(times);
    const shown = preview(mimeType, text);
    if (!('text' in shown)) throw new Error(`No text, but ${shown.kind}`);
    expect(shown.text.length).toBe(length);
    const [kept, isCut] = [shown.text.replace(/\n…$/, ''), shown.text.endsWith('\n…')];
    expect(text.startsWith(kept)).toBe(true);
    expect(isCut).toBe(kept.length < text.length);
  },
);
