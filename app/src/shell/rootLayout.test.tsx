import { act, screen, userEvent, waitFor } from '@testing-library/react-native';
import { conversationKey } from '@wemblix/client/chats';
import { aBot, aMe, aSpace, aThread } from '@wemblix/client/testing';
import { router } from 'expo-router';
import { Alert, Dimensions, Text } from 'react-native';

import { setSearchInbox } from '../chats/chatDirectory';
import {
  loadSavedInbox,
  readSavedThread,
  savedChatsScope,
  saveInbox,
  writeSavedThread,
} from '../chats/savedChats';
import { presentMessageMenu } from '../messages/messageMenuHost';
import { reportMobileError } from '../monitoring/errorReports';
import { dropRejectedSession } from '../server/sessionRejection';
import { captureRequestScope } from '../session/requestScope';
import {
  clearSessionToken,
  currentSessionGeneration,
  saveSessionToken,
  saveVerifiedIntegrationsScope,
} from '../session/sessionToken';
import { selectedSpaceId, selectSpace } from '../session/spaceSelection';
import { registerSettingsSheet } from '../settings/settingsSheet';
import { replaceAllScreens } from '../signIn/signInRoutes';
import { useEditor } from '../ui/editor';
import {
  followLink,
  letAppFollow,
  openApp,
  openScreens,
  press,
  requests,
  SHARE,
  share,
  sharedText,
} from './testing/phone';

var mockFailingStep = '';
/** A module whose part in the start can be made to fail. */
function mockStep(module: Record<string, unknown>, load: string, step: string) {
  const take = module[load] as () => Promise<unknown>;
  return {
    ...module,
    [load]: () => (mockFailingStep === step ? Promise.reject(new Error(step)) : take()),
  };
}
jest.mock('../session/changeServer', () =>
  mockStep(jest.requireActual('../session/changeServer'), 'loadApiBase', 'server'),
);
jest.mock('../appearance/theme', () =>
  mockStep(jest.requireActual('../appearance/theme'), 'loadAppearancePreference', 'appearance'),
);
jest.mock('../appearance/splitView', () =>
  mockStep(jest.requireActual('../appearance/splitView'), 'loadInboxWidth', 'inbox'),
);
jest.mock('../appearance/language', () =>
  mockStep(jest.requireActual('../appearance/language'), 'bootstrapI18n', 'language'),
);
jest.mock('../settings/chatPreferences', () => {
  const module = jest.requireActual('../settings/chatPreferences');
  const withImages = mockStep(module, 'loadRemoteImagesPreference', 'images');
  return mockStep(withImages, 'loadResponseStreamingPreference', 'streaming');
});
jest.mock('../monitoring/errorReports', () => ({
  ...jest.requireActual('../monitoring/errorReports'),
  reportMobileError: jest.fn(),
}));

beforeEach(() => {
  jest.clearAllMocks();
  mockFailingStep = '';
});

function Draft() {
  useEditor({ draft: 'new', saved: '', save: async () => {} });
  return null;
}

/** Leaves the inbox of an earlier start on the device. */
async function rememberInbox() {
  const me = aMe();
  setSearchInbox([aSpace({ bots: [aBot({ name: 'Mira' })], groups: [] })]);
  await saveInbox(captureRequestScope(), me);
}

test.each(['server', 'appearance', 'streaming', 'images', 'inbox', 'language'])(
  'the app opens without the step "%s", which is reported',
  async (step) => {
    mockFailingStep = step;
    await openApp();
    expect(openScreens()).toEqual(['index']);
    expect(reportMobileError).toHaveBeenCalledWith(new Error(step), 'mobile.startup');
  },
);

describe('signed in', () => {
  beforeEach(() => saveSessionToken('token'));

  test('a notification opens its chat, from the closed app and over the open one', async () => {
    await press('n1', { botId: 'b1' });
    await openApp();
    expect(openScreens()).toEqual(['index', 'thread b1']);

    await press('n1', { botId: 'b1', deliveryId: 'again' }, 'decline');
    await press('n2', { groupId: 'g1', botId: 'b1' });
    expect(openScreens()).toEqual(['index', 'thread b1', 'group-thread g1']);
    await press('n1', { botId: 'b1', deliveryId: 'again' });
    expect(openScreens()).toEqual(['index', 'group-thread g1', 'thread b1']);
  });

  test('a link opens its chat, and leaves the others as they are', async () => {
    await openApp({ link: 'wemblet://thread?botId=b1' });
    expect(openScreens()).toEqual(['index', 'thread b1']);
    await followLink('wemblet://thread?botId=b2');
    expect(openScreens()).toEqual(['index', 'thread b1', 'thread b2']);
    await followLink('wemblet://thread?botId=b1');
    expect(openScreens()).toEqual(['index', 'thread b2', 'thread b1']);
    await followLink('wemblet:///');
    expect(openScreens()).toEqual(['index']);
  });

  test('a link to the inbox asks first where something is unsaved', async () => {
    const answer = jest.spyOn(Alert, 'alert').mockImplementation((_, __, [cancel] = []) => {
      cancel?.onPress?.();
    });
    await openApp({ link: 'wemblet://thread?botId=b1', screens: { thread: Draft } });
    await followLink('wemblet:///');
    expect(openScreens()).toEqual(['index', 'thread b1']);
    answer.mockRestore();
  });

  test('a link names each thing once, and one without a screen leads to a page that says so', async () => {
    await openApp({ link: 'wemblet://thread?botId=b1&botId=b2&name=a%26b&name=c' });
    expect(openScreens()).toEqual(['index', 'thread b1']);
    expect(router.canGoBack()).toBe(true);
    await followLink('wemblet://nowhere/at-all?botId=b1');
    expect(openScreens()).toEqual(['index', 'thread b1', '+not-found b1']);
  });

  test('a link that does not say what it is about leads to no screen that waits for it', async () => {
    await openApp({ link: 'wemblet://artifact' });
    await screen.findByText("This page isn't available");
    await followLink('wemblet://artifact?artifactId=a1');
    await screen.findByText('artifact');
  });

  test('a start by a link without a screen begins at home all the same', async () => {
    await openApp({ link: 'wemblet://nowhere' });
    expect(openScreens()).toEqual(['index', '+not-found']);
  });

  test('no screen gets to see the session that a browser brings back', async () => {
    await openApp({ link: 'wemblet://sign-in?cookie=better-auth.session_token%3Dsecret' });
    expect(openScreens()).toEqual(['index']);
    await followLink('wemblet://account?cookie=secret');
    expect(openScreens()).toEqual(['index']);
  });

  test('a link closes the settings, unless it leads into them', async () => {
    const close = jest.fn();
    const unregister = registerSettingsSheet(close);
    await openApp();
    close.mockClear();
    await followLink('wemblet://account?from=mail');
    expect(close).not.toHaveBeenCalled();
    await followLink('wemblet://thread?botId=b1');
    expect(close).toHaveBeenCalledTimes(1);
    unregister();
  });

  test('a share asks for a chat, from the closed app and over the open one', async () => {
    const text = (value: string) => ({ value, shareType: 'text', mimeType: 'text/plain' }) as const;
    share(text('first'));
    await openApp({ link: SHARE });
    expect(openScreens()).toEqual(['index', 'share']);
    expect(sharedText()).toBe('first');

    share(text('second'));
    await followLink(SHARE);
    expect(openScreens()).toEqual(['index', 'share']);
    expect(sharedText()).toBe('second');
  });

  test('choosing another space beside a chat leaves the chat', async () => {
    await openApp({ link: 'wemblet://thread?botId=b1' });
    await userEvent.press(screen.getByText('Studio'));
    expect(openScreens()).toEqual(['index']);
  });

  test('a screen selects its own space again when somebody comes back to it', async () => {
    await selectSpace('home');
    await openApp({ link: 'wemblet://artifacts' });
    setSearchInbox(['home', 'studio'].map((id) => aSpace({ id, bots: [], groups: [] })));
    await press('n4', { botId: 'b1' });
    await letAppFollow(async () => void (await selectSpace('studio')));
    await letAppFollow(async () => router.back());
    expect(openScreens()).toEqual(['index', 'artifacts']);
    expect(selectedSpaceId()).toBe('home');
  });

  test('chats count as one screen', async () => {
    requests.length = 0;
    await openApp({ link: 'wemblet://thread?botId=b1' });
    await followLink('wemblet://group-thread?groupId=g1');
    expect(requests.filter(({ procedure }) => procedure === 'analytics/screen')).toEqual([
      { procedure: 'analytics/screen', input: { screen: 'chat', surface: 'android' } },
    ]);
  });

  test('the remembered inbox covers no other screen', async () => {
    const window = Dimensions.get('window');
    Dimensions.set({ window: { ...window, width: 412 } });
    await rememberInbox();
    const remembered = () => screen.queryByText(/Mira/, { includeHiddenElements: true });

    await openApp();
    await waitFor(() => expect(openScreens()).toEqual(['index']));
    expect(remembered()).toBeTruthy();
    await letAppFollow(dropRejectedSession);
    expect(openScreens()).toEqual(['sign-in']);
    expect(remembered()).toBeNull();
    Dimensions.set({ window });
  });

  test('a session that the server refuses ends at the sign-in, with nothing beneath or above', async () => {
    await openApp({ link: 'wemblet://thread?botId=b1' });
    const copy = { name: 'copy', text: 'Copy', icon: 'copy-outline', onPress() {} } as const;
    await act(async () =>
      presentMessageMenu({ anchor: { x: 0, y: 0 }, reactions: [], groups: [[copy]] }),
    );
    expect(screen.getByText('Copy')).toBeTruthy();
    await letAppFollow(dropRejectedSession);
    expect(openScreens()).toEqual(['sign-in']);
    expect(screen.queryByText('Copy')).toBeNull();
  });
});

test('signed out, a notification opens nothing', async () => {
  await clearSessionToken();
  await press('n3', { botId: 'b1' });
  await openApp();
  expect(openScreens()).toEqual(['index']);
  await letAppFollow(() => saveSessionToken('token'));
  await press('n3', { botId: 'b1' });
  expect(openScreens()).toEqual(['index', 'thread b1']);
});

let isBroken = false;
function Home() {
  if (isBroken) throw new Error('Broken');
  return <Text>Fine</Text>;
}

test('a screen that can not be drawn ends the start all the same, and can be tried again', async () => {
  jest.spyOn(console, 'error').mockImplementation(() => {});
  await saveSessionToken('token');
  await rememberInbox();
  isBroken = true;
  await openApp({ screens: { index: Home } });
  expect(reportMobileError).toHaveBeenCalledWith(new Error('Broken'), 'react.render');
  // It may be what can not be drawn.
  expect(await loadSavedInbox()).toBeNull();

  isBroken = false;
  await userEvent.press(screen.getByText('Try again'));
  await screen.findByText('Fine');
});

function Thread() {
  if (isBroken) throw new Error('Broken');
  return <Text>Hello</Text>;
}

test('signed out, a link to anything else leads home, where the way in begins', async () => {
  await clearSessionToken();
  await openApp({ link: 'wemblet://thread?botId=b1' });
  await waitFor(() => expect(openScreens()).toEqual(['index']));
});

test('signed out, every link ends at the one sign-in form, which signing in leaves behind', async () => {
  const window = Dimensions.get('window');
  Dimensions.set({ window: { ...window, width: 412 } });
  await clearSessionToken();
  const { HomeRoute, HomeSession } = jest.requireActual('../inbox/homeScreen');
  await openApp({ screens: { index: HomeRoute, share: HomeSession } });
  await waitFor(() => expect(openScreens()).toEqual(['sign-in']));
  for (const link of ['wemblet://thread?botId=b1', SHARE, 'wemblet:///', 'wemblet://sign-in']) {
    await followLink(link);
    await waitFor(() => expect(openScreens()).toEqual(['sign-in']));
  }
  await letAppFollow(() => saveSessionToken('token'));
  await letAppFollow(async () => replaceAllScreens('/'));
  expect(openScreens()).toEqual(['index']);
  Dimensions.set({ window });
});

test('a chat that can not be drawn costs its own saved copy, and no other screen', async () => {
  jest.spyOn(console, 'error').mockImplementation(() => {});
  await saveSessionToken('token');
  const me = aMe();
  await saveVerifiedIntegrationsScope(currentSessionGeneration(), {
    ...captureRequestScope(),
    userId: me.userId,
    spaceId: me.spaceId,
  });
  const scope = (await savedChatsScope())!;
  const chats = ['b1', 'b2'].map((botId) => aThread({ botId }));
  for (const chat of chats) writeSavedThread(scope, conversationKey(chat), chat);
  const savedChats = () =>
    chats.filter((chat) => readSavedThread(scope, conversationKey(chat))).map(({ botId }) => botId);
  expect(savedChats()).toEqual(['b1', 'b2']);

  isBroken = true;
  await openApp({ link: 'wemblet://thread?botId=b1', screens: { thread: Thread } });
  expect(savedChats()).toEqual(['b2']);
  expect(openScreens()).toEqual(['index', 'thread b1']);
  isBroken = false;
  await userEvent.press(screen.getByText('Try again'));
  await screen.findByText('Hello');
});

test('after a fault around the screens, the next try begins at home', async () => {
  jest.spyOn(console, 'error').mockImplementation(() => {});
  await saveSessionToken('token');
  await openApp();
  // No header can be made of two names.
  await letAppFollow(async () => router.push('/thread?botId=b1&name=a&name=b'));
  await userEvent.press(screen.getByText('Try again'));
  await screen.findByText('index');
  expect(openScreens()).toEqual(['index']);
});
