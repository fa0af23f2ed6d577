import {
  type FaviconAnswer,
  holdLinkFavicon,
  linkFavicon,
  linkFaviconKey,
  loadLinkFavicon,
} from './linkFavicons';

jest.useFakeTimers();

const later: FaviconAnswer = { icon: null, retry: true };

test('is requested three times while a link is mounted, then not for five minutes', async () => {
  const key = linkFaviconKey('https://server.example', 'https://slow.example');
  const load = jest.fn(async () => later);
  const release = holdLinkFavicon(key);
  loadLinkFavicon(key, load);
  loadLinkFavicon(key, load);
  await jest.advanceTimersByTimeAsync(60_000);
  expect(load).toHaveBeenCalledTimes(3);

  loadLinkFavicon(key, load);
  await jest.advanceTimersByTimeAsync(300_000);
  expect(load).toHaveBeenCalledTimes(3);
  loadLinkFavicon(key, load);
  expect(load).toHaveBeenCalledTimes(4);
  await jest.advanceTimersByTimeAsync(0);

  // Unmounting the last link cancels the retry, which doesn't count as a failure.
  release();
  await jest.advanceTimersByTimeAsync(60_000);
  expect(load).toHaveBeenCalledTimes(4);
  holdLinkFavicon(key);
  load.mockResolvedValue({ icon: 'https://server.example/icon' });
  loadLinkFavicon(key, load);
  await jest.advanceTimersByTimeAsync(0);
  expect(linkFavicon(key)).toBe('https://server.example/icon');
});

test('is requested once for a site without an icon, and not right after a failure', async () => {
  const load = jest.fn(async () => ({ icon: null }) as FaviconAnswer);
  loadLinkFavicon('bare', load);
  await jest.advanceTimersByTimeAsync(400_000);
  loadLinkFavicon('bare', load);
  expect(load).toHaveBeenCalledTimes(1);

  const failing = jest.fn().mockRejectedValue(new Error('offline'));
  loadLinkFavicon('offline', failing);
  await jest.advanceTimersByTimeAsync(0);
  loadLinkFavicon('offline', failing);
  expect(failing).toHaveBeenCalledTimes(1);
});
