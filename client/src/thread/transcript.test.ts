/*
 * Builds one conversation that contains each kind of message that can be folded, and checks which
 * messages remain as rows and where the others went. Both tests use the same messages and differ
 * only in the changes the user made on screen.
 */
import type { MessageBlock, ThreadMessage } from '@wemblix/schema/thread';
import { aMessage } from '../testing';
import { NO_TRANSCRIPT_CHANGES, threadTranscript } from './transcript';

const text = (words: string): MessageBlock => ({ kind: 'text', text: words });
/**
 * The text defaults to the id. `own` comes last, so it can replace any default.
 */
const message = (id: string, own: Partial<ThreadMessage> = {}) =>
  aMessage({ id, role: 'bot', botId: 'mira', runId: undefined, blocks: [text(id)], ...own });
const receipt = (direction: 'sent' | 'received'): MessageBlock =>
  direction === 'sent'
    ? { kind: 'bot_message_sent', toBotId: 'otto', toBotName: 'Otto', text: 'Sum?' }
    : { kind: 'bot_message_received', fromBotId: 'otto', fromBotName: 'Otto', text: 'Sum!' };
const choice: MessageBlock = { kind: 'choice', question: 'Which?', options: [] };

/**
 * The run `r` spans the exchange with Otto from `asked` to `told`. The reaction `thanks` lies
 * between them and must not split it.
 */
const messages = [
  message('hello'),
  message('like', { role: 'user', replyToMessageId: 'hello', blocks: [text('👍')] }),
  message('tools', { blocks: [{ kind: 'steps', steps: [{ label: 'Search', count: 1 }] }] }),
  message('asked', { runId: 'r', blocks: [receipt('received')] }),
  message('worked', { runId: 'r' }),
  message('thanks', { role: 'user', replyToMessageId: 'asked', blocks: [text('❤️')] }),
  message('told', { runId: 'r', blocks: [receipt('sent')] }),
  message('made', { blocks: [{ kind: 'child_bot', botId: 'b', name: 'Bea', status: 'created' }] }),
  message('choice', { blocks: [choice] }),
  message('bye'),
];
const visible = (changes = NO_TRANSCRIPT_CHANGES) =>
  threadTranscript(messages, false, changes).visibleMessages.map(({ id }) => id);

test('folded messages, reactions and mentions are not rows of their own', () => {
  const transcript = threadTranscript(messages, false);
  expect(visible()).toEqual(['hello', 'asked', 'choice', 'bye']);
  expect(transcript.reactions.get('hello')).toEqual(new Map([['👍', 1]]));
  expect(transcript.exchanges.get('asked')).toMatchObject({ peerBotName: 'Otto', count: 3 });
  expect(transcript.lineOf.get('told')).toBe('asked');
  // The note about the new bot moves to `bye`, past the choice that comes directly after it.
  expect(transcript.foldedInto.get('made')).toBe('bye');
  // All bot messages are from `mira`, and the thread isn't a group.
  expect(transcript.showBotSenderName).toBe(false);
  expect(transcript.latestArrival?.id).toBe('bye');
});

test('expanded exchanges and dismissed choices', () => {
  // Expanding brings back only the messages of the exchange; reactions and the created bot stay
  // folded.
  expect(visible({ ...NO_TRANSCRIPT_CHANGES, expandedPeerMarkers: new Set(['asked']) })).toEqual([
    'hello',
    'asked',
    'worked',
    'told',
    'choice',
    'bye',
  ]);
  // Dismissals are matched by the text of the question. The choice is the only block of its
  // message, so the whole row goes.
  const dismissedChoices = new Map([['choice', new Set(['Which?'])]]);
  expect(visible({ ...NO_TRANSCRIPT_CHANGES, dismissedChoices })).toEqual([
    'hello',
    'asked',
    'bye',
  ]);
});
