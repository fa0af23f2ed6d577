/*
 * Checks the build header, the prompt for a required update and the update check on returning to
 * the app. The module that handles updates is mocked as a whole, while alerts, links and app
 * states are intercepted at React Native, so the app's own wrappers around them run too.
 */
import { Alert, AppState, type AppStateStatus, Linking } from 'react-native';

import {
  downloadUpdate,
  restartIntoUpdate,
  takesUpdates,
  updateCreatedAt,
} from '../platform/appUpdates';
import {
  clientBuildHeaders,
  noteClientUpdateRequired,
  watchForegroundUpdates,
} from './clientUpdates';

jest.mock('../platform/appUpdates', () => ({
  takesUpdates: jest.fn(() => true),
  updateCreatedAt: jest.fn(() => new Date('2026-01-02T03:04:05.678Z')),
  downloadUpdate: jest.fn(async () => true),
  restartIntoUpdate: jest.fn(async () => {}),
}));
const alert = jest.spyOn(Alert, 'alert').mockImplementation(() => {});
const openPage = jest.spyOn(Linking, 'openURL').mockResolvedValue(undefined);
/**
 * A timer callback runs after all pending promise callbacks, so the prompt can proceed before the
 * test goes on.
 */
const flushPromises = () => new Promise((resolve) => setTimeout(resolve));

// Clears the recorded calls but keeps the implementations, so every test counts from zero.
beforeEach(() => jest.clearAllMocks());

test('sends the build id of the bundle if there is a valid one', () => {
  expect(clientBuildHeaders()).toEqual({ 'x-wemblet-client-build': 'mobile/20260102030405' });
  // An unparsable date gives an invalid `Date`, whose time is NaN. The header is then left out.
  jest.mocked(updateCreatedAt).mockReturnValueOnce(new Date('never'));
  expect(clientBuildHeaders()).toEqual({});
  jest.mocked(takesUpdates).mockReturnValueOnce(false);
  expect(clientBuildHeaders()).toEqual({});
});

test('asks once for a required update, and offers the APK if there is none', async () => {
  // Presses the first button of the latest alert, then lets the chosen update run.
  const pressUpdate = async () => {
    await flushPromises();
    alert.mock.lastCall?.[2]?.[0]?.onPress?.();
    await flushPromises();
  };
  // The second call comes while the first prompt is open, so it must not add another alert.
  noteClientUpdateRequired();
  noteClientUpdateRequired();
  await pressUpdate();
  expect(alert).toHaveBeenCalledTimes(1);
  expect(restartIntoUpdate).toHaveBeenCalledTimes(1);
  expect(openPage).not.toHaveBeenCalled();

  // The finished prompt may be followed by a new one. This time the download fails, which leads to
  // the APK page instead of a restart.
  jest.mocked(downloadUpdate).mockRejectedValueOnce(new Error('Offline'));
  noteClientUpdateRequired();
  await pressUpdate();
  expect(alert).toHaveBeenCalledTimes(2);
  expect(openPage).toHaveBeenCalledWith(expect.stringMatching(/\.apk$/));
});

test('checks for updates when the app returns to the foreground, at most every 15 minutes', () => {
  let become = (_: AppStateStatus) => {};
  jest.spyOn(AppState, 'addEventListener').mockImplementation((_, listener) => {
    become = listener as typeof become;
    return { remove() {} } as ReturnType<typeof AppState.addEventListener>;
  });
  // The clock is injected, so minutes pass without fake timers.
  let minutes = 0;
  watchForegroundUpdates(() => minutes * 60_000);
  const comeBackAt = (time: number, from: AppStateStatus = 'background') => {
    minutes = time;
    become(from);
    become('active');
    return jest.mocked(downloadUpdate).mock.calls.length;
  };
  // The last check counts from the start at 0. Minute 10 is too early, and at 16 `inactive` does
  // not count as having been away. The check at 16 moves the limit to 31, so 30 is still too
  // early.
  expect(comeBackAt(10)).toBe(0);
  expect(comeBackAt(16, 'inactive')).toBe(0);
  expect(comeBackAt(16)).toBe(1);
  expect(comeBackAt(30)).toBe(1);
  expect(comeBackAt(31)).toBe(2);
});
