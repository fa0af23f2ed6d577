import { act, render, screen } from '@testing-library/react-native';
import { Dimensions, Linking, Text } from 'react-native';

import { loadFirstInbox } from '../inbox/firstInbox';
import { reportMobileError } from '../monitoring/errorReports';
import { Start } from './start';

/**
 * Jest lets the factories of hoisted mocks use outer variables only if their names start with
 * "mock".
 */
const mockDrawn: string[] = [];
let mockIsBroken = false;
jest.mock('../inbox/firstInbox', () => ({
  loadFirstInbox: jest.fn(),
  endFirstInbox() {},
  FirstInbox() {
    if (mockIsBroken) throw new Error('Broken');
    mockDrawn.push('picture');
    return null;
  },
}));
jest.mock('expo-router/build/qualified-entry', () => ({ App: mockApp }));
/**
 * A function declaration is hoisted, so the factory above can already refer to it when the imports
 * run.
 */
function mockApp() {
  mockDrawn.push('app');
  return <Text>App</Text>;
}
jest.mock('../monitoring/errorReports', () => ({ reportMobileError: jest.fn() }));

const PHONE = { width: 412, height: 915, scale: 2, fontScale: 1 };
/**
 * With this, only the timeout in `Start` can bring up the app.
 */
const never = new Promise<boolean>(() => {});

test('the app stays mounted when the window gets narrower', async () => {
  jest.mocked(loadFirstInbox).mockImplementation(async () => true);
  Dimensions.set({ window: { ...PHONE, width: 1200 } });
  await render(<Start />);
  const app = await screen.findByText('App');
  await act(() => Dimensions.set({ window: PHONE }));
  // `toBe` compares identity: a remounted app would show the same text in another element.
  expect(await screen.findByText('App')).toBe(app);
});

interface Opening {
  saved?: boolean | Promise<boolean>;
  link?: string | null;
  width?: number;
  broken?: boolean;
}
const openings: [string, Opening, string][] = [
  ['first the remembered inbox', {}, 'picture app'],
  ['the same by a link to the home screen', { link: 'http://localhost:8081/' }, 'picture app'],
  ['another screen', { link: 'wemblet://thread?botId=b1' }, 'app'],
  ['nothing remembered', { saved: false }, 'app'],
  ['a wide window, where more than the inbox shows', { width: 1200 }, 'app'],
  ['a device that does not answer', { saved: never }, 'app'],
  ['a picture that can not be drawn', { broken: true }, 'app'],
];

test.each(openings)('the app opens with %s', async (_, opening, drawn) => {
  const { saved = true, link = null, width = PHONE.width, broken = false } = opening;
  mockDrawn.length = 0;
  mockIsBroken = broken;
  if (broken) jest.spyOn(console, 'error').mockImplementation(() => {});
  Dimensions.set({ window: { ...PHONE, width } });
  jest.mocked(Linking.getInitialURL).mockResolvedValue(link);
  jest.mocked(loadFirstInbox).mockImplementation(async () => saved);
  await render(<Start />);
  await screen.findByText('App');
  // The set drops repeated renders but keeps the order of first appearance: picture, picture, app
  // becomes "picture app". A broken picture throws before it is logged, which leaves "app".
  expect([...new Set(mockDrawn)].join(' ')).toBe(drawn);
  // Only a picture that fails to render is an error. A missing inbox or one that takes too long
  // goes unreported.
  expect(jest.mocked(reportMobileError).mock.calls.length).toBe(broken ? 1 : 0);
});
