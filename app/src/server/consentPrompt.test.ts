/*
 * Plays through the consent prompt with mocked alerts, browser and app state. Each scripted answer
 * stands for one alert, and the tests follow what happens between opening the privacy policy and
 * asking again.
 */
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
const advance = (ms = 0) => jest.advanceTimersByTimeAsync(ms);

/**
 * Backs the mocked foreground query. `goTo` updates it before notifying the listener, so both
 * sources agree.
 */
let isForeground: boolean;
let goTo: (state: 'active' | 'background') => void;
jest.mocked(isAppInForeground).mockImplementation(() => isForeground);
jest.mocked(isForegroundState).mockImplementation((state) => state !== 'background');
jest.mocked(subscribeAppState).mockImplementation((listener) => {
  // Assigned on subscription, so `goTo` works only once the prompt has opened the policy.
  goTo = (state) => {
    isForeground = state === 'active';
    listener(state);
  };
  return () => {};
});

beforeEach(() => {
  jest.useFakeTimers();
  ask.mockClear();
  open.mockClear();
  isForeground = true;
});
afterEach(() => void jest.useRealTimers());

/**
 * The three ways in which reading the policy can end, each with the step that brings it about.
 */
const returns: [string, () => unknown][] = [
  [
    'the user comes back',
    async () => {
      goTo('background');
      await advance(60_000);
      // Going to the background cancels the 400 ms fallback, so even a minute away must not bring
      // up the second alert.
      expect(ask).toHaveBeenCalledTimes(1);
      goTo('active');
    },
  ],
  ['it opened beside the app', () => advance(400)],
  ['it could not be opened', () => {}],
];

test.each(returns)('asks again after the privacy policy was opened: %s', async (how, comeBack) => {
  ask.mockResolvedValueOnce('read').mockResolvedValueOnce('allow');
  if (how === 'it could not be opened') open.mockRejectedValueOnce(new Error('No browser'));
  else open.mockResolvedValueOnce();
  const answer = promptAiConsent(recipient, 'https://acme.example/privacy');
  // Advancing by 0 ms runs the pending promise callbacks, so the policy is open and the listener
  // subscribed before `comeBack` acts.
  await advance();
  await comeBack();
  // The second answer decides; `read` on its own is neither consent nor refusal.
  expect(await answer).toBe(true);
  expect(open).toHaveBeenCalledTimes(1);
});

test('has no policy button without a URL, and a dismissal gives no consent', async () => {
  ask.mockResolvedValueOnce('refuse');
  expect(await promptAiConsent(recipient)).toBe(false);
  // The empty `detail` is filtered out, so the message starts with the disclosure instead of blank
  // lines.
  expect(ask.mock.lastCall![0]).toMatchObject({
    title: 'Share data with Acme?',
    message: expect.stringMatching(/^Messages, chat history.*\n\nYou can turn this off/s),
    buttons: [{ text: 'Not now', style: 'cancel' }, { text: 'Allow' }],
  });
});
