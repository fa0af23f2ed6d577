/*
 * Tests how site icons are requested, cached, filtered by origin and queued, with `rpc` replaced
 * by a mock that each test gives its answers. The icon cache, the request lanes and the API base
 * belong to their modules and outlive a single test, so the tests use different sites or set the
 * base themselves.
 */
import { render, screen, waitFor } from '@testing-library/react-native';

import { rpc } from '../server/procedureCall';
import { publishApiBase } from '../session/serverAddress';
import { loadLinkFavicon, PluginIcon } from './siteIcons';

jest.mock('../server/procedureCall', () => ({ rpc: jest.fn() }));
jest.mock('expo-image', () => ({ Image: 'Image' }));

const ask = jest.mocked(rpc);
/**
 * The mock above turns `Image` into a host element with that type name, so the pictures can be
 * counted in the rendered tree.
 */
const pictures = () => screen.container.queryAll(({ type }) => type === 'Image').length;

test('requests an icon once per site, and again after an error', async () => {
  const rows = (
    <>
      <PluginIcon name="Notes" site="https://notes.example" />
      <PluginIcon name="Notes too" site="https://notes.example" />
      <PluginIcon name="Mail" site="https://mail.example" logo="https://mail.example/logo.svg" />
    </>
  );
  // One rejection is enough: both Notes rows wait for the same cached promise, and Mail has a
  // logo, so it asks for nothing and is the one picture.
  ask.mockRejectedValueOnce(new Error('Offline'));
  const { unmount } = await render(rows);
  expect(ask).toHaveBeenCalledTimes(1);
  expect(pictures()).toBe(1);
  await unmount();

  // The failed promise isn't kept, so the second mount asks again. Its single answer fills both
  // Notes rows, which makes 3 pictures with Mail.
  ask.mockResolvedValueOnce({ icon: 'data:image/png;base64,AA==' });
  await render(rows);
  await waitFor(() => expect(pictures()).toBe(3));
  expect(ask).toHaveBeenCalledTimes(2);
});

test.each([
  ['https://one.example/icons/notes.png', 'https://one.example/icons/notes.png'],
  // The site could track its visitors.
  ['https://notes.example/icon.png', null],
  ['https://one.example.evil.example/icon.png', null],
])('returns %s as %s', async (icon, expected) => {
  // The comparison includes the slash after the API base. Without it, the third icon would pass,
  // because its host merely begins with the host of the server.
  publishApiBase('https://one.example');
  ask.mockResolvedValueOnce({ icon });
  expect(await loadLinkFavicon('https://notes.example')).toEqual({ icon: expected });
});

test('rejects if the server has changed meanwhile', async () => {
  publishApiBase('https://one.example');
  // The base changes while the request is under way, so it is the check after the reply that
  // rejects.
  ask.mockImplementationOnce(async () => {
    publishApiBase('https://other.example');
    return { icon: 'https://notes.example/icon.png' };
  });
  await expect(loadLinkFavicon('https://notes.example')).rejects.toThrow('Server changed');
  await expect(loadLinkFavicon('https://a.example', 'https://one.example')).rejects.toThrow(
    'Server changed',
  );
});

test('limits concurrent requests', async () => {
  const answers: (() => void)[] = [];
  ask.mockReset();
  ask.mockImplementation(
    () => new Promise((resolve) => answers.push(() => resolve({ icon: null }))),
  );
  const icons = Array.from({ length: 9 }, (_, site) => loadLinkFavicon(`https://${site}.example`));
  for (let answered = 0; answered < icons.length; answered += 1) {
    await waitFor(() => expect(answers.length).toBeGreaterThan(answered));
    // Two lanes allow two open requests: when 3 have been answered, at most 5 may have started.
    expect(answers.length - answered).toBeLessThanOrEqual(2);
    answers[answered]!();
  }
  await Promise.all(icons);
});
