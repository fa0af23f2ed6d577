/*
 * Checks the text rules of voice calls: which recognized words interrupt the bot or end the call,
 * and how call ids, URLs, transcript lines and ring settings come out. The interruption tests
 * first store what the bot said in `spokenMemory`, which the tested functions consult by
 * themselves, so its content decides the result. All tests share that memory, so it must be
 * emptied before each one.
 */
import { createInterimBargeIn, isCallBargeIn } from './bargeIn';
import { callClientNonce, callIdFromClientNonce } from './callNonces';
import { isEchoOfSpeech, spokenMemory } from './echoes';
import { isFarewell } from './farewell';
import { liveCallUrl } from './liveTarget';
import { mergeLiveTranscript, type OpenLines } from './liveTranscript';
import { phoneCallSettings } from './ringing';

beforeEach(() => {
  jest.useFakeTimers();
  spokenMemory.clear();
});

test.each<[heard: string, isBargeIn: boolean]>([
  ['Stop!', true],
  ['okay', false],
  ['hold on', true],
  ['Wait there', true],
  ['sunny today in Madrid', false],
  ['No', true],
  ['はい', false],
  ['違います', true],
])('"%s" interrupts the bot: %s', (heard, isBargeIn) => {
  spokenMemory.remember("It's sunny today in Madrid, with no clouds.");
  expect(isCallBargeIn(heard)).toBe(isBargeIn);
});

test('interim words interrupt the bot after 300 ms, unless they are its echo', () => {
  const interrupt = jest.fn();
  const bargeIn = createInterimBargeIn(interrupt);
  spokenMemory.remember('It is sunny today');
  bargeIn.hear('it is');
  jest.advanceTimersByTime(300);
  expect(interrupt).not.toHaveBeenCalled();
  bargeIn.hear('but tomorrow');
  jest.advanceTimersByTime(200);
  // The wait runs from the first words that are not an echo. A longer version of the text does not
  // restart it: 200 ms and 100 ms add up to 300.
  bargeIn.hear('but tomorrow I');
  jest.advanceTimersByTime(100);
  expect(interrupt).toHaveBeenCalledTimes(1);
});

// Two heard words must be neighbours in the bot's text, in that order. Longer texts need at least
// three matches in order, and 60% of their words. "It’s" must count as two words, or the third row
// would have only two matches. The last row is identical, but its 13 words exceed the limit of 12.
test.each<[heard: string, spoken: string, isEcho: boolean]>([
  ['the weather', 'today the weather is fine', true],
  ['weather the', 'today the weather is fine', false],
  ['it is sunny today', 'It’s sunny today in Madrid.', true],
  ['sunny today', '', false],
  ['a b c d e f g h i j k l m', 'a b c d e f g h i j k l m', false],
])('"%s" after "%s" is an echo: %s', (heard, spoken, isEcho) => {
  expect(isEchoOfSpeech(heard, spoken)).toBe(isEcho);
});

const REPLY =
  'Good morning. You have two meetings: one at 9:30 with Anna, and one after lunch about the summer party. ' +
  'It’s sunny until the evening. Shall I order flour, or sugar?';
/** Part of the reply, as recognized from the loudspeaker. */
const ECHO =
  'good morning you have two meetings one at 9:30 with hannah and one after launch about';

// The echo has 16 words, too many for `isEchoOfSpeech` to accept, and two of them are misheard. A
// misheard continuation of the reply must not interrupt, but a command after the echo must.
test.each<[heard: string, isBargeIn: boolean]>([
  [ECHO, false],
  [`${ECHO} the sun party`, false],
  [`${ECHO} stop`, true],
  [`${ECHO} no, please say something else`, true],
])('while the bot speaks, "%s" interrupts it: %s', (heard, isBargeIn) => {
  spokenMemory.remember(REPLY);
  expect(isCallBargeIn(heard)).toBe(isBargeIn);
});

test('a remembered text is forgotten after 15 seconds', () => {
  spokenMemory.remember('It is sunny today', 0);
  // The limit is inclusive: a text that is exactly 15,000 ms old stays. One millisecond later it
  // is pruned, and nothing is left to compare with.
  expect(spokenMemory.isEcho('it is sunny', undefined, 15_000)).toBe(true);
  expect(spokenMemory.isEcho('it is sunny', undefined, 15_001)).toBe(false);
});

test.each([
  ["Thanks, that's all!", true],
  ['Thanks, that’s all for now', true],
  ['Adiós, gracias', true],
  ['bye bye', true],
  ["that's all?", false],
  ['ok thanks', false],
  ['bye bye bye bye bye bye bye bye bye', false],
  ['bye the flour', false],
])('"%s" is a farewell: %s', (text, expected) => {
  expect(isFarewell(text)).toBe(expected);
});

test('the nonce of a message contains the call id', () => {
  expect(callIdFromClientNonce(callClientNonce('abc'))).toBe('abc');
  expect(callIdFromClientNonce('call:abc:turn:3')).toBe('abc');
  for (const other of ['call:abc', 'call::x', 'abc:def', undefined])
    expect(callIdFromClientNonce(other)).toBeUndefined();
  expect(() => callClientNonce('a:b')).toThrow('callId must not contain ":": a:b');
});

test('the URL of a live call omits empty fields and shortens long ones', () => {
  const target = {
    botId: 'a b',
    callId: 'c',
    spaceId: '  ',
    visibleVideoTimelineId: null,
    screenContext: ` ${'x'.repeat(400)}`,
  };
  // Null is sent as an empty field, while the blank `spaceId` is dropped. The context is trimmed
  // before it is cut, so 300 letters remain, not 299.
  expect(liveCallUrl('HTTPS://home.example//', target)).toBe(
    `wsS://home.example/api/voice/live/ws?botId=a+b&callId=c&visibleVideoTimelineId=&screenContext=${'x'.repeat(300)}`,
  );
});

test('transcript updates replace a line until it is final', () => {
  const open: OpenLines = {};
  let lines = mergeLiveTranscript([], open, { role: 'bot', text: 'It is', final: false })!;
  lines = mergeLiveTranscript(lines, open, { role: 'user', text: 'No', final: true })!;
  lines = mergeLiveTranscript(lines, open, { role: 'bot', text: 'It is sunny. ', final: true })!;
  lines = mergeLiveTranscript(lines, open, { role: 'bot', text: 'Very.', final: false })!;
  // The bot's final text replaces index 0 although the user's line came in between. Being final,
  // it also closes that line, so "Very." is appended.
  expect(lines.map(({ text }) => text)).toEqual(['It is sunny.', 'No', 'Very.']);
  expect(mergeLiveTranscript(lines, open, { role: 'bot', text: ' ', final: true })).toBeUndefined();
});

test('calls by bots are off by default, and invalid durations are replaced by defaults', () => {
  const odd = { PHONE_CALLS_ENABLED: 'TRUE', PHONE_CALL_COOLDOWN_MINUTES: '0' };
  expect(phoneCallSettings({ ...odd, PHONE_CALL_RING_SECONDS: '20' })).toEqual({
    phoneCallsEnabled: false,
    phoneCallCooldownMinutes: 2,
    phoneCallRingSeconds: 20,
  });
});
