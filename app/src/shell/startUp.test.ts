/** @jest-environment node */
import type { AppStateStatus } from 'react-native';

import { readStored, writeStored } from '../platform/secureStore';

/**
 * Passed to each launch, so that a freshly loaded `startUp` reads the same store that the tests
 * write to.
 */
const device = jest.requireMock('expo-secure-store');

const reported = jest.fn();
let appState: AppStateStatus;
const appStateListeners = new Set<(state: AppStateStatus) => void>();
const goTo = (state: AppStateStatus) => {
  appState = state;
  // Iterates over a copy, since a listener may unsubscribe while it is called.
  for (const listener of [...appStateListeners]) listener(state);
};

/**
 * Imitates a new process: `startUp` is evaluated again in its own module registry, so nothing it
 * remembers from an earlier launch remains. The mocks have to be registered before the `require`,
 * which would otherwise load the real modules.
 */
function launch(state: AppStateStatus = 'active') {
  appStateListeners.clear();
  appState = state;
  let app!: typeof import('./startUp');
  jest.isolateModules(() => {
    jest.doMock('expo-secure-store', () => device);
    jest.doMock('../platform/appForeground', () => ({
      // "inactive" counts as foreground here.
      isAppInForeground: () => appState !== 'background',
      subscribeAppState(listener: (state: AppStateStatus) => void) {
        appStateListeners.add(listener);
        return () => appStateListeners.delete(listener);
      },
    }));
    app = require('./startUp');
  });
  return app;
}

describe('a slow start-up', () => {
  beforeEach(() => {
    jest.useFakeTimers();
    reported.mockClear();
    jest.doMock('../monitoring/errorReports', () => ({ reportMobileError: reported }));
  });
  afterEach(() => {
    jest.useRealTimers();
    // The monitoring test further down needs the real module.
    jest.dontMock('../monitoring/errorReports');
  });

  const forEver = new Promise<never>(() => {});
  type App = ReturnType<typeof launch>;
  const starts: [string, (app: App) => unknown, string | null][] = [
    ['nothing loads', () => {}, 'router'],
    ['nothing is drawn', (app) => app.markMobileStartupMounted(), 'render'],
    [
      'steps hang',
      (app) => {
        // Started in the opposite order to the expected message, which therefore doesn't follow
        // the order of the calls. "server" resolves and so isn't listed.
        void app.trackMobileStartup('language', forEver);
        void app.trackMobileStartup('appearance', forEver);
        void app.trackMobileStartup('server', Promise.resolve());
      },
      'appearance, language',
    ],
    ['all is done', (app) => app.completeMobileStartup(), null],
  ];
  test.each(starts)('is reported once, after 20 s in the foreground: %s', async (_, act, steps) => {
    const app = launch('background');
    app.startMobileStartupWatchdog();
    act(app);
    await jest.advanceTimersByTimeAsync(60_000);
    goTo('active');
    await jest.advanceTimersByTimeAsync(10_000);
    goTo('background');
    await jest.advanceTimersByTimeAsync(60_000);
    goTo('active');
    // The foreground time is now 10,000 + 9,999 = 19,999 ms, just below the limit of 20 s. The two
    // minutes in the background don't count.
    await jest.advanceTimersByTimeAsync(9_999);
    expect(reported).not.toHaveBeenCalled();
    await jest.advanceTimersByTimeAsync(60_000);
    // Comparing the whole list of calls also rules out a second report during the last minute.
    expect(reported.mock.calls).toEqual(
      steps ? [[new Error(`Mobile startup stalled: ${steps}`), 'mobile.startup']] : [],
    );
  });
});

test.each([
  ['https://own.example', 'https://own.example/api/monitoring/config'],
  ['ftp://damaged', undefined],
])('monitoring sends requests only to the saved server: %s', async (address, url) => {
  // Stored before the launch, so that `startUp` finds the address when monitoring starts.
  await writeStored('wemblet.api_base', address);
  await writeStored('wemblet.session_token', 'secret');
  const asked: [string, string | null][] = [];
  const networkFetch = async (input: string, { headers }: RequestInit) => {
    asked.push([input, new Headers(headers).get('authorization')]);
    return new Response('{}');
  };
  jest.doMock('../platform/networkFetch', () => ({ networkFetch }));
  launch().startMobileMonitoring();
  goTo('active');
  await new Promise((resolve) => setTimeout(resolve, 50));
  goTo('active');
  await new Promise((resolve) => setTimeout(resolve, 50));
  // The first request carries no token, the second one does. With the damaged address nothing is
  // requested at all, not even from a default server.
  expect(asked).toEqual(
    url
      ? [
          [url, null],
          [url, 'Bearer secret'],
        ]
      : [],
  );
  // The token has to survive in both cases, also when the saved address is unusable.
  expect(await readStored('wemblet.session_token')).toBe('secret');
});
