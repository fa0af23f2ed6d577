import { askInAlert } from '../platform/alerts';
import { isAppInForeground, isForegroundState, subscribeAppState } from '../platform/appForeground';
import { openExternalAddress } from '../platform/externalAddress';
import { promptAiConsent } from './consentPrompt';

jest.mock('../platform/alerts');
jest.mock('../platform/externalAddress');
jest.mock('../platform/appForeground');
const ask = jest.mocked(askInAlert);
const open = jest.mocked(openExternalAddress);

const recipient = { key: 'k', name: 'Acme', use: 'model', detail: '', allowed: false } as const;
const settle = (ms = 0) => jest.advanceTimersByTimeAsync(ms);

let isInFront: boolean;
let goTo: (state: 'active' | 'background') => void;
jest.mocked(isAppInForeground).mockImplementation(() => isInFront);
jest.mocked(isForegroundState).mockImplementation((state) => state !== 'background');
jest.mocked(subscribeAppState).mockImplementation((listener) => {
  goTo = (state) => {
    isInFront = state === 'active';
    listener(state);
  };
  return () => {};
});

beforeEach(() => {
  jest.useFakeTimers();
  ask.mockClear();
  open.mockClear();
  isInFront = true;
});
afterEach(() => void jest.useRealTimers());

const returns: [string, () => unknown][] = [
  [
    'the user comes back',
    async () => {
      goTo('background');
      await settle(60_000);
      expect(ask).toHaveBeenCalledTimes(1);
      goTo('active');
    },
  ],
  ['it opened beside the app', () => settle(400)],
  ['it could not be opened', () => {}],
];

test.each(returns)('a read privacy policy is no answer: %s', async (how, comeBack) => {
  ask.mockResolvedValueOnce('read').mockResolvedValueOnce('allow');
  if (how === 'it could not be opened') open.mockRejectedValueOnce(new Error('No browser'));
  else open.mockResolvedValueOnce();
  const answer = promptAiConsent(recipient, 'https://acme.example/privacy');
  await settle();
  await comeBack();
  expect(await answer).toBe(true);
  expect(open).toHaveBeenCalledTimes(1);
});

test('without a policy there is none to read, and a dismissal allows nothing', async () => {
  ask.mockResolvedValueOnce('refuse');
  expect(await promptAiConsent(recipient)).toBe(false);
  expect(ask.mock.lastCall![0]).toMatchObject({
    title: 'Share data with Acme?',
    message: expect.stringMatching(/^Messages, chat history.*\n\nYou can turn this off/s),
    buttons: [{ text: 'Not now', style: 'cancel' }, { text: 'Allow' }],
  });
});
