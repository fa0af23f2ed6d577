/*
 * Runs the "Share to" screen with real navigation against a local server, and checks who gets the
 * shared content and which screens remain afterwards. The native parts are replaced, so that
 * receiving a share yields the same short text each time. A test opens the share screen above the
 * inbox, or above a screen with unsaved changes, then chooses a chat, goes back or lets the share
 * expire. The share and the query cache outlive a test, so they are cleared after each one.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { router } from 'expo-router';
import { DeviceEventEmitter, Text, TextInput } from 'react-native';

import type { LocalServer } from '../../../localServer/src';
import {
  cancelIncomingShare,
  getIncomingShare,
  receiveIncomingShare,
} from '../attachments/incomingShare';
import { saveInbox } from '../chats/savedChats';
import { presentAlert } from '../platform/alertDialog';
import { rpc } from '../server/procedureCall';
import { queryClient } from '../server/queryCache';
import { signedInServer } from '../server/testing/realServer';
import { captureRequestScope } from '../session/requestScope';
import { openScreen, pause } from '../thread/testing/threadOnScreen';
import { useEditor } from '../ui/editor';
import { ShareRoute } from './shareScreen';

jest.mock('../platform/nativeModule', () => ({ optionalNativeModule: () => null }));
jest.mock('../avatars/botAvatar', () => ({ BotAvatar: () => null }));
jest.mock('../platform/alertDialog', () => ({ presentAlert: jest.fn() }));
jest.mock('../platform/pushNotifications', () => require('../platform/pushNotifications.web'));
jest.mock('../platform/sharedContent', () => ({
  readSharedContent: () => ({ texts: ['Look at this'], files: [] }),
  clearSharedContent() {},
}));

// A method of the native text field that the test renderer lacks.
Object.assign(TextInput.prototype, { setSelection() {} });

let server: LocalServer;
beforeEach(async () => {
  server = await signedInServer();
});
afterEach(async () => {
  queryClient.clear();
  cancelIncomingShare();
  await server.stop();
});

/** A screen with unsaved changes. */
function Notes() {
  // The draft differs from the saved text, which is what makes this screen count as unsaved.
  useEditor({ draft: 'Half a sentence', saved: '', save: async () => {} });
  return <Text>Half a sentence</Text>;
}

/**
 * With `over`, that screen lies between the inbox and the share screen.
 */
async function openShare(over?: '/notes') {
  receiveIncomingShare(true, true);
  await openScreen('/', {
    './share.tsx': { default: ShareRoute },
    './notes.tsx': { default: Notes },
  });
  if (over) await act(() => router.push(over));
  await act(() => router.push('/share'));
  await screen.findByText('Look at this');
}
/** Opens a chat like a notification does, above the other screens. */
async function openOtto() {
  await act(() => router.push('/thread?botId=bot-otto&name=Otto&spaceId=space-home'));
  await screen.findByLabelText('Message Otto');
}

test.each(['online', 'offline'])('%s, only the selected chat gets the content', async (state) => {
  await rpc('spaces/list');
  // Saved while the server still answers, so that the offline run has chats to choose from.
  await saveInbox(captureRequestScope(), await rpc('me'));
  if (state === 'offline') await server.leave();
  await openShare();
  expect(screen.queryByText('Launch')).toBeNull();
  await openOtto();
  // A wrong delivery could arrive late. Without the wait, the next check could pass before it
  // happens.
  await pause(500);
  expect(getIncomingShare()?.text).toBe('Look at this');
  await act(() => router.back());

  const wren = await screen.findByRole('button', { name: /^Wren/ });
  // Both presses arrive in one `act`, before the screen can render again: the second one must not
  // open another chat.
  await act(() => {
    wren.props.onClick();
    wren.props.onClick();
  });
  await screen.findByLabelText('Message Wren');
  await screen.findByText('Look at this');
  await act(() => router.back());
  await screen.findByText('Home');
  // Only the inbox is left: the share screen and Otto's chat are gone from the history, and the
  // double press added no second chat.
  expect(router.canGoBack()).toBe(false);
  await openOtto();
  await pause(500);
  expect(screen.queryByText('Look at this')).toBeNull();
});

test('the back button discards the shared content', async () => {
  await openShare();
  await act(() => DeviceEventEmitter.emit('hardwareBackPress'));
  await screen.findByText('Home');
  expect(getIncomingShare()).toBeNull();
});

test('a chat above "Share to" stays open when the shared content expires', async () => {
  await openShare();
  await openOtto();
  // Stands for the expiry. The share screen lies below the chat now, so it must wait for its focus
  // before it leaves.
  await act(cancelIncomingShare);
  screen.getByLabelText('Message Otto');
  await act(() => router.back());
  await screen.findByText('Home');
  await waitFor(() => expect(router.canGoBack()).toBe(false));
});

test('asks before a screen with unsaved changes closes, and returns there if canceled', async () => {
  let answer = 'Cancel';
  const ask = jest.mocked(presentAlert);
  // Reads `answer` at the time of the question, so the test can change it between two choices. The
  // result is the index of the button with that text.
  ask.mockImplementation(async ({ buttons }) => buttons.findIndex(({ text }) => text === answer));
  const chooseWren = async () =>
    fireEvent.press(await screen.findByRole('button', { name: /^Wren/ }));
  await openShare('/notes');
  await chooseWren();
  // Canceling changes nothing on the screen that could be awaited, hence a fixed pause.
  await pause(100);
  screen.getByText('Share to');
  // Without a share the screen closes, but only down to the unsaved notes and not to the inbox.
  await act(cancelIncomingShare);
  await screen.findByText('Half a sentence');

  receiveIncomingShare(true, false);
  await act(() => router.push('/share'));
  answer = "Don't save";
  await chooseWren();
  await screen.findByLabelText('Message Wren');
  await screen.findByText('Look at this');
  // One question for each choice of Wren. The expiry in between didn't ask, since it left the
  // notes open.
  expect(ask.mock.calls.map(([{ title }]) => title)).toEqual(['Save changes?', 'Save changes?']);
});
