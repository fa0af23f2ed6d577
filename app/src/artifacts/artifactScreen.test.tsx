/*
 * Runs the artifact screen inside a test router against a local server, and checks version
 * selection, caching, deletion, previews and errors. Before each test, the server gets one text
 * file with two versions, and the router starts on a home route so that the screen can be pushed
 * and left again. The tests steer failures through the server's own controls, and only the alert,
 * the image component and push notifications are replaced.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { router, Stack } from 'expo-router';
import { renderRouter } from 'expo-router/testing-library';
import { Text } from 'react-native';

import type { LocalServer } from '../../../localServer/src';
import { presentAlert } from '../platform/alertDialog';
import { rpc } from '../server/procedureCall';
import { signedInServer } from '../server/testing/realServer';
import { MessageActionSheetHost } from '../ui/actionSheetHost.web';
import { deleteArtifact } from './artifactActions';
import { ArtifactScreen } from './artifactScreen';

jest.mock('../platform/pushNotifications', () => require('../platform/pushNotifications.web'));
// Becomes a plain host element of type 'Image', which a test can find by that type to fire its
// error event.
jest.mock('expo-image', () => ({ Image: 'Image' }));
// Without an implementation the mock returns undefined, so a test that needs a button pressed has
// to set one first.
jest.mock('../platform/alertDialog', () => ({ presentAlert: jest.fn() }));
const alert = jest.mocked(presentAlert);

/**
 * The sheet host sits beside the stack because the version choices are looked up as radios in an
 * action sheet.
 */
const routes = {
  _layout: () => (
    <>
      <Stack />
      <MessageActionSheetHost />
    </>
  ),
  index: () => <Text>Home</Text>,
  artifact: ArtifactScreen,
};

let server: LocalServer;
let versions: { id: string }[];
beforeEach(async () => {
  server = await signedInServer();
  const { artifacts } = server.world;
  const first = artifacts.add({
    spaceId: 'space-home',
    name: 'Log.txt',
    contentBase64: btoa('first words'),
  });
  // The spread copies the ID of the first version too, so it is cleared again; `renews` then links
  // the two as versions of one file.
  const second = artifacts.add({
    ...first,
    id: undefined,
    contentBase64: btoa('second'),
    renews: first.id,
  });
  versions = [first, second];
  await renderRouter(routes, { initialUrl: '/' });
  // Has to come after renderRouter, which may have switched to fake timers. The tests wait for
  // answers from the server, and these need time that really passes.
  jest.useRealTimers();
});
afterEach(() => server.stop());

const open = (params: { artifactId: string; exact?: string }) =>
  act(() => router.push({ pathname: '/artifact', params }));

test('shows the latest version, or the exact one from a message', async () => {
  // The ID of the older version. With `exact` it shows "first words", and further down the same ID
  // without `exact` shows "second".
  const artifactId = versions[0]!.id;
  await open({ artifactId, exact: '1' });
  await screen.findByText('first words');

  // Ignores the response for a version if another one has been selected meanwhile.
  const release = server.holdAnswers('artifacts/getById');
  // Selects v2 and waits until the old text is gone while the answer is still held back. Releasing
  // it earlier wouldn't show that the screen drops the old content at once.
  await fireEvent.press(screen.getByRole('button', { name: /^v1/ }));
  await fireEvent.press(await screen.findByRole('radio', { name: /^v2/ }));
  await waitFor(() => expect(screen.queryByText('first words')).toBeNull());
  release();
  await screen.findByText('second');

  // A recent file isn't downloaded again.
  await act(() => router.back());
  server.failNext('artifacts/getById', { status: 500 });
  await open({ artifactId });
  await screen.findByText('second');
});

test('shows the selected version once the server is reachable again', async () => {
  await open({ artifactId: versions[0]!.id });
  await screen.findByText('second');
  server.failNext('artifacts/getById', 'cutBefore');
  await fireEvent.press(screen.getByRole('button', { name: /^v2/ }));
  await fireEvent.press(await screen.findByRole('radio', { name: /^v1/ }));
  await screen.findByText('Could not reach the server');
  // A successful call to any procedure is enough to tell the app that the server is back; the test
  // doesn't select the version a second time.
  await act(async () => void (await rpc('me')));
  await screen.findByText('first words');
});

test('shows an error if the server rejects a deletion, but not if only the response is lost', async () => {
  const remove = () => deleteArtifact({ id: versions[1]!.id, name: 'Log.txt' }, 2);
  // The last button confirms.
  alert.mockImplementation(async ({ buttons }) => buttons.length - 1);
  // The two failures are used up in order: the first removal gets the 400 and returns false, the
  // second loses only its response and returns true.
  server.failNext('artifacts/remove', { status: 400 }, 'cutAfter');
  expect(await remove()).toBe(false);
  const title = 'Could not delete this artifact';
  expect(alert).toHaveBeenLastCalledWith(expect.objectContaining({ title }));
  expect(await remove()).toBe(true);
});

test('shows a video timeline as a summary, and an invalid one as text', async () => {
  // The scene ends at 65 seconds, which the summary shows as 1:05.
  const scene = { id: 'a', name: 'Sea', start: 0, end: 65 };
  const timeline = { version: 1, title: 'Launch', width: 1080, height: 1920, fps: 30 };
  const add = (content: object) =>
    server.world.artifacts.add({
      spaceId: 'space-home',
      name: 'Launch.TIMELINE.json',
      mimeType: 'application/json',
      contentBase64: btoa(JSON.stringify(content)),
    });
  await open({ artifactId: add({ ...timeline, duration: 65, scenes: [scene] }).id });
  await screen.findByText('Launch · 1 scene · 1:05');
  await act(() => router.back());
  // Only a title is given, so it doesn't count as a timeline and the raw JSON is shown.
  await open({ artifactId: add({ title: 'Launch' }).id });
  await screen.findByText('{"title":"Launch"}');
});

test('shows an error for an invalid picture', async () => {
  const { id } = server.world.artifacts.add({
    spaceId: 'space-home',
    name: 'Harbour.png',
    mimeType: 'image/png',
    contentBase64: btoa('no picture'),
  });
  await open({ artifactId: id });
  const picture = await screen.findByRole('button', { name: 'Harbour.png' });
  // The mocked image never loads anything, so the error of the broken picture is fired by hand.
  await fireEvent(picture.queryAll(({ type }) => (type as string) === 'Image')[0]!, 'error');
  screen.getByText('Could not open image');
});

test('shows a recent file if the server is unreachable, but not after other errors', async () => {
  const artifactId = versions[1]!.id;
  await open({ artifactId });
  await screen.findByText('second');
  await act(() => router.back());

  // Returns a function that ends the failure. A 404 is an answer from the server, so the file seen
  // before must not hide it.
  const refuse = server.failAll({ status: 404 });
  await open({ artifactId });
  await screen.findByText('Something went wrong. Try again.');
  refuse();
  await act(() => router.back());

  // Here the connection is cut before an answer, and the file loaded earlier is shown instead.
  const reconnect = server.failAll('cutBefore');
  await open({ artifactId });
  await screen.findByText('second');
  reconnect();
});
