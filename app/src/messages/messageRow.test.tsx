/*
 * Renders message rows with mocked actions and checks both what appears on screen and which action
 * each gesture triggers. The row helper combines a default thread, the shared action mocks and a
 * message, and a test overrides only what it is about. Gestures go through tapTwice, pressLong or
 * userEvent, after which the tests read the mocks' calls. Menu tests also mount MessageMenuHost
 * beside the row, because the menu's entries are looked up in the whole rendered tree. The mocks
 * are shared by the whole file, so their recorded calls are cleared before each test.
 */
import { act, fireEvent, render, screen, userEvent, within } from '@testing-library/react-native';
import { aBot, aMember, aMessage } from '@wemblix/client/testing';
import type { MessageBlock, ThreadMessage } from '@wemblix/schema/thread';
import { View } from 'react-native';

import { copyText } from '../platform/clipboard';
import { MessageMenuHost } from './messageMenuHost';
import type { MessageThread, ThreadRowActions } from './messageProps';
import { MessageRow, type MessageRowProps } from './messageRow';

// Jest moves this call above the imports, so the row and the Copy test below both get the mock. It
// returns a promise, as code that awaits the copy would expect.
jest.mock('../platform/clipboard', () => ({ copyText: jest.fn(async () => {}) }));

/**
 * The cast hides gaps from the type checker: an action that is added to ThreadRowActions but not
 * to these names is undefined here, and calling it throws.
 */
const actions = Object.fromEntries(
  [
    ...['reply', 'quote', 'select', 'speak', 'react', 'markUnread', 'answer', 'openBot'],
    ...['openComputer', 'previewFile', 'previewImage', 'openPeerChat', 'jump', 'dismissChoice'],
    ...['helperToggle', 'layout'],
  ].map((name) => [name, jest.fn()]),
) as unknown as jest.Mocked<ThreadRowActions>;
const thread: MessageThread = { botId: 'bot-mira', botName: 'Mira', bots: [], columnWidth: 400 };
/**
 * A group thread has a groupId instead of a botId, and its senders' names come from members.
 */
const group: MessageThread = {
  ...thread,
  botId: undefined,
  groupId: 'group',
  members: [aMember(), aMember({ id: 'bot-otto', name: 'Otto' })],
  showBotSenderName: true,
};

/**
 * The props are spread last, so that a test can replace even the default thread, as the group and
 * read-only tests do.
 */
const row = (message: Partial<ThreadMessage>, props: Partial<MessageRowProps> = {}) => (
  <MessageRow thread={thread} actions={actions} message={aMessage(message)} {...props} />
);
const fromBot = (...blocks: MessageBlock[]) => ({
  role: 'bot' as const,
  botId: 'bot-mira',
  blocks,
});
const text = (words: string): MessageBlock => ({ kind: 'text', text: words });

/** Simulates a double tap. */
async function tapTwice(words: string) {
  // Looked up once, before the first tap, so both taps hit the same element even if the row
  // rerenders in between.
  const target = screen.getByText(words);
  // All taps share one position and timestamp, so neither distance nor delay can keep two of them
  // from counting as a double tap.
  const touch = { nativeEvent: { pageX: 5, pageY: 5, timestamp: 1000 } };
  for (let tap = 0; tap < 2; tap += 1) {
    await fireEvent(target, 'pressIn', touch);
    await fireEvent(target, 'press', touch);
  }
}

const pressLong = (words: RegExp) =>
  fireEvent(screen.getByText(words), 'longPress', { nativeEvent: { pageX: 9, pageY: 9 } });

// Clears recorded calls but keeps implementations: copyText still returns a promise, and call
// counts such as toHaveBeenCalledTimes(2) start from zero in each test.
beforeEach(() => jest.clearAllMocks());

test('rerenders only if its content has changed', async () => {
  const onRender = jest.fn();
  const watched = {
    ...thread,
    // MessageColumn reads thread.readOnly while it renders, so this getter turns a render into a
    // countable call. The object must be passed on as it is: spreading it would read the getter
    // once and copy a plain value.
    get readOnly() {
      onRender();
      return false;
    },
  };
  // Each refetch creates new objects.
  const reloaded = (count: number) =>
    row(fromBot(text('Hello')), { thread: watched, messageReactions: new Map([['👍', count]]) });
  await render(reloaded(1));
  // Drops the calls of the first render, so that the next check only sees those of the rerender.
  onRender.mockClear();
  await screen.rerender(reloaded(1));
  expect(onRender).not.toHaveBeenCalled();
  await screen.rerender(reloaded(2));
  screen.getByText('👍 2');
});

test('a message that fails to render does not affect others, and recovers', async () => {
  // Lacks the options that a choice needs, which the casts below hide from the type checker.
  // Adding an empty list is enough to make the same question render.
  const choice = { kind: 'choice', question: 'Which chairs?' };
  const rows = (message: Partial<ThreadMessage>) => (
    <View>
      {row(message)}
      {row(fromBot(text('Hello')))}
    </View>
  );
  // React logs errors that a boundary catches, which would clutter the output of a passing test.
  jest.spyOn(console, 'error').mockImplementation(() => {});
  await render(rows(fromBot(choice as MessageBlock)));
  screen.getByText('Hello');
  expect(screen.queryByText('Which chairs?')).toBeNull();
  await screen.rerender(rows(fromBot({ ...choice, options: [] } as MessageBlock)));
  screen.getByText('Which chairs?');
});

test('a double tap likes a message once, until the server counts or rejects it', async () => {
  // Holds the resolver of the latest pending reaction, so that the test decides when and how the
  // server replies.
  let finishReaction = (_: boolean) => {};
  actions.react.mockImplementation(
    () =>
      new Promise((resolve) => {
        finishReaction = resolve;
      }),
  );
  await render(row({}));
  await tapTwice('Hello');
  await tapTwice('Hello');
  screen.getByText('👍');
  // Four taps make two double taps, but the second comes while the first like is still pending and
  // sends nothing.
  expect(actions.react.mock.calls).toEqual([[aMessage(), '👍']]);
  // The result false means rejection: the like that was shown in advance disappears again. The
  // update runs within act so that it is rendered before the next check.
  await act(async () => finishReaction(false));
  expect(screen.queryByText('👍')).toBeNull();

  // After the rejection a new like may be sent, which is the second call. The server then reports
  // a count of 2 that replaces the pending like, and the last double tap adds no third call.
  await tapTwice('Hello');
  await screen.rerender(row({}, { messageReactions: new Map([['👍', 2]]) }));
  screen.getByText('👍 2');
  await tapTwice('Hello');
  expect(actions.react).toHaveBeenCalledTimes(2);
});

test('a long press opens the menu, which closes before its action runs', async () => {
  await render(
    <View>
      {row(fromBot(text('Some **bold** words')))}
      <MessageMenuHost />
    </View>,
  );
  await pressLong(/Some/);
  // Takes the first text child of each entry, so that the comparison covers both the labels and
  // their order.
  const entries = screen.getAllByRole('menuitem').map((item) => within(item).getByText(/./));
  expect(entries.map(({ children }) => children[0])).toEqual([
    ...['Reply', 'Mark as unread', 'Quote'],
    ...['Copy', 'Select text', 'Speak message'],
  ]);
  await userEvent.press(screen.getByRole('menuitem', { name: 'Select text' }));
  // The selected text is what the reader sees, without markup: "Some **bold** words" arrives as
  // "Some bold words".
  expect(actions.select).toHaveBeenCalledWith('Some bold words');
  expect(screen.queryByRole('menuitem')).toBeNull();

  await pressLong(/Some/);
  await userEvent.press(screen.getByRole('button', { name: '🎉' }));
  expect(actions.react).toHaveBeenCalledWith(expect.anything(), '🎉');
});

test('a read-only message only offers actions for its text', async () => {
  await render(
    <View>
      {row({}, { thread: { ...thread, readOnly: true } })}
      <MessageMenuHost />
    </View>,
  );
  await tapTwice('Hello');
  expect(actions.react).not.toHaveBeenCalled();
  await pressLong(/Hello/);
  // Replying, quoting and the other actions on the conversation are gone; one of the two that
  // remain is Copy, pressed below.
  expect(screen.getAllByRole('menuitem')).toHaveLength(2);
  expect(screen.queryByRole('button', { name: '👍' })).toBeNull();
  await userEvent.press(screen.getByRole('menuitem', { name: 'Copy' }));
  expect(copyText).toHaveBeenCalledWith('Hello');
});

test('links to the message that it replies to, unless that was deleted', async () => {
  // The line break in the quote must become a space, because the reply line shows it as "You: Old
  // words".
  const reply = { replyToMessageId: 'first', replyQuote: 'Old\nwords' };
  await render(row(reply, { replyAuthor: 'You' }));
  await userEvent.press(screen.getByRole('button', { name: 'You: Old words' }));
  expect(actions.jump).toHaveBeenCalledWith('first');
  // A preview of null marks the original as deleted. The quote is then replaced by a notice, and
  // nothing is left to press.
  await screen.rerender(row({ ...reply, replyPreview: null }));
  screen.getByText('Original message unavailable');
  expect(screen.queryByRole('button')).toBeNull();
});

test('shows the sender, and links mentioned bots', async () => {
  await render(
    <View>
      {row({ ...fromBot(text('Mine')), botId: 'bot-otto' }, { thread: group })}
      {row({ blocks: [text('@mira and @everyone')] }, { thread: group })}
    </View>,
  );
  screen.getByText('Otto');
  await userEvent.press(screen.getByRole('link', { name: 'mira' }));
  expect(actions.openBot).toHaveBeenCalledWith('bot-mira', 'Mira');
  // The text itself has no actions, so this climbs to the nearest ancestor that has them. If there
  // were none, reading props of a null parent would fail the test.
  let bubble = screen.getByText(/and/);
  while (!bubble.props.accessibilityActions) bubble = bubble.parent!;
  // Accessibility actions require a focusable element.
  expect(bubble.props.accessible).toBe(true);
  const nativeEvent = { actionName: 'open-bot:bot-mira' };
  // Actions for mentions are appended to those of the message, so the bot's action comes last. Its
  // name must match the prefix and id that messageTextCard puts together.
  expect(bubble.props.accessibilityActions.at(-1).name).toBe(nativeEvent.actionName);
  await fireEvent(bubble, 'accessibilityAction', { nativeEvent });
  // One call comes from pressing the link, the other from the accessibility action.
  expect(actions.openBot).toHaveBeenCalledTimes(2);
});

test('links a created bot only by its own name', async () => {
  const made = { kind: 'child_bot', botId: 'bot-new', name: 'Nova', status: 'created' } as const;
  // A link that already points to the new bot but is labelled with another bot's name. It must end
  // up as plain text, so that Nova's own name gives the only link.
  const asOtto = '[[Otto](wemblet-mention:x)](wemblet-mention:bot-new)';
  const bots = [aBot({ id: 'bot-new', name: 'Nova' })];
  const said = fromBot(text(`Nova can help, and ${asOtto}`));
  await render(row(said, { thread: { ...thread, bots }, mentions: [made] }));
  expect(screen.getAllByRole('link')).toHaveLength(1);
  await userEvent.press(screen.getByRole('link', { name: 'Nova' }));
  expect(actions.openBot).toHaveBeenCalledWith('bot-new', 'Nova');
  screen.getByText(/Otto/);
});

test('a summary of messages between bots opens them, except in groups', async () => {
  const sent: MessageBlock = {
    kind: 'bot_message_sent',
    toBotId: 'bot-otto',
    toBotName: 'Otto',
    text: 'Hi',
  };
  const props = { peerExchange: { peerBotName: 'Otto', count: 3 } };
  await render(row(fromBot(sent), props));
  await userEvent.press(screen.getByRole('button', { name: '3 messages with Otto' }));
  expect(actions.openPeerChat).toHaveBeenCalledWith({
    peerBotId: 'bot-otto',
    peerBotName: 'Otto',
  });
  // Same blocks and count, but in a group the summary has no button.
  await screen.rerender(row(fromBot(sent), { ...props, thread: group }));
  expect(screen.queryByRole('button')).toBeNull();
});

// Each case lists patterns that must match exactly one text each, since getByText throws on none
// or several. The approval's escaped asterisks appear as plain ones, and its buttons read "Allow
// once" and "Deny" rather than the labels given. The answered secret shows "Saved" in place of its
// answer, and a size of 0 still appears as "0 B".
test.each<[string, MessageBlock, RegExp[]]>([
  [
    'an approval',
    {
      kind: 'ask',
      text: 'Send \\*it\\*?',
      detail: 'mail.send()',
      approvalEffectId: 'effect',
      actions: ['allow', 'deny'].map((id) => ({ id, label: id })),
    },
    [/Send \*it\*\?/, /mail\.send/, /Allow once/, /Deny/],
  ],
  [
    'a secret',
    { kind: 'ask', text: 'Password?', input: 'secret', status: 'answered', answer: 'hunter2' },
    [/Password\?/, /^Saved$/],
  ],
  [
    'a choice',
    { kind: 'choice', question: 'First?', options: [{ id: 'a', letter: 'A', label: 'Mail' }] },
    [/First\?/, /^A$/, /^Mail$/],
  ],
  [
    'a file',
    { kind: 'file', artifactId: 'a', mimeType: 'text/plain', name: 'a.txt', size: 0 },
    [/a\.txt/, /^0 B$/],
  ],
])('renders %s', async (_, block, texts) => {
  await render(row(fromBot(block), { canAnswer: true }));
  for (const expected of texts) screen.getByText(expected);
});

test('keeps an unsent answer while another chat is open, but sends only what is still selected', async () => {
  const offering = (...ids: string[]) =>
    fromBot({ kind: 'ask', text: 'Which?', actions: ids.map((id) => ({ id, label: id })) });
  const press = (name: string) => userEvent.press(screen.getByRole('button', { name }));
  // Undefined while the field is closed, which tells a hidden answer from an empty one.
  const typed = () => screen.queryByLabelText('Type your answer')?.props.value;
  await render(row(offering('a', 'b'), { canAnswer: true }));
  await press('a');
  await press('b');
  await press('Other');
  await fireEvent.changeText(screen.getByLabelText('Type your answer'), 'Neither');
  // Closes and reopens the field: the typed text must survive that. The fourth press closes it
  // again, so "Other" is not selected when the row unmounts.
  await press('Other');
  await press('Other');
  expect(typed()).toBe('Neither');
  await press('Other');
  await screen.unmount();

  // The draft outlives the unmounted row. Of the selected a and b only a is still offered, and
  // "Other" was closed, so the answer sent is just "a", without "Neither".
  await render(row(offering('a', 'c'), { canAnswer: true }));
  expect(typed()).toBeUndefined();
  await press('Send answer');
  expect(actions.answer).toHaveBeenCalledWith(expect.anything(), { answer: 'a' });
});
