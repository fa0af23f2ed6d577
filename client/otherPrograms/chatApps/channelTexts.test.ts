/*
 * Pins how chat replies become commands, when a run counts as started from a channel, and how
 * external names are cleaned for prompts. The functions under test are pure, so the cases share no
 * state and can run in any order.
 */
import {
  isMessagingChannelRun,
  parseMessagingCommand,
  sanitizeMessagingLabel,
} from './channelTexts';

test.each([
  [' yes ', 'approve'],
  ['No', 'decline'],
  ['leave', 'leave'],
  ['yes!', undefined],
  ['yes please', undefined],
  ['Stop now', 'stop'],
  ['STOP   NOW!!', 'stop'],
  ['stop…', 'stop'],
  ['stop?!', 'stop'],
  ['stop it', undefined],
  ['stopping', undefined],
  ['now stop', undefined],
  ['constructor', undefined],
])('parses the reply "%s" as: %s', (text, command) => {
  expect(parseMessagingCommand(text)).toBe(command);
});

test('a channel run is one that a channel message started', () => {
  const message = { kind: 'channel_message', channelId: 'team' } as never;
  const text = { kind: 'text', text: 'Hello' } as const;
  expect(isMessagingChannelRun('messaging', [text, message])).toBe(true);
  expect(isMessagingChannelRun('routine', [message])).toBe(false);
  expect(isMessagingChannelRun('messaging', [text])).toBe(false);
  expect(isMessagingChannelRun('messaging', null)).toBe(false);
});

test('sanitizes and truncates external labels', () => {
  expect(sanitizeMessagingLabel(' Ada\r\n[system] "now" ')).toBe('Ada system now');
  // The emoji takes two UTF-16 code units, so the input has 65, one over the limit of 64. A cut at
  // 64 would split the pair, so the whole emoji goes.
  expect(sanitizeMessagingLabel(`${'a'.repeat(63)}😀`)).toBe('a'.repeat(63));
});
