import { writeText } from '../platform/deviceFiles';
import type { FilePath } from '../platform/filePath';
import { emptyDisk, stopAtEveryWrite } from '../platform/testing/failingDisk';
import { composerDraftScope, readComposerDraft, writeComposerDraft } from './composerDrafts';

const scope = composerDraftScope('u1', 'b1')!;
const write = (text: string) => writeComposerDraft(scope, text, []);
const read = () => readComposerDraft(scope).text;

/** Where earlier versions have left drafts too. */
const fileOf = (ending: string): FilePath => [
  'cache',
  'composer-drafts-v1',
  encodeURIComponent(scope.apiBase),
  'user-u1',
  `bot%3Ab1.json${ending}`,
];
const record = (text: unknown, version = 1) => JSON.stringify({ version, text, bindings: [] });

beforeEach(emptyDisk);

test('a draft belongs to one user and one conversation', () => {
  write('Hello');
  expect(read()).toBe('Hello');
  for (const other of [['u2', 'b1'], ['u1', 'b2'], ['u1', 'b1', 'g1'], ['u1'], ['', 'b1']])
    expect(readComposerDraft(composerDraftScope(...other)).text).toBe('');
  expect(composerDraftScope('u1', 'b1', 'g1')).toMatchObject({ threadKey: 'group:g1' });
});

test('a mention comes back while its text still names it', () => {
  const mention = { kind: 'bot', id: 'b2', name: 'Otto' } as const;
  const binding = { start: 4, end: 9, mention };
  writeComposerDraft(scope, 'Ask @Otto', [binding, { ...binding, start: 0, end: 5 }]);
  expect(readComposerDraft(scope)).toEqual({ text: 'Ask @Otto', bindings: [binding] });
});

test('a draft is replaced whole, wherever the app is stopped', () =>
  stopAtEveryWrite({
    before: () => write('old'),
    work: () => write('new'),
    check(finished) {
      expect(finished ? ['new'] : ['old', 'new']).toContain(read());
      expect(write('next')).toBe(true);
      expect(read()).toBe('next');
    },
  }));

test('what was sent does not come back, wherever the app is stopped', () =>
  stopAtEveryWrite({
    before() {
      write('Hello');
      writeText(fileOf('.tmp'), record('Hell'));
    },
    work: () => write(''),
    check: (finished) => expect(finished ? [''] : ['', 'Hello']).toContain(read()),
  }));

test.each([record('x', 2), record(7), '{"version":1,"te', 'null'])(
  'the record %s gives way to a sound one beside it',
  (damaged) => {
    writeText(fileOf(''), damaged);
    expect(read()).toBe('');
    writeText(fileOf('.tmp'), record('Hello'));
    expect(read()).toBe('Hello');
  },
);
