/*
 * Runs the app's outbox against a local server, so that requests, sessions and retries work
 * together and arrivals can be read from the server's own threads. Tests make the next request of
 * a procedure fail with failNext, or keep it open with hold until they release it. Alerts,
 * navigation and the clipboard are mocked, and a button is pressed by calling its onPress. The
 * outbox is shared by all tests, so each one ends by stopping the retries and clearing it. The
 * last two tests render the hook with which a conversation shows its unsent messages.
 */
import { act, renderHook, waitFor } from '@testing-library/react-native';
import { copyableMobileMessageText } from '@wemblix/client/messages';
import { aMessage as aThreadMessage } from '@wemblix/client/testing';
import { newClientId } from '@wemblix/client/text';
import { router } from 'expo-router';
import { Alert } from 'react-native';

import { DEMO_LOGIN, type LocalServer } from '../../../localServer/src';
import * as clipboard from '../platform/clipboard';
import { changePassword } from '../server/passwordChange';
import { rpc } from '../server/procedureCall';
import { signIn } from '../server/signInRequests';
import { signedInServer } from '../server/testing/realServer';
import { clearSessionToken, loadSessionToken } from '../session/sessionToken';
import { selectSpace } from '../session/spaceSelection';
import {
  clearUnsentSends,
  isOutboxReady,
  outbox,
  prepareUnsentSends,
  startUnsentSends,
} from './outboxRunner';
import { aPayload, CHAT } from './testing/outboxStory';
import { useThreadFeedback } from './threadFeedback';

const shown = jest.spyOn(Alert, 'alert').mockImplementation(() => {});
const opened = jest.spyOn(router, 'navigate').mockImplementation(() => {});
const copied = jest.spyOn(clipboard, 'copyText').mockImplementation(async () => {});

const HOME = 'space-home';

let server: LocalServer;
/**
 * Tests that call startUnsentSends keep its result here, so that the timer and the subscriptions
 * are removed even if the test fails.
 */
let stop = () => {};
beforeEach(async () => {
  // Forgets earlier calls but keeps the mock implementations.
  jest.clearAllMocks();
  server = await signedInServer();
  await selectSpace(HOME);
  // Needs the signed-in session. It sets the scope for tests that write messages without calling
  // startUnsentSends.
  await prepareUnsentSends();
});
afterEach(async () => {
  // Comes first, so that no timer or event starts a delivery during the cleanup.
  stop();
  clearUnsentSends();
  await server.stop();
});

/**
 * The attachment makes each message go through an upload as well.
 */
const aMessage = (text: string) => aPayload({ text, files: ['aGk='], routines: [] });
/**
 * Only creates the entry. Sending is a separate step, which a test can leave to the next pass over
 * the waiting messages.
 */
const write = (text: string) => outbox.sendAttempt(aMessage(text), newClientId(), HOME);
const arrived = () =>
  server.world.threads
    .get(CHAT)!
    .messages()
    .filter(({ role }) => role === 'user')
    .map(copyableMobileMessageText);

test('resends a message after a lost response, in its own space and without a duplicate', async () => {
  stop = startUnsentSends();
  // The server handles the message but its response is lost, so the app can't know that it arrived
  // and keeps it queued.
  server.failNext('threads/send', 'cutAfter');
  const entry = write('Hi');
  expect(await outbox.send(entry)).toBe(false);
  expect(outbox.unsentSends()).toMatchObject([{ state: 'queued' }]);

  // The retry has to use the space of the message, not the one selected by then.
  await selectSpace('space-studio');
  // A successful request shows that the server is reachable again, which starts a delivery long
  // before the 5-second timer.
  await rpc('me');
  await waitFor(() => expect(outbox.hasUnsentSends()).toBe(false));
  const requests = server.requests.filter(({ path }) => path === 'threads/send');
  expect(requests.map(({ headers }) => headers['x-wemblet-space-id'])).toEqual([
    'space-home',
    'space-home',
  ]);
  expect(arrived().filter((text) => text === 'Hi')).toHaveLength(1);
  expect(shown).not.toHaveBeenCalled();
});

test('is ready for the first message after a sign-in, and in every space', async () => {
  stop = startUnsentSends();
  // The scope is tied to the session generation, so the one from the setup doesn't fit a new
  // session. No message is written: the subscription alone has to prepare the outbox.
  await signIn(DEMO_LOGIN.email, DEMO_LOGIN.password);
  await waitFor(() => expect(isOutboxReady()).toBe(true));
  await selectSpace('space-studio');
  // The scope contains no space, so selecting another one leaves it valid.
  expect(isOutboxReady()).toBe(true);
});

test('retries after the delay that a busy server requests', async () => {
  stop = startUnsentSends();
  // Waits for the initial pass.
  await new Promise(setImmediate);
  // With advanceTimers the fake clock also follows real time, so timers used by the requests still
  // fire.
  jest.useFakeTimers({ advanceTimers: true });
  server.failNext('threads/send', { status: 429, headers: { 'retry-after': '20' } });
  expect(await outbox.send(write('Patience'))).toBe(false);
  // After 19 of the 20 seconds nothing may have been sent, although the usual first retry comes
  // after 5.
  await jest.advanceTimersByTimeAsync(19_000);
  expect(arrived()).not.toContain('Patience');
  await jest.advanceTimersByTimeAsync(1000);
  jest.useRealTimers();
  await waitFor(() => expect(arrived()).toContain('Patience'));
});

test('retries a message soon after another request has failed', async () => {
  stop = startUnsentSends();
  // Lets the initial pass finish, so that it can't deliver the messages below in place of the
  // timer.
  await new Promise(setImmediate);
  jest.useFakeTimers({ advanceTimers: true });
  // The first retry is scheduled after 5 seconds and doubles the next delay to 10. The second
  // round passes only because the delivery in between resets it to 5.
  for (const text of ['Are you there?', 'And now?']) {
    server.failNext('bots/list', { status: 503 });
    await expect(rpc('bots/list')).rejects.toThrow();
    // Sending itself isn't made to fail: the outbox postpones the message because the request
    // before it has failed.
    expect(await outbox.send(write(text))).toBe(false);
    await jest.advanceTimersByTimeAsync(5000);
    await waitFor(() => expect(arrived()).toContain(text));
  }
  jest.useRealTimers();
});

test('sends stored messages even if the server was busy at the start', async () => {
  // Never sent explicitly, so it can only arrive through startUnsentSends.
  write('From yesterday');
  // A new token invalidates the cached user, so it is requested again.
  await changePassword(DEMO_LOGIN.password, 'another-password');
  // This error occurs in prepareUnsentSends, before any message is tried, so the timer has to be
  // set by the catch in tryToDeliver.
  server.failNext('me', { status: 429 });
  jest.useFakeTimers({ advanceTimers: true });
  stop = startUnsentSends();
  // The response names no delay, so the retry follows after 5 seconds, within this timeout.
  await waitFor(() => expect(arrived()).toContain('From yesterday'), { timeout: 8000 });
  jest.useRealTimers();
});

test('keeps messages when the password changes, and deletes them when the session ends', async () => {
  stop = startUnsentSends();
  // The upload already fails, so the message is still waiting when the password changes.
  server.failNext('artifacts/create', 'cutBefore');
  await outbox.send(write('Kept'));
  await changePassword(DEMO_LOGIN.password, 'another-password');
  await waitFor(() => expect(arrived()).toContain('Kept'));

  await clearSessionToken();
  // Counted after the session has ended, to show that neither call below reaches the server.
  const requestCount = server.requests.length;
  await expect(prepareUnsentSends()).rejects.toThrow();
  expect(() => write('Nobody’s')).toThrow('SESSION_CHANGED');
  expect(server.requests).toHaveLength(requestCount);
});

test('signs out without an alert if the server rejects a message because the session has ended', async () => {
  // Ends the sessions only on the server, so the app still has its token and learns of it from the
  // response.
  server.accounts.endSessions();
  expect(await outbox.send(write('Too late'))).toBe(false);
  // The rejected send doesn't sign the user out by itself. The request for the list of spaces that
  // follows it does.
  expect(await loadSessionToken()).toBe('');
  expect(shown).not.toHaveBeenCalled();
});

/**
 * Has to be a text that isModelRequiredSendError recognizes, or the first row would show the
 * general alert.
 */
const MODEL_REQUIRED = 'Connect a model to start a run.';
test.each([
  [MODEL_REQUIRED, 'closed', 'Add an AI model to keep chatting', ['Not Now', 'Add model'], 400],
  ['This chat is gone', 'closed', 'Failed to send message', ['OK', 'Copy'], 400],
  ['You left this group', 'open', 'Failed to send message', ['OK'], 400],
  ['Your session is over', 'open', 'Failed to send message', ['OK', 'Copy'], 401],
])(
  'after "%s" in a chat that is %s, shows the alert "%s"',
  async (message, chat, title, buttons, status) => {
    // While the chat is registered as open, a rejected message can be seen there.
    const close = chat === 'open' ? outbox.openThread(CHAT) : () => {};
    server.failNext('threads/send', { status, body: JSON.stringify({ json: { message } }) });
    await outbox.send(write('Hi'));
    await waitFor(() => expect(shown).toHaveBeenCalled());
    // Alert.alert receives the title, the message and the buttons; the message is skipped here.
    const [shownTitle, , choices = []] = shown.mock.lastCall!;
    expect([shownTitle, choices.map(({ text }) => text)]).toEqual([title, buttons]);
    // Presses the last button, which is "Add model", "Copy" or a lone "OK".
    choices.at(-1)!.onPress!();
    const outcomes = () => [...opened.mock.calls, ...copied.mock.calls];
    // Two buttons lead to one outcome, a navigation or a copied text. A lone "OK" leads to none.
    await waitFor(() => expect(outcomes()).toHaveLength(buttons.length - 1));
    close();
  },
);

test('reports a deleted space, and offers to copy the text', async () => {
  const close = outbox.openThread(CHAT);
  // The server answers a send to a deleted space as if the session had ended. Only the list of
  // spaces shows the difference and leads to the reason expected below.
  server.world.removeSpace('space-studio');
  const message = aMessage('See you at eight');
  await outbox.send(outbox.sendAttempt(message, newClientId(), 'space-studio'));
  await waitFor(() => expect(shown).toHaveBeenCalled());
  const [title, reason, choices = []] = shown.mock.lastCall!;
  expect([title, reason]).toEqual(['Failed to send message', "This page isn't available"]);
  choices.find(({ text }) => text === 'Copy')!.onPress!();
  await waitFor(() => expect(copied).toHaveBeenCalledWith('See you at eight'));
  close();
});

/**
 * A 404 with an error code in its body, unlike the bare one in the row about the proxy.
 */
const refusal = (code: string) => ({ status: 404, body: JSON.stringify({ json: { code } }) });
// In the first two rows the chat can't be read afterwards either, so the message is deleted. In
// the others only the send fails and the chat still exists, so the message stays.
test.each<[string, isKept: boolean, () => unknown]>([
  ['its chat is gone', false, () => rpc('bots/remove', { botId: CHAT, deleteMemories: false })],
  ['its space is gone', false, () => server.world.removeSpace('space-studio')],
  ['its routine is gone', true, () => server.failNext('threads/send', refusal('NOT_FOUND'))],
  ['a proxy responds', true, () => server.failNext('threads/send', { status: 404 })],
])('after the alert, if %s, keeps the message: %s', async (reason, isKept, fail) => {
  await fail();
  const spaceId = reason === 'its space is gone' ? 'space-studio' : HOME;
  await outbox.send(outbox.sendAttempt(aMessage('See you at eight'), newClientId(), spaceId));
  await waitFor(() => expect(shown).toHaveBeenCalled());
  // Until the alert is closed, the message is kept in every row.
  expect(outbox.unsentSends()).toMatchObject([{ state: 'refused' }]);
  shown.mock.lastCall![2]![0]!.onPress!();
  // The chat is looked up once, with threads/get, to decide whether the message can be deleted.
  const reads = () => server.requests.filter(({ path }) => path === 'threads/get');
  await waitFor(() => expect(reads()).toHaveLength(1));
  // Gives an unwanted deletion time to happen. Without this pause, the rows that keep the message
  // would pass at once.
  await new Promise((resolve) => setTimeout(resolve, 50));
  await waitFor(() => expect(outbox.hasUnsentSends()).toBe(isKept));
});

const said = (seq: number, text: string) =>
  aThreadMessage({ seq, role: 'user', blocks: [{ kind: 'text', text }] });
/**
 * Numbers the messages from 1: saying('Hi', 'Again') maps 1 to "Hi" and 2 to "Again".
 */
const saying = (...texts: string[]) =>
  new Map(texts.map((text, at) => [at + 1, said(at + 1, text)]));

test('a conversation shows unsent messages until they appear in it, and only its own errors', async () => {
  const other = 'bot-otto';
  const { result, rerender, unmount } = await renderHook(
    ({ threadKey, seen }: { threadKey: string; seen?: ReturnType<typeof saying> }) =>
      useThreadFeedback(threadKey, newClientId, seen),
    { initialProps: { threadKey: CHAT } },
  );
  const texts = () => result.current.unsentSends.map(({ payload }) => payload.displayText);
  // These functions belong to the first chat and are used again after the hook has switched to
  // another one.
  const { setError, sendAttempt, send } = result.current;
  await act(async () => {
    setError('Could not load');
    await send(sendAttempt(aMessage('Hi'), HOME));
  });
  expect(result.current.error).toBe('Could not load');
  // The send has finished, but the conversation hasn't shown the message yet, so the hook still
  // lists it.
  expect(result.current.unsentSends).toMatchObject([{ state: 'pending' }]);

  await rerender({ threadKey: other });
  expect([result.current.error, texts()]).toEqual([null, []]);
  // A late error of the first chat must appear neither in the other chat nor after the return to
  // its own.
  await act(() => setError('Too late'));
  expect(result.current.error).toBeNull();
  await rerender({ threadKey: CHAT });
  expect([result.current.error, texts()]).toEqual([null, []]);

  // The event stream may deliver the message before the response arrives.
  await rerender({ threadKey: CHAT, seen: saying('Hi') });
  // Keeps "Again" without a response while the conversation changes around it.
  const release = server.hold('threads/send');
  await act(
    async () => void result.current.send(result.current.sendAttempt(aMessage('Again'), HOME)),
  );
  expect(texts()).toEqual(['Again']);
  // A new message with another text must not be taken for the one being sent.
  await rerender({ threadKey: CHAT, seen: saying('Hi', 'From another device') });
  expect(texts()).toEqual(['Again']);
  await rerender({ threadKey: CHAT, seen: saying('Hi', 'Again') });
  expect(texts()).toEqual([]);
  // Removes "Again" from the conversation, so that the message is listed once more and its
  // acceptedSeq can be observed.
  await rerender({ threadKey: CHAT, seen: saying('Hi') });
  release();
  await waitFor(() => expect(result.current.unsentSends[0]?.acceptedSeq).toBeDefined());
  const { acceptedSeq } = result.current.unsentSends[0]!;
  // Now the message appears under the number that the server gave it.
  await rerender({ threadKey: CHAT, seen: new Map([[acceptedSeq!, said(acceptedSeq!, 'Again')]]) });
  expect(texts()).toEqual([]);
  // An accepted message no longer counts as unsent.
  expect(outbox.hasUnsentSends()).toBe(false);
  await unmount();
});

test('shows a message once after a lost response, and the next one as well', async () => {
  const { result, rerender, unmount } = await renderHook(
    ({ seen }: { seen: ReturnType<typeof saying> }) => useThreadFeedback(CHAT, newClientId, seen),
    { initialProps: { seen: saying() } },
  );
  const texts = () => result.current.unsentSends.map(({ payload }) => payload.displayText);
  // Shows the conversation as the server has it, with the server's own sequence numbers.
  const appear = () => {
    const messages = server.world.threads.get(CHAT)!.messages();
    const own = messages.filter(({ role }) => role === 'user');
    return rerender({ seen: new Map(own.map((message) => [message.seq, message])) });
  };
  const { send, sendAttempt } = result.current;

  server.failNext('threads/send', 'cutAfter');
  // Mentions of apps and routines are not part of the sent text.
  await act(() => send(sendAttempt({ ...aMessage('First'), displayText: '@Gmail First' }, HOME)));
  // The app doesn't know that the message arrived, so it is still listed, with the text as it was
  // written.
  expect(texts()).toEqual(['@Gmail First']);
  await appear();
  expect(texts()).toEqual([]);
  let release = server.hold('threads/send');
  // Forces the resend and keeps it open. The entry is pending again, but the conversation already
  // shows the message, so it must not be listed twice.
  await act(async () => void outbox.sendWaitingMessages(true));
  expect([result.current.unsentSends, outbox.unsentSends()]).toMatchObject([
    [],
    [{ state: 'pending' }],
  ]);
  release();
  await waitFor(() => expect(outbox.hasUnsentSends()).toBe(false));

  await act(() => send(sendAttempt(aMessage('Second'), HOME)));
  // "Second" is already accepted, while "Third" is held and has not reached the thread when the
  // conversation is updated.
  release = server.hold('threads/send');
  await act(async () => void send(sendAttempt(aMessage('Third'), HOME)));
  expect(texts()).toEqual(['Second', 'Third']);
  await appear();
  // The arrival of "Second" must hide only that message, not the one still being sent.
  expect(texts()).toEqual(['Third']);
  release();
  // Waits for the response, so that it doesn't arrive after the hook is unmounted.
  await waitFor(() => expect(result.current.unsentSends[0]?.acceptedSeq).toBeDefined());
  await unmount();
});
