/*
 * Checks which action follows from the state of a conversation. Each row changes a few fields of a
 * ready state, in which the bot reply m2 would be spoken, so a row shows the effect of just those
 * fields.
 */
import { aMessage } from '../testing';
import { type AutoSpeakInput, nextAutoSpeakAction } from './index';

/**
 * The spaces around the text prove that the spoken text is trimmed.
 */
const reply = aMessage({ id: 'm2', role: 'bot', blocks: [{ kind: 'text', text: ' Done. ' }] });
/**
 * Stands after the reply in the list, so the search for the newest bot message has to step over
 * it.
 */
const question = aMessage({ id: 'm3', role: 'user' });
const picture = aMessage({ id: 'm4', role: 'bot', blocks: [] });
const READY: AutoSpeakInput = {
  botId: 'b1',
  autoSpeak: true,
  isCalling: false,
  focused: true,
  snapshotReady: true,
  lastSpokenBotId: 'b1',
  lastSpokenMessageId: 'm1',
  runStatus: 'completed',
  messages: [reply, question],
};
const wait = { action: 'wait' };
/**
 * Marks m2 as read, so it isn't spoken later when the obstacle is gone.
 */
const heard = { action: 'seed', messageId: 'm2' };

test.each<[string, Partial<AutoSpeakInput>, object]>([
  ['a new reply', {}, { action: 'speak', messageId: 'm2', text: 'Done.' }],
  ['the first messages of a bot', { lastSpokenBotId: 'b2' }, heard],
  ['a bot without auto speak', { autoSpeak: false }, heard],
  ['a reply during a call', { isCalling: true }, heard],
  ['a chat that isn’t focused', { focused: false }, wait],
  ['a bot that is still writing', { runStatus: 'leased' }, wait],
  ['a reply that was already read', { lastSpokenMessageId: 'm2' }, wait],
  ['saved messages', { snapshotReady: false, lastSpokenBotId: 'b2' }, wait],
  ['no reply yet', { messages: [question] }, wait],
  ['a reply without text', { messages: [picture] }, { action: 'seed', messageId: 'm4' }],
])('%s', (_, changes, action) =>
  expect(nextAutoSpeakAction({ ...READY, ...changes })).toEqual(action),
);
