/*
 * Checks when an inline image is downloaded: near the window, one at a time, and again after a
 * failure. The artifact cache and the distance to the window are mocked, while the download queue
 * is the real one. That queue belongs to the component's module, so all tests share it, and a
 * download left pending would hold up the next test. The value of mockNear also outlives a test,
 * so the later tests set it first.
 */
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react-native';

import { imageArtifactPreview, knownImagePreview } from '../../artifacts/artifactCache';
import { chatOnScreen } from '../../chats/chatOnScreen';
import { InlineImageAttachment } from './inlineImage';

jest.mock('expo-image', () => ({ Image: 'Image' }));
/**
 * Jest hoists jest.mock above this line, and lets a factory use an outer variable if its name
 * starts with "mock". It is read when a component renders, so it is initialised by then.
 */
const mockNear = jest.fn(() => false);
jest.mock('../../platform/nearWindow', () => ({ useNearWindow: () => [null, mockNear()] }));
jest.mock('../../artifacts/artifactCache', () => ({
  imageArtifactPreview: jest.fn(),
  knownImagePreview: jest.fn(),
  // Sends each load through the serial queue. With false, the component would load at once,
  // outside the queue.
  needsImageDownload: async () => true,
}));

const size = { width: 40, height: 30 };

/**
 * The id is the key, so leaving out an id in a rerender unmounts that image and keeps the state of
 * the others.
 */
const chat = (...ids: string[]) => (
  <>
    {ids.map((id) => {
      const picture = { artifactId: id, name: id, mimeType: 'image/png', onOpen() {} };
      return <InlineImageAttachment key={id} threadTarget={{ botId: 'b1' }} {...picture} />;
    })}
  </>
);

afterEach(() => {
  jest.useRealTimers();
  jest.mocked(knownImagePreview).mockReset();
});

test('loads an image near the window, and retries when the user returns to the chat', async () => {
  // The first call fails and later ones succeed, so the image can appear only through a retry.
  jest
    .mocked(imageArtifactPreview)
    .mockRejectedValueOnce(new Error('Artifact session changed'))
    .mockResolvedValue({ uri: 'file:///harbour.png', size });
  const picture = { artifactId: 'a1', name: 'Harbour', mimeType: 'image/png', onOpen() {} };
  const message = () => <InlineImageAttachment threadTarget={{ botId: 'b1' }} {...picture} />;
  await render(message());
  expect(imageArtifactPreview).not.toHaveBeenCalled();
  mockNear.mockReturnValue(true);
  // The mock can't notify the component, so the new distance takes effect with this render.
  await screen.rerender(message());
  await screen.findByText('Tap to open');
  // Changes lastReturn, a dependency of the load effect. The effect runs again although the image
  // was near all along.
  await act(async () => chatOnScreen.mark());
  await screen.findByRole('button', { name: 'Open image Harbour' });
});

test('shows a known image at once, and loads it again if its file was deleted', async () => {
  mockNear.mockReturnValue(false);
  const known = { uri: 'file:///known.png', size };
  jest.mocked(knownImagePreview).mockReturnValue(known);
  const downloads = jest.mocked(imageArtifactPreview).mockReset().mockResolvedValue(known);
  await render(chat('first'));
  const image = () => screen.getByRole('button', { name: 'Open image first' }).children[0];
  const source = () => (image() as { props: { source?: string } }).props.source;
  expect(source()).toBe(known.uri);
  expect(downloads).not.toHaveBeenCalled();

  // The error removes the preview, but the size still comes from knownImagePreview, so the button
  // stays, without a source. Since the image isn't near, this doesn't count as a failure, and
  // coming near loads it.
  await fireEvent(image() as never, 'error');
  expect(source()).toBeUndefined();
  mockNear.mockReturnValue(true);
  await screen.rerender(chat('first'));
  await waitFor(() => expect(source()).toBe(known.uri));
  expect(downloads).toHaveBeenCalledTimes(1);
});

test("doesn't download an image that is scrolled away before its turn", async () => {
  mockNear.mockReturnValue(true);
  const downloads = jest.mocked(imageArtifactPreview).mockReset();
  let finish = () => {};
  // The first download stays pending until finish is called, which keeps the other two waiting in
  // the queue.
  downloads.mockImplementationOnce(
    () => new Promise((_, reject) => (finish = () => reject(new Error('Offline')))),
  );
  downloads.mockResolvedValue({ uri: 'file:///harbour.png', size });
  await render(chat('first', 'second', 'third'));
  // Unmounting the second image marks its load as late. When its turn comes, it returns without
  // calling imageArtifactPreview.
  await screen.rerender(chat('first', 'third'));
  // The first download ends with an error, which must still let the queue go on.
  await act(() => finish());
  await screen.findByRole('button', { name: 'Open image third' });
  expect(downloads.mock.calls.map(([, id]) => id)).toEqual(['first', 'third']);
});

test('downloads one image after another on a slow network', async () => {
  jest.useFakeTimers();
  mockNear.mockReturnValue(true);
  const downloads = jest.mocked(imageArtifactPreview).mockReset();
  downloads.mockImplementation(async () => {
    await new Promise((resolve) => setTimeout(resolve, 170_000));
    return { uri: 'file:///harbour.png', size };
  });
  await render(chat('first', 'second'));
  // At 169 s the first download, which takes 170 s, is still running. At 171 s it is done and the
  // second has started.
  await act(() => jest.advanceTimersByTimeAsync(169_000));
  expect(downloads).toHaveBeenCalledTimes(1);
  await act(() => jest.advanceTimersByTimeAsync(2000));
  expect(downloads).toHaveBeenCalledTimes(2);
  screen.getByRole('button', { name: 'Open image first' });
});
