import { act, screen, userEvent, waitFor } from '@testing-library/react-native';
import { conversationKey } from '@wemblix/client/chats';
import { aBot, aGroup, aMe, aSpace, aThread } from '@wemblix/client/testing';
import { router } from 'expo-router';
import { useState } from 'react';
import { Alert, Dimensions, Text } from 'react-native';

import { chatDirectory, setSearchInbox } from '../chats/chatDirectory';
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
import { replaceAllScreens } from '../signIn/signInRoutes';
import { useEditor } from '../ui/editor';
import { openVoiceSettings } from '../voice/openVoiceSettings';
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

/**
 * Jest moves `jest.mock` calls above the imports and lets their factories use outer names that
 * begin with `mock`. With `var`, a read before this line gives undefined, which matches no step,
 * whereas `let` would throw.
 */
var mockFailingStep = '';
/** Mocks a module so that one step of the start-up can fail. */
function mockStep(module: Record<string, unknown>, load: string, step: string) {
  // Taken from the real module before the copy below replaces it, so a step that shouldn't fail
  // still does its real work.
  const take = module[load] as () => Promise<unknown>;
  return {
    ...module,
    // Compares at the time of the call, not when the module is mocked, so each test can choose its
    // failing step after the imports. The step name becomes the error message, by which the test
    // recognises the error.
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
// Two steps live in the same module, so the mocks are nested: the second call copies the result of
// the first, including its replaced image step. Two separate `jest.mock` calls for one path
// wouldn't combine.
jest.mock('../settings/chatPreferences', () => {
  const module = jest.requireActual('../settings/chatPreferences');
  const withImages = mockStep(module, 'loadRemoteImagesPreference', 'images');
  return mockStep(withImages, 'loadResponseStreamingPreference', 'streaming');
});
// Only the reporting function is replaced, so that tests can check what was reported; the other
// exports stay real.
jest.mock('../monitoring/errorReports', () => ({
  ...jest.requireActual('../monitoring/errorReports'),
  reportMobileError: jest.fn(),
}));

// Clears the recorded calls, so an expectation on `reportMobileError` can't be met by an earlier
// test. `clearAllMocks` keeps mock implementations, and `isBroken` isn't reset here either: tests
// that use it set it themselves.
beforeEach(() => {
  jest.clearAllMocks();
  mockFailingStep = '';
});

/**
 * Stands in for a chat with unsaved changes. The draft "new" differs from the saved empty text,
 * and `save` changes neither, so the screen stays in that state for the whole test.
 */
function Draft() {
  useEditor({ draft: 'new', saved: '', save: async () => {} });
  return null;
}

/** How often a chat screen was created. */
let chats = 0;
function Chat() {
  // React calls the initialiser when the component is mounted, not when it renders again, so the
  // counter tells a new screen from one that was kept.
  useState(() => ++chats);
  return null;
}

/** Saves an inbox as a previous launch would. */
async function rememberInbox() {
  const me = aMe();
  // `saveInbox` isn't given any spaces, so they are put into the directory before the call. The
  // name "Mira" is what a later test looks for on the screen.
  setSearchInbox([aSpace({ bots: [aBot({ name: 'Mira' })], groups: [] })]);
  await saveInbox(captureRequestScope(), me);
}

test.each(['server', 'appearance', 'streaming', 'images', 'inbox', 'language'])(
  'the app opens if the step "%s" fails, and reports the error',
  async (step) => {
    // Has to be set before `openApp`, which runs the start steps.
    mockFailingStep = step;
    await openApp();
    expect(openScreens()).toEqual(['index']);
    // Jest compares errors by their message, so a new error with the step name matches the one
    // that the mock rejected with.
    expect(reportMobileError).toHaveBeenCalledWith(new Error(step), 'mobile.startup');
  },
);

describe('signed in', () => {
  // Runs after the outer `beforeEach`. Returning the promise makes Jest wait until the token is
  // stored before the test opens the app.
  beforeEach(() => saveSessionToken('token'));

  test('a notification opens its chat, at launch and in the running app', async () => {
    // Pressed before the app is opened, which is the case of a notification that launches the app.
    await press('n1', { botId: 'b1' });
    await openApp({ screens: { thread: Chat } });
    expect(openScreens()).toEqual(['index', 'thread b1']);

    // The "decline" action opens nothing. The press below with the same `deliveryId` still opens
    // the chat, so a declined delivery doesn't count as handled.
    await press('n1', { botId: 'b1', deliveryId: 'again' }, 'decline');
    // With both ids given, the group wins over the bot.
    await press('n2', { groupId: 'g1', botId: 'b1' });
    expect(openScreens()).toEqual(['index', 'thread b1', 'group-thread g1']);
    // `thread b1` leaves its place in the middle and appears on top, so the stack still holds it
    // once.
    await press('n1', { botId: 'b1', deliveryId: 'again' });
    expect(openScreens()).toEqual(['index', 'group-thread g1', 'thread b1']);
    // On Android, a screen that is moved to the top would lose its header.
    await waitFor(() => expect(chats).toBe(2));
  });

  test('a link opens its chat and keeps the other screens', async () => {
    await openApp({ link: 'wemblet://thread?botId=b1' });
    expect(openScreens()).toEqual(['index', 'thread b1']);
    await followLink('wemblet://thread?botId=b2');
    expect(openScreens()).toEqual(['index', 'thread b1', 'thread b2']);
    // b1 is open beneath b2 already, so the link brings it to the top instead of adding a second
    // entry: b1, b2 becomes b2, b1.
    await followLink('wemblet://thread?botId=b1');
    expect(openScreens()).toEqual(['index', 'thread b2', 'thread b1']);
    // The link without a path means the inbox and closes everything above it.
    await followLink('wemblet:///');
    expect(openScreens()).toEqual(['index']);
  });

  test('a link to the inbox asks before it discards unsaved changes', async () => {
    // Answers the alert at once by pressing its first button, which refuses to discard the
    // changes. The default value covers alerts without buttons.
    const answer = jest.spyOn(Alert, 'alert').mockImplementation((_, __, [cancel] = []) => {
      cancel?.onPress?.();
    });
    await openApp({ link: 'wemblet://thread?botId=b1', screens: { thread: Draft } });
    await followLink('wemblet:///');
    expect(openScreens()).toEqual(['index', 'thread b1']);
    // Restored so that alerts in later tests aren't answered by this mock.
    answer.mockRestore();
  });

  // Without a component of its own, the thread uses the default screen of `openApp`, which has
  // nothing to save and may close.
  test.each([
    ['closes', undefined, ['index']],
    ['stays open with unsaved changes', Draft, ['index', 'thread b1']],
  ])('a screen whose space is deleted %s', async (_, thread, remaining) => {
    await openApp({ link: 'wemblet://thread?botId=b1', screens: thread && { thread } });
    const [home, studio] = [aSpace({ id: 'home' }), aSpace({ id: 'studio' })];
    // The open chat b1 has to belong to "home" before that space is removed; otherwise its removal
    // wouldn't concern the screen. "studio" remains, so there is still a space afterwards.
    await letAppFollow(async () =>
      setSearchInbox([{ ...home, bots: [aBot({ id: 'b1' })], groups: [] }, studio]),
    );
    await letAppFollow(async () => chatDirectory().removeSpace('home'));
    expect(openScreens()).toEqual(remaining);
  });

  test('a chat that replaces unsaved changes of a deleted space stays open', async () => {
    await openApp({ link: 'wemblet://thread?botId=b1', screens: { thread: Draft } });
    const [home, studio] = [aSpace({ id: 'home' }), aSpace({ id: 'studio' })];
    await letAppFollow(async () =>
      setSearchInbox([
        { ...home, bots: [aBot({ id: 'b1' })], groups: [] },
        { ...studio, bots: [], groups: [aGroup({ id: 'g1' })] },
      ]),
    );
    await letAppFollow(async () => chatDirectory().removeSpace('home'));
    // As the inbox does beside another screen.
    await letAppFollow(async () => {
      // Both calls happen in one step, while the draft is still open above the inbox. The draft
      // has to go, but the new chat, which belongs to the remaining space, must not be closed in
      // its place.
      router.dismissTo('/');
      router.navigate({ pathname: '/group-thread', params: { groupId: 'g1' } });
    });
    expect(openScreens()).toEqual(['index', 'group-thread g1']);
  });

  test('repeated parameters are removed, and an unknown route shows "not found"', async () => {
    // `%26` is an encoded "&" inside the first name, so it must not be read as the start of
    // another parameter. Of the two bot ids, the first is kept.
    await openApp({ link: 'wemblet://thread?botId=b1&botId=b2&name=a%26b&name=c' });
    expect(openScreens()).toEqual(['index', 'thread b1']);
    // The app was launched by the link, yet there is a screen to go back to, because the home
    // screen was put beneath the chat.
    expect(router.canGoBack()).toBe(true);
    await followLink('wemblet://nowhere/at-all?botId=b1');
    expect(openScreens()).toEqual(['index', 'thread b1', '+not-found b1']);
  });

  test("a link without a required parameter doesn't open its screen", async () => {
    await openApp({ link: 'wemblet://artifact' });
    await screen.findByText("This page isn't available");
    await followLink('wemblet://artifact?artifactId=a1');
    await screen.findByText('artifact');
  });

  test('an unknown link at launch has the home screen beneath it', async () => {
    await openApp({ link: 'wemblet://nowhere' });
    expect(openScreens()).toEqual(['index', '+not-found']);
  });

  test('the session token of a browser sign-in reaches no screen', async () => {
    // `%3D` is an encoded "=". A link with a `cookie` parameter opens no screen, whether it
    // launches the app or arrives while the app runs, and whichever of the two routes it names.
    await openApp({ link: 'wemblet://sign-in?cookie=better-auth.session_token%3Dsecret' });
    expect(openScreens()).toEqual(['index']);
    await followLink('wemblet://account?cookie=secret');
    expect(openScreens()).toEqual(['index']);
  });

  test('the settings close for a link to a chat, but not beneath a chat', async () => {
    // The real layout is needed because it nests the settings pages. The stack then has one
    // `(settings)` entry, however many pages are open inside it.
    const { SettingsLayout } = jest.requireActual('./settingsLayout');
    const screens = {
      '(settings)/_layout': SettingsLayout,
      '(settings)/account': () => <Text>Account</Text>,
      '(settings)/voice': () => <Text>Voices</Text>,
    };
    await openApp({ screens });
    await followLink('wemblet://voice');
    await followLink('wemblet://account?from=mail');
    expect(openScreens()).toEqual(['index', '(settings)']);
    // The settings are on top here, so the link closes them before it opens the chat.
    await followLink('wemblet://thread?botId=b1');
    expect(openScreens()).toEqual(['index', 'thread b1']);

    await letAppFollow(async () => openVoiceSettings());
    await letAppFollow(async () => router.navigate('/account'));
    // A chat opened from within the app leaves the settings open beneath it. The link to b3 then
    // finds a chat on top, so the settings stay where they are.
    await letAppFollow(async () => router.navigate('/thread?botId=b2'));
    await followLink('wemblet://thread?botId=b3');
    const chats = ['thread b1', 'thread b2', 'thread b3'];
    expect(openScreens()).toEqual(['index', chats[0], '(settings)', chats[1], chats[2]]);
    // Opening the voice settings from the app moves the existing entry from beneath b2 to the top,
    // and shows the voices rather than the account page that was open in it.
    await letAppFollow(async () => openVoiceSettings());
    expect(openScreens()).toEqual(['index', ...chats, '(settings)']);
    screen.getByText('Voices');

    await letAppFollow(async () => router.navigate('/thread?botId=b4'));
    // A link, in contrast, adds a second settings entry and leaves the one beneath b4 alone.
    await followLink('wemblet://voice');
    expect(openScreens()).toEqual(['index', ...chats, '(settings)', 'thread b4', '(settings)']);
  });

  test('a share opens the choice of a chat, at launch and in the running app', async () => {
    const text = (value: string) => ({ value, shareType: 'text', mimeType: 'text/plain' }) as const;
    share(text('first'));
    await openApp({ link: SHARE });
    expect(openScreens()).toEqual(['index', 'share']);
    expect(sharedText()).toBe('first');

    // The screen is open already: it is reused and takes the new text, without a second entry in
    // the stack.
    share(text('second'));
    await followLink(SHARE);
    expect(openScreens()).toEqual(['index', 'share']);
    expect(sharedText()).toBe('second');
  });

  test('selecting another space beside a chat closes the chat', async () => {
    await openApp({ link: 'wemblet://thread?botId=b1' });
    await userEvent.press(screen.getByText('Studio'));
    expect(openScreens()).toEqual(['index']);
  });

  test.each([
    ['artifacts', 'Artifacts', 'Artifacts – Home'],
    ['board', 'Board', 'Board – Home'],
    ['new-group', 'New group chat', 'Home – New group chat'],
  ])('"%s" names its space if there are several, and selects it on focus', async (...names) => {
    // Each row holds the route, the title when there is a single space, and the title when there
    // are several.
    const [route, title, titleInHome] = names;
    const spaces = ['Home', 'Studio'].map((name) =>
      aSpace({ id: name, name, bots: [], groups: [] }),
    );
    const headers = () => screen.container.queryAll(({ props }) => props.title);
    // Screens beneath the top one may still be rendered, so the last element with a title is taken
    // as the visible header.
    const shownTitle = () => headers().at(-1)?.props.title;
    // Selected before the screen opens, so that the screen belongs to "Home".
    await selectSpace('Home');
    await openApp({ link: `wemblet://${route}`, screens: { [route]: () => null } });
    await letAppFollow(async () => setSearchInbox(spaces));
    expect(shownTitle()).toBe(titleInHome);

    await letAppFollow(async () => router.navigate('/thread?botId=b1'));
    // Changes the selection while the screen is covered by a chat. On return, the screen keeps its
    // own space and selects it again, instead of switching to "Studio".
    await letAppFollow(async () => void (await selectSpace('Studio')));
    await letAppFollow(async () => router.back());
    expect(openScreens()).toEqual(['index', route]);
    expect(selectedSpaceId()).toBe('Home');
    expect(shownTitle()).toBe(titleInHome);

    // Only one space is left, so the title no longer needs a name to tell them apart.
    await letAppFollow(async () => chatDirectory().removeSpace('Studio'));
    expect(shownTitle()).toBe(title);
  });

  test('analytics count all chats as one screen', async () => {
    // The array is shared with the phone helpers, so it is emptied in place rather than replaced.
    requests.length = 0;
    await openApp({ link: 'wemblet://thread?botId=b1' });
    await followLink('wemblet://group-thread?groupId=g1');
    // Two different chat routes were opened, but there is one entry, with a name that contains no
    // id.
    expect(requests.filter(({ procedure }) => procedure === 'analytics/screen')).toEqual([
      { procedure: 'analytics/screen', input: { screen: 'chat', surface: 'android' } },
    ]);
  });

  test('the saved inbox covers no other screen', async () => {
    const window = Dimensions.get('window');
    Dimensions.set({ window: { ...window, width: 412 } });
    await rememberInbox();
    // Hidden elements are included, so a null result means that the saved inbox is gone, not
    // merely covered.
    const remembered = () => screen.queryByText(/Mira/, { includeHiddenElements: true });

    await openApp();
    await waitFor(() => expect(openScreens()).toEqual(['index']));
    expect(remembered()).toBeTruthy();
    await letAppFollow(dropRejectedSession);
    expect(openScreens()).toEqual(['sign-in']);
    expect(remembered()).toBeNull();
    Dimensions.set({ window });
  });

  test('an expired session leads to the sign-in form and closes all other screens', async () => {
    await openApp({ link: 'wemblet://thread?botId=b1' });
    const copy = { name: 'copy', text: 'Copy', icon: 'copy-outline', onPress() {} } as const;
    // The menu is rendered above the screens. Replacing the screens alone would leave it over the
    // sign-in form, which the last expectation rules out.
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
  // The press was ignored while signed out, but the same notification still works after the
  // sign-in.
  await press('n3', { botId: 'b1' });
  expect(openScreens()).toEqual(['index', 'thread b1']);
});

let isBroken = false;
function Home() {
  if (isBroken) throw new Error('Broken');
  return <Text>Fine</Text>;
}

test('a render error in the first screen hides the splash screen and can be retried', async () => {
  // React logs caught render errors to the console; this keeps the expected ones out of the test
  // output.
  jest.spyOn(console, 'error').mockImplementation(() => {});
  await saveSessionToken('token');
  // An inbox has to be stored first, or the check that it was deleted would prove nothing.
  await rememberInbox();
  isBroken = true;
  await openApp({ screens: { index: Home } });
  expect(reportMobileError).toHaveBeenCalledWith(new Error('Broken'), 'react.render');
  // The saved inbox may have caused the error.
  expect(await loadSavedInbox()).toBeNull();

  // Has to change before the press, because the retry renders the same component again.
  isBroken = false;
  await userEvent.press(screen.getByText('Try again'));
  await screen.findByText('Fine');
});

function Thread() {
  if (isBroken) throw new Error('Broken');
  return <Text>Hello</Text>;
}

test('signed out, a link to any other screen leads to the home screen', async () => {
  await clearSessionToken();
  await openApp({ link: 'wemblet://thread?botId=b1' });
  await waitFor(() => expect(openScreens()).toEqual(['index']));
});

test('signed out, all links lead to a single sign-in form, which closes after the sign-in', async () => {
  const window = Dimensions.get('window');
  Dimensions.set({ window: { ...window, width: 412 } });
  await clearSessionToken();
  // The real components are used because each of them can ask for the sign-in. Together with the
  // links, they must not open several forms.
  const { HomeRoute, HomeSession } = jest.requireActual('../inbox/homeScreen');
  await openApp({ screens: { index: HomeRoute, share: HomeSession } });
  await waitFor(() => expect(openScreens()).toEqual(['sign-in']));
  for (const link of ['wemblet://thread?botId=b1', SHARE, 'wemblet:///', 'wemblet://sign-in']) {
    await followLink(link);
    await waitFor(() => expect(openScreens()).toEqual(['sign-in']));
  }
  // The token comes first: a home screen that is opened while signed out leads back to the sign-in
  // form.
  await letAppFollow(() => saveSessionToken('token'));
  await letAppFollow(async () => replaceAllScreens('/'));
  expect(openScreens()).toEqual(['index']);
  Dimensions.set({ window });
});

test('a render error in a chat deletes its saved copy and affects no other screen', async () => {
  jest.spyOn(console, 'error').mockImplementation(() => {});
  await saveSessionToken('token');
  const me = aMe();
  // Ties the session to a user and a space before the scope of the saved chats is read below.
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
  // Proves that both copies exist beforehand, so that the missing b1 below is a result of the
  // error.
  expect(savedChats()).toEqual(['b1', 'b2']);

  isBroken = true;
  await openApp({ link: 'wemblet://thread?botId=b1', screens: { thread: Thread } });
  expect(savedChats()).toEqual(['b2']);
  expect(openScreens()).toEqual(['index', 'thread b1']);
  isBroken = false;
  await userEvent.press(screen.getByText('Try again'));
  await screen.findByText('Hello');
});

test('retrying after an error outside of the screens opens the home screen', async () => {
  jest.spyOn(console, 'error').mockImplementation(() => {});
  await saveSessionToken('token');
  await openApp();
  // The header fails to render a title that is an array.
  await letAppFollow(async () => router.push('/thread?botId=b1&name=a&name=b'));
  await userEvent.press(screen.getByText('Try again'));
  await screen.findByText('index');
  // The chat has to be gone from the stack, since its title would make the header fail again.
  expect(openScreens()).toEqual(['index']);
});
