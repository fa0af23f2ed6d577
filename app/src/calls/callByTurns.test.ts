/*
 * Plays whole spoken calls against the call controller on fake time, and checks what is sent to
 * the bot, what is spoken and when the call ends. `callByTurns` starts a call and returns its
 * driver: `say` delivers a complete sentence, `mumble` interim words, `reply` a message of the
 * bot, and `finishSpeaking` ends its playback. The effects are collected in order in `call.log`.
 * The controller keeps a single current call outside the tests, so the shared cleanup has to end
 * it before the next test starts.
 */
import { AiConsentBlocked } from '@wemblix/client/server';
import { AppState } from 'react-native';

import { offerCopy } from '../outbox/offerCopy';
import { clearSessionToken, currentSessionGeneration } from '../session/sessionToken';
import { isCallAudioBusy } from '../voice/callAudioHold';
import { endCall, setCallProviderTranscribe, startCall, toggleMute } from './callController';
import { type CallOperations, defaultOperations } from './callOperations';
import { getSnapshot } from './callStore';
import { callByTurns, pass, type SpokenCall } from './testing/spokenCall';

// Replaced so that a test can read which text was offered, without showing anything.
jest.mock('../outbox/offerCopy', () => ({ offerCopy: jest.fn() }));

// The timeouts of the call run on fake time, which `pass` moves forward, so a wait of 20 seconds
// costs no real time.
beforeEach(() => void jest.useFakeTimers());
// Also ends calls that a test has left running. After 30 seconds of fake time the delayed work is
// over and the audio must be released; a hold that remains fails the test that caused it instead
// of disturbing a later one.
afterEach(async () => {
  endCall();
  await pass(30_000);
  expect(isCallAudioBusy()).toBe(false);
});

/**
 * Long enough to contain likely answers, such as "order the flour now" and "tomorrow", which makes
 * echo and answer hard to tell apart.
 */
const LONG_REPLY =
  'You have two meetings today: one at 9:30 with Anna, and one after lunch about the summer party. Shall I order the flour now, or tomorrow?';

/**
 * The question contains both "OK" and "go ahead", so an approval can consist of the bot's own
 * words.
 */
const APPROVAL = 'I need your OK for this. Should I go ahead?';

type Steps = (call: SpokenCall) => Promise<unknown>;

// Each row gives the steps, the complete log expected afterwards, and whether the call is over by
// then.
test.each<[title: string, steps: Steps, log: string[], isOver: boolean]>([
  [
    'a question is sent, and the reply is spoken',
    async (call) => {
      // The spaces around the sentence are trimmed before it is sent.
      await call.say(' What is on today? ');
      await call.reply('Two meetings.');
      await call.finishSpeaking();
      // A blank sentence leaves no entry in the log.
      await call.say('   ');
    },
    ['sent: What is on today?', 'said: Two meetings.'],
    false,
  ],
  [
    'two words interrupt the bot, but agreement and its own words do not',
    async (call) => {
      await call.say('Tell me everything');
      await call.reply('It is sunny today in Madrid, and the market is open.');
      // Neither this agreement nor the four words taken from the reply may appear in the log.
      await call.say('ok');
      await call.say('the market is open');
      await call.say('Wait, there is more');
    },
    [
      'sent: Tell me everything',
      'said: It is sunny today in Madrid, and the market is open.',
      'sent: Wait, there is more',
    ],
    false,
  ],
  [
    'interim words interrupt the bot before the sentence is complete',
    async (call) => {
      await call.say('Tell me everything');
      await call.reply('It is sunny today.');
      // None of these three words occurs in the reply. They stop the playback and clear the
      // caption, but only the complete sentence below is sent.
      await call.mumble('hold it right');
      expect(getSnapshot()).toMatchObject({ phase: 'listening', caption: '' });
      await call.say('hold it right there');
    },
    ['sent: Tell me everything', 'said: It is sunny today.', 'sent: hold it right there'],
    false,
  ],
  [
    'the echo of a loudspeaker does not interrupt the bot and is not sent',
    async (call) => {
      await call.say('What is on?');
      await call.reply(LONG_REPLY);
      const words = LONG_REPLY.split(' ');
      // Grows the transcript by one word per step, "You", "You have" and so on, as a recognizer
      // does while it hears the loudspeaker.
      for (const end of words.keys()) await call.mumble(words.slice(0, end + 1).join(' '));
      await call.finishSpeaking();
      // Right after the playback this is still the tail of the reply and is dropped. A second
      // later "Tomorrow." is sent, although it is also the reply's last word.
      await call.say('or tomorrow');
      await pass(1000);
      await call.say('Tomorrow.');
    },
    ['sent: What is on?', `said: ${LONG_REPLY}`, 'sent: Tomorrow.'],
    false,
  ],
  [
    'if the user speaks over a loudspeaker, the echo is removed',
    async (call) => {
      await call.say('What is on?');
      await call.reply(LONG_REPLY);
      // Contains typical mishearings, "to" for "two" and "hannah" for "Anna", so the echo cannot
      // be found by exact comparison.
      const echo = 'you have to meetings today one at 9:30 with hannah and one';
      // The words after the echo are the user's own and must interrupt the bot.
      await call.mumble(`${echo} no please tell`);
      expect(getSnapshot()).toMatchObject({ phase: 'listening' });
      await call.say(`${echo} no please tell me the weather`);
    },
    ['sent: What is on?', `said: ${LONG_REPLY}`, 'sent: no please tell me the weather'],
    false,
  ],
  [
    'a sentence that begins before the bot has finished is sent whole',
    async (call) => {
      await call.say('What is on?');
      await call.reply('Two meetings with Anna.');
      // The sentence starts during the playback and is completed after it. The four words of the
      // echo are cut off, and all five words of the user remain.
      await call.mumble('two meetings with anna and when');
      await call.finishSpeaking();
      await call.say('two meetings with anna and when do they begin');
    },
    ['sent: What is on?', 'said: Two meetings with Anna.', 'sent: and when do they begin'],
    false,
  ],
  [
    'with earphones, an answer in the words of the bot is sent',
    async (call) => {
      await call.say('What is on?');
      await call.reply(LONG_REPLY);
      await call.finishSpeaking();
      await pass(1000);
      // All four words occur in the reply, but no echo was heard during the playback, so they
      // count as an answer.
      await call.say('Order the flour now');
    },
    ['sent: What is on?', `said: ${LONG_REPLY}`, 'sent: Order the flour now'],
    false,
  ],
  [
    'a quick "no" is sent if only an earlier message was heard from the loudspeaker',
    async (call) => {
      await call.say('What is on?');
      await call.reply('Two meetings with Anna.');
      // Shows that a loudspeaker was audible, but only for this first message.
      await call.mumble('two meetings with');
      await call.finishSpeaking();
      await pass(1000);
      await call.say('two meetings with anna order a cake');
      await call.reply('Shall I order it now?');
      await call.finishSpeaking();
      // No echo of the second message was heard, so this short answer is sent without waiting a
      // second.
      await call.say('No');
    },
    [
      ...['sent: What is on?', 'said: Two meetings with Anna.', 'sent: order a cake'],
      ...['said: Shall I order it now?', 'sent: No'],
    ],
    false,
  ],
  [
    '"no" to an approval is not sent behind the echo of "go ahead"',
    async (call) => {
      await call.say('Order it');
      await call.reply(APPROVAL);
      await call.finishSpeaking();
      await pass(1000);
      // "go ahead" repeats the end of the question and is removed. Sending it along would turn the
      // refusal into an unclear answer.
      await call.say('go ahead no');
    },
    ['sent: Order it', `said: ${APPROVAL}`, 'sent: no'],
    false,
  ],
  [
    'a "yes" to an approval that ends in a negative word is sent whole',
    async (call) => {
      await call.say('Order it');
      await call.reply(APPROVAL);
      await call.finishSpeaking();
      await pass(1000);
      // Starts with a word of the user's own, so nothing is cut, although the sentence ends in
      // "no" like the refusal above.
      await call.say('yes unless Anna says no');
    },
    ['sent: Order it', `said: ${APPROVAL}`, 'sent: yes unless Anna says no'],
    false,
  ],
  [
    'an "OK" approves at once, though the question contains it',
    async (call) => {
      await call.say('Order it');
      await call.reply(APPROVAL);
      await call.finishSpeaking();
      await pass(1000);
      await call.say('OK');
    },
    ['sent: Order it', `said: ${APPROVAL}`, 'sent: OK'],
    false,
  ],
  [
    'a "yes" that takes itself back is sent whole',
    async (call) => {
      await call.say('Order it');
      await call.reply(APPROVAL);
      await call.finishSpeaking();
      await pass(1000);
      // Starts like the echo in the refusal above, but is kept whole: "and cancel" alone would
      // lose what it refers to.
      await call.say('go ahead and cancel');
    },
    ['sent: Order it', `said: ${APPROVAL}`, 'sent: go ahead and cancel'],
    false,
  ],
  [
    'a short question from a loudspeaker does not answer itself',
    async (call) => {
      await call.say('Clean up');
      await call.reply('Delete it?');
      await call.finishSpeaking();
      // The echo still arrives after the playback has ended, in growing pieces.
      await call.mumble('delete');
      await call.mumble('delete it');
      await pass(1000);
      // Could pass for a confirmation, but only repeats the question, so it must not be sent.
      await call.say('delete it');
    },
    ['sent: Clean up', 'said: Delete it?'],
    false,
  ],
  [
    'a misheard question from a loudspeaker does not answer itself',
    async (call) => {
      await call.say('What is on?');
      await call.reply('Two meetings with Anna.');
      await call.mumble('two meetings with');
      await call.finishSpeaking();
      await pass(1000);
      // First the echo is followed by words of the user, which are sent without it.
      await call.say('two meetings with anna I am ill');
      await call.reply('Cancel the trip?');
      // "can sell" is a mishearing of "Cancel", so the echo has to be recognized by similarity.
      await call.mumble('can sell the');
      await call.finishSpeaking();
      await call.mumble('can sell the trip');
      await pass(1000);
      // The complete sentence adds nothing to the misheard question and is dropped.
      await call.say('can sell the trip');
    },
    [
      ...['sent: What is on?', 'said: Two meetings with Anna.'],
      ...['sent: I am ill', 'said: Cancel the trip?'],
    ],
    false,
  ],
  [
    '"don\'t hang up" is not a farewell, even if the bot has just said "don\'t"',
    async (call) => {
      await call.say('Who is it?');
      await call.reply("I don't have that information.");
      await call.finishSpeaking();
      await pass(1000);
      // "Don't" also occurs in the last reply. If it were cut off as an echo, "hang up" would
      // remain and end the call.
      await call.say("Don't hang up");
      await call.reply('I am still here.');
      await call.finishSpeaking();
    },
    [
      ...['sent: Who is it?', "said: I don't have that information."],
      ...["sent: Don't hang up", 'said: I am still here.'],
    ],
    false,
  ],
  [
    'a farewell behind an echo ends the call',
    async (call) => {
      await call.say('Order it');
      await call.reply('It is ordered. Anything else?');
      await call.mumble('it is ordered');
      await call.finishSpeaking();
      await call.mumble('it is ordered anything else');
      await pass(1000);
      // The farewell is recognized only in what is left after the echo is removed. The call then
      // ends once the reply to it has been spoken.
      await call.say("it is ordered anything else that's all thanks");
      await call.reply('Goodbye.');
      await call.finishSpeaking();
    },
    [
      ...['sent: Order it', 'said: It is ordered. Anything else?'],
      ...["sent: that's all thanks", 'said: Goodbye.', 'call end sent'],
    ],
    true,
  ],
  [
    'a command stops a message that has replaced another one',
    async (call) => {
      await call.say('Tell me everything');
      await call.reply('It is sunny today in Madrid.');
      // Arrives while the first message is still playing, so the echo that follows belongs to this
      // one.
      await call.reply('The market is open until six.');
      await call.mumble('the market is');
      await pass(1000);
      // A single word is enough here, because it is a command.
      await call.say('Stop');
    },
    [
      ...['sent: Tell me everything', 'said: It is sunny today in Madrid.'],
      ...['said: The market is open until six.', 'sent: Stop'],
    ],
    false,
  ],
  [
    'a short answer between two messages is sent as it was recognized last',
    async (call) => {
      await call.say('Tell me everything');
      await call.reply('It is sunny today in Madrid.');
      await call.finishSpeaking();
      await pass(1000);
      // Interim words may still change: the recognizer later corrects "no" to "not yet", and only
      // the latter is sent.
      await call.mumble('no');
      await call.reply('The market is open until six.');
      await call.say('not yet');
    },
    [
      ...['sent: Tell me everything', 'said: It is sunny today in Madrid.'],
      ...['said: The market is open until six.', 'sent: not yet'],
    ],
    false,
  ],
  [
    'an answer that begins just before the next message is sent without its echo',
    async (call) => {
      await call.say('Tell me everything');
      await call.reply('It is sunny today in Madrid.');
      await call.mumble('it is sunny today');
      await call.finishSpeaking();
      await pass(1000);
      await call.mumble('it is sunny today in madrid thank');
      await call.reply('The market is open until six.');
      // One transcript now holds the echo of the first message, the user's words and the echo of
      // the second.
      await call.mumble('it is sunny today in madrid thank you the market is open');
      await call.finishSpeaking();
      // Both echoes are removed, which leaves "thank you" from the middle.
      await call.say('it is sunny today in madrid thank you the market is open until six');
    },
    [
      ...['sent: Tell me everything', 'said: It is sunny today in Madrid.'],
      ...['said: The market is open until six.', 'sent: thank you'],
    ],
    false,
  ],
  [
    'a sentence that the user has just said stops the next message',
    async (call) => {
      await call.say('Tell me everything');
      await call.reply('It is sunny today.');
      await call.mumble('it is sunny today');
      await call.finishSpeaking();
      await pass(1000);
      await call.mumble('it is sunny today cancel the order');
      await call.reply('The market is open until six.');
      // The last two words are already the echo of the new message. The user's words before them
      // must still stop it.
      await call.mumble('it is sunny today cancel the order the market');
      expect(getSnapshot()).toMatchObject({ phase: 'listening' });
      await call.say('it is sunny today cancel the order the market');
    },
    [
      ...['sent: Tell me everything', 'said: It is sunny today.'],
      ...['said: The market is open until six.', 'sent: cancel the order'],
    ],
    false,
  ],
  [
    'a farewell ends the call after the reply',
    async (call) => {
      await call.say('Thanks, bye');
      await call.reply('See you tomorrow.');
      // The farewell alone does not end the call; the reply must be heard to its end first.
      expect(call.hasEnded()).toBe(false);
      await call.finishSpeaking();
    },
    ['sent: Thanks, bye', 'said: See you tomorrow.', 'call end sent'],
    true,
  ],
  [
    'the call continues if the user speaks again after a farewell',
    async (call) => {
      await call.say('Thanks, bye');
      await call.reply('See you tomorrow.');
      // Interrupts the reply, which takes the farewell back. The 20 seconds that follow would end
      // a call whose farewell had stayed unanswered.
      await call.say('Wait, what about the flour?');
      await pass(20_000);
      await call.reply('It is ordered.');
      await call.finishSpeaking();
    },
    [
      ...['sent: Thanks, bye', 'said: See you tomorrow.'],
      ...['sent: Wait, what about the flour?', 'said: It is ordered.'],
    ],
    false,
  ],
  [
    'a farewell without a reply ends the call after a timeout',
    async (call) => {
      await call.say('Thanks, bye');
      await pass(20_000);
    },
    ['sent: Thanks, bye', 'call end sent'],
    true,
  ],
  [
    'the reply to an earlier question is not spoken',
    async (call) => {
      await call.say('What is on today?');
      // The reply carries the id of another run than the current question, so it is neither spoken
      // nor logged.
      await call.reply('Something old.', 'run-0');
    },
    ['sent: What is on today?'],
    false,
  ],
  [
    'after a run without a reply, the user can speak again',
    async (call) => {
      await call.say('Just do it');
      await call.endRun('completed');
      // A run can complete without any message. The call must then return to listening instead of
      // waiting for one.
      expect(getSnapshot()).toMatchObject({ phase: 'listening', caption: '' });
      await call.say('And this too');
      await call.endRun('failed');
      expect(getSnapshot()).toMatchObject({
        phase: 'listening',
        caption: 'Something went wrong. Try again.',
      });
      // The first interim words replace the error message.
      await call.mumble('Then');
      expect(getSnapshot()).toMatchObject({ caption: '', heard: 'Then' });
    },
    ['sent: Just do it', 'sent: And this too'],
    false,
  ],
  [
    'if the server ends the call, its farewell is spoken and no end is sent',
    async (call) => {
      // Names a different call and is ignored; otherwise the call would end here without the
      // farewell below.
      await call.endFromServer('', 'another call');
      await call.endFromServer('Goodbye!');
      await call.finishSpeaking();
    },
    ['said: Goodbye!'],
    true,
  ],
  ['the server ends the call without a farewell', (call) => call.endFromServer(), [], true],
  [
    'neither the user nor a reply can continue a call that the server has ended',
    async (call) => {
      await call.endFromServer('Goodbye!');
      // The words are still sent, but they do not keep the call alive, and the reply to them is
      // not spoken.
      await call.say('Wait, there is more');
      await call.reply('What is it?');
      await pass(20_000);
    },
    ['said: Goodbye!', 'sent: Wait, there is more'],
    true,
  ],
])('%s', async (_title, steps, log, isOver) => {
  const call = await callByTurns();
  await steps(call);
  // Compares the complete log, so an unexpected extra message fails the test as well.
  expect(call.log).toEqual(log);
  expect(call.hasEnded()).toBe(isOver);
  // The microphone is off only while the bot is thinking.
  const phase = getSnapshot()?.phase ?? 'thinking';
  // A call that is over has no snapshot. Its phase falls back to "thinking", so the microphone
  // must be off then too.
  expect(call.isHeard()).toBe(phase !== 'thinking');
});

// The answers share words with the question, which itself comes back from the loudspeaker. The
// number is the pause in milliseconds between the end of the playback and the answer.
test.each([
  ['Tuesday or Friday?', 'Friday', 1000],
  ['Tuesday or Friday?', 'Friday please', 1000],
  ['Should I go ahead?', 'Yes, go ahead', 1000],
  ['Should I go ahead?', 'No, wait until tomorrow', 0],
])(
  '"%s" from a loudspeaker, "%s" after %d ms: the whole answer is sent',
  async (question, answer, ms) => {
    const call = await callByTurns();
    await call.say('Plan the party');
    await call.reply(question);
    await call.mumble(question);
    await call.finishSpeaking();
    await pass(ms);
    // Echo and answer arrive as one sentence. For "Tuesday or Friday? Friday", the question must
    // be removed only once, so that the second "Friday" is left.
    await call.say(`${question} ${answer}`);
    expect(call.log.at(-1)).toBe(`sent: ${answer}`);
  },
);

test('the microphone is off during the greeting and while muted', async () => {
  const call = await callByTurns({ greeting: 'Hello, Mira here.' });
  // The greeting is spoken without a question before it.
  expect(call.log).toEqual(['said: Hello, Mira here.']);
  expect(call.isHeard()).toBe(false);
  await call.finishSpeaking();
  expect(call.isHeard()).toBe(true);
  toggleMute(true);
  expect(call.isHeard()).toBe(false);
  // The microphone does not return within the same step, so time has to pass before the check.
  toggleMute(false);
  await pass();
  expect(call.isHeard()).toBe(true);
});

test('without dictation, recordings are transcribed once this is allowed', async () => {
  const clip = { base64: 'AAAA', mimeType: 'audio/m4a' };
  // Resolving to false means that dictation is not available, which leads to recording instead.
  const dictate = jest.fn(async () => false);
  const call = await callByTurns(
    { transcribe: false },
    {
      dictate,
      // `setTimeout` passes its third argument to `resolve`, so each recording yields the clip
      // after one second.
      record: () => new Promise((resolve) => setTimeout(resolve, 1000, clip)),
      transcribe: async () => 'What is on today?',
    },
  );
  expect(getSnapshot()?.caption).toMatch(/^Allow speech recognition/);
  // Unmuting tries dictation again, which makes the second call of `dictate`.
  toggleMute(true);
  toggleMute(false);
  await pass();
  expect(dictate).toHaveBeenCalledTimes(2);
  // A permission for another call must change nothing, even after the time of a full recording.
  setCallProviderTranscribe(true, 'another call');
  await pass(1000);
  expect(call.log).toEqual([]);
  // With its own permission the call records for one second, and the transcript is sent like a
  // spoken sentence.
  setCallProviderTranscribe(true, call.callId);
  await pass(1000);
  expect(call.log).toEqual(['sent: What is on today?']);
});

test('the microphone turns on again when the app returns to the foreground', async () => {
  const call = await callByTurns({ transcribe: false });
  const foregroundState = AppState.currentState;
  AppState.currentState = 'background';
  // Dictation stops while the app is in the background, so the microphone stays off.
  await call.giveUp('failed');
  expect(call.isHeard()).toBe(false);
  AppState.currentState = foregroundState;
  // Changing `currentState` notifies nobody, so the listener registered last is called by hand.
  // The state is restored first, in case the listener reads it.
  jest.mocked(AppState.addEventListener).mock.lastCall![1]('active');
  await pass();
  expect(call.isHeard()).toBe(true);
});

/**
 * Combines a request with a farewell. The request must not get lost because the sentence ends in
 * "bye".
 */
const ORDER = 'Order ten chairs, thanks, bye';
const ORDER_SENT = [`sent: ${ORDER}`, 'call end sent'];

// Covers words that are still interim when the user hangs up. Those with content are sent before
// the end of the call, while mere thanks, farewells and echoes are dropped. The Japanese row has
// no spaces, so its content cannot be judged by splitting at them. The expected log starts at the
// moment of hanging up.
test.each<[words: string, steps: Steps, log: string[]]>([
  ['an order', (call) => call.mumble(ORDER), ORDER_SENT],
  [
    'Japanese',
    (call) => call.mumble('椅子を十脚注文して'),
    ['sent: 椅子を十脚注文して', 'call end sent'],
  ],
  ['thanks', (call) => call.mumble('Okay, great, thank you'), ['call end sent']],
  ['a contraction', (call) => call.mumble("Okay, that's great, thanks"), ['call end sent']],
  ['a farewell', (call) => call.mumble("Okay, thanks, that's all, bye"), ['call end sent']],
  [
    'an order that was already sent',
    async (call) => {
      await call.mumble(ORDER);
      // The complete sentence is sent here, before hanging up, so the interim version must not be
      // sent a second time.
      await call.say(ORDER);
    },
    ['call end sent'],
  ],
  [
    'an order during a reply',
    async (call) => {
      await call.say('What is on?');
      await call.reply(LONG_REPLY);
      await call.mumble(ORDER);
    },
    ORDER_SENT,
  ],
  [
    'the echo of a reply',
    async (call) => {
      await call.say('What is on?');
      await call.reply(LONG_REPLY);
      // Misheard like the echo further above, and still not taken for words of the user.
      await call.mumble('you have to meetings today one at 9:30 with hannah');
    },
    ['call end sent'],
  ],
  [
    'words after the server has ended the call',
    async (call) => {
      await call.endFromServer('Goodbye!');
      // The server has already ended the call, so hanging up sends neither these words nor an end.
      await call.mumble('Thank you very much, see you tomorrow');
    },
    [],
  ],
])('right before hanging up: %s', async (_words, steps, log) => {
  const call = await callByTurns();
  await steps(call);
  // Remembers where the log stood, since the steps have written to it as well.
  const { length } = call.log;
  endCall();
  // Hanging up twice must not send a second end.
  endCall();
  await pass();
  expect(call.log.slice(length)).toEqual(log);
});

// With `say` the message is complete before hanging up; with `mumble` it consists of interim words
// that hanging up turns into a message.
test.each(['say', 'mumble'] as const)(
  'after a lost response, a message is retried with its nonce before the call ends (%s)',
  async (speak) => {
    const nonces: string[] = [];
    const send: CallOperations['send'] = async (_botId, _text, nonce) => {
      // Each attempt takes 100 ms. The first one then fails as if its response were lost, and the
      // second succeeds.
      nonces.push(nonce);
      await new Promise((resolve) => setTimeout(resolve, 100));
      if (nonces.length === 1) throw new Error('Request timed out');
      return 'run-1';
    };
    const call = await callByTurns({ answered: { callId: 'incoming' } }, { send });
    await call[speak]('Buy flour and a dozen eggs');
    endCall();
    // The first attempt fails at 100 ms and the second succeeds at 200 ms. At 190 ms the end must
    // still wait; at 210 ms it has been sent.
    await pass(190);
    expect(call.log).toEqual([]);
    await pass(20);
    expect(call.log).toEqual(['call end sent']);
    // Exactly two attempts with the same nonce, so the repeat can be recognized as the same
    // message.
    expect(nonces).toEqual([nonces[0], nonces[0]]);
    // The nonce contains the id of the answered call.
    expect(nonces[0]).toMatch(/^call:incoming:/);
  },
);

test.each([
  ['is offered for copying', false],
  ['is dropped with its session', true],
])('a sentence that fails to be sent after hanging up %s', async (_title, isSignedOut) => {
  // The mock is shared by both rows, so calls from the first would otherwise count in the second.
  jest.mocked(offerCopy).mockClear();
  const scope = { botId: 'mira', spaceId: null, session: currentSessionGeneration() };
  const refusal = Object.assign(new Error('The bot is on holiday'), { status: 400 });
  // Fails only after 100 ms, which leaves time to hang up and sign out before the error arrives.
  const send = () => new Promise<never>((_, reject) => setTimeout(reject, 100, refusal));
  // Takes the real `offerUnsent`, bound to the current session, because its check of the session
  // is what the second row tests.
  const { offerUnsent } = defaultOperations(scope);
  const call = await callByTurns({}, { send, offerUnsent });
  await call.say('Buy flour');
  endCall();
  // The text belongs to the session that has ended, so it must not be offered to whoever uses the
  // app next.
  if (isSignedOut) await clearSessionToken();
  await pass(100);
  const offered = jest.mocked(offerCopy).mock.calls.map(([text]) => text);
  expect(offered).toEqual(isSignedOut ? [] : ['Buy flour']);
});

test('the third consecutive microphone failure ends the call after showing the error', async () => {
  const refusal = Object.assign(new Error('The bot is on holiday'), { status: 400 });
  const call = await callByTurns({}, { send: () => Promise.reject(refusal) });
  // Both sentences are recognized but refused by the server, and the call goes on.
  for (const words of ['One more', 'And again']) await call.say(words);
  // Each recognized sentence resets the number of failures.
  expect(call.hasEnded()).toBe(false);
  endCall();

  // Now listening itself fails each time, so no sentence comes between the failures.
  const failing = await callByTurns({}, { dictate: () => Promise.reject(refusal) });
  expect(getSnapshot()?.caption).toBe('The bot is on holiday');
  // The call is still running after 2.9 seconds and over after 3.1, so the error stays readable
  // for about three seconds.
  await pass(2900);
  expect(failing.hasEnded()).toBe(false);
  await pass(200);
  expect(failing.hasEnded()).toBe(true);
});

test('without consent, the microphone is off until the user unmutes it', async () => {
  const refusal = new AiConsentBlocked(new Error('Not allowed'));
  // The refusal mutes the call, and its message becomes the caption.
  const call = await callByTurns({}, { live: () => Promise.reject(refusal) });
  expect(getSnapshot()).toMatchObject({ muted: true, caption: 'Not allowed' });
  expect(call.isHeard()).toBe(false);
  // A message that arrives in this state is not spoken.
  await call.reply('Are you there?');
  expect(call.log).toEqual([]);
  toggleMute(false);
  await pass();
  expect(call.isHeard()).toBe(true);
});

test('an unreachable server does not count as missing consent', async () => {
  // The same error class as above, but wrapping a failed network request. It must not mute the
  // call, and the caption names the connection problem instead.
  const lost = new AiConsentBlocked(new TypeError('Network request failed'));
  const call = await callByTurns({}, { send: () => Promise.reject(lost) });
  await call.say('Are you there?');
  expect(getSnapshot()).toMatchObject({ muted: false, caption: 'Could not reach the server' });
  expect(call.isHeard()).toBe(true);
});

test('a call ends with its session', async () => {
  const scope = { botId: 'mira', spaceId: null, session: currentSessionGeneration() };
  // Taken before the session ends, so it stays bound to the old one.
  const { speak } = defaultOperations(scope);
  const call = await callByTurns();
  // Nobody hangs up here: clearing the token is enough to end the call.
  await clearSessionToken();
  expect(call.hasEnded()).toBe(true);
  // Speaking for the old session is refused, even though the function itself is still at hand.
  await expect(speak('mira', 'Hello')).rejects.toThrow('Something went wrong');
});

test('the user can switch to another bot', async () => {
  const ring = jest.fn();
  // Returns a bot only if its name was heard; for other sentences the result is undefined.
  const switchBot = (heard: string) =>
    heard.includes('Otto') ? { name: 'Otto', ring } : undefined;
  const call = await callByTurns({ switchBot });
  await call.say('Switch me to Otto');
  // The sentence is answered by the call itself, so no "sent" entry precedes the announcement.
  expect(call.log).toEqual(['said: OK, switching to Otto.']);
  // The other bot rings only after the announcement has been spoken and the current call has
  // ended.
  expect(ring).not.toHaveBeenCalled();
  await call.finishSpeaking();
  expect(call.log.at(-1)).toBe('call end sent');
  expect(ring).toHaveBeenCalledTimes(1);
  // With -1 as its session no call starts: the result is undefined and the store stays empty.
  expect(startCall({ botId: 'otto', botName: 'Otto', session: -1 })).toBeUndefined();
  expect(getSnapshot()).toBeUndefined();
});
