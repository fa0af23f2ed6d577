/*
 * Checks that drafts survive being saved, replaced, moved and deleted, even when the app stops
 * partway. Most steps go through the draft functions, while `fileOf` and `record` put files
 * straight on the disk to set up states those functions would not leave behind. The interruption
 * tests pass a `before`, `work` and `check` to `stopAtEveryWrite`, and `finished` decides how
 * strict the check is. The disk is emptied before each test.
 */
import { readText, writeText } from '../platform/deviceFiles';
import type { FilePath } from '../platform/filePath';
import { emptyDisk, stopAtEveryWrite } from '../platform/testing/failingDisk';
import { composerDraftScope, readComposerDraft, writeComposerDraft } from './composerDrafts';

const scope = composerDraftScope('u1', 'b1')!;
const write = (text: string) => writeComposerDraft(scope, text, []);
const read = () => readComposerDraft(scope).text;

/** Path of a draft, including the suffixes that earlier versions used. */
const fileOf = (suffix: string, root: FilePath[0] = 'documents'): FilePath => [
  root,
  'composer-drafts-v1',
  encodeURIComponent(scope.apiBase),
  'user-u1',
  `bot%3Ab1.json${suffix}`,
];
const record = (text: unknown, version = 1) => JSON.stringify({ version, text, bindings: [] });

beforeEach(emptyDisk);

test('stores one draft per user and conversation', () => {
  write('Hello');
  expect(read()).toBe('Hello');
  // The last two have no conversation or no user, so their scope is null and reading gives an
  // empty draft.
  for (const other of [['u2', 'b1'], ['u1', 'b2'], ['u1', 'b1', 'g1'], ['u1'], ['', 'b1']])
    expect(readComposerDraft(composerDraftScope(...other)).text).toBe('');
  expect(composerDraftScope('u1', 'b1', 'g1')).toMatchObject({ threadKey: 'group:g1' });
});

test('restores a mention if the text still contains it', () => {
  const mention = { kind: 'bot', id: 'b2', name: 'Otto' } as const;
  const binding = { start: 4, end: 9, mention };
  writeComposerDraft(scope, 'Ask @Otto', [binding, { ...binding, start: 0, end: 5 }]);
  expect(readComposerDraft(scope)).toEqual({ text: 'Ask @Otto', bindings: [binding] });
});

test('replaces a draft atomically, wherever the app is terminated', () =>
  stopAtEveryWrite({
    before: () => write('old'),
    work: () => write('new'),
    check(finished) {
      // An interrupted replacement may show either text, because a complete temporary file is
      // promoted on the next read.
      expect(finished ? ['new'] : ['old', 'new']).toContain(read());
      expect(write('next')).toBe(true);
      expect(read()).toBe('next');
    },
  }));

test('moves the drafts of earlier versions out of the cache, wherever the app is terminated', () =>
  stopAtEveryWrite({
    before() {
      writeText(fileOf('', 'cache'), record('Hello'));
      // Only the draft of `scope` is read below, yet the whole cached folder has to move.
      writeText(fileOf('-other', 'cache'), record('Other'));
    },
    work: read,
    check() {
      expect(read()).toBe('Hello');
      expect(readText(fileOf('-other'))).toBe(record('Other'));
      // A copy left in the cache would be moved back by the next read and undo this deletion.
      write('');
      expect(read()).toBe('');
    },
  }));

test('never restores a sent text, wherever the app is terminated', () =>
  stopAtEveryWrite({
    before() {
      write('Hello');
      // If the draft were deleted before this leftover, stopping in between would bring back
      // "Hell".
      writeText(fileOf('.tmp'), record('Hell'));
    },
    work: () => write(''),
    check: (finished) => expect(finished ? [''] : ['', 'Hello']).toContain(read()),
  }));

test.each([record('x', 2), record(7), '{"version":1,"te', 'null'])(
  'replaces the invalid record %s by a valid temporary file',
  (damaged) => {
    writeText(fileOf(''), damaged);
    expect(read()).toBe('');
    writeText(fileOf('.tmp'), record('Hello'));
    expect(read()).toBe('Hello');
  },
);
