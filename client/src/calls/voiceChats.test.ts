/*
 * Checks how the messages of a chat are grouped into voice calls, and which summary and duration a
 * call gets. The helpers build messages without a call or run unless a test sets one, so each test
 * states just the links that matter to it.
 */
import type { MessageBlock, ThreadMessage } from '@wemblix/schema/thread';
import { aMessage } from '../testing';
import { groupVoiceChats, voiceChatDuration, voiceChatSummary } from './voiceChats';

let seq = 0;
const text = (words: string): MessageBlock => ({ kind: 'text', text: words });
const said = (role: 'user' | 'bot', own: Partial<ThreadMessage> = {}): ThreadMessage => {
  seq += 1;
  return aMessage({ id: `m${seq}`, seq, role, callId: undefined, runId: undefined, ...own });
};
const end: MessageBlock = {
  kind: 'voice_call',
  title: ' About chairs ',
  farewell: 'Bye',
  durationSeconds: 75,
};
const ask: MessageBlock = { kind: 'ask', text: 'May I?', status: 'pending' };

// Message 1 opens the call and registers run "r", by which reply 3 joins without a `callId`. The
// pinned reply 2 stays separate but leaves the group open, whereas the question in 4 closes it.
// Message 5 therefore starts a second group with the suffix ":2", and the end block in 6 closes
// that one, so 7 stands alone.
test('a call is grouped with the replies that it triggered', () => {
  const pinned: MessageBlock = { kind: 'text', text: 'The list', pinnedToChat: true };
  const messages = [
    said('user'),
    said('user', { callId: 'c', runId: 'r' }),
    said('bot', { runId: 'r', blocks: [pinned] }),
    said('bot', { runId: 'r' }),
    said('bot', { runId: 'r', blocks: [ask] }),
    said('user', { callId: 'c' }),
    said('bot', { callId: 'c', blocks: [end] }),
    said('bot', { runId: 'r' }),
  ];
  const items = groupVoiceChats(messages).map((item) =>
    item.kind === 'message'
      ? messages.indexOf(item.message)
      : [item.key, ...item.messages.map((message) => messages.indexOf(message))],
  );
  expect(items).toEqual([0, ['call:c', 1, 3], 2, 4, ['call:c:2', 5, 6], 7]);
});

test('summary and duration of a call', () => {
  const at = (createdAt: string, blocks = [text('Hello')]) => said('bot', { createdAt, blocks });
  // The dot in "2.5" isn't followed by a space, so it doesn't end the sentence.
  const first = at('2026-01-01T10:00:00.000Z', [
    text(`Version 2.5 is out. ${'More. '.repeat(40)}`),
  ]);
  // 90.9 seconds are rounded down to 90.
  const last = at('2026-01-01T10:01:30.900Z');
  const open = { kind: 'voiceChat' as const, key: 'k', callId: 'c', messages: [first, last] };
  expect([voiceChatSummary(open), voiceChatDuration(open)]).toEqual(['Version 2.5 is out.', 90]);

  // The 124 characters exceed the limit of 120. The cut leaves room for the ellipsis, and the
  // space at its end is trimmed. The empty date can't be parsed, which gives a duration of 0.
  const long = { ...open, messages: [at('', [text(`${'a'.repeat(118)} bc de`)])] };
  expect([voiceChatSummary(long), voiceChatDuration(long)]).toEqual([`${'a'.repeat(118)}…`, 0]);

  // The title and the reported 75 seconds take precedence over the bot's words and the 90 seconds
  // between the messages.
  const marker = said('bot', { blocks: [end] });
  const ended = { ...open, marker };
  expect([voiceChatSummary(ended), voiceChatDuration(ended)]).toEqual(['About chairs', 75]);
});
