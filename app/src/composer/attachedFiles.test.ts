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
      expect(restored).toContainEqual(file('b'));
      if (finished) expect(restored).toEqual([file('b'), file('c')]);
      for (const each of restored) expect(each).toEqual(file(each.name));
      expect(readAttachedFiles(composerDraftScope('otto', 'mira')!)).toEqual([]);
    },
  }));
