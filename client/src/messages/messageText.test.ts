/*
 * Checks the text that stands for each kind of block, and how those texts are joined for selecting
 * and copying. Further cases cover blocks after a takeover, the names of senders and finished
 * imports. Many samples hold only the fields that matter here and are cast to MessageBlock, so the
 * compiler doesn't report fields they lack.
 */
import type { MessageBlock } from '@wemblix/schema/thread';
import {
  blockText,
  copyableMobileMessageText,
  isRetiredImportSetup,
  selectableMobileMessageText,
} from './messageText';
import { shouldShowBotSenderName } from './speakers';
import { releasedTakeoverComputerBlocks } from './takeoverBlocks';

const subagent = { kind: 'subagent', agentId: 'a', name: 'Scout', task: 'Look', status: 'running' };
/**
 * The counts differ on purpose: 3 is written as "×3", while a count of 1 is left out.
 */
const steps = [
  { label: 'Web search', count: 3 },
  { label: 'Read file', count: 1 },
];
/**
 * It has no size, so the rows can add 12, which is written out, and 0, which is omitted like an
 * unknown size.
 */
const file = { kind: 'file', artifactId: 'f', mimeType: 'text/plain', name: 'a.txt' };
const channel = { kind: 'channel_message', provider: 'slack', fromLabel: 'Ada', text: 'Hi' };

// Fields have an order of preference: progress replaces the task of a sub-agent, but an empty
// result doesn't replace the progress. The text of a computer wins over its state.
test.each([
  [{ kind: 'text', text: 'Hello' }, 'Hello'],
  [channel, 'Ada (Slack): Hi'],
  [
    { kind: 'cloud_agent', title: 'Fix', status: 'finished', prUrl: 'https://pr' },
    'Fix: finished https://pr',
  ],
  [subagent, 'Scout: Look'],
  [{ ...subagent, progress: 'Half', result: '' }, 'Scout: Half'],
  [{ kind: 'child_bot', name: 'Nova', status: 'archived' }, 'Archived Nova'],
  [{ kind: 'child_bot', name: 'Nova', status: 'created' }, 'Bot Nova'],
  [{ kind: 'page', title: 'Plan' }, '[page: Plan]'],
  [{ ...file, size: 12 }, '[file: a.txt (12 bytes)]'],
  [{ ...file, size: 0 }, '[file: a.txt]'],
  [{ kind: 'steps', steps }, 'Web search ×3, Read file'],
  [{ kind: 'computer', state: 'Done', text: 'Signed in' }, 'Signed in'],
  [{ kind: 'card', lines: [] }, ''],
])('the text of %j is "%s"', (block, text) => {
  // Each block is alone in its message, so no line breaks from joining get into the result.
  expect(blockText({ blocks: [block as MessageBlock] })).toBe(text);
});

test('copied text is trimmed, selectable text is not', () => {
  const blocks = [
    { kind: 'text', text: ' Hello' },
    { kind: 'steps', steps },
    { kind: 'ask', text: '' },
    channel,
    { kind: 'ask', text: 'May I? ' },
  ] as MessageBlock[];
  // The steps are left out, since nobody said them, and the empty question leaves no blank line.
  expect(selectableMobileMessageText({ blocks })).toBe(' Hello\nAda (Slack): Hi\nMay I? ');
  expect(copyableMobileMessageText({ blocks })).toBe('Hello\nAda (Slack): Hi\nMay I?');
});

test('a finished takeover updates only waiting blocks', () => {
  const computer = (state: string) => ({ kind: 'computer' as const, state, text: 'Sign in' });
  const blocks = [computer('Needs you'), computer('Done')];
  expect(releasedTakeoverComputerBlocks(blocks, 'takeover-skipped')).toEqual([
    computer('Skipped'),
    computer('Done'),
  ]);
  // Null tells the caller that no block was waiting, so there is nothing to update.
  expect(releasedTakeoverComputerBlocks([computer('Done')])).toBeNull();
});

test('sender names are shown if several bots speak, and setups while items are left', () => {
  // The undefined id isn't a speaker of its own: the first list has one distinct bot, the second
  // has two.
  const speakers = [
    ['a', 'a', undefined],
    ['a', 'b'],
  ];
  const named = speakers.map((ids) =>
    shouldShowBotSenderName({ isGroup: false, speakerBotIds: ids }),
  );
  expect(named).toEqual([false, true]);
  // Only the number of items matters, so an empty object can stand for one.
  const setup = { kind: 'import_setup' as const, items: [{} as never] };
  const retired = [setup, { ...setup, undone: true }, { ...setup, items: [] }];
  expect(retired.map(isRetiredImportSetup)).toEqual([false, true, true]);
});
