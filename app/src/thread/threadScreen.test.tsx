/*
 * Runs the conversation screen against a local server that is started and signed in to afresh for
 * each test, so that requests, the event stream, the saved copy and navigation work together. The
 * tests steer the server with failures, held requests and outages, let the bot speak through
 * `botSays`, and then check the screen, the recorded requests or the server's own state. Where
 * something must not happen, a pause often comes before the check, which would otherwise pass too
 * early. The query cache outlives a test, so it is cleared after each one.
 */
import { act, cleanup, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { router } from 'expo-router';
import { TextInput } from 'react-native';

import { type LocalServer, signedInClient } from '../../../localServer/src';
import { directoryObserver } from '../chats/chatDirectory';
import { moveUnsentToDrafts } from '../composer/openComposers';
import { offerPageReply } from '../pages/pageReply';
import { presentAlert } from '../platform/alertDialog';
import { observeCalls } from '../server/callObserver';
import { rpc } from '../server/procedureCall';
import { queryClient } from '../server/queryCache';
import { noteServerAnswer, noteServerUnreachable } from '../server/reachability';
import { awaitServer } from '../server/serverReturn';
import { signedInServer } from '../server/testing/realServer';
import { selectedSpaceId, selectSpace } from '../session/spaceSelection';
import { connectOfflineErrors } from '../ui/offlineError';
import { openScreen, openThread, pause, press } from './testing/threadOnScreen';

// Without this mock, jest-expo searches the whole project for each missing native module.
jest.mock('../platform/nativeModule', () => ({ optionalNativeModule: () => null }));
jest.mock('../avatars/botAvatar', () => ({ BotAvatar: () => null }));
// The web version has no push notifications.
jest.mock('../platform/pushNotifications', () => require('../platform/pushNotifications.web'));
// Answers an alert at once with the index of its last button, so two buttons give 1 and no test
// has to wait for a tap. The mock also records its calls, which some tests check.
jest.mock('../platform/alertDialog', () => ({
  presentAlert: jest.fn(async ({ buttons }) => buttons.length - 1),
}));

// A method of the native text field that the test renderer lacks.
Object.assign(TextInput.prototype, { setSelection() {} });

let server: LocalServer;
beforeEach(async () => {
  // Forgets recorded calls but keeps the implementations, so `presentAlert` still answers with its
  // last button.
  jest.clearAllMocks();
  server = await signedInServer();
});
// The order matters: the screen is unmounted first, so that it does not react to the emptied cache
// or to the loss of its server.
afterEach(async () => {
  await cleanup();
  queryClient.clear();
  await server.stop();
});

/**
 * Returns the inputs of the recorded requests to a path, in the order of the requests and without
 * their `json` envelope. An empty list therefore means that no such request has reached the
 * server.
 */
const sent = (path: string) =>
  server.requests
    .filter((request) => request.path === path)
    .map(({ body }) => JSON.parse(body).json);
/**
 * Adds the message on the server itself, without a request from the app, so the screen has to
 * learn of it through the event stream or by loading.
 */
const botSays = (text: string) =>
  server.receive('bot-mira', { role: 'bot', botId: 'bot-mira', blocks: [{ kind: 'text', text }] });
/**
 * Takes the first message whose blocks contain the text. In a filled chat '40:' also occurs in
 * '140:', but message 40 comes earlier and is found. Throws if no message matches.
 */
const idOf = (text: string) =>
  server.world.threads
    .get('bot-mira')!
    .messages()
    .find(({ blocks }) => JSON.stringify(blocks).includes(text))!.id;

/** Selects an action in the menu of a message. */
async function choose(actionName: string, text: string | RegExp) {
  // Only an outer element of the message carries the accessibility actions, so this climbs from
  // the text to the nearest ancestor that has them. It fails with a type error if there is none.
  let bubble = screen.getByText(text);
  while (!bubble.props.accessibilityActions) bubble = bubble.parent!;
  await fireEvent(bubble, 'accessibilityAction', { nativeEvent: { actionName } });
}

/**
 * Part of a message that the chat has from the start. Finding it tells a test that the
 * conversation is on the screen.
 */
const LAST = /for forty people/;
const NOT_REFRESHED = "Couldn't refresh — showing the last loaded messages.";

test('loads again after an error, and subscribes without past events', async () => {
  // Read before the screen opens. The one subscription must carry this same cursor, so the stream
  // starts where the loaded messages end and repeats none of them.
  const cursor = server.world.threads.get('bot-mira')!.cursor();
  server.failNext('threads/get', { status: 500 });
  await openThread();
  await screen.findByText(LAST);
  botSays('Anything else?');
  await screen.findByText('Anything else?');
  expect(sent('threads/subscribe')).toEqual([{ botId: 'bot-mira', cursor }]);
});

test('shows messages that arrived while disconnected', async () => {
  await openThread();
  await screen.findByText(LAST);
  // The server may leave only after the stream is requested. Otherwise the first load could
  // already include the new message, and the return from an outage would not be tested.
  await waitFor(() => expect(sent('threads/subscribe')).toHaveLength(1));
  await server.leave();
  botSays('Are you still there?');
  await server.comeBack();
  await screen.findByText('Are you still there?');
});

test('shows the saved copy until the response arrives, and after an error', async () => {
  await openThread();
  await screen.findByText(LAST);
  // The conversation is saved with a delay, so the screen stays open long enough for a copy to
  // exist.
  await pause(700);
  await screen.unmount();
  // While the request is held, the text on the screen cannot come from its response, which leaves
  // the saved copy.
  const answer = server.hold('threads/get');
  await openThread();
  await screen.findByText(LAST);
  answer();
  await screen.unmount();
  // Two failures are queued, so the notice appears above the saved copy. A later request succeeds
  // and removes it.
  server.failNext('threads/get', { status: 500 }, { status: 500 });
  await openThread();
  await screen.findByText(LAST);
  await screen.findByText(NOT_REFRESHED);
  await waitFor(() => expect(screen.queryByText(NOT_REFRESHED)).toBeNull());
});

test('saves messages that arrive after earlier ones were loaded', async () => {
  // The first load does not include all 70 messages. One press fetches the rest, after which the
  // button disappears.
  server.fillThread('bot-mira', 70);
  await openThread();
  await press('Load earlier messages');
  await waitFor(() => expect(screen.queryByText('Load earlier messages')).toBeNull());
  botSays('News');
  await screen.findByText('News');
  await screen.unmount();
  // The request is not released in this test, so 'News' has to come from the saved copy.
  server.hold('threads/get');
  await openThread();
  await screen.findByText('News');
});

test('opens at a message, with messages that arrived during the request below it', async () => {
  server.fillThread('bot-mira', 200);
  // Holds back the response rather than the request: the server has already put it together when
  // 'News' arrives, so the response does not contain that message.
  const answer = server.holdAnswers('threads/messages');
  await openThread(`&messageId=${idOf('40:')}`);
  await waitFor(() => expect(sent('threads/messages')).toHaveLength(1));
  botSays('News');
  answer();
  await screen.findByText(/^40: /);
  // The list is open around message 40, far from the end, so the new message stays out of view
  // until the user jumps to the latest one.
  expect(screen.queryByText('News')).toBeNull();
  await press('Jump to latest');
  await screen.findByText('News');
  // Archiving the bot sets the same parameter.
  await act(() => router.setParams({ readOnly: '1' }));
  // Leaves time for an unwanted second jump to message 40. Without the pause, 'News' would be
  // found before the list could move.
  await pause(300);
  await screen.findByText('News');
});

test('shows an error and the latest messages if a message cannot be opened', async () => {
  // Only the request for the surroundings of the message fails. The screen then falls back to the
  // latest messages and reports the error as well.
  server.failNext('threads/messages', { status: 500 });
  await openThread('&messageId=gone');
  await screen.findByText(LAST);
  await screen.findByText('Something went wrong. Try again.');
});

test('shows the saved copy only after a message could not be opened', async () => {
  await openThread();
  await screen.findByText(LAST);
  await pause(700);
  await screen.unmount();
  server.hold('threads/get');
  await openThread(`&messageId=${idOf('for forty people')}`);
  // While the jump is still pending, the saved copy must stay hidden, or the user would see one
  // position and then be moved to another.
  await pause(500);
  expect(screen.queryByText(LAST)).toBeNull();
  // The outage ends the wait for the held request. Opening at the message has now failed, so the
  // saved copy appears together with the notice.
  await server.leave();
  await screen.findByText(LAST);
  await screen.findByText(NOT_REFRESHED);
});

test('marks a restored chat as read', async () => {
  botSays('Are you there?');
  await openThread('&readOnly=1');
  await screen.findByText('Are you there?');
  // Gives the screen time to send a request, so that the empty list below means something: a
  // read-only chat is not marked as read.
  await pause(300);
  expect(sent('threads/markRead')).toEqual([]);
  // As the "Restore" button does.
  await act(() => router.setParams({ readOnly: '0' }));
  await waitFor(() => expect(server.world.threads.get('bot-mira')!.isUnread()).toBe(false));
});

test('marks several new messages as read at once, and none after the user marks one as unread', async () => {
  const isUnread = () => server.world.threads.get('bot-mira')!.isUnread();
  await openThread();
  await waitFor(() => expect(sent('threads/subscribe')).toHaveLength(1));
  // Opening the chat sends the one request counted here.
  expect(sent('threads/markRead')).toHaveLength(1);
  for (const text of ['One', 'Two', 'Three', 'Four']) botSays(text);
  await screen.findByText('Four');
  await waitFor(() => expect(isUnread()).toBe(false));
  // The count includes the request from opening, so at most two more may follow for the four
  // messages. One request for each message would make five.
  expect(sent('threads/markRead').length).toBeLessThan(4);

  await choose('unread', 'Four');
  await waitFor(() => expect(isUnread()).toBe(true));
  botSays('Five');
  await screen.findByText('Five');
  // The user's choice outlasts a new message that is visible on the screen. It ends when the user
  // leaves the chat and comes back, as the next steps do.
  expect(isUnread()).toBe(true);
  await act(() => router.push('/'));
  await act(() => router.back());
  await waitFor(() => expect(isUnread()).toBe(false));
});

test('shows no error if only the response is lost', async () => {
  await openThread();
  await screen.findByText(LAST);
  // With 'cutAfter' the server carries out the request but its response is lost. The app must
  // notice that the change has taken effect instead of reporting a failure.
  for (const path of ['threads/react', 'threads/markUnread', 'threads/stop'])
    server.failNext(path, 'cutAfter');
  await choose('reaction:👍', LAST);
  await screen.findByText('👍');
  await choose('unread', LAST);
  await waitFor(() => expect(server.world.threads.get('bot-mira')!.isUnread()).toBe(true));

  // Keeps the bot's run in its writing phase, so that the "Stop" button stays until it is pressed.
  server.holdBots('writing');
  await fireEvent.changeText(screen.getByLabelText('Message Mira'), 'long');
  await press('Send');
  await screen.findByRole('button', { name: 'Stop' });
  // Within this time, the press would count as a double tap on "Send".
  await pause(750);
  await press('Stop');
  await waitFor(() => expect(screen.queryByRole('button', { name: 'Stop' })).toBeNull());
  await pause(500);
  expect(presentAlert).not.toHaveBeenCalled();
});

test('marks the chat as read once the server is available', async () => {
  botSays('Are you there?');
  // The first attempt fails, so the chat is marked as read by a further attempt after the server
  // has returned. The longer time limit of this test allows for that delay.
  server.failNext('threads/markRead', { status: 503 });
  await openThread();
  await screen.findByText('Are you there?');
  // Repeated returns of the server are reported with a delay.
  await waitFor(() => expect(server.world.threads.get('bot-mira')!.isUnread()).toBe(false));
}, 10_000);

test('switches to the space of the chat, or offers to return to the inbox', async () => {
  await openThread('&spaceId=space-studio');
  await waitFor(() => expect(selectedSpaceId()).toBe('space-studio'));
  await screen.unmount();
  // `%20` is decoded to a single space, which is not the ID of a space, so switching fails and the
  // screen offers the way back.
  await openThread('&spaceId=%20');
  await screen.findByText('Could not switch spaces');
  await press('Return to inbox');
  await screen.findByText('Home');
});

test('opens a chat in a listed space without waiting for the organizations', async () => {
  observeCalls(directoryObserver);
  // With the observer connected, the result of this call fills the directory, so the space is
  // already listed when the chat opens.
  await rpc('spaces/list');
  const answer = server.hold('organizations/list');
  await openThread('&spaceId=space-studio');
  await screen.findByLabelText('Message Mira');
  // The organizations are still held at this point, so the switch cannot have depended on them.
  expect(selectedSpaceId()).toBe('space-studio');
  answer();
});

test('does not switch to an unlisted space after the user has left its chat', async () => {
  await openScreen('/');
  // The spaces were not listed here, so the screen asks for the organizations before it can
  // switch. The answer arrives after the user has gone back and must then have no effect.
  const answer = server.hold('organizations/list');
  await act(() => router.push('/thread?botId=bot-mira&spaceId=space-studio'));
  await waitFor(() => expect(sent('organizations/list')).toHaveLength(1));
  await act(() => router.back());
  answer();
  await pause(300);
  expect(selectedSpaceId()).not.toBe('space-studio');
});

test('moves a rejected message back to the composer, even while the bot is paused', async () => {
  observeCalls(directoryObserver);
  await openThread('&spaceId=space-home');
  await screen.findByText(LAST);
  // The server refuses the message, which stays in the conversation marked as not sent and can be
  // pressed.
  server.failNext('threads/send', { status: 400 });
  await fireEvent.changeText(screen.getByLabelText('Message Mira'), 'A word too many');
  await press('Send');
  await screen.findByRole('button', { name: /Not sent$/ });
  await rpc('bots/pause', { botId: 'bot-mira' });
  await waitFor(() => expect(screen.queryByLabelText('Message Mira')).toBeNull());

  await press('A word too many. Not sent');
  // The message has left the list, but a paused bot has no composer to show its text. The text
  // must be kept until the bot is resumed.
  await waitFor(() => expect(screen.queryByText('A word too many')).toBeNull());
  await rpc('bots/resume', { botId: 'bot-mira' });
  await screen.findByText('A word too many');
});

test('a saved question has its buttons at once, which are enabled by the response', async () => {
  observeCalls(directoryObserver);
  await openThread('&spaceId=space-home');
  await fireEvent.changeText(await screen.findByLabelText('Message Mira'), 'ask');
  await press('Send');
  const findChoice = () => screen.findByRole('button', { name: 'Tuesday, 7:10' });
  await findChoice();
  await pause(700);
  await screen.unmount();
  const answer = server.hold('threads/get');
  await openThread('&spaceId=space-home');
  // The saved copy cannot tell whether the question is still open, so its buttons are visible but
  // disabled until the response confirms it.
  expect(await findChoice()).toBeDisabled();
  answer();
  await waitFor(async () => expect(await findChoice()).toBeEnabled());
});

test('adds a reply from a page of a paused bot once the bot is resumed', async () => {
  observeCalls(directoryObserver);
  await openThread('&spaceId=space-home');
  await screen.findByText(LAST);
  await rpc('bots/pause', { botId: 'bot-mira' });
  await waitFor(() => expect(screen.queryByLabelText('Message Mira')).toBeNull());
  // No composer is on the screen to take the reply. It has to wait until resuming the bot brings
  // the composer back.
  offerPageReply('bot-mira', { text: 'Two tents', page: { id: 'page-1', title: 'Packing' } });
  await rpc('bots/resume', { botId: 'bot-mira' });
  await screen.findByText(/Two tents/);
});

test('adds unsent messages to the draft when the session ends', async () => {
  await openThread();
  await screen.findByText(LAST);
  server.failNext('threads/send', { status: 400 });
  await fireEvent.changeText(screen.getByLabelText('Message Mira'), 'A word too many');
  await press('Send');
  await screen.findByRole('button', { name: /Not sent$/ });
  await fireEvent.changeText(screen.getByLabelText('Message Mira'), 'One more');
  // The text already in the composer stays first and the unsent message follows on a new line, so
  // neither replaces the other.
  await act(moveUnsentToDrafts);
  await screen.unmount();
  await openThread();
  await screen.findByText('One more\nA word too many');
});

test('keeps a text in the composer if it changes right after "Send" is pressed', async () => {
  await openThread();
  await screen.findByText(LAST);
  const field = screen.getByLabelText('Message Mira');
  await fireEvent.changeText(field, 'Wait');
  // Both handlers run in one `act`, so the text changes before the screen has rendered the effect
  // of the press. The newer text must win, and nothing may be sent.
  await act(() => {
    screen.getByRole('button', { name: 'Send' }).props.onClick();
    field.props.onChangeText('Wait for me');
  });
  await pause(300);
  screen.getByText('Wait for me');
  expect(sent('threads/send')).toEqual([]);
});

test('closes a deleted chat, even if the first check fails', async () => {
  observeCalls(directoryObserver);
  await openThread('&spaceId=space-home');
  await screen.findByText(LAST);
  await fireEvent.changeText(screen.getByLabelText('Message Mira'), 'Half a thought');
  // A second client removes the bot, so the open screen has to discover it from the lists.
  const elsewhere = await signedInClient(server);
  await elsewhere.call('bots/remove', { botId: 'bot-mira' });
  // The first list shows that the bot is missing and starts a check, which fails here. Once the
  // server counts as reachable again, the check is repeated and finds the chat deleted.
  server.failNext('bots/listArchived', { status: 503 });
  await rpc('bots/list');
  await waitFor(() => expect(sent('bots/listArchived')).toHaveLength(1));
  await rpc('bots/list');
  // Repeated returns of the server are reported with a delay.
  await screen.findByText('Home');
  // Closing a deleted chat would lose the typed text, so an alert has to offer it.
  const offer = expect.objectContaining({ message: 'Half a thought' });
  expect(presentAlert).toHaveBeenCalledWith(offer);
});

test('hides the connection error after an outage that did not close the event stream', async () => {
  observeCalls(directoryObserver);
  await openThread('&spaceId=space-home');
  await screen.findByText(LAST);
  await pause(500);
  // New requests fail while the open event stream stays connected. No reconnection can announce
  // the end of the outage, so the app has to find out in another way.
  const end = server.failAll('cutBefore');
  // This call fails on purpose, and its failure makes the app notice the outage.
  await rpc('me').catch(() => {});
  await screen.findByText('Could not reach the server');
  await pause(1500);
  end();
  await waitFor(() => expect(screen.queryByText('Could not reach the server')).toBeNull());
});

test('hides a connection error of earlier messages once the server responds', async () => {
  // Connects the display of connection errors to the server's return, so that the error can
  // disappear without another press.
  connectOfflineErrors((onReturn) => awaitServer(onReturn));
  server.fillThread('bot-mira', 70);
  await openThread();
  await screen.findByText(/^69: /);
  server.failNext('threads/messages', 'cutBefore');
  await press('Load earlier messages');
  await screen.findByText('Could not reach the server');
  await waitFor(() => expect(screen.queryByText('Could not reach the server')).toBeNull());
});

test('shows that a chat was deleted, even if the first request fails', async () => {
  await rpc('bots/remove', { botId: 'bot-mira' });
  // Both cut requests never reach the server. A further attempt has to bring the answer that the
  // chat does not exist.
  server.failNext('threads/get', 'cutBefore', 'cutBefore');
  await openThread();
  await screen.findByText('This chat is not in the space');
});

test('a link to an archived bot opens a read-only chat', async () => {
  observeCalls(directoryObserver);
  await openScreen('/thread?botId=bot-basil&spaceId=space-home');
  // The link does not say that the bot is archived, so the composer appears at first. It goes once
  // the check finds the bot among the archived ones and makes the chat read-only.
  await screen.findByLabelText(/^Message/);
  await waitFor(() => expect(screen.queryByLabelText(/^Message/)).toBeNull());
});

test('an archived chat does not jump to a message again when the server returns', async () => {
  observeCalls(directoryObserver);
  server.fillThread('bot-mira', 200);
  await openThread(`&spaceId=space-home&messageId=${idOf('40:')}`);
  await screen.findByText(/^40: /);
  const elsewhere = await signedInClient(server);
  await elsewhere.call('bots/archive', { botId: 'bot-mira' });
  await rpc('bots/list');
  await waitFor(() => expect(screen.queryByLabelText('Message Mira')).toBeNull());
  await press('Jump to latest');
  await screen.findByText(/^199: /);
  const requested = sent('bots/listArchived').length;
  // Simulates an outage and a return, which repeats the check of the missing chat. The chat is
  // already read-only, so its parameters must not be set again: that would jump from message 199
  // back to message 40.
  await act(noteServerUnreachable);
  await act(() => noteServerAnswer(200));
  await waitFor(() => expect(sent('bots/listArchived').length).toBeGreaterThan(requested));
  await pause(500);
  await screen.findByText(/^199: /);
  // As the search beside the chat does.
  await act(() => router.navigate(`/thread?botId=bot-mira&name=Mira&messageId=${idOf('40:')}`));
  await screen.findByText(/^40: /);
});

test('does not show the name of the group for a deleted bot', async () => {
  await rpc('bots/remove', { botId: 'bot-otto' });
  await openThread('&groupId=group-launch');
  await screen.findByText(/deposit for the room/);
  // The author's name is gone with the bot, so a neutral name is shown instead of the group's.
  await screen.findByText('Bot');
});

test('sends a message to the space of its conversation, even if another one is selected', async () => {
  await openThread('&spaceId=space-home');
  await screen.findByText(LAST);
  await act(() => selectSpace('space-studio'));
  await fireEvent.changeText(screen.getByLabelText('Message Mira'), 'From Home');
  await press('Send');
  await waitFor(() => expect(sent('threads/send')).toHaveLength(1));
  // The selected space has changed since the chat was opened, so the header must come from the
  // conversation and not from the current selection.
  const { headers } = server.requests.find(({ path }) => path === 'threads/send')!;
  expect(headers['x-wemblet-space-id']).toBe('space-home');
});
