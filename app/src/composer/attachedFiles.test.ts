/*
 * Tests the storage of attached files on a simulated disk. One test replaces a stored list while
 * `stopAtEveryWrite` interrupts the work, then checks what can still be read. The other checks
 * that the order survives equal file times and a reversed listing.
 */
import { Directory, File } from 'expo-file-system';

import { emptyDisk, stopAtEveryWrite } from '../platform/testing/failingDisk';
import { readAttachedFiles, storeAttachedFiles } from './attachedFiles';
import { composerDraftScope } from './composerDrafts';

const scope = composerDraftScope('ada', 'mira')!;
const file = (name: string) => ({
  id: name,
  name,
  mimeType: 'image/png',
  contentBase64: btoa(`The content of ${name}`),
  previewUri: `data:image/png;base64,${btoa(`The content of ${name}`)}`,
  threadKey: 'mira',
});

beforeEach(emptyDisk);

test('restores whole files only, wherever the app is terminated', () =>
  stopAtEveryWrite({
    before: () => void storeAttachedFiles(scope, [file('a'), file('b')]),
    work: () => void storeAttachedFiles(scope, [file('b'), file('c')]),
    check(finished) {
      const restored = readAttachedFiles(scope);
      // File b is in both lists, so the second call neither deletes nor rewrites it. It must
      // survive any interruption.
      expect(restored).toContainEqual(file('b'));
      if (finished) expect(restored).toEqual([file('b'), file('c')]);
      for (const each of restored) expect(each).toEqual(file(each.name));
      // The user's ID is part of the folder, so the same thread key finds nothing for another
      // user.
      expect(readAttachedFiles(composerDraftScope('otto', 'mira')!)).toEqual([]);
    },
  }));

test('keeps the order of files', () => {
  // Phones report the same time for files that are written together, and list them in any order.
  jest.spyOn(File.prototype, 'modificationTime', 'get').mockReturnValue(1);
  // Taken before the spy replaces it, or the mock would call itself.
  const { list } = Directory.prototype;
  jest.spyOn(Directory.prototype, 'list').mockImplementation(function (this: Directory) {
    return list.call(this).reverse();
  });
  // Neither sorting by name nor reversing gives this order, so only the stored `order` can restore
  // it.
  const files = ['b', 'a', 'c'].map(file);
  storeAttachedFiles(scope, files);
  expect(readAttachedFiles(scope)).toEqual(files);
});
