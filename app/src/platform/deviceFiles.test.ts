/*
 * Runs the file functions on a disk that is emptied before each test: file names, whole folders, a
 * bundled text whose copy vanished, and replaced texts. The last three tests go through
 * `stopAtEveryWrite`, whose `check` must hold whether or not `work` has finished.
 */
import { Asset } from 'expo-asset';
import { File, Paths } from 'expo-file-system';

import { readBundledText } from './bundledText';
import * as files from './deviceFiles';
import { type FilePath, fileName } from './filePath';
import { readReplacedText, replaceText } from './replacedText';
import { emptyDisk, stopAtEveryWrite } from './testing/failingDisk';

const record: FilePath = ['documents', 'outbox', 'sends.json'];
/**
 * Tells `readReplacedText` whether a text is intact: '["cut o' fails to parse, '["old"]' passes.
 */
const isJson = (text: string) => {
  try {
    JSON.parse(text);
    return true;
  } catch {
    return false;
  }
};

beforeEach(emptyDisk);

test('encodes an id from outside as one file name', () => {
  const drafts: FilePath = ['cache', 'drafts'];
  // Encoded, 'a/b' becomes 'a%2Fb', which is one entry rather than a folder with a file in it.
  for (const id of ['bot:b1', '../../documents/outbox', 'a/b', 'ü 100%', '?#']) {
    files.writeText([...drafts, fileName(id)], id);
    expect(files.readText([...drafts, fileName(id)])).toBe(id);
  }
  expect(files.namesIn(drafts)).toContain('bot%3Ab1');
  expect(files.namesIn(drafts)).toHaveLength(5);
  // These names skip `fileName`, so 'a/b' is refused here although its encoded form was accepted
  // above.
  for (const id of ['..', '.', '', 'a/b', 'a\\b']) {
    expect(() => files.writeText([...drafts, id], 'x')).toThrow('Not a file name');
  }
});

test('measures, copies and deletes whole folders', async () => {
  const [from, to]: FilePath[] = [
    ['cache', 'outbox'],
    ['documents', 'outbox'],
  ];
  files.writeBase64([...from!, 'nonce-1', '0'], '/+8A');
  files.writeText([...from!, 'sends.json'], '[é]');
  files.copyAll(from!, to!);
  files.deleteAll(from!);
  // Deleting a folder that is already gone must not throw.
  files.deleteAll(from!);
  // A missing source isn't a folder, so `copyAll` treats it as a file and throws before the target
  // folder exists.
  expect(() => files.copyAll(from!, ['cache', 'copy'])).toThrow();
  expect(files.folderExists(['cache', 'copy'])).toBe(false);

  expect(files.folderExists(from!)).toBe(false);
  expect(await files.readBase64([...to!, 'nonce-1', '0'])).toBe('/+8A');
  // Four base64 characters without padding hold 3 bytes, and '[é]' takes 4 in UTF-8, where é needs
  // two.
  expect(files.folderBytes(to!)).toBe(3 + 4);
  expect(files.filesBelow(to!).map(({ path }) => path.slice(2).join('/'))).toEqual(
    expect.arrayContaining(['nonce-1/0', 'sends.json']),
  );
});

test('restores the copy of a bundled text that the system has deleted', async () => {
  // After an update over the air, the library keeps one object for each asset.
  const copy = new File(Paths.cache, 'copy.html');
  const asset = { downloaded: false, localUri: copy.uri, downloadAsync: jest.fn() };
  // Writes the copy only while `downloaded` is false. The second read therefore succeeds only if
  // `readBundledText` has reset the flag after `emptyDisk`.
  asset.downloadAsync.mockImplementation(async () => {
    if (!asset.downloaded) copy.write('text');
    asset.downloaded = true;
    return asset;
  });
  jest.spyOn(Asset, 'fromModule').mockReturnValue(asset as Partial<Asset> as Asset);
  expect(await readBundledText(1)).toBe('text');
  emptyDisk();
  expect(await readBundledText(1)).toBe('text');
});

test('replaces a text atomically, wherever the app is terminated', async () => {
  const states: string[] = [];
  await stopAtEveryWrite({
    before: () => replaceText(record, '["old"]'),
    work: () => replaceText(record, '["new"]'),
    check: (finished) => {
      const text = readReplacedText(record)!;
      states.push(text);
      // A stop may leave the old or the new text, but no mixture and no gap. Once finished, only
      // the new one counts.
      expect(finished ? ['["new"]'] : ['["old"]', '["new"]']).toContain(text);
      // The next write starts from whatever state the crash left.
      replaceText(record, '["next"]');
      expect(readReplacedText(record)).toBe('["next"]');
    },
  });
  // Both outcomes must have occurred, or the stops would not have covered the time before and
  // after the replacement.
  expect(new Set(states)).toEqual(new Set(['["old"]', '["new"]']));
});

test('writes a first text completely or not at all', () =>
  stopAtEveryWrite({
    work: () => replaceText(record, '["new"]'),
    check: (finished) => {
      // There is no earlier text to fall back on, so null is fine until the work has finished.
      const text = readReplacedText(record);
      if (finished || text !== null) expect(text).toBe('["new"]');
    },
  }));

test('restores the previous text for a damaged one, even after another crash', () =>
  stopAtEveryWrite({
    before: () => {
      files.writeText(record, '["cut o');
      files.writeText(['documents', 'outbox', 'sends.json.bak'], '["old"]');
    },
    // Here the read itself is interrupted, and the next read must still find the backup.
    work: () => readReplacedText(record, isJson),
    check: () => expect(readReplacedText(record, isJson)).toBe('["old"]'),
  }));
