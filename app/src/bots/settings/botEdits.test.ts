/** @jest-environment node */
import type { BotModelOptions } from '@wemblix/client/bots';
import { findChat } from '@wemblix/client/inbox';
import type { Bot } from '@wemblix/schema/bots';

import type { LocalServer } from '../../../../localServer/src';
import type { Fault } from '../../../../localServer/src/steering';
import { getSearchInbox } from '../../chats/chatDirectory';
import { presentAlert } from '../../platform/alertDialog';
import { rpc } from '../../server/procedureCall';
import { signedInServer } from '../../server/testing/realServer';
import { createBotContext } from './botContext';
import { type BotEditor, createBotEdits } from './botEdits';

/** Agrees to everything. */
jest.mock('../../platform/alertDialog', () => ({
  presentAlert: jest.fn(async ({ buttons }: { buttons: unknown[] }) => buttons.length - 1),
}));
jest.mock('../../platform/pushNotifications', () =>
  require('../../platform/pushNotifications.web'),
);

const botId = 'bot-otto';
const options: BotModelOptions = { catalog: [], connections: [] };

let server: LocalServer;
let bot: Bot;
let editor: BotEditor;
let isInFront: boolean;
beforeEach(async () => {
  jest.clearAllMocks();
  server = await signedInServer();
  await rpc('spaces/list');
  bot = await rpc('bots/get', { botId });
  isInFront = true;
  editor = createBotEdits({
    botId,
    rpc,
    show: async (told) => {
      bot = { ...bot, ...told };
    },
    isInFront: () => isInFront,
  });
});
afterEach(() => server.stop());

const save = () => editor.save(bot, options);
const held = () => server.world.bots.get(botId)!;
const versions = () => held().instructionHistory!.map(({ reason }) => reason);
const calls = (path: string) => server.requests.filter((request) => request.path === path).length;
const isUntil = async (isTrue: () => boolean) => {
  while (!isTrue()) await new Promise((resolve) => setTimeout(resolve, 5));
};

const LOST: [name: string, ...faults: [path: string, fault: Fault][]][] = [
  ['is lost'],
  ['is lost, and the next look at the server fails', ['bots/get', 'cutBefore']],
];

test.each(LOST)('instructions whose answer %s are saved once', async (_, ...faults) => {
  const versionsBefore = versions().length;
  editor.edit(bot, { instructions: 'Keep the books.' });
  server.failNext('bots/update', 'cutAfter');
  for (const [path, fault] of faults) server.failNext(path, fault);
  if (faults.length > 0) expect(await save()).toBe(false);
  expect(await save()).toBe(true);
  expect(held().instructions).toBe('Keep the books.');
  expect(versions()).toHaveLength(versionsBefore + 1);
});

test.each([
  ['is lost', null],
  ['is lost, and the next look at the list fails', 'scratchpad/list'],
])('open work whose answer %s is there once', async (_, path) => {
  const context = createBotContext(botId, rpc);
  context.load();
  await isUntil(() => context.getSnapshot().items.length === 6);
  server.failNext('scratchpad/create', 'cutAfter');
  if (path) server.failNext(path, 'cutBefore');
  await context.add('Count the cash');
  if (path) {
    expect(context.getSnapshot().error).toBeDefined();
    await context.add('Count the cash');
  }
  expect(context.getSnapshot()).toMatchObject({ isBusy: false, error: undefined });
  const titles = () => context.getSnapshot().items.map(({ title }) => title);
  expect(titles().filter((title) => title === 'Count the cash')).toHaveLength(1);

  // The same work may well come up again.
  await context.add('Count the cash');
  expect(titles().filter((title) => title === 'Count the cash')).toHaveLength(2);
});

test('a new name changes the instructions too, and edited ones build on that', async () => {
  editor.edit(bot, { instructions: 'Keep the books, Bea.' });
  editor.instant.change(bot, 'name', 'Bea');
  expect(await save()).toBe(true);
  expect(held()).toMatchObject({ name: 'Bea', instructions: 'Keep the books, Bea.' });
  expect(versions().slice(-2)).toEqual(['Rename', 'Manual edit']);
});

test('a late answer to one switch leaves the others alone', async () => {
  const answerFirst = server.holdAnswers('bots/update');
  editor.instant.change(bot, 'dailyCheckIns', false);
  await isUntil(() => calls('bots/update') === 1);
  server.holdAnswers('bots/update')();
  editor.instant.change(bot, 'fleetManagement', false);
  await isUntil(() => bot.fleetManagement === false);
  answerFirst();
  await editor.instant.flush();
  const switches = { dailyCheckIns: false, fleetManagement: false };
  expect(editor.instant.shown(bot, editor.instant.getSnapshot())).toMatchObject(switches);
  expect(findChat(getSearchInbox(), 'bot', botId)).toMatchObject(switches);
});

test.each<[string, Fault, boolean]>([
  ['was saved, though its answer is lost', 'cutAfter', true],
  ['could not be saved', 'cutBefore', false],
])('all is saved only with a name that %s', async (_, fault, isSaved) => {
  server.failNext('bots/update', fault);
  editor.instant.change(bot, 'name', 'Bea');
  editor.edit(bot, { autoSpeak: true });
  expect(await save()).toBe(isSaved);
  expect(held()).toMatchObject({ name: isSaved ? 'Bea' : 'Otto', autoSpeak: true });
  expect(editor.getSnapshot().error === undefined).toBe(isSaved);
});

test('instructions that have changed elsewhere are refused once, and remain in the history', async () => {
  editor.edit(bot, { instructions: 'Mine' });
  server.world.changeInstructions(botId, 'The bot’s own', 'Manual edit');
  expect(await save()).toBe(false);
  expect(editor.getSnapshot()).toMatchObject({
    edits: { instructions: 'Mine' },
    error: expect.stringContaining('changed since'),
  });
  expect(await save()).toBe(true);
  expect(held().instructionHistory!.at(-1)).toMatchObject({ instructions: 'The bot’s own' });
});

test('the computer goes first, by itself, and what is typed meanwhile stays', async () => {
  const answer = server.holdAnswers('bots/setComputer');
  editor.edit(bot, { computerMode: 'dedicated' });
  const saving = save();
  await isUntil(() => calls('bots/setComputer') === 1);
  expect(await save()).toBe(false);
  editor.edit(bot, { description: 'Counts' });
  answer();
  expect(await saving).toBe(false);
  expect(held().computerMode).toBe('dedicated');
  expect(calls('bots/update')).toBe(0);
  expect(editor.getSnapshot()).toMatchObject({ edits: { description: 'Counts' }, isSaving: false });
});

test('a field that could not be saved goes back, and a failure follows whoever has left', async () => {
  server.failNext('bots/update', { status: 500 }, { status: 500 });
  editor.instant.change(bot, 'fleetManagement', false);
  expect(editor.instant.shown(bot, editor.instant.getSnapshot()).fleetManagement).toBe(false);
  await isUntil(() => editor.getSnapshot().error !== undefined);
  expect(editor.instant.shown(bot, editor.instant.getSnapshot()).fleetManagement).toBe(true);

  isInFront = false;
  editor.edit(bot, { autoSpeak: true });
  expect(await save()).toBe(false);
  await isUntil(() => jest.mocked(presentAlert).mock.calls.length > 0);
  expect(presentAlert).toHaveBeenCalledWith(
    expect.objectContaining({ title: 'Could not save bot' }),
  );
});

test('earlier instructions come back once they have been read', async () => {
  const [first] = bot.instructionHistory!;
  // Typed, and taken back.
  for (const more of ['!', '']) editor.edit(bot, { instructions: bot.instructions + more });
  await editor.restore(bot, first!);
  expect(presentAlert).toHaveBeenCalledWith(
    expect.objectContaining({ title: 'Restore', message: first!.instructions }),
  );
  expect(await save()).toBe(true);
  expect(held().instructions).toBe(first!.instructions);
  expect(versions().at(-1)).toBe('Restore');
});
