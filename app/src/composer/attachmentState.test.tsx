/*
 * Runs the attachment hook and the share import together, as a screen does, with mocked pickers
 * and shared content. Some pickers return promises that a test settles by hand, so that screens
 * can close, open or receive another share in between. Open files and the incoming share live
 * outside the hook, so the tests unmount and reopen screens to see what is kept and for which
 * conversation. Storage is not mocked, which lets a reopened screen read its files from the
 * simulated disk.
 */
import { act, renderHook } from '@testing-library/react-native';
import type { AttachmentPickResult, PickedAttachment } from '@wemblix/client/attachments';
import { ATTACHMENT_MAX_BYTES, ATTACHMENT_MAX_COUNT } from '@wemblix/schema/artifacts';
import { createRef } from 'react';

import {
  pickDocuments,
  pickFromLibrary,
  readSharedFiles,
  takePhoto,
} from '../attachments/filePickers';
import {
  assignIncomingShare,
  getIncomingShare,
  receiveIncomingShare,
} from '../attachments/incomingShare';
import { readSharedContent } from '../platform/sharedContent';
import { emptyDisk } from '../platform/testing/failingDisk';
import { noteServerAnswer, noteServerUnreachable } from '../server/reachability';
import { registerUserCache } from '../session/sessionHooks';
import { clearSessionToken } from '../session/sessionToken';
import { forgetAttachedFiles } from './attachedFiles';
import { type UploadConfig, useThreadAttachments } from './attachmentState';
import { composerDraftScope } from './composerDrafts';
import { useIncomingShareImport } from './shareImport';
import type { ComposerHandle } from './threadComposer';

jest.mock('expo-router', () => ({
  useFocusEffect: jest.fn(),
  useNavigation: () => navigation,
}));
// Mocked without a factory, so each picker returns undefined until a test gives it a result.
jest.mock('../attachments/filePickers');
jest.mock('../platform/sharedContent');
/**
 * A single object, so its identity stays the same between renders.
 */
const navigation = { isFocused: () => true };

const file = (name: string, mimeType = 'image/png'): PickedAttachment => ({
  id: name,
  name,
  mimeType,
  contentBase64: '',
});
/**
 * The result of a picker that skipped nothing. The files have no thread key yet: `addAttachments`
 * adds it.
 */
const picked = (...attachments: PickedAttachment[]): AttachmentPickResult => ({
  attachments,
  skipped: [],
});
const names = (files: readonly PickedAttachment[]) => files.map(({ name }) => name).join();

const limits = { maxUploadSizeBytes: 100, maxAttachmentsPerMessage: 2 };
/**
 * Shared by all screens, so `insert` records the text of every import, whichever conversation is
 * open.
 */
const composerRef = createRef<ComposerHandle>();
const insert = jest.fn();
composerRef.current = { insert } as unknown as ComposerHandle;

interface Screen {
  botId: string;
  readOnly?: boolean;
  /** Null until loaded. */
  me?: UploadConfig | null;
}
/** Uses attachments like the screen of a conversation. */
function useScreen({ botId, readOnly = false, me = limits }: Screen) {
  const draftScope = composerDraftScope('ada', botId);
  const attachments = useThreadAttachments({ botId }, draftScope, readOnly, me);
  useIncomingShareImport({
    attachments,
    composerRef,
    draftScope,
    readOnly,
    threadKey: botId,
    uploadConfig: me,
  });
  return attachments;
}
/**
 * Each call is a new screen. Two screens with the same bot share one store as long as its files
 * are held in memory.
 */
const open = (screen: Screen) => renderHook(useScreen, { initialProps: screen });

/** Mocks a picker that stays open until the returned function is called. */
function openPicker<Result>(picker: (...input: never[]) => Promise<Result>) {
  // Replaced right away, since a promise runs its callback synchronously. The returned function
  // can therefore be called at any time.
  let close = (_: Result) => {};
  const result = new Promise<Result>((resolve) => {
    close = resolve;
  });
  // Applies to the next call only, so the picker must be opened after this and before another
  // result is queued for it.
  jest.mocked(picker).mockReturnValueOnce(result as never);
  return async (picks: Result) => act(async () => close(picks));
}

beforeEach(() => {
  // Forgets recorded calls, but not results that are still queued. A test should use up those it
  // queues.
  jest.clearAllMocks();
  emptyDisk();
});
// Clears the disk along with the other data of a user. Otherwise the last screen of the test that
// changes the user would read the stored file again.
registerUserCache(forgetAttachedFiles);

test('attaches files up to the limit when the picker closes, and reports the others', async () => {
  const { result } = await open({ botId: 'mira' });
  const closeLibrary = openPicker(pickFromLibrary);
  await act(() => result.current.attachFrom('library'));
  expect(pickFromLibrary).toHaveBeenCalledWith(
    expect.objectContaining({ pending: 0, maxBytes: 100, maxCount: 2 }),
  );
  const closeDocuments = openPicker(pickDocuments);
  await act(() => result.current.attachFrom('file'));
  // The picker that was opened last closes first. File a takes one of two places, which leaves
  // room for 2 - 1 = 1 file: b is attached and c is reported, although both pickers were opened
  // with `pending: 0`.
  await closeDocuments(picked(file('a')));
  await closeLibrary(picked(file('b'), file('c')));
  expect(names(result.current.activePendingAttachments)).toBe('a,b');
  expect(result.current.attachmentNotice).toBe('Skipped c (max 2 attachments)');
});

test('keeps files for their conversation until the user changes', async () => {
  const first = await open({ botId: 'mira' });
  const close = openPicker(pickFromLibrary);
  await act(() => first.result.current.attachFrom('library'));
  // The open picker still holds the files of mira, so its result goes to that store and not to the
  // screen that is open by then.
  await first.unmount();
  const other = await open({ botId: 'otto' });
  await close(picked(file('a')));
  expect(other.result.current.pendingAttachments).toEqual([]);

  // Nothing used the files after the picker closed, so they were stored and dropped from memory.
  // This screen reads them from the disk.
  const again = await open({ botId: 'mira' });
  expect(names(again.result.current.activePendingAttachments)).toBe('a');
  // The screen closes after the change.
  await clearSessionToken();
  // Closing a screen saves its files. This must not write those of the previous user back to the
  // disk.
  await again.unmount();
  const { result } = await open({ botId: 'mira' });
  expect(result.current.pendingAttachments).toEqual([]);
});

test('attaches a single file of the requested type', async () => {
  const { result } = await open({ botId: 'mira' });
  jest.mocked(pickDocuments).mockResolvedValueOnce(picked(file('a.pdf', 'application/pdf')));
  // The part before the slash is compared: "application" is not in the list, so the file is
  // skipped and nothing is added, which gives false.
  expect(await act(() => result.current.pickCreativeFile(['image']))).toBe(false);
  // One more than the 0 pending files, although the limit of 2 would allow more.
  expect(pickDocuments).toHaveBeenCalledWith(expect.objectContaining({ maxCount: 1 }));
  expect(result.current.attachmentNotice).toBe('Skipped a.pdf (unsupported type)');
  jest.mocked(pickDocuments).mockResolvedValueOnce(picked(file('a.png')));
  expect(await act(() => result.current.pickCreativeFile(['image']))).toBe(true);
  // Each result replaces the notice, so a pick without skipped files removes the previous one.
  expect(result.current.attachmentNotice).toBeNull();
});

test.each([
  ['read', () => Promise.resolve(picked(file('a')))],
  ['unreadable', () => Promise.reject(new Error('Unreadable'))],
])(
  'reports that it reads chosen files until they are %s, but not an open picker',
  async (_, end) => {
    const { result } = await open({ botId: 'mira' });
    let finish = () => {};
    jest.mocked(takePhoto).mockReturnValueOnce(
      new Promise((resolve) => {
        // Calls `end` only now, so that the rejected promise doesn't exist before something
        // handles it. Resolving with it rejects the outer promise.
        finish = () => resolve(end());
      }),
    );
    await act(() => result.current.attachFrom('camera'));
    expect(result.current.readingFiles).toBe(false);
    // The mocked picker doesn't report that files were chosen, so the test calls the callback it
    // was given.
    const [options] = jest.mocked(takePhoto).mock.lastCall as unknown as [{ onChosen(): void }];
    await act(() => options.onChosen());
    expect(result.current.readingFiles).toBe(true);
    await act(async () => finish());
    // The count must also go down after an error, or the screen would show forever that it reads
    // files.
    expect(result.current.readingFiles).toBe(false);
  },
);

const shared = { uri: 'content://a', name: 'a', mimeType: 'image/png' };
function share(text: string) {
  jest.mocked(readSharedContent).mockReturnValue({ texts: [text], files: [shared] });
  receiveIncomingShare(true, false);
}

test('imports a share, and keeps files that could not be read for a retry', async () => {
  share('Look');
  assignIncomingShare('mira');
  const archived = await open({ botId: 'mira', readOnly: true });
  expect(archived.result.current.shareImporting).toBe(false);
  await archived.unmount();
  // A conversation that is read-only leaves the share untouched, so it can still be imported
  // later.
  expect(getIncomingShare()?.text).toBe('Look');

  jest.mocked(readSharedFiles).mockResolvedValueOnce({
    attachments: [file('a')],
    skipped: [{ name: 'b', reason: 'could not read' }],
    failedFiles: [shared],
  });
  const { result } = await open({ botId: 'mira' });
  expect(names(result.current.activePendingAttachments)).toBe('a');
  expect(result.current.attachmentNotice).toBe('Skipped b (could not read)');
  expect(insert.mock.calls).toEqual([['Look']]);
  await open({ botId: 'otto' });
  // The text is gone from the share since it was inserted, so a retry reads only the failed file
  // and doesn't insert the text twice. Opening otto has not taken it either.
  expect(getIncomingShare()).toMatchObject({ text: '', files: [shared] });
  jest.mocked(readSharedFiles).mockResolvedValueOnce({ ...picked(file('b')), failedFiles: [] });
  await open({ botId: 'mira' });
  expect(getIncomingShare()).toBeNull();
});

test('keeps a share for its conversation, whatever is opened or shared while it is read', async () => {
  share('Look');
  assignIncomingShare('mira');
  const finishReading = openPicker(readSharedFiles);
  const first = await open({ botId: 'mira' });
  expect(first.result.current.importingShare()).toBe(true);
  await act(() => first.result.current.attachFrom('library'));
  // While a share is read, `attachFrom` returns without opening a picker.
  expect(pickFromLibrary).not.toHaveBeenCalled();
  // No screen uses the files now, but the running import keeps them in memory. The next screen of
  // mira thus gets the same store, to which the first import still adds its file.
  await first.unmount();
  const other = await open({ botId: 'otto' });

  share('And this');
  assignIncomingShare('mira');
  jest.mocked(readSharedFiles).mockResolvedValueOnce({ ...picked(file('b')), failedFiles: [] });
  // The second share is read at once, while the first is still pending. Hence b comes before a,
  // and both fit the limit of 2.
  const { result } = await open({ botId: 'mira' });
  await finishReading({ ...picked(file('a')), failedFiles: [] });
  expect(names(result.current.activePendingAttachments)).toBe('b,a');
  // Imports are counted, so this is false only after both have ended.
  expect(result.current.shareImporting).toBe(false);
  expect(insert.mock.calls).toEqual([['Look'], ['And this']]);
  expect(other.result.current.pendingAttachments).toEqual([]);
  expect(getIncomingShare()).toBeNull();
});

test('imports a share only into the conversation that the user has selected', async () => {
  share('Look');
  const { unmount } = await open({ botId: 'mira' });
  await unmount();
  assignIncomingShare('mira');
  // The user has left the selected one before the limits were known.
  await open({ botId: 'otto' });
  // The share was assigned to mira after its screen had closed, and otto must not take it.
  expect(getIncomingShare()?.text).toBe('Look');
  jest.mocked(readSharedFiles).mockResolvedValueOnce({ ...picked(), failedFiles: [] });
  await open({ botId: 'mira' });
  expect(insert.mock.calls).toEqual([['Look']]);
});

test('imports a share once the limits are known, and offline with the default ones', async () => {
  share('Look');
  assignIncomingShare('mira');
  await open({ botId: 'mira', me: null });
  // Without the user's limits, reading waits, as it could not tell which files to skip.
  expect(readSharedFiles).not.toHaveBeenCalled();
  jest.mocked(readSharedFiles).mockResolvedValueOnce({ ...picked(), failedFiles: [] });
  // The limits can't be loaded now, so the import goes on with the defaults.
  await act(noteServerUnreachable);
  expect(readSharedFiles).toHaveBeenCalledWith(expect.anything(), {
    pending: 0,
    maxBytes: ATTACHMENT_MAX_BYTES,
    maxCount: ATTACHMENT_MAX_COUNT,
  });
  expect(insert.mock.calls).toEqual([['Look']]);
  // Reachability is kept outside the hook, so it would otherwise stay offline after this test.
  await act(() => noteServerAnswer(200));
});
