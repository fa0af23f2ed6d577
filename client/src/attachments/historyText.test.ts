/*
 * Checks the text that bots receive for message blocks and attachments, and the search for the
 * user message behind a run. Expected strings are spelled out, since their wording and line breaks
 * are what the bot reads.
 */
import type { MessageBlock } from '@wemblix/schema/thread';
import { aMessage } from '../testing';
import {
  blocksToAgentHistoryText,
  normalizeVoiceTranscript,
  promptTextForAttachments,
  userTurnMessageForRun,
} from './historyText';

const ask = { kind: 'ask' as const, text: 'Go?', actions: [{ id: 'yes', label: 'Yes, go' }] };
const call = { kind: 'call_request', callId: '1', reason: 'a fire', opening: 'Hi', expiresAt: '' };
const mail = { kind: 'mail_card', subject: 'Rent', bodyText: 'Due.' } as const;

// An answer that matches an action's id is shown as its label, and any other answer as it is.
// Without an answer only the question remains.
test.each<[MessageBlock, string]>([
  [{ ...ask, status: 'answered', answer: 'yes' }, 'Go?\nAnswer: Yes, go'],
  [{ ...ask, status: 'answered', answer: 'Later' }, 'Go?\nAnswer: Later'],
  [{ ...ask, status: 'answered' }, 'Go?'],
  [
    { ...call, status: 'answered' } as MessageBlock,
    '[you called the user about: a fire; the user answered]\nHi',
  ],
  [{ ...mail, mode: 'draft', to: ['a@b.c', 'd@e.f'] }, '[email draft: Rent -> a@b.c, d@e.f]\nDue.'],
  [{ ...mail, mode: 'read', to: [] }, '[email read: Rent]\nDue.'],
  [{ kind: 'meta', text: 'Paused' }, 'Paused'],
  [{ kind: 'steps', steps: [] }, ''],
])('converts %j to prompt text', (block, text) => {
  // The empty text block in front must not leave a blank line.
  expect(blocksToAgentHistoryText([{ kind: 'text', text: '' }, block])).toBe(text);
});

// Null and undefined differ for the video project: null adds a note that none is open, undefined
// adds nothing.
test('mentions what the user had open, if it is given', () => {
  const read = (own: object) => blocksToAgentHistoryText([{ kind: 'text', text: 'Hi', ...own }]);
  expect(read({})).toBe('Hi');
  expect(read({ visibleVideoTimelineId: null })).toMatch(/^Hi\n\n\[Video workspace: The project l/);
  expect(read({ visibleSaleId: 's', visibleVideoTimelineId: 'v' })).toMatch(
    /^Hi\n\n\[Sales viewer reference: contactProductId=s\. [^\]]*\]\n\n\[Video workspace: .* artifact v\. /,
  );
});

test('describes attached files, but not images', () => {
  const picture = { name: 'a.png', mimeType: 'image/png', size: 1 };
  const note = { name: 'b".wav', mimeType: 'audio/wav', size: 10, transcript: 'Hello' };
  expect(promptTextForAttachments(' ', [picture])).toBe('See attached files.');
  expect(promptTextForAttachments(' Hi ', [picture, note])).toBe(
    'Hi\n\nUser attached file "b\\".wav" (audio/wav, 10 bytes).\n[voice note transcript: Hello]',
  );
  // The null character, carriage return and U+0085 are removed. The 4 characters left before the
  // run of "c" leave room for 3996 of the 4000 allowed.
  expect(normalizeVoiceTranscript(`\u0000a\r\n\tb\u0085${'c'.repeat(5000)}`)).toBe(
    `a\n\tb${'c'.repeat(3996)}`,
  );
});

// The bot's reply has the same run id and comes first, so the role has to be checked too. A given
// message id takes precedence over the run id.
test('finds the user message that started a run', () => {
  const messages = [
    aMessage({ id: 'reply', role: 'bot', runId: 'run' }),
    aMessage({ id: 'turn', role: 'user', runId: 'run' }),
    aMessage({ id: 'other', role: 'user' }),
  ];
  expect(userTurnMessageForRun('user', 'run', messages)?.id).toBe('turn');
  expect(userTurnMessageForRun('reaction', 'run', messages, 'other')?.id).toBe('other');
  expect(userTurnMessageForRun('routine', 'run', messages)).toBeUndefined();
});
