import * as files from '../platform/deviceFiles';
import type { FilePath } from '../platform/filePath';
import { emptyDisk, stopAtEveryWrite } from '../platform/testing/failingDisk';
import { OUTBOX_MAX_BYTES, outboxDisk } from './outboxDisk';
import { aPayload, SCOPE } from './testing/outboxStory';
import type { UnsentSend } from './unsentSend';

const FOLDER: FilePath = ['documents', 'outbox'];
const OLDER: FilePath = ['cache', 'outbox'];
const LIST = 'sends-v4.json';

beforeEach(emptyDisk);

const anEntry = (clientNonce: string, contents = ['aGk=']): UnsentSend => ({
  ...SCOPE,
  payload: aPayload({ text: clientNonce, files: contents, routines: [] }),
  clientNonce,
  artifactIds: new Map(),
  state: 'queued',
});
const admit = (entry: UnsentSend) => outboxDisk.admit(entry)!;
const noncesOf = (entries: UnsentSend[]) => entries.map(({ clientNonce }) => clientNonce);
const load = () => outboxDisk.load(SCOPE);
const contentsOf = async (entry: UnsentSend) =>
  (await outboxDisk.hydrate(entry)).payload.attachments.map(({ contentBase64 }) => contentBase64);

test('a message comes back with its attachments, and with what a later version knows of it', async () => {
  const entry = anEntry('one', ['/+8A', 'aGk=']);
  entry.payload.attachments[1]!.mimeType = 'image/png';
  const admitted = { ...admit(entry), state: 'pending' as const, later: { version: 7 } };
  outboxDisk.save([admitted]);

  const [loaded] = load();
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
  const known = {
    ...loaded!,
    artifactIds: new Map(entry.payload.attachments.map(({ id }) => [id, 'a'])),
  };
  expect(await contentsOf(known)).toEqual(['', '']);
});

test('damaged and foreign messages are left out alone, and their files deleted', () => {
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
  files.writeText(
    [...FOLDER, LIST],
    JSON.stringify(list.map((entry) => ({ ...entry, artifactIds: [] }))),
  );
  files.writeText([...FOLDER, 'other-user', '0'], 'x');
  expect(noncesOf(load())).toEqual(['good']);
  expect(files.namesIn(FOLDER).sort()).toEqual(['good', LIST]);
});

test('a damaged list gives way to the one before it', () => {
  outboxDisk.save([admit(anEntry('one'))]);
  files.moveFile([...FOLDER, LIST], [...FOLDER, `${LIST}.bak`]);
  files.writeText([...FOLDER, LIST], '[{"payload":');
  expect(noncesOf(load())).toEqual(['one']);
});

test('the room is limited', () => {
  files.writeText([...FOLDER, 'rest', '0'], ' '.repeat(OUTBOX_MAX_BYTES - 1200));
  expect(outboxDisk.admit(anEntry('large', ['A'.repeat(1600)]))).toBeNull();
  const entry = admit(anEntry('small'));
  expect(entry).not.toBeNull();
  expect(() => outboxDisk.save([{ ...entry, error: ' '.repeat(1200) }])).toThrow('UNAVAILABLE');
});

describe('an older outbox', () => {
  const before = () => {
    outboxDisk.save([admit(anEntry('one')), admit(anEntry('two', ['/+8A']))]);
    files.copyAll(FOLDER, OLDER);
    files.deleteAll(FOLDER);
  };

  test('is moved over whole, wherever the app is stopped', () =>
    stopAtEveryWrite({
      before,
      work: load,
      async check() {
        const entries = load();
        expect(noncesOf(entries)).toEqual(['one', 'two']);
        expect(await contentsOf(entries[1]!)).toEqual(['/+8A']);
        expect(files.folderExists(OLDER)).toBe(false);
        // What is sent from now on does not come back from there.
        outboxDisk.save([]);
        expect(load()).toEqual([]);
        expect(files.namesIn(['documents'])).toEqual(['outbox']);
      },
    }));

  test('that can’t be deleted does not come back after the end of its session', () => {
    before();
    const { deleteAll } = files;
    const locked = jest.spyOn(files, 'deleteAll').mockImplementation((path) => {
      if (path[0] === 'cache') throw new Error('Locked');
      deleteAll(path);
    });
    outboxDisk.clear();
    expect(load()).toEqual([]);
    locked.mockRestore();
    expect(load()).toEqual([]);
    expect(files.namesIn(['cache'])).toEqual([]);
  });
});
