/*
 * Runs the pickers, the photo recovery and the file drop against mocked native modules and a
 * mocked file system. Files are filled with the letter a, three by default, so `YWFh` (base64 of
 * `aaa`) shows that content was really read. Many tests also check which files still exist
 * afterwards, because the code has to delete temporary copies but not the user's own files.
 */
import type { AttachmentLimits } from '@wemblix/client/attachments';
import { getDocumentAsync } from 'expo-document-picker';
import { File, Paths } from 'expo-file-system';
import { ImageManipulator } from 'expo-image-manipulator';
import {
  type ImagePickerAsset,
  launchCameraAsync,
  launchImageLibraryAsync,
  requestCameraPermissionsAsync,
} from 'expo-image-picker';
import { Image } from 'react-native';

import { filesBelow, writeText } from '../platform/deviceFiles';
import { type FileDropEvent, fileDropModule } from '../platform/fileDrop';
import { forgetOldCopies } from '../platform/temporaryCopy';
import { addDropTarget, readDroppedFiles } from './droppedFiles';
import { pickBrandPng, pickDocuments, pickFromLibrary, takePhoto } from './filePickers';
import { takeIncomingShare } from './incomingShare';
import { recoverPhoto } from './recoveredPhoto';

jest.mock('expo-image-picker');
jest.mock('expo-document-picker');
jest.mock('expo-image-manipulator', () => ({
  ImageManipulator: { manipulate: jest.fn() },
  SaveFormat: { JPEG: 'jpeg', PNG: 'png' },
}));
jest.mock('../platform/fileDrop');

/**
 * Small enough that a file of 3 bytes fits and one of 101 doesn't.
 */
const limits: AttachmentLimits = { pending: 0, maxBytes: 100, maxCount: 4 };
const resize = jest.fn();

/**
 * Creates the file as a side effect, so that tests can check later whether it was deleted.
 */
function fileOf(name: string, size = 3): string {
  const file = new File(Paths.cache, name);
  file.write('a'.repeat(size));
  return file.uri;
}
const photo = (fileName: string, own: Partial<ImagePickerAsset> = {}): ImagePickerAsset => ({
  uri: fileOf(fileName),
  fileName,
  width: 100,
  height: 100,
  ...own,
});
/**
 * Longer than 1600 pixels on a side, so it gets scaled where the type allows it.
 */
const large = { width: 4000, height: 3000 };

// Clearing mocks removes their calls but keeps their implementations. `manipulate` is therefore
// set again for each test, which also undoes the one that throws.
beforeEach(() => {
  jest.clearAllMocks();
  // `resize` returns the object it is called on, so `renderAsync` can follow. Saving writes a file
  // named after the format, such as `scaled.jpeg`, whose deletion can be checked.
  jest.mocked(ImageManipulator.manipulate).mockReturnValue({
    resize: resize.mockReturnThis(),
    renderAsync: async () => ({
      saveAsync: async ({ format }: { format: string }) => ({ uri: fileOf(`scaled.${format}`) }),
    }),
  } as never);
});

const names = (files: { name: string }[]) => files.map(({ name }) => name);

test('scales large photos, keeps animated ones, and doesn’t read files beyond the limit', async () => {
  const assets = [
    photo('sea.heic', large),
    photo('plan.png', { width: 1200, height: 5000 }),
    photo('cat.gif', large),
    photo('old.heic'),
    photo('small.jpg', { width: 1600, height: 1600 }),
    photo('late.jpg', large),
  ];
  jest.mocked(launchImageLibraryAsync).mockResolvedValue({ canceled: false, assets });
  const { attachments, skipped } = await pickFromLibrary(limits);
  expect(names(attachments)).toEqual(['sea.jpg', 'plan.png', 'cat.gif', 'small.jpg']);
  expect(attachments[0]).toMatchObject({ mimeType: 'image/jpeg', contentBase64: 'YWFh' });
  // Only the longer side is set: the width for 4000 x 3000, the height for 1200 x 5000.
  // `small.jpg` is exactly 1600 and stays as it is, and `late.jpg` isn't scaled because four files
  // were already accepted.
  expect(resize.mock.calls).toEqual([[{ width: 1600 }], [{ height: 1600 }]]);
  // An original survives only if an attachment uses it as its preview. The scaled photos have
  // previews of their own, and the skipped ones have none.
  const kept = assets.filter(({ uri }) => new File(uri).exists);
  expect(kept.map(({ fileName }) => fileName)).toEqual(['cat.gif', 'small.jpg']);
  // `old.heic` is small, so it isn't converted to JPEG by scaling. It takes up no place, which is
  // why `small.jpg` is still the fourth attachment.
  expect(skipped).toEqual([
    { name: 'old.heic', reason: 'unsupported type' },
    { name: 'late.jpg', reason: 'max 4 attachments' },
  ]);
});

test('attaches a photo unchanged if it can’t be scaled', async () => {
  jest.mocked(ImageManipulator.manipulate).mockImplementation(() => {
    throw new Error('out of memory');
  });
  const assets = [photo('sea.jpg', large)];
  jest.mocked(launchImageLibraryAsync).mockResolvedValue({ canceled: false, assets });
  expect(names((await pickFromLibrary(limits)).attachments)).toEqual(['sea.jpg']);
});

test('requests the permission before using the camera', async () => {
  jest.mocked(requestCameraPermissionsAsync).mockResolvedValue({ granted: false } as never);
  // A refusal resolves with a skipped entry instead of rejecting.
  expect(await takePhoto(limits, { botId: 'b1' })).toEqual({
    attachments: [],
    skipped: [{ name: 'camera', reason: 'permission denied' }],
  });
  expect(launchCameraAsync).not.toHaveBeenCalled();
});

test('recovers a photo for its chat if the app was terminated while the camera was open', async () => {
  jest.mocked(requestCameraPermissionsAsync).mockResolvedValue({ granted: true } as never);
  // The recovered file has no real pixels, so its size comes from here. It is large, and the
  // recovered photo is thus expected to be a scaled copy.
  jest.spyOn(Image, 'getSize').mockResolvedValue(large as never);
  // The mocked file system has its own clock.
  const now = jest.spyOn(Date, 'now');
  // Writes a file and returns its modification time, so that `Date.now()` and the times of the
  // photos can be compared.
  now.mockImplementation(() => new File(fileOf('clock')).modificationTime!);
  const writePhoto = (name: string, content: string) =>
    writeText(['cache', 'ImagePicker', name], content);

  // Here the camera returns normally, so there is nothing to recover, although `earlier.jpeg` was
  // written while it was open.
  jest.mocked(launchCameraAsync).mockImplementation(async () => {
    writePhoto('earlier.jpeg', 'aaa');
    return { canceled: false, assets: [photo('sea.jpg')] };
  });
  await takePhoto(limits, { botId: 'otto' });
  expect(await recoverPhoto()).toBeNull();

  const terminateDuringCamera = async (content: string) => {
    // A promise that never settles stands for the termination: `takePhoto` doesn't get past the
    // camera, and its cleanup doesn't run.
    jest.mocked(launchCameraAsync).mockReturnValue(new Promise(() => {}));
    void takePhoto(limits, { botId: 'otto' });
    // Lets `takePhoto` get through its earlier awaits and open the camera before the photo is
    // written.
    await new Promise((resolve) => setTimeout(resolve));
    writePhoto('taken.jpeg', content);
    return recoverPhoto();
  };
  // An empty file doesn't count as a photo.
  expect(await terminateDuringCamera('')).toBeNull();
  expect(await terminateDuringCamera('aaa')).toEqual({ botId: 'otto' });
  expect(takeIncomingShare()?.files).toEqual([
    { uri: expect.stringMatching(/scaled/), name: 'taken.jpg', mimeType: 'image/jpeg' },
  ]);
  // The photo was handed over above, and must not be offered a second time.
  expect(await recoverPhoto()).toBeNull();
  // `beforeEach` only clears calls, so later tests would otherwise keep this clock.
  now.mockRestore();
});

test('deletes copies of photos a day later, at a start of the app', () => {
  const folder = ['cache', 'ImagePicker'] as const;
  writeText([...folder, 'sea.jpeg'], 'aaa');
  const made = filesBelow(folder)[0]!.changedAt;
  const now = jest.spyOn(Date, 'now');
  // Simulates a start of the app the given number of hours after the file was changed.
  const leftAfter = (hours: number) => {
    now.mockReturnValue(made + hours * 3_600_000);
    forgetOldCopies();
    return filesBelow(folder).length > 0;
  };
  // The order matters, because a deleted file doesn't come back: it has to survive 1 hour before
  // 25 hours remove it.
  expect([leftAfter(1), leftAfter(25)]).toEqual([true, false]);
  now.mockRestore();
});

test("reads a copy of the user's documents, which are never deleted", async () => {
  const remove = jest.spyOn(File.prototype, 'delete');
  // A `function` rather than an arrow, because `this` is the source file. `gone.md` stands for a
  // document that can't be opened, and others arrive as `aaa`.
  const copy = jest.spyOn(File.prototype, 'copy').mockImplementation(async function (
    this: File,
    target,
  ) {
    if (this.uri.endsWith('gone.md')) throw new Error('Permission denied');
    (target as File).write('aaa');
  });
  const assets = ['gone.md', 'notes.md'].map((name) => ({
    name,
    uri: `content://documents/${name}`,
    lastModified: 0,
  }));
  jest.mocked(getDocumentAsync).mockResolvedValue({ canceled: false, assets });
  const { attachments, skipped } = await pickDocuments(limits);
  expect(attachments).toMatchObject([{ name: 'notes.md', contentBase64: 'YWFh' }]);
  expect(skipped).toEqual([{ name: 'gone.md', reason: 'could not read' }]);
  // The targets of the copies are temporary files, and none may be left after reading.
  const copied = copy.mock.calls.map(([target]) => target as File);
  expect(copied.filter(({ exists }) => exists)).toEqual([]);
  // `contexts` holds the file that each `delete` was called on. `pickDocuments` passes the
  // original addresses to its cleanup too, so this checks that those with `content:` are left
  // alone.
  const removed = remove.mock.contexts.map((file) => (file as File).uri);
  expect(removed.filter((uri) => uri.startsWith('content:'))).toEqual([]);
  copy.mockRestore();
});

test('does not read a document that is too large', async () => {
  const read = jest.spyOn(File.prototype, 'base64');
  // `big.pdf` is one byte over `maxBytes`.
  const assets = ['big.pdf', 'notes.md'].map((name) => ({
    name,
    uri: fileOf(name, name === 'big.pdf' ? 101 : 3),
    lastModified: 0,
  }));
  jest.mocked(getDocumentAsync).mockResolvedValue({ canceled: false, assets });
  const { attachments, skipped } = await pickDocuments(limits);
  expect(names(attachments)).toEqual(['notes.md']);
  expect(skipped).toEqual([{ name: 'big.pdf', reason: expect.stringMatching(/^over /) }]);
  // The one read is that of `notes.md`; the size of `big.pdf` is enough to refuse it.
  expect(read).toHaveBeenCalledTimes(1);
  // The picker's copies are deleted.
  expect(assets.filter(({ uri }) => new File(uri).exists)).toEqual([]);
});

// The ending may be in upper case, but a different ending or an empty file is refused.
test.each([
  ['Logo.PNG', 3, true],
  ['logo.jpg', 3, false],
  ['empty.png', 0, false],
])('accepts %s of %d bytes as a logo: %s', async (name, size, isTaken) => {
  const assets = [{ name, uri: fileOf(name, size), lastModified: 0 }];
  jest.mocked(getDocumentAsync).mockResolvedValue({ canceled: false, assets });
  // Turns a rejection into its message, so that one assertion covers both outcomes.
  const logo = await pickBrandPng().catch(({ message }) => message);
  expect(logo).toEqual(
    isTaken
      ? { name, mimeType: 'image/png', contentBase64: 'YWFh' }
      : 'Choose a PNG logo up to 10 MB.',
  );
});

/**
 * Stands in for the native module. It keeps one listener for each event name, so an empty map
 * means that nobody is listening.
 */
const native = {
  setDropTarget: jest.fn(),
  release: jest.fn(async () => {}),
  listeners: new Map<string, (event?: FileDropEvent) => void>(),
  addListener(name: string, listener: (event?: FileDropEvent) => void) {
    native.listeners.set(name, listener);
    return { remove: () => void native.listeners.delete(name) };
  },
};
const startDrop = () => native.listeners.get('onDropStarted')?.();
/**
 * The name is also the address, so the calls of `release` tell which file was released.
 */
const arrive = (name: string) =>
  native.listeners.get('onFilesDropped')?.({ files: [{ name, uri: name }] });

test('passes dropped files to the conversation focused at the time, or to none', () => {
  jest.mocked(fileDropModule).mockReturnValue(native as never);
  const [below, above, later] = [jest.fn(), jest.fn(), jest.fn()];
  const takes = { enabled: true, maxBytes: 5, maxFiles: 2 };
  const first = addDropTarget('below', below);
  const second = addDropTarget('above', above, takes);
  // The last target added determines the limits that the module gets.
  expect(native.setDropTarget).toHaveBeenLastCalledWith(true, 5, 2);

  // This drop belongs to `above`, although `later` is on top when its file arrives.
  startDrop();
  const third = addDropTarget('later', later);
  arrive('a');
  expect(above).toHaveBeenCalledTimes(1);

  // A disabled target on top blocks drops instead of passing them to the one below, so `b` is
  // released.
  third.update({ ...takes, enabled: false });
  startDrop();
  arrive('b');
  third.remove();
  // `above` is on top when this drop starts but gone when `c` arrives. The file is released, not
  // given to `below`.
  startDrop();
  second.remove();
  arrive('c');
  expect(native.release.mock.calls).toEqual([['b'], ['c']]);

  // With no target left the module is disabled, but the listeners stay until `d` has arrived.
  startDrop();
  first.remove();
  expect(native.setDropTarget).toHaveBeenLastCalledWith(false, 10_485_760, 4);
  arrive('d');
  expect(native.listeners.size).toBe(0);
  expect([below, above, later].map(({ mock }) => mock.calls.length)).toEqual([0, 1, 0]);
});

test('deletes dropped files after reading them, and its own copies', async () => {
  jest.mocked(fileDropModule).mockReturnValue(native as never);
  // The 5000 bytes exceed the limit but belong to the original, and the scaled copy is what gets
  // attached. The other three each fail for a different cause: a missing file, no address, and an
  // unknown type.
  const dropped = [
    { name: 'sea.jpg', uri: fileOf('sea.jpg'), size: 5000, ...large },
    { name: 'gone.txt', uri: 'file:///gone.txt', size: 3 },
    { name: 'nowhere.txt' },
    { name: 'odd.xyz', uri: fileOf('odd.xyz') },
  ];
  const result = await readDroppedFiles(dropped, limits, ['fifth.txt']);
  expect(result.attachments).toMatchObject([
    { name: 'sea.jpg', previewUri: 'data:image/jpeg;base64,YWFh' },
  ]);
  expect(result.skipped).toEqual([
    { name: 'fifth.txt', reason: 'max 4 attachments' },
    { name: 'gone.txt', reason: 'permission denied' },
    { name: 'nowhere.txt', reason: 'permission denied' },
    { name: 'odd.xyz', reason: 'unsupported type' },
  ]);
  // Three of the four files have an address to release, whether they were attached or not.
  expect(native.release).toHaveBeenCalledTimes(3);
  expect(new File(Paths.cache, 'scaled.jpeg').exists).toBe(false);
});
