/*
 * Checks that going back first leaves a state inside a screen, such as an open search or a sign-in
 * step, and only then the screen itself. Each case opens a screen on top of Home in a real router,
 * enters the inner state, and goes back twice by the same means. The screens talk to a local
 * server that is started for each test. The helpers imitate what the native side would report: the
 * hardware button, a dialog's close request and the arrow in the header.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';
import { router, Stack } from 'expo-router';
import { renderRouter } from 'expo-router/testing-library';
import { DeviceEventEmitter, Text } from 'react-native';

import type { LocalServer } from '../../../localServer/src';
import { ArtifactsScreen } from '../artifacts/artifactsScreen';
import { CreativeAppsSheet } from '../creative/creativeAppsSheet';
import { Integrations } from '../integrations/integrationsScreen';
import { queryClient } from '../server/queryCache';
import { signedInServer } from '../server/testing/realServer';
import { clearSessionToken } from '../session/sessionToken';
import { SignIn } from '../signIn/signInScreen';

// Uses the web variant in place of the native one. The `require` sits inside the factory because
// jest moves these calls above the imports.
jest.mock('../platform/pushNotifications', () => require('../platform/pushNotifications.web'));
jest.mock('expo-image', () => ({ Image: 'Image' }));
// expo-router's testing library mocks reanimated without the functions that avatars need.
jest.mock('../avatars/logoAvatar', () => ({ LogoAvatar: () => null }));
jest.mock('../avatars/botAvatar', () => ({ BotAvatar: () => null }));

let server: LocalServer;
beforeEach(async () => {
  server = await signedInServer();
});
// The query cache is shared by the tests of this module, so it is emptied before the next server
// starts.
afterEach(async () => {
  queryClient.clear();
  await server.stop();
});

/**
 * The sheet of creative apps gets its props here, as it isn't a route component itself. Its
 * `onClose` goes back in the router, which leads to Home.
 */
const routes = {
  _layout: () => <Stack />,
  index: () => <Text>Home</Text>,
  artifacts: ArtifactsScreen,
  integrations: Integrations,
  'sign-in': SignIn,
  'creative-apps': () => (
    <CreativeAppsSheet
      botId="bot-pixel"
      spaceId="space-studio"
      surface="image"
      canEdit
      canGenerate
      attachmentNotice={null}
      pickFile={async () => true}
      onClose={() => router.back()}
      onPrepare={() => {}}
    />
  ),
};

/**
 * Takes the last match, since the view opened last comes last in the tree. It searches anew on
 * each call, so the second way back finds whatever is on top by then.
 */
const view = (name: string) =>
  screen.container.queryAll(({ type }) => (type as string) === name).at(-1)!;
/**
 * Waits for the button and presses the first one if several share the name.
 */
const press = async (name: string | RegExp) =>
  fireEvent.press((await screen.findAllByRole('button', { name }))[0]!);
const type = async (label: string, text: string) =>
  fireEvent.changeText(await screen.findByPlaceholderText(label), text);

const pressBack = () => act(() => DeviceEventEmitter.emit('hardwareBackPress'));
const pressBackInDialog = () => fireEvent(view('Modal'), 'requestClose');
const pressArrow = () => fireEvent(view('RNSScreen'), 'headerBackButtonClicked');

/**
 * Opens the native search bar. The test renderer can't carry out the bar's cancel command, so the
 * mock calls `onClose` as the native bar would; without it, the screen would not learn that the
 * search has ended.
 */
async function search() {
  const { Commands } = jest.requireActual(
    'react-native-screens/lib/commonjs/fabric/SearchBarNativeComponent',
  );
  const bar = view('RNSSearchBar');
  jest.spyOn(Commands, 'cancelSearch').mockImplementation(() => bar.props.onClose());
  await fireEvent(bar, 'open');
}

/**
 * Goes back while the code is still being checked. The answer has to be held before the code is
 * typed, because typing it sends it. The step must still be there after the back press, and the
 * alert shows that the check has finished before the test goes on.
 */
async function requestCode() {
  await type('Email', 'ada@example.com');
  await press('Continue');
  const answer = server.holdAnswers('sign-in/email-otp');
  await type('Code', '000000');
  await pressBack();
  await screen.findByText('Check your email');
  answer();
  await screen.findByRole('alert');
}

// The label in the last column is visible once the inner state is left, and shows that the screen
// is still open. For the search it is a file name in the list again.
test.each([
  ['an open search', '/artifacts', search, pressBack, 'Harbour.png'],
  ['a creative app', '/creative-apps', () => press(/^Catalog/), pressBackInDialog, 'Search apps'],
  ['a sign-in step', '/sign-in?mode=in', requestCode, pressBack, 'Password'],
  ['an app (by the arrow)', '/integrations', () => press('Added'), pressArrow, 'Search apps'],
])('going back leaves %s first, then the screen', async (_, url, enter, goBack, label) => {
  // The other cases need the session that the server setup created.
  if (url.startsWith('/sign-in')) await clearSessionToken();
  // Starts at Home and pushes the screen, so that there is something to go back to.
  await renderRouter(routes, { initialUrl: '/' });
  // Has to follow the rendering of the router, so that timers faked up to then are real again
  // while screens wait for the server.
  jest.useRealTimers();
  await act(() => router.push(url));
  await enter();
  await goBack();
  await screen.findByLabelText(label);
  expect(screen.queryByText('Home')).toBeNull();
  await goBack();
  await screen.findByText('Home');
});
