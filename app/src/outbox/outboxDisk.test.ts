/*
 * Runs the outbox store against a test disk that is emptied before each test. The usual path is to
 * admit a message, which writes its attachment folder, then save the list, load it again and
 * hydrate the contents. Other tests write to the disk past the store, to create invalid records, a
 * damaged list, a nearly full folder or an outbox in the older location.
 */
import * as files from '../platform/deviceFiles';
import type { FilePath } from '../platform/filePath';
import { emptyDisk, stopAtEveryWrite } from '../platform/testing/failingDisk';
import { OUTBOX_MAX_BYTES, outboxDisk } from './outboxDisk';
import { aPayload, SCOPE } from './testing/outboxStory';
import type { UnsentSend } from './unsentSend';

const FOLDER: FilePath = ['documents', 'outbox'];
const OLDER: FilePath = ['cache', 'outbox'];
/**
 * Has to match the list name in outboxDisk.ts, since the tests write and move this file directly.
 */
const LIST = 'sends-v4.json';

beforeEach(emptyDisk);

const anEntry = (clientNonce: string, contents = ['aGk=']): UnsentSend => ({
  ...SCOPE,
  payload: aPayload({ text: clientNonce, files: contents, routines: [] }),
  clientNonce,
  spaceId: 'space-home',
  artifactIds: new Map(),
  state: 'queued',
});
/**
 * The assertion hides the null that is returned for a full outbox or an existing folder, so a
 * nonce can be admitted only once per test.
 */
const admit = (entry: UnsentSend) => outboxDisk.admit(entry)!;
const noncesOf = (entries: UnsentSend[]) => entries.map(({ clientNonce }) => clientNonce);
const load = () => outboxDisk.load(SCOPE);
const contentsOf = async (entry: UnsentSend) =>
  (await outboxDisk.hydrate(entry)).payload.attachments.map(({ contentBase64 }) => contentBase64);

test('restores a message with its attachments and unknown properties of later versions', async () => {
  const entry = anEntry('one', ['/+8A', 'aGk=']);
  entry.payload.attachments[1]!.mimeType = 'image/png';
  // A pending message has to come back as queued, and the property that the schema doesn't name
  // has to survive.
  const admitted = { ...admit(entry), state: 'pending' as const, later: { version: 7 } };
  outboxDisk.save([admitted]);

  const [loaded] = load();
  // admit has already emptied the contents and added the preview URI, so its result can be
  // compared with the loaded entry.
  expect(loaded).toEqual({ ...admitted, state: 'queued' });
  const [text, picture] = loaded!.payload.attachments;
  expect([text, picture]).toMatchObject([{ contentBase64: '' }, { contentBase64: '' }]);
  expect([text!.previewUri, picture!.previewUri]).toEqual([
    undefined,
    files.fileAddress([...FOLDER, 'one', '1']),
  ]);
  expect(await contentsOf(loaded!)).toEqual(['/+8A', 'aGk=']);

  outboxDisk.forget('one');
  await expect(contentsOf(loaded!)).rejects.toThrow('ATTACHMENT_UNAVAILABLE');
  // With an artifact ID for each attachment, hydrate needs no files and returns the empty contents
  // as they are.
  const known = {
    ...loaded!,
    artifactIds: new Map(entry.payload.attachments.map(({ id }) => [id, 'a'])),
  };
  expect(await contentsOf(known)).toEqual(['', '']);
});

test('skips invalid messages and deletes their files', () => {
  // Each row spoils a copy of the good entry. Only other-user gets a folder below, so it is the
  // one that reaches the scope check and fails there.
  const strange: [string, object][] = [
    ['../cache', {}],
    ['gone', { state: 'pending' }],
    ['other-user', { userId: 'user-otto' }],
    ['other-session', { cacheSession: 'session-0' }],
    ['no-plan', { payload: { ...anEntry('x').payload, plan: null } }],
    ['no-attachment', { payload: { ...anEntry('x').payload, attachments: [null] } }],
  ];
  const good = admit(anEntry('good'));
  const list = [...strange.map(([nonce, own]) => ({ ...good, clientNonce: nonce, ...own })), good];
  // Bypasses save, which would turn the pending state into queued. The empty array replaces the
  // Map, which JSON would write as an object that the schema rejects.
  files.writeText(
    [...FOLDER, LIST],
    JSON.stringify(list.map((entry) => ({ ...entry, artifactIds: [] }))),
  );
  files.writeText([...FOLDER, 'other-user', '0'], 'x');
  expect(noncesOf(load())).toEqual(['good']);
  expect(files.namesIn(FOLDER).sort()).toEqual(['good', LIST]);
});

test('restores the previous list if the current one is damaged', () => {
  outboxDisk.save([admit(anEntry('one'))]);
  // Leaves the good list only as the .bak copy, next to a current list that is cut off and can't
  // be parsed.
  files.moveFile([...FOLDER, LIST], [...FOLDER, `${LIST}.bak`]);
  files.writeText([...FOLDER, LIST], '[{"payload":');
  expect(noncesOf(load())).toEqual(['one']);
});

test('limits the total size', () => {
  // Leaves 1200 bytes. The 1600 Base64 characters below count as exactly 1200, so the JSON of the
  // message exceeds the limit.
  files.writeText([...FOLDER, 'rest', '0'], ' '.repeat(OUTBOX_MAX_BYTES - 1200));
  expect(outboxDisk.admit(anEntry('large', ['A'.repeat(1600)]))).toBeNull();
  const entry = admit(anEntry('small'));
  expect(entry).not.toBeNull();
  // The error text alone would fill the remaining 1200 bytes, so the list no longer fits.
  expect(() => outboxDisk.save([{ ...entry, error: ' '.repeat(1200) }])).toThrow('UNAVAILABLE');
});

describe('the outbox of an earlier version', () => {
  const before = () => {
    outboxDisk.save([admit(anEntry('one')), admit(anEntry('two', ['/+8A']))]);
    files.copyAll(FOLDER, OLDER);
    files.deleteAll(FOLDER);
  };

  test('is moved completely, wherever the app is terminated', () =>
    stopAtEveryWrite({
      before,
      work: load,
      async check() {
        // Loads once more, as the next start would, and has to complete a move that was
        // interrupted.
        const entries = load();
        expect(noncesOf(entries)).toEqual(['one', 'two']);
        expect(await contentsOf(entries[1]!)).toEqual(['/+8A']);
        expect(files.folderExists(OLDER)).toBe(false);
        // Later changes are not overwritten by the old outbox.
        outboxDisk.save([]);
        expect(load()).toEqual([]);
        expect(files.namesIn(['documents'])).toEqual(['outbox']);
      },
    }));

  test('is not restored after the session has ended, even if it can’t be deleted', () => {
    before();
    // Taken before the spy replaces it, so that the mock can still delete outside the cache
    // folder.
    const { deleteAll } = files;
    const locked = jest.spyOn(files, 'deleteAll').mockImplementation((path) => {
      if (path[0] === 'cache') throw new Error('Locked');
      deleteAll(path);
    });
    outboxDisk.clear();
    // The locked folder still holds both messages here, but they belong to the ended session.
    expect(load()).toEqual([]);
    locked.mockRestore();
    expect(load()).toEqual([]);
    expect(files.namesIn(['cache'])).toEqual([]);
  });
});
