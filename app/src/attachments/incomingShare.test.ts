/*
 * Runs the real share store with only `expo-sharing` and `expo-application` mocked. Payloads go in
 * through `getSharedPayloads`, are filtered and named by the platform code, and are read back with
 * `getIncomingShare`. The pending share, its generation and its expiry timer are module state, so
 * the tests share them and each one has to end with an empty store. Fake timers drive both the
 * expiry and `Date.now()`.
 */
import { applicationId } from 'expo-application';
import { File, Paths } from 'expo-file-system';
import {
  clearSharedPayloads,
  getResolvedSharedPayloadsAsync,
  getSharedPayloads,
  type SharePayload,
} from 'expo-sharing';

import { namesIn, readText } from '../platform/deviceFiles';
import {
  getIncomingShare,
  readIncomingShareFile,
  receiveIncomingShare,
  retryIncomingShare,
  sharePreview,
  takeIncomingShare,
} from './incomingShare';

jest.mock('expo-application', () => ({ applicationId: 'com.wemblix.app' }));
// By default no names are resolved, so files keep the name derived from their URI.
jest.mock('expo-sharing', () => ({
  getSharedPayloads: jest.fn(),
  getResolvedSharedPayloadsAsync: jest.fn(async () => []),
  clearSharedPayloads: jest.fn(),
}));

const text = (value: string): SharePayload => ({
  value,
  shareType: 'text',
  mimeType: 'text/plain',
});
const file = (value: string, mimeType = 'application/pdf'): SharePayload => ({
  value,
  shareType: mimeType.startsWith('image/') ? 'image' : 'file',
  mimeType,
});

function receive(...payloads: SharePayload[]) {
  jest.mocked(getSharedPayloads).mockReturnValue(payloads);
  receiveIncomingShare(true, false);
  return getIncomingShare();
}

beforeEach(() => jest.useFakeTimers());
// Taking the share also clears its expiry timer, so this must happen while the fake timers that
// created it are still installed.
afterEach(() => {
  takeIncomingShare();
  jest.useRealTimers();
});

test('joins texts and links, and treats a text file as a file', () => {
  const share = receive(
    text(' Look '),
    text(' '),
    { ...text('https://a.example'), shareType: 'url' },
    {
      value: 'content://media/notes%20of%20May.csv',
      shareType: 'text',
      mimeType: 'text/csv',
    },
  );
  // ' Look ' is trimmed, and ' ' becomes empty and is dropped, so it leaves no blank line between
  // the other two.
  expect(share?.text).toBe('Look\nhttps://a.example');
  expect(share?.files).toEqual([
    { uri: 'content://media/notes%20of%20May.csv', name: 'notes of May.csv', mimeType: 'text/csv' },
  ]);
  // Nothing remains after trimming, so null is stored and the previous share is gone too.
  expect(receive(text(' '))).toBeNull();
});

const FOLDER = `/data/user/0/${applicationId}`;
const PROVIDER = `${applicationId}.SharingFileProvider`;
// The app's own data must be refused however its address is spelled: with a tab, `..`, a user
// prefix, double encoding (`%252e` becomes `%2e`, then `.`) or a permitted folder that appears
// only in the query. The last row shows that the app's id in a mere file name is no reason to
// refuse.
test.each([
  [`file://${FOLDER}/files/outbox/sends.json`, false],
  [`file://${FOLDER.replace('wemblix', 'wem\tblix')}/files/outbox/sends.json`, false],
  [`file://${FOLDER}/cache/artifact-shares/../../files/outbox/sends.json`, false],
  ['file:///proc/self/fd/42', false],
  ['file:///dev/./fd/42', false],
  [`content://${PROVIDER}/expo_files/outbox%2Fsends.json`, false],
  [`content://0@${PROVIDER.replace('.app', '%252eapp')}/expo_files/outbox/sends.json`, false],
  [`content://${PROVIDER}/expo_files/outbox/sends.json?/cache/artifact-shares/`, false],
  [`content://${PROVIDER}/cached_expo_files/artifact-shares/a1/Offer.pdf`, true],
  [`content://gallery/Pictures/Screenshot_${applicationId}.png`, true],
])('another app shares %s: attached %s', (uri, isAttached) => {
  // The text keeps the share from being empty. Without it, a refused file would give null instead
  // of an empty list.
  expect(receive(text('Hi'), file(uri))?.files).toHaveLength(isAttached ? 1 : 0);
});

test('a share expires after five minutes, and can be retried unless a newer one exists', () => {
  const share = receive(text('first'))!;
  jest.advanceTimersByTime(299_000);
  expect(takeIncomingShare()).toBe(share);
  expect(clearSharedPayloads).toHaveBeenCalled();
  expect(takeIncomingShare()).toBeNull();
  // A retry keeps the original `arrivedAt`, so only 1 of the 300 seconds is left.
  retryIncomingShare(share);
  expect(getIncomingShare()).toBe(share);
  jest.advanceTimersByTime(1000);
  expect(getIncomingShare()).toBeNull();

  const second = receive(text('second'))!;
  takeIncomingShare();
  receive(text('third'));
  // The third share raised the generation, so the second no longer counts as current.
  retryIncomingShare(second);
  expect(getIncomingShare()?.text).toBe('third');
  // The app starts for another reason.
  receiveIncomingShare(false, true);
  expect(getIncomingShare()).toBeNull();
});

test('reads a shared file from a temporary copy', async () => {
  const shared = new File(Paths.document, 'from outside.txt');
  shared.create();
  shared.write('Hello');
  const read = jest.fn(async (copy) => readText(copy));
  // 'Hello' has 5 bytes, so a limit of 4 is exceeded before any copy is made, while a limit of 5
  // still fits.
  expect(await readIncomingShareFile(shared.uri, 4, read)).toBeNull();
  expect(read).not.toHaveBeenCalled();
  expect(await readIncomingShareFile(shared.uri, 5, read)).toBe('Hello');
  // expo-file-system copies a stream as an empty file.
  jest
    .spyOn(File.prototype, 'copy')
    .mockImplementationOnce(async (copy) => void (copy as File).write(''));
  expect(await readIncomingShareFile(shared.uri, 5, read)).toBe('Hello');
  read.mockRejectedValueOnce(new Error('Unreadable'));
  await expect(readIncomingShareFile(shared.uri, 5, read)).rejects.toThrow('Unreadable');
  // Copies must be deleted after a failed read as well as after a successful one.
  expect(namesIn(['cache'])).toEqual([]);
});

test('uses the original names of files, unless private files are shared too', async () => {
  // The name has no dot. If every name had one, the original names would not be looked up.
  const shared = new File(Paths.document, '1000000033');
  shared.write('Hello');
  const named = [{ ...file(shared.uri), originalName: 'Offer.pdf' }];
  jest.mocked(getResolvedSharedPayloadsAsync).mockResolvedValue(named as never);
  const names = async () => {
    // Advancing by zero lets the pending promises settle without aging the share.
    await jest.advanceTimersByTimeAsync(0);
    return getIncomingShare()?.files.map(({ name }) => name);
  };
  receive(file(shared.uri));
  expect(await names()).toEqual(['Offer.pdf']);
  // Resolving a name would copy the file, or send a request to a web address.
  jest.mocked(getResolvedSharedPayloadsAsync).mockClear();
  for (const other of [
    file(`file://${FOLDER}/files/outbox/sends.json`),
    text('https://a.example'),
  ]) {
    receive(file(shared.uri), other);
    expect(await names()).toEqual(['1000000033']);
  }
  expect(getResolvedSharedPayloadsAsync).not.toHaveBeenCalled();
});

test('the preview has up to four images, and the name of a single file', () => {
  const images = Array.from({ length: 6 }, (_, index) =>
    file(`content://media/${index}`, 'image/png'),
  );
  const pdf = file('content://media/a.pdf');
  const preview = sharePreview(receive(...images, pdf)!);
  expect(preview).toMatchObject({ extraImages: 2, fileCount: 1, fileName: 'a.pdf' });
  expect(preview.images).toHaveLength(4);
  // The same file shared twice counts as two, so no single name is given.
  expect(sharePreview(receive(pdf, pdf)!)).toMatchObject({ fileCount: 2, fileName: undefined });
});
