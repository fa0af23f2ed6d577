import { act, cleanup, fireEvent, screen } from '@testing-library/react-native';
import { router } from 'expo-router';
import { TextInput } from 'react-native';

import { type LocalServer, signedInClient } from '../../../localServer/src';
import { directoryObserver } from '../chats/chatDirectory';
import { moveUnsentToDrafts } from '../composer/openComposers';
import { presentAlert } from '../platform/alertDialog';
import { observeCalls } from '../server/callObserver';
import { rpc } from '../server/procedureCall';
import { queryClient } from '../server/queryCache';
import { noteServerAnswer, noteServerUnreachable } from '../server/reachability';
import { signedInServer } from '../server/testing/realServer';
import { selectedSpaceId, selectSpace } from '../session/spaceSelection';
import { eventually, openScreen, openThread, pause, press, shows } from './testing/threadOnScreen';

// Where there is none, the test's preset searches the whole project for one.
jest.mock('../platform/nativeModule', () => ({ optionalNativeModule: () => null }));
jest.mock('../avatars/botAvatar', () => ({ BotAvatar: () => null }));
// A browser has no push notifications either.
jest.mock('../platform/pushNotifications', () => require('../platform/pushNotifications.web'));
jest.mock('../platform/alertDialog', () => ({
  presentAlert: jest.fn(async ({ buttons }) => buttons.length - 1),
}));

// What the phone's own field has.
Object.assign(TextInput.prototype, { setSelection() {} });

let server: LocalServer;
beforeEach(async () => {
  jest.clearAllMocks();
  server = await signedInServer();
});
afterEach(async () => {
  await cleanup();
  queryClient.clear();
  await server.stop();
});

const sent = (path: string) =>
  server.requests
    .filter((request) => request.path === path)
    .map(({ body }) => JSON.parse(body).json);
const botSays = (text: string) =>
  server.receive('bot-mira', { role: 'bot', botId: 'bot-mira', blocks: [{ kind: 'text', text }] });
const idOf = (text: string) =>
  server.world.threads
    .get('bot-mira')!
    .messages()
    .find(({ blocks }) => JSON.stringify(blocks).includes(text))!.id;

/** Chooses in the menu of a message. */
async function choose(actionName: string, text: string | RegExp) {
  let bubble = screen.getByText(text);
  while (!bubble.props.accessibilityActions) bubble = bubble.parent!;
  await fireEvent(bubble, 'accessibilityAction', { nativeEvent: { actionName } });
}

const LAST = /for forty people/;
const NOT_REFRESHED = "Couldn't refresh — showing the last loaded messages.";

test('a first load that fails is made up for, and nothing old comes again', async () => {
  const cursor = server.world.threads.get('bot-mira')!.cursor();
  server.failNext('threads/get', { status: 500 });
  await openThread();
  await shows(LAST);
  botSays('Anything else?');
  await shows('Anything else?');
  expect(sent('threads/subscribe')).toEqual([{ botId: 'bot-mira', cursor }]);
});

test('what is said while the connection is lost', async () => {
  await openThread();
  await shows(LAST);
  await eventually(() => sent('threads/subscribe').length === 1);
  await server.leave();
  botSays('Are you still there?');
  await server.comeBack();
  await shows('Are you still there?');
});

test('the saved copy shows before the server answers, and when it does not', async () => {
  await openThread();
  await shows(LAST);
  await pause(700);
  await screen.unmount();
  const answer = server.hold('threads/get');
  await openThread();
  await shows(LAST);
  answer();
  await screen.unmount();
  server.failNext('threads/get', { status: 500 }, { status: 500 });
  await openThread();
  await shows(LAST);
  await shows(NOT_REFRESHED);
  await eventually(() => screen.queryByText(NOT_REFRESHED) === null);
});

test('the saved copy holds what was said after earlier messages were loaded', async () => {
  server.fillThread('bot-mira', 70);
  await openThread();
  await press('Load earlier messages');
  await eventually(() => screen.queryByText('Load earlier messages') === null);
  botSays('News');
  await shows('News');
  await screen.unmount();
  server.hold('threads/get');
  await openThread();
  await shows('News');
});

test('opened at a message, with what was said meanwhile below it', async () => {
  server.fillThread('bot-mira', 200);
  const answer = server.holdAnswers('threads/messages');
  await openThread(`&messageId=${idOf('40:')}`);
  await eventually(() => sent('threads/messages').length === 1);
  botSays('News');
  answer();
  await shows(/^40: /);
  expect(screen.queryByText('News')).toBeNull();
  await press('Jump to latest');
  await shows('News');
  // As when its bot is archived.
  await act(() => router.setParams({ readOnly: '1' }));
  await pause(300);
  await shows('News');
});

test('a message that can not be opened leads to the newest ones, and says so', async () => {
  server.failNext('threads/messages', { status: 500 });
  await openThread('&messageId=gone');
  await shows(LAST);
  await shows('Something went wrong. Try again.');
});

test('read once for all that is new, and not after the user wants it unread', async () => {
  const isUnread = () => server.world.threads.get('bot-mira')!.isUnread();
  await openThread();
  await eventually(() => sent('threads/subscribe').length === 1);
  expect(sent('threads/markRead')).toHaveLength(1);
  for (const text of ['One', 'Two', 'Three', 'Four']) botSays(text);
  await shows('Four');
  await eventually(() => !isUnread());
  expect(sent('threads/markRead').length).toBeLessThan(4);

  await choose('unread', 'Four');
  await eventually(isUnread);
  botSays('Five');
  await shows('Five');
  expect(isUnread()).toBe(true);
  await act(() => router.push('/'));
  await act(() => router.back());
  await eventually(() => !isUnread());
});

test('whatever arrived is no failure because its answer was lost', async () => {
  await openThread();
  await shows(LAST);
  for (const path of ['threads/react', 'threads/markUnread', 'threads/stop'])
    server.failNext(path, 'cutAfter');
  await choose('reaction:👍', LAST);
  await shows('👍');
  await choose('unread', LAST);
  await eventually(() => server.world.threads.get('bot-mira')!.isUnread());

  server.holdBots('writing');
  await fireEvent.changeText(screen.getByLabelText('Message Mira'), 'long');
  await press('Send');
  // Right after Send it would count as that press's double.
  await pause(750);
  await press('Stop');
  await eventually(() => screen.queryByRole('button', { name: 'Stop' }) === null);
  await pause(500);
  expect(presentAlert).not.toHaveBeenCalled();
});

test('a chat is read once the server can hear of it', async () => {
  botSays('Are you there?');
  server.failNext('threads/markRead', { status: 503 });
  await openThread();
  await shows('Are you there?');
  // The return of a server that comes and goes is told after a while.
  await eventually(() => !server.world.threads.get('bot-mira')!.isUnread(), 8000);
}, 10_000);

test('another space is entered first, or the way back offered', async () => {
  await openThread('&spaceId=space-studio');
  await eventually(() => selectedSpaceId() === 'space-studio');
  await screen.unmount();
  await openThread('&spaceId=%20');
  await shows('Could not switch spaces');
  await press('Return to inbox');
  await shows('Home');
});

test('a refused message can be written anew, also once its bot is paused', async () => {
  observeCalls(directoryObserver);
  await openThread('&spaceId=space-home');
  await shows(LAST);
  server.failNext('threads/send', { status: 400 });
  await fireEvent.changeText(screen.getByLabelText('Message Mira'), 'A word too many');
  await press('Send');
  await eventually(() => screen.queryByRole('button', { name: /Not sent$/ }) !== null);
  await rpc('bots/pause', { botId: 'bot-mira' });
  await eventually(() => screen.queryByLabelText('Message Mira') === null);

  await press('A word too many. Not sent');
  await eventually(() => screen.queryByText('A word too many') === null);
  await rpc('bots/resume', { botId: 'bot-mira' });
  await shows('A word too many');
});

test('unsent and half-written messages share the draft once the session is over', async () => {
  await openThread();
  await shows(LAST);
  server.failNext('threads/send', { status: 400 });
  await fireEvent.changeText(screen.getByLabelText('Message Mira'), 'A word too many');
  await press('Send');
  await eventually(() => screen.queryByRole('button', { name: /Not sent$/ }) !== null);
  await fireEvent.changeText(screen.getByLabelText('Message Mira'), 'One more');
  await act(moveUnsentToDrafts);
  await screen.unmount();
  await openThread();
  await shows('One more\nA word too many');
});

test('a text that changes while it is being sent stays in the composer', async () => {
  await openThread();
  await shows(LAST);
  const field = screen.getByLabelText('Message Mira');
  await fireEvent.changeText(field, 'Wait');
  await act(() => {
    screen.getByRole('button', { name: 'Send' }).props.onClick();
    field.props.onChangeText('Wait for me');
  });
  await pause(300);
  screen.getByText('Wait for me');
  expect(sent('threads/send')).toEqual([]);
});

test('a chat that somebody has deleted closes, though nobody could tell at first', async () => {
  observeCalls(directoryObserver);
  await openThread('&spaceId=space-home');
  await shows(LAST);
  await fireEvent.changeText(screen.getByLabelText('Message Mira'), 'Half a thought');
  const elsewhere = await signedInClient(server);
  await elsewhere.call('bots/remove', { botId: 'bot-mira' });
  server.failNext('bots/listArchived', { status: 503 });
  await rpc('bots/list');
  await eventually(() => sent('bots/listArchived').length === 1);
  await rpc('bots/list');
  // The return of a server that comes and goes is told after a while.
  await shows('Home', 8000);
  const offer = expect.objectContaining({ message: 'Half a thought' });
  expect(presentAlert).toHaveBeenCalledWith(offer);
});

test('the server does not seem gone for long after an outage that the open stream survives', async () => {
  observeCalls(directoryObserver);
  await openThread('&spaceId=space-home');
  await shows(LAST);
  await pause(500);
  const end = server.failAll('cutBefore');
  await rpc('me').catch(() => {});
  await shows('Could not reach the server');
  await pause(1500);
  end();
  await eventually(() => screen.queryByText('Could not reach the server') === null, 8000);
});

test('a link to an archived bot opens it to be read only', async () => {
  observeCalls(directoryObserver);
  await openScreen('/thread?botId=bot-basil&spaceId=space-home');
  await eventually(() => screen.queryByLabelText(/^Message/) !== null);
  await eventually(() => screen.queryByLabelText(/^Message/) === null);
});

test('an archived chat stays where it was read, whenever the server comes back', async () => {
  observeCalls(directoryObserver);
  server.fillThread('bot-mira', 200);
  await openThread(`&spaceId=space-home&messageId=${idOf('40:')}`);
  await shows(/^40: /);
  const elsewhere = await signedInClient(server);
  await elsewhere.call('bots/archive', { botId: 'bot-mira' });
  await rpc('bots/list');
  await eventually(() => screen.queryByLabelText('Message Mira') === null);
  await press('Jump to latest');
  await shows(/^199: /);
  const asked = sent('bots/listArchived').length;
  await act(noteServerUnreachable);
  await act(() => noteServerAnswer(200));
  await eventually(() => sent('bots/listArchived').length > asked);
  await pause(500);
  await shows(/^199: /);
  // From the search beside it.
  await act(() => router.navigate(`/thread?botId=bot-mira&name=Mira&messageId=${idOf('40:')}`));
  await shows(/^40: /);
});

test('in a group, a deleted bot does not go by the name of the group', async () => {
  await rpc('bots/remove', { botId: 'bot-otto' });
  await openThread('&groupId=group-launch');
  await shows(/deposit for the room/);
  await shows('Bot');
});

test('a message goes to the space of its conversation, though another is selected beside it', async () => {
  await openThread('&spaceId=space-home');
  await shows(LAST);
  await act(() => selectSpace('space-studio'));
  await fireEvent.changeText(screen.getByLabelText('Message Mira'), 'From Home');
  await press('Send');
  await eventually(() => sent('threads/send').length === 1);
  const { headers } = server.requests.find(({ path }) => path === 'threads/send')!;
  expect(headers['x-wemblet-space-id']).toBe('space-home');
});
