/*
 * Tests the artifact cache against an emulated disk, with the server calls and the image measuring
 * mocked. Each test starts with an empty disk and a new session token, and then counts downloads
 * and files to tell whether the cache was used. The last tests interrupt the work at one step
 * after another, by stopping writes or by changing the session, to show that no partial or
 * outdated file is accepted.
 */
import { Image } from 'react-native';

import { deleteAll, fileExists, filesBelow, writeText } from '../platform/deviceFiles';
import type { FilePath } from '../platform/filePath';
import { emptyDisk, stopAtEveryWrite } from '../platform/testing/failingDisk';
import { rpc } from '../server/procedureCall';
import { publishApiBase } from '../session/serverAddress';
import {
  clearSessionToken,
  currentSessionGeneration,
  saveSessionToken,
  saveVerifiedIntegrationsScope,
} from '../session/sessionToken';
import { selectSpace } from '../session/spaceSelection';
import {
  cacheMobileArtifact,
  forgetArtifactFiles,
  imageArtifactPreview,
  imageArtifactUri,
  keepSentPicture,
  knownImagePreview,
  needsImageDownload,
  writeArtifactCacheFile,
} from './artifactCache';
import { shareLocalFile } from './shareArtifact';

jest.mock('../platform/shareFile', () => ({ canShareFiles: async () => true, shareFile() {} }));
jest.mock('../server/procedureCall', () => ({ rpc: jest.fn() }));
const mockedRpc = jest.mocked(rpc as (name: string, input?: object) => Promise<unknown>);
/**
 * Leaves out calls of "me", which the cache may make to find the user ID.
 */
const downloads = () => mockedRpc.mock.calls.filter(([name]) => name === 'artifacts/get').length;

const target = { botId: 'b7' };
const picture = () => imageArtifactPreview(target, 'x9', 'image/png');
const cachedFiles = () => filesBelow(['cache', 'artifact-previews']);

beforeEach(async () => {
  emptyDisk();
  mockedRpc.mockReset();
  mockedRpc.mockImplementation(async (name) =>
    name === 'me' ? { userId: 'u:1', spaceId: 's1' } : { contentBase64: btoa('picture') },
  );
  jest
    .spyOn(Image, 'getSize')
    .mockImplementation((_uri, report) => Promise.resolve().then(() => report?.(40, 20)) as never);
  publishApiBase('https://one.example');
  // A new token makes the cache open a new scope, so promises kept in the module by an earlier
  // test aren't reused.
  await saveSessionToken(`token ${Math.random()}`);
  await selectSpace('s1');
});

test('views of a picture share one download, and another one if the system deletes the file', async () => {
  const [first, second] = await Promise.all([picture(), picture()]);
  expect(first).toEqual({ uri: first.uri, size: { width: 40, height: 20 } });
  expect(second).toEqual(first);
  expect(downloads()).toBe(1);
  // Skips the two folders of the cache and the session folder, whose name differs with each random
  // token.
  const [file] = cachedFiles().map(({ path }) => path.slice(3).join('/'));
  expect(file).toBe(
    'endpoint-https%3A%2F%2Fone.example/user-u%3A1/target-bot%3Ab7/artifact-x9/mime-image%2Fpng/x9.png',
  );

  // The scope still holds the finished promise for this file. Both calls below find the file
  // missing, yet share one renewed download, which makes two in all.
  deleteAll(['cache', 'artifact-previews']);
  const again = imageArtifactUri(target, 'x9', 'image/png');
  expect(await Promise.all([again, picture()])).toEqual([first.uri, first]);
  expect(downloads()).toBe(2);
});

test('a picture needs no other download while the first one is running', async () => {
  const needsDownload = () => needsImageDownload(target, 'x9', 'image/png');
  expect(await needsDownload()).toBe(true);
  let finish = (_file: object) => {};
  // The first check has already opened the scope, including any call of "me", so this single
  // answer goes to the download.
  mockedRpc.mockReturnValueOnce(new Promise((resolve) => (finish = resolve)));
  const shown = picture();
  // Both calls wait for the same scope and `picture` came first, so its key is already registered
  // when the check looks for it.
  expect(await needsDownload()).toBe(false);
  finish({ contentBase64: btoa('picture') });
  await shown;
  expect(downloads()).toBe(1);
});

test('at the end of a session, no file or picture of a chat remains', async () => {
  await picture();
  const file = await cacheMobileArtifact(target, 'x9', 'image/png');
  await shareLocalFile(file, 'image/png', 'Plan');
  writeArtifactCacheFile('x9', 'image/png', btoa('picture'));
  // The cached picture, its key file, the copy for sharing and the copy for a screen. The second
  // request for x9 reuses the cached file.
  expect(filesBelow(['cache'])).toHaveLength(4);
  forgetArtifactFiles();
  expect(filesBelow(['cache'])).toEqual([]);
  expect(knownImagePreview(target, 'x9', 'image/png')).toBeUndefined();
});

test('shows a sent picture without a download', async () => {
  await keepSentPicture(target, 'x9', 'image/png', btoa('picture'));
  const known = knownImagePreview(target, 'x9', 'image/png');
  expect(known?.uri).toMatch(/x9\.png$/);
  expect(await picture()).toEqual(known);
  expect(downloads()).toBe(0);
});

test('opens a cached file while offline, even if another space is selected', async () => {
  await cacheMobileArtifact(target, 'x9', 'audio/mp4');
  const scope = { apiBase: 'https://one.example', userId: 'u:1', spaceId: 's1', selectionId: 's1' };
  // Stores the user ID, so that the scope opened for s2 needs no call of "me". The folder has no
  // part for the space, so the file is found there too.
  await saveVerifiedIntegrationsScope(currentSessionGeneration(), scope);
  await selectSpace('s2');
  mockedRpc.mockRejectedValue(new Error('Offline'));
  expect(fileExists(await cacheMobileArtifact(target, 'x9', 'audio/mp4'))).toBe(true);
  await expect(cacheMobileArtifact(target, 'other', 'audio/mp4')).rejects.toThrow('Offline');
});

test('does not use a file after an interrupted write', async () => {
  let file: FilePath;
  await stopAtEveryWrite({
    work: async () => {
      file = await cacheMobileArtifact(target, 'x9', 'image/png');
    },
    check: async (finished) => {
      // Clears the counted calls but keeps the mocked answers. `cacheMobileArtifact` looks at the
      // disk each time, so the count shows whether the file there was accepted.
      mockedRpc.mockClear();
      await cacheMobileArtifact(target, 'x9', 'image/png');
      expect(downloads()).toBe(finished ? 0 : 1);
    },
  });
  // A key file that was cut off can't be parsed, so it counts as missing and the file is
  // downloaded again.
  writeText([...file!.slice(0, -1), 'x9.png.json'] as unknown as FilePath, '{"key":');
  await cacheMobileArtifact(target, 'x9', 'image/png');
  expect(downloads()).toBe(1);
});

test.each([
  ['a sign-out', () => clearSessionToken()],
  ['another server', async () => publishApiBase('https://other.example')],
  ['another space', () => selectSpace('s2')],
])(
  'after %s at any step, writes no file and returns no outdated picture',
  async (_name, change) => {
    const measure = jest.mocked(Image.getSize);
    let outcome = '';
    let waits = 0;
    // Each round lets the work run one microtask longer before the change, starting with none,
    // until the picture is done before the change can stop it.
    for (; outcome !== 'shown'; waits += 1) {
      emptyDisk();
      publishApiBase('https://one.example');
      await saveSessionToken(`token ${waits}`);
      await selectSpace('s1');
      measure.mockClear();

      // Turning both results into strings also handles a rejection that comes before `pending` is
      // awaited.
      const pending = picture().then(
        () => 'shown',
        () => 'rejected',
      );
      for (let wait = 0; wait < waits; wait += 1) await Promise.resolve();
      const written = cachedFiles().length;
      const wasMeasured = measure.mock.calls.length > 0;
      await change();
      outcome = await pending;
      // What was written before the change may stay, but nothing may be added after it.
      expect(cachedFiles()).toHaveLength(written);
      // Measuring is the last step.
      if (!wasMeasured) expect(outcome).toBe('rejected');
    }
    // Guards the test itself: if the loop ended after a few rounds, it would have covered few of
    // the steps.
    expect(waits).toBeGreaterThan(20);
  },
);
