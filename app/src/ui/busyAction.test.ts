/*
 * Tests what `useBusyAction` does with presses, failures and errors. Most tests start a task whose
 * promise they can reject themselves, change the surroundings while it is pending, and then look
 * at the hook's state and the calls of the mocked `showAlert`. The last test drives the "server
 * responds" signal by hand.
 */
import { act, renderHook } from '@testing-library/react-native';
import { endSessionTasks } from '@wemblix/client/server';
import { NavigationContext } from 'expo-router/react-navigation';
import { createElement, type PropsWithChildren } from 'react';

import { showAlert } from '../platform/alerts';
import { LEAVING, NO_ALERT, useBusyAction } from './busyAction';
import { connectOfflineErrors } from './offlineError';

// Jest lifts this call above the imports, so `busyAction` gets the mocked `showAlert` too.
jest.mock('../platform/alerts');

test('ignores a second press, and returns the error of a failed task', async () => {
  const { result } = await renderHook(useBusyAction);
  // Replaced by the promise's `reject` once the task starts, so the test decides when it fails.
  let fail = (_error: Error) => {};
  const request = jest.fn(() => new Promise((_, reject) => (fail = reject)));
  // Both calls happen before a render, while `busy` is still false in `result.current`. The ref
  // that `run` sets before its first `await` is what stops the second.
  await act(() => {
    void result.current.run(request, 'Could not save');
    void result.current.run(request);
  });
  expect(request).toHaveBeenCalledTimes(1);
  expect(result.current.busy).toBe(true);

  await act(async () => fail(new Error('That name is taken')));
  expect(result.current).toMatchObject({ busy: false, error: 'That name is taken' });

  // `LEAVING` keeps `busy` true after the task has ended, and the start of the task has already
  // cleared the old error.
  await act(() => result.current.run(async () => LEAVING));
  expect(result.current).toMatchObject({ busy: true, error: undefined });
});

describe('a task that fails', () => {
  // Read at the moment a task fails, so `blur` can change it while the task is pending.
  let isFocused = true;
  const navigation = { isFocused: () => isFocused } as never;
  const wrapper = ({ children }: PropsWithChildren) =>
    createElement(NavigationContext.Provider, { value: navigation }, children);
  const blur = () => {
    isFocused = false;
  };
  beforeEach(() => {
    isFocused = true;
    jest.mocked(showAlert).mockClear();
  });

  // `alerts` lists the arguments of each expected `showAlert` call: one inner array is one alert
  // with its title and text.
  test.each([
    ['on its screen', { alerts: [], error: 'No' }],
    ['below another screen', { leave: blur, alerts: [['Could not save', 'No']] }],
    ['after its component has unmounted', { isClosed: true, alerts: [['Could not save', 'No']] }],
    ['after the session has changed', { leave: endSessionTasks, isClosed: true, alerts: [] }],
    ['without an alert title', { leave: blur, title: NO_ALERT, alerts: [] }],
  ])('%s', async (_, { alerts, error, leave, isClosed, title }: Failure) => {
    const { result, unmount } = await renderHook(useBusyAction, { wrapper });
    let fail = (_error: Error) => {};
    await act(() => {
      const task = () => new Promise((_, reject) => (fail = reject));
      // In rows without `title` this passes undefined, so the default applies and the alert is
      // titled "Could not save". `NO_ALERT` is null, which doesn't trigger a default.
      void result.current.run(task, 'Could not save', title);
    });
    // Has to come after `run`, which captures the session when it starts.
    leave?.();
    if (isClosed) await unmount();
    await act(async () => fail(new Error('No')));
    expect(jest.mocked(showAlert).mock.calls).toEqual(alerts);
    expect(result.current.error).toBe(error);
  });

  test('shows one alert for several tasks with the same error', async () => {
    // An alert that never closes keeps its key in `openAlerts`, so the second failure finds it
    // there. The key stays for the remaining tests of this module.
    jest.mocked(showAlert).mockReturnValue(new Promise(() => {}));
    const { result, unmount } = await renderHook(useBusyAction);
    const { runAlongside } = result.current;
    await unmount();
    const fail = () => Promise.reject(new Error('Could not reach the server'));
    // Without a failure text or title, the error serves as both, so the two calls build the same
    // key.
    await Promise.all([runAlongside(fail), runAlongside(fail)]);
    expect(showAlert).toHaveBeenCalledTimes(1);
  });
});

interface Failure {
  alerts: string[][];
  error?: string;
  leave?: () => void;
  isClosed?: boolean;
  title?: typeof NO_ALERT;
}

test.each([
  ['Could not reach the server', undefined],
  ['Wrong password', 'Wrong password'],
])('once the server responds, the error "%s" becomes %s', async (failure, left) => {
  // Holds the registered callbacks, so the test can play the server's return and count who still
  // listens.
  const callbacks = new Set<() => void>();
  connectOfflineErrors((onReturn) => {
    callbacks.add(onReturn);
    return () => callbacks.delete(onReturn);
  });
  const { result } = await renderHook(useBusyAction);
  await act(() => result.current.run(() => Promise.reject(new Error(failure))));
  expect(result.current.error).toBe(failure);
  await act(() => callbacks.forEach((onReturn) => void onReturn()));
  expect(result.current.error).toBe(left);
  // Neither error may leave a listener behind, whether it was cleared or kept.
  expect(callbacks.size).toBe(0);
});
