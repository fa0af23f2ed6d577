import { conversationKey } from '@wemblix/client/chats';
import { displayIdentityResult } from '@wemblix/client/server';
import { aBot, aGroup, aMe, aMessage, aSpace } from '@wemblix/client/testing';
import { identityLabels } from '@wemblix/i18n';
import type { MessageBlock, ThreadSnapshot } from '@wemblix/schema/thread';

import { filesBelow, readText, writeText } from '../platform/deviceFiles';
import type { FilePath } from '../platform/filePath';
import { emptyDisk } from '../platform/testing/failingDisk';
import { captureRequestScope } from '../session/requestScope';
import { clearSessionToken, saveSessionToken } from '../session/sessionToken';
import { clearSpace, selectSpace } from '../session/spaceSelection';
import { chatDirectory, removeFromSearchInbox, setSearchInbox } from './chatDirectory';
import {
  clearSavedChats,
  forgetSavedCopies,
  forgetSavedThread,
  loadSavedInbox,
  readSavedThread,
  SAVED_CHAT_MAX_BYTES,
  SAVED_CHATS,
  SAVED_INBOXES,
  type SavedChatsScope,
  savedChatsScope,
  saveInbox,
  writeSavedThread,
} from './savedChats';

const me = aMe();
const aThread = (own: Partial<ThreadSnapshot> = {}): ThreadSnapshot => ({
  threadId: 'thread-1',
  cursor: 7,
  botId: 'bot-mira',
  messages: [aMessage()],
  olderCursor: 3,
  run: null,
  activeRuns: [],
  ...own,
});
const keepInbox = () => {
  removeFromSearchInbox(aBot().id);
  setSearchInbox([aSpace({ bots: [], groups: [aGroup()] })]);
  chatDirectory().putChat({ kind: 'bot', bot: aBot({ name: 'Mira' }) });
  return saveInbox(captureRequestScope(), me);
};
const savedBot = async () => (await loadSavedInbox())?.spaces[0]?.bots[0];

let scope: SavedChatsScope;
const save = (snapshot: ThreadSnapshot) =>
  writeSavedThread(scope, conversationKey(snapshot), snapshot);
const saved = (snapshot = aThread()) => readSavedThread(scope, conversationKey(snapshot));

beforeEach(async () => {
  emptyDisk();
  await clearSpace();
  await saveSessionToken('token-1');
  await keepInbox();
  scope = (await savedChatsScope())!;
});

test('shows copies only in the same session and to the same user, in any space', async () => {
  save(aThread());
  expect(saved()).toMatchObject({ threadId: 'thread-1' });
  await selectSpace('space-studio');
  expect(saved()).toMatchObject({ threadId: 'thread-1' });
  expect(await savedBot()).toMatchObject({ name: 'Mira' });

  await clearSessionToken();
  expect(await savedChatsScope()).toBeNull();
  expect(saved()).toBeNull();
  await saveSessionToken('token-2');
  expect(await loadSavedInbox()).toBeNull();
});

test('saves conversations without secrets, runs and the cursor for earlier messages', () => {
  const question = { kind: 'ask', text: 'Password?', input: 'secret', status: 'answered' } as const;
  const secret = { ...question, answer: 'hunter2', detail: 'for the shop' };
  const plain: MessageBlock = { ...secret, input: 'text' };
  const later = { reactions: { version: 7 } };
  const messages = Array.from({ length: 120 }, (_, seq) => aMessage({ seq, ...later }));
  messages.push(aMessage({ seq: 120, blocks: [secret, plain] }));
  save(aThread({ messages }));

  const copy = saved()!;
  expect(copy).toEqual({
    threadId: 'thread-1',
    botId: 'bot-mira',
    messages: [...messages.slice(21, -1), { ...messages.at(-1), blocks: [question, plain] }],
    olderCursor: null,
    run: null,
  });
});

test('localizes a missing name when the copy is read', async () => {
  const shown = displayIdentityResult(['bots', 'get'], aBot({ name: '' }), identityLabels());
  expect(shown.name).toBe('Bot');
  removeFromSearchInbox(shown.id);
  chatDirectory().putChat({ kind: 'bot', bot: shown });
  await saveInbox(captureRequestScope(), me);
  const [file] = filesBelow(['cache']);
  expect(JSON.parse(readText(file!.path)!).inbox.spaces[0].bots[0].name).toBe('');
  expect(await savedBot()).toMatchObject({ name: 'Bot' });
});

test('keeps the last copy if a conversation is too large', () => {
  save(aThread());
  const text = 'é'.repeat(SAVED_CHAT_MAX_BYTES / 2);
  save(aThread({ messages: [aMessage({ blocks: [{ kind: 'text', text }] })] }));
  expect(saved()).toMatchObject({ messages: [{ blocks: [{ text: 'Hello' }] }] });
});

test('saves only pinned and recent chats of a large inbox, in their order', async () => {
  const chats = Array.from({ length: 201 }, (_, index) => ({
    id: `bot-${index}`,
    description: 'я'.repeat(index % 2 ? 10_000 : 0),
    pinned: index === 1,
    updatedAt: new Date(index * 1000).toISOString(),
  }));
  removeFromSearchInbox(aBot().id);
  for (const chat of chats) chatDirectory().putChat({ kind: 'bot', bot: aBot(chat) });
  await saveInbox(captureRequestScope(), me);

  const ids = (await loadSavedInbox())!.spaces[0]!.bots.map(({ id }) => id);
  expect(ids[0]).toBe('bot-1');
  expect(ids.slice(1)).toEqual(chats.slice(1 - ids.length).map(({ id }) => id));
  const [file] = filesBelow(['cache']);
  expect(file!.bytes).toBeGreaterThan(SAVED_CHAT_MAX_BYTES - 25_000);
});

test('saves the inbox only after a change, or if the copy is gone', async () => {
  const [file] = filesBelow(['cache']);
  writeText(file!.path, 'unchanged');
  await saveInbox(captureRequestScope(), me);
  expect(readText(file!.path)).toBe('unchanged');
  forgetSavedCopies();
  await saveInbox(captureRequestScope(), me);
  expect(await savedBot()).toMatchObject({ name: 'Mira' });
});

describe('when the room is full', () => {
  const place = (name: string): FilePath => ['cache', 'saved-chats-v3', 'old', 'server', name];
  const names = () => filesBelow(['cache']).map(({ path }) => path.at(-1));
  const fill = (count: number, name: (index: number) => string, bytes = 1) => {
    for (let index = 0; index < count; index += 1) writeText(place(name(index)), ' '.repeat(bytes));
  };

  test('deletes the oldest copy of any session', () => {
    fill(SAVED_CHATS, (index) => `bot%3A${index}.json`);
    save(aThread());
    save(aThread());
    expect(names()).toHaveLength(SAVED_CHATS + 1);
    expect(names()).not.toContain('bot%3A0.json');
    expect(names()).toEqual(expect.arrayContaining(['inbox.json', 'bot%3A1.json']));
  });

  test('deletes inboxes only for other inboxes', async () => {
    for (let index = 0; index < SAVED_INBOXES; index += 1)
      writeText(['cache', 'saved-chats-v3', String(index), 'inbox.json'], ' ');
    fill(20, (index) => `bot%3A${index}.json`, SAVED_CHAT_MAX_BYTES);
    await keepInbox();
    expect(names().filter((name) => name === 'inbox.json')).toHaveLength(SAVED_INBOXES);
    expect(names()).toHaveLength(SAVED_INBOXES + 19);
  });
});

test('deletes the copies of a cleared conversation, and all at the end of the session', () => {
  save(aThread());
  save(aThread({ botId: 'bot-otto' }));
  forgetSavedThread('bot-mira');
  expect(saved()).toBeNull();
  expect(saved(aThread({ botId: 'bot-otto' }))).not.toBeNull();
  writeText(['cache', 'saved-chats-v2', 'of an earlier version.json'], ' ');
  clearSavedChats();
  expect(filesBelow(['cache'])).toEqual([]);
});
