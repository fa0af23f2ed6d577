/*
 * Tests that names are replaced for display and can be restored exactly. Most cases pass a small
 * response through `displayIdentityResult` and compare it with the expected labels, then undo it
 * with `identitySource`. Several check object identity with `toBe`, because unchanged records must
 * stay the same objects.
 */
import type { IdentityLabels } from '@wemblix/i18n';
import {
  accountDisplay,
  displayIdentityEvent,
  displayIdentityResult,
  displayMessageBlock,
  displayName,
  identitySource,
  preserveIdentitySource,
} from './displayIdentity';

const labels: IdentityLabels = {
  bot: 'Bot',
  group: 'Group',
  space: 'Space',
  chats: 'Chats',
  routine: 'Routine',
  member: 'Member',
  subagent: 'subagent',
  owner: 'Owner',
};
/**
 * The JSON round trip drops symbol keys, so only the visible fields are compared. It also makes a
 * deep copy.
 */
const withoutSources = (value: unknown) => JSON.parse(JSON.stringify(value));
const german = { ...labels, bot: 'Agent', space: 'Bereich' };

// The long readable names contain digits but must survive, while text without a letter or digit
// and id-like text give way to the fallback.
test.each([
  [' Ada ', 'Ada'],
  ['Людмила 2', 'Людмила 2'],
  ['AnnualTeam2024Reviews', 'AnnualTeam2024Reviews'],
  ['quarterly-report-team-2024', 'quarterly-report-team-2024'],
  ['', '?'],
  ['—…', '?'],
  ['__bot-1__', '?'],
  ['0b9DFc1e-1111-4222-8333-123456789abc', '?'],
  ['cl9ebqhxk00003b600tymydho', '?'],
  ['aB3dE5fG7hI9jK1lM3nO5p', '?'],
])('displays the name %j as %j', (name, shown) => {
  expect(displayName(name, '?')).toBe(shown);
});

test('labels a response and restores the original', () => {
  const received = {
    bots: [
      { id: '1', name: '', title: 'Helper' },
      { id: '2', name: 'Ada', title: '' },
    ],
    spaces: [
      { id: 's', name: ' Home ', groups: [{ id: 'g', name: '!', members: [{ name: null }] }] },
    ],
    thread: { groupName: null, messages: [{ id: '3', blocks: [{ kind: 'subagent', name: '' }] }] },
  };
  // Copied before the call, so a rule that modified its input would fail the comparison below.
  const original = withoutSources(received);
  const shown = displayIdentityResult(['bootstrap'], received, labels);
  expect(withoutSources(shown)).toEqual({
    bots: [
      { id: '1', name: 'Bot', title: 'Helper' },
      { id: '2', name: 'Ada', title: '' },
    ],
    spaces: [
      { id: 's', name: 'Home', groups: [{ id: 'g', name: 'Group', members: [{ name: 'Bot' }] }] },
    ],
    thread: {
      groupName: null,
      messages: [{ id: '3', blocks: [{ kind: 'subagent', name: 'subagent' }] }],
    },
  });
  expect(shown.bots[1]).toBe(received.bots[1]);
  // Labeling again with the same labels changes nothing, so the same object comes back.
  expect(displayIdentityResult(['bootstrap'], shown, labels)).toBe(shown);
  expect(identitySource(shown)).toStrictEqual(original);

  // The German label is derived from the stored empty name. Derived from the displayed `Bot`, it
  // would remain `Bot`.
  const relabelled = displayIdentityResult(['bootstrap'], shown, german);
  expect(relabelled.bots.map(({ name }) => name)).toEqual(['Agent', 'Ada']);
  expect(identitySource(relabelled)).toStrictEqual(original);
});

test('omits malformed records from lists', () => {
  const message = { id: '1', blocks: [{ kind: 'text', text: 'Hello' }] };
  // Only the last item is kept: it has an id and a block list, and loses just the invalid block 5.
  // It then equals `message`, which is why two equal messages are expected.
  const odd = [null, { id: '2' }, { blocks: [] }, { ...message, blocks: [5, ...message.blocks] }];
  const thread = { messages: [message, ...odd] };
  const { messages } = displayIdentityResult(['threads', 'get'], thread, labels);
  expect(messages).toEqual([message, message]);
  const bots: unknown = displayIdentityResult(['bots', 'list'], [null, {}, { id: '1' }], labels);
  expect(bots).toMatchObject([{ id: '1', name: 'Bot' }]);
});

test('keeps an edited name', () => {
  const shown = displayIdentityResult(['bots', 'get'], { name: '', color: 'red' }, labels);
  // The name still equals the displayed `Bot`, so the received empty name returns. `Zed` differs
  // from it and counts as an edit.
  expect(identitySource({ ...shown, color: 'blue' })).toEqual({ name: '', color: 'blue' });
  expect(identitySource({ ...shown, name: 'Zed' })).toEqual({ name: 'Zed', color: 'red' });
  // An object built field by field lacks the symbol, so the received name has to be carried over
  // explicitly.
  const copy = preserveIdentitySource(shown, { name: shown.name }, ['name']);
  expect(identitySource(copy)).toEqual({ name: '' });
});

test.each([
  [{ kind: 'message', groupId: 'g' }, 'Group'],
  [{ kind: 'conversation', groupId: null }, 'Bot'],
  [{ kind: 'routine' }, 'Routine'],
  [{ kind: 'file' }, ''],
])('displays a search hit %j without a title as %j', (hit, title) => {
  const output = { hits: [{ ...hit, title: '' }] };
  expect(displayIdentityResult(['search', 'query'], output, labels).hits[0]?.title).toBe(title);
});

test('labels events and single blocks', () => {
  const event = {
    type: 'thread.subagent',
    payload: { name: '', blocks: [{ kind: 'text', name: '' }] },
  };
  expect(withoutSources(displayIdentityEvent(event, labels))).toEqual({
    type: 'thread.subagent',
    payload: { name: 'subagent', blocks: [{ kind: 'text', name: '' }] },
  });
  // `?` has no letter or digit and is therefore replaced, here with the default labels.
  expect(displayMessageBlock({ kind: 'channel_message', fromLabel: '?' })).toMatchObject({
    fromLabel: 'Member',
  });
});

// `ADA` only repeats the part before the @, so the email address becomes the label. The label `…`
// contains no letter, which leaves the initial null.
test.each([
  [
    { email: 'ada@mail.example', name: 'ADA' },
    { label: 'ada@mail.example', initial: 'A' },
  ],
  [
    { email: 'ada@mail.example', name: 'élan' },
    { label: 'élan', initial: 'É' },
  ],
  [
    { email: '', name: '' },
    { label: '…', initial: null },
  ],
])('displays the account %j as %j', (account, shown) => {
  expect(accountDisplay(account, '…')).toEqual({ ...shown, image: null });
});
