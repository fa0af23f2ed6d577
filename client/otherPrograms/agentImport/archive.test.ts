import { fc } from '../../src/testing/randomCases';
import { openAgentImportArchive } from './archive';
import { AgentImportArchiveError } from './archiveError';
import { AGENT_IMPORT_ARCHIVE_LIMITS, safeArchivePath } from './archiveFiles';
import { paxRecord, tarOf, zipOf } from './testing/archives';

const textOf = (length: number) => 'x'.repeat(length);

/** Returns the texts of an archive by path, or the reason why it can't be read. */
function contentsOf(bytes: Uint8Array, limits = {}) {
  try {
    const archive = openAgentImportArchive(bytes, { ...AGENT_IMPORT_ARCHIVE_LIMITS, ...limits });
    return Object.fromEntries(archive.paths.map((path) => [path, archive.read(path)]));
  } catch (error) {
    if (error instanceof AgentImportArchiveError) return error.reason;
    throw error;
  }
}
const file = { path: 'a.md', content: 'Tea' };

test.each<[string, Uint8Array, unknown]>([
  ['a long comment', zipOf([file], { comment: 65_535 }), { 'a.md': 'Tea' }],
  ['trailing bytes', zipOf([file], { trailing: 65_536 }), 'unreadable'],
  ['stored data', zipOf([{ ...file, method: 0 }]), { 'a.md': 'Tea' }],
  [
    'entries that are not regular files',
    zipOf([
      file,
      { path: 'folder/' },
      { path: 'encrypted', flags: 1 },
      { path: 'link', unixMode: 0xa000 },
      { path: 'other', method: 12 },
      { path: 'more.ZIP' },
    ]),
    { 'a.md': 'Tea' },
  ],
  ['path traversal', zipOf([file, { path: 'x/../../b/' }]), 'unreadable'],
  ['duplicate paths', zipOf([file, { path: './a.md' }]), 'unreadable'],
  ['a different name in the local header', zipOf([{ ...file, localName: 'b.md' }]), 'unreadable'],
  ['a wrong checksum', zipOf([{ ...file, crc: 1 }]), 'unreadable'],
  ['more data than declared', zipOf([{ ...file, size: 2 }]), 'unreadable'],
  ['fewer entries than declared', zipOf([file], { count: 2 }), 'unreadable'],
  ['more entries than declared', zipOf([file, { path: 'b' }], { count: 1 }), 'unreadable'],
  ['a large file', zipOf([{ path: 'a', content: textOf(2_000_000) }]), 'too_large'],
  ['only its signature', Buffer.from('PK'), 'unreadable'],
  ['other content', Buffer.from('Tea'), 'unreadable'],
])('reads or rejects a ZIP archive with %s', (_, bytes, contents) => {
  expect(contentsOf(bytes)).toEqual(contents);
});

const longPath = `${textOf(120)}/SOUL.md`;
test.each<[string, Uint8Array, unknown]>([
  ['a prefix', tarOf([{ path: 'SOUL.md', prefix: 'a', content: 'Tea' }]), { 'a/SOUL.md': 'Tea' }],
  [
    'a long name',
    tarOf([
      { path: 'x', type: 'x', content: paxRecord('mtime', '1') + paxRecord('path', longPath) },
      { path: 'cut', content: 'Tea' },
      { path: 'x', type: 'L', content: `b/${longPath}\0` },
      { path: 'cut', content: 'Milk' },
    ]),
    { [longPath]: 'Tea', [`b/${longPath}`]: 'Milk' },
  ],
  [
    'a size in base 256',
    tarOf([{ ...file, path: 'SOUL.md', size: '\x80\0\0\0\0\0\0\0\0\0\0\x03' }]),
    { '.hermes/SOUL.md': 'Tea' },
  ],
  [
    'a size that exceeds safe integers',
    tarOf([{ path: 'a', size: '\xff'.repeat(12) }]),
    'too_large',
  ],
  ['a file in node_modules', tarOf([{ path: 'node_modules/SOUL.md' }]), 'too_large'],
  ['a broken record', tarOf([{ path: 'x', type: 'x', content: '99 path=a\n' }]), 'unreadable'],
  ['path traversal', tarOf([{ path: '../x/', type: '5' }]), 'unreadable'],
  ['no end marker', tarOf([file], 0), 'unreadable'],
  ['no entries', tarOf([]), 'unreadable'],
  ['a missing last byte', tarOf([file]).subarray(0, -1), 'unreadable'],
  ['a decompression bomb', tarOf([{ path: 'a', content: textOf(3_000_000) }]), 'too_large'],
])('reads or rejects a tar archive with %s', (_, bytes, contents) => {
  expect(contentsOf(bytes)).toEqual(contents);
});

test.each([
  ['entries', { entries: 1 }],
  ['archiveBytes', { archiveBytes: 50 }],
  ['readBytes', { readBytes: 5 }],
  ['fileBytes', { fileBytes: 2 }],
])('enforces the limit of %s', (_, limits) => {
  const files = ['a/SOUL.md', 'b/SOUL.md'].map((path) => ({ path, content: 'Tea' }));
  for (const pack of [zipOf, tarOf]) expect(contentsOf(pack(files), limits)).toBe('too_large');
  expect(contentsOf(tarOf(files), { retainedBytes: 5 })).toBe('too_large');
  expect(contentsOf(tarOf(files), { inflatedBytes: 500 })).toBe('too_large');
});

test('reads a file again without counting it twice', () => {
  const files = ['a', 'b'].map((path) => ({ path, content: 'Tea' }));
  const archive = openAgentImportArchive(zipOf(files), {
    ...AGENT_IMPORT_ARCHIVE_LIMITS,
    readBytes: 3,
  });
  expect(archive.read('a')).toBe('Tea');
  expect(() => archive.read('b')).toThrow('The backup is too large.');
  expect(archive.read('a')).toBe('Tea');
});

const manifest = (changes: object = {}) =>
  JSON.stringify({
    schemaVersion: 1,
    assets: [
      { kind: 'state', archivePath: 'x/state/' },
      { kind: 'workspace', archivePath: 'ws' },
      { kind: 'config', archivePath: 'x/state/openclaw.json' },
    ],
    ...changes,
  });
const backup = (text: string) => [
  { path: 'x/manifest.json', content: text },
  { path: 'x/state/openclaw.json', content: '{}' },
  { path: 'x/ws/SOUL.md', content: 'Kind' },
];
const asHome = { '.openclaw/openclaw.json': '{}' };

test.each<[string, Uint8Array, unknown]>([
  [
    'from its manifest',
    tarOf(backup(manifest())),
    { ...asHome, '.openclaw/workspace/SOUL.md': 'Kind' },
  ],
  ['from its configuration, in a ZIP archive', zipOf(backup(manifest())), asHome],
  [
    'from its configuration, if the manifest version is unknown',
    tarOf(backup(manifest({ schemaVersion: 2 }))),
    asHome,
  ],
  ['from its configuration, if the manifest is invalid', tarOf(backup('{')), asHome],
  [
    'not at all, if the manifest is for another folder',
    tarOf(backup(manifest({ archiveRoot: 'y' }))),
    'unreadable',
  ],
  [
    'not at all, if an asset is missing',
    tarOf(backup(manifest().replace('"ws"', '"gone"'))),
    'unreadable',
  ],
  [
    'from the topmost configuration',
    zipOf([{ path: 'SOUL.md' }, { path: 'a/b/openclaw.json' }, { path: 'a/openclaw.json' }]),
    { '.openclaw/b/openclaw.json': '', '.openclaw/openclaw.json': '' },
  ],
])('determines the layout of a backup %s', (_, bytes, contents) => {
  expect(contentsOf(bytes)).toEqual(contents);
});

test.each([
  ['./a//b', 'a/b'],
  ['a/', undefined],
  ['.', undefined],
])('normalizes the path %j to %j', (name, path) => {
  expect(safeArchivePath(name)).toBe(path);
});

test.each(['/a', 'C:a', 'a\\b', 'a\0', '..', 'a/../b'])('rejects the path %j', (name) => {
  expect(() => safeArchivePath(name)).toThrow('The backup could not be read.');
});

test('reads or rejects a corrupted archive without other errors', () => {
  const files = backup(manifest());
  const packed = [zipOf(files), tarOf(files), zipOf(files.map((each) => ({ ...each, method: 0 })))];
  const damage = fc.array(fc.tuple(fc.nat(), fc.nat(255)), { minLength: 1, maxLength: 4 });
  fc.assert(
    fc.property(fc.constantFrom(...packed), damage, (bytes, changes) => {
      const damaged = Uint8Array.from(bytes);
      for (const [position, byte] of changes) damaged[position % damaged.length] = byte;
      expect(contentsOf(damaged)).toBeDefined();
    }),
    { numRuns: 500 },
  );
});
