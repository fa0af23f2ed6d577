/** @jest-environment node */
import { waitFor } from '@testing-library/react-native';
import { type BotEdits, type BotModelOptions, savedDraft } from '@wemblix/client/bots';
import { findChat } from '@wemblix/client/inbox';
import type { Bot } from '@wemblix/schema/bots';

import type { LocalServer } from '../../../../localServer/src';
import type { Fault } from '../../../../localServer/src/steering';
import { getSearchInbox } from '../../chats/chatDirectory';
import { presentAlert } from '../../platform/alertDialog';
import { rpc } from '../../server/procedureCall';
import { signedInServer } from '../../server/testing/realServer';
import { createBotEdits } from './botEdits';
import { createOpenWork } from './openWork';

/** Confirms all alerts. */
jest.mock('../../platform/alertDialog', () => ({
  presentAlert: jest.fn(async ({ buttons }: { buttons: unknown[] }) => buttons.length - 1),
}));
// The tests run in Node, without native modules, so the web variant takes the place of the native
// one.
jest.mock('../../platform/pushNotifications', () =>
  require('../../platform/pushNotifications.web'),
);

const botId = 'bot-otto';
/**
 * Empty options are enough, as no test here edits the model.
 */
const options: BotModelOptions = { catalog: [], connections: [] };

let server: LocalServer;
let edits: ReturnType<typeof createBotEdits>;
beforeEach(async () => {
  jest.clearAllMocks();
  server = await signedInServer();
  // Both replies must arrive before a test calls `shown()`, which looks the bot up in the chat
  // directory and treats the result as a full record.
  await rpc('spaces/list');
  await rpc('bots/get', { botId });
  edits = createBotEdits(botId, rpc);
});
afterEach(() => server.stop());

/** The bot as shown on the screen. */
const shown = () => findChat(getSearchInbox(), 'bot', botId) as Bot;
const edit = (changes: BotEdits) => edits.edit(savedDraft(shown(), options), changes);
const save = () => edits.save(shown(), options);
/**
 * Reads the server's own state, so that tests can tell what was really saved from what the app
 * shows.
 */
const stored = () => server.world.bots.get(botId)!;
const versions = () => stored().instructionHistory!.map(({ reason }) => reason);
const calls = (path: string) => server.requests.filter((request) => request.path === path).length;

/**
 * Each entry has the end of the test's title, then the faults that come on top of the lost
 * response. 'cutAfter' loses the reply after the change was made, 'cutBefore' stops the request
 * before it takes effect.
 */
const LOST: [name: string, ...faults: [path: string, fault: Fault][]][] = [
  ['is lost'],
  ['is lost, and refetching the bot fails', ['bots/get', 'cutBefore']],
];

test.each(LOST)('saves instructions only once if the response %s', async (_, ...faults) => {
  const versionsBefore = versions().length;
  // The stored text lacks the final line break, so the check whether a save has succeeded must
  // treat both texts as equal.
  edit({ instructions: 'Keep the books.\n' });
  server.failNext('bots/update', 'cutAfter');
  for (const [path, fault] of faults) server.failNext(path, fault);
  if (faults.length > 0) await expect(save()).rejects.toThrow();
  // If the first save threw, the edit is still there, and this one must recognize that the server
  // already has the text. A single new version in the history proves that it wasn't written twice.
  await save();
  expect(edits.getSnapshot()).toEqual({});
  expect(stored().instructions).toBe('Keep the books.');
  expect(versions()).toHaveLength(versionsBefore + 1);
});

test.each([
  ['is lost', null],
  ['is lost, and refetching the list fails', 'scratchpad/list'],
])('creates open work only once if the response %s', async (_, path) => {
  const openWork = createOpenWork(botId, rpc);
  server.failNext('scratchpad/create', 'cutAfter');
  if (path) server.failNext(path, 'cutBefore');
  if (path) await expect(openWork.create('Count the cash')).rejects.toThrow();
  // In the first case, this is the only call, and it must find the created item in the list. In
  // the second, the failed read left the outcome open, so this repeat must adopt the existing
  // item.
  await openWork.create('Count the cash');
  const created = async () =>
    (await openWork.list()).filter(({ title }) => title === 'Count the cash');
  expect(await created()).toHaveLength(1);

  // An equal item can be added on purpose.
  await openWork.create('Count the cash');
  // The earlier attempt is settled by now, so the same title no longer matches the first item.
  expect(await created()).toHaveLength(2);
});

test('saves edited instructions after a new name has changed the previous ones', async () => {
  edit({ instructions: 'Keep the books, Bea.' });
  // Not awaited, because `save` itself has to wait for it. The rename also rewrites the
  // instructions on the server, so the save must then replace the renamed text and not the one
  // that was there when editing began.
  void edits.instant.change(shown(), 'name', 'Bea');
  await save();
  expect(stored()).toMatchObject({ name: 'Bea', instructions: 'Keep the books, Bea.' });
  expect(versions().slice(-2)).toEqual(['Rename', 'Manual edit']);
});

test('a late response to one switch does not affect the others', async () => {
  const respondFirst = server.holdAnswers('bots/update');
  void edits.instant.change(shown(), 'dailyCheckIns', false);
  await waitFor(() => expect(calls('bots/update')).toBe(1));
  // Sets up another hold and releases it at once, so the second switch gets its reply while the
  // first still waits.
  server.holdAnswers('bots/update')();
  await edits.instant.change(shown(), 'fleetManagement', false);
  respondFirst();
  // Waits until the late reply has been handled. The empty snapshot then means that no switch is
  // pending.
  await edits.instant.flush();
  expect(edits.instant.getSnapshot()).toEqual({});
  expect(shown()).toMatchObject({ dailyCheckIns: false, fleetManagement: false });
});

test('a save waits for the new name, and fails only once if the name cannot be saved', async () => {
  // Each request is retried once.
  for (let count = 0; count < 2; count += 1) server.failNext('bots/update', 'cutBefore');
  const renamed = edits.instant.change(shown(), 'name', 'Bea');
  edit({ autoSpeak: true });
  expect(edits.instant.getSnapshot()).toEqual({ name: 'Bea' });
  // `save` waits for the rename, so both promises reject because of the same failure.
  await expect(Promise.all([save(), renamed])).rejects.toThrow();
  expect(edits.instant.getSnapshot()).toEqual({});
  // The failed name is given up, whereas the draft stays. The next save therefore succeeds and
  // leaves the name 'Otto'.
  expect(edits.getSnapshot()).toEqual({ autoSpeak: true });
  await save();
  expect(stored()).toMatchObject({ name: 'Otto', autoSpeak: true });
});

test('the first save fails if the instructions were changed elsewhere, and the history keeps those', async () => {
  // The first edit fixes which instructions are to be replaced, here those from before the change
  // on the server. Refreshing the inbox afterwards must not alter that.
  edit({ instructions: 'Mine' });
  server.world.changeInstructions(botId, 'The bot’s own', 'Manual edit');
  // Updates the inbox.
  await rpc('spaces/list');
  await expect(save()).rejects.toThrow('changed since');
  expect(edits.getSnapshot()).toEqual({ instructions: 'Mine' });
  // Works because the failed save refetched the bot and took over its instructions as the ones to
  // replace. Saving again thus overwrites them knowingly.
  await save();
  expect(stored().instructionHistory!.at(-1)).toMatchObject({ instructions: 'The bot’s own' });
});

test('saves the computer mode first, and keeps edits that are made meanwhile', async () => {
  const respond = server.holdAnswers('bots/setComputer');
  edit({ computerMode: 'dedicated' });
  const saving = save();
  await waitFor(() => expect(calls('bots/setComputer')).toBe(1));
  // The running save took its copy of the edits before this, so it knows nothing of the
  // description.
  edit({ description: 'Counts', computerMode: 'team' });
  respond();
  await saving;
  expect(stored().computerMode).toBe('dedicated');
  expect(calls('bots/update')).toBe(0);
  // Only edits that still have their saved value are dropped. 'team' differs from the saved
  // 'dedicated' and stays, as does the description.
  expect(edits.getSnapshot()).toEqual({ description: 'Counts', computerMode: 'team' });
});

test('shows earlier instructions in a confirmation before it restores them', async () => {
  const [first] = shown().instructionHistory!;
  await edits.restore(shown(), first!);
  expect(presentAlert).toHaveBeenCalledWith(
    expect.objectContaining({ title: 'Restore', message: first!.instructions }),
  );
  expect(stored().instructions).toBe(first!.instructions);
  // Restoring is itself recorded in the history, as the newest version.
  expect(versions().at(-1)).toBe('Restore');
});
