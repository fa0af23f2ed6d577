import { act, renderHook } from '@testing-library/react-native';

import { LEAVING, useBusyAction } from './busyAction';
import { connectOfflineErrors } from './offlineError';

test('ignores a second press, and returns the error of a failed task', async () => {
  const { result } = await renderHook(useBusyAction);
  let fail = (_error: Error) => {};
  const request = jest.fn(() => new Promise((_, reject) => (fail = reject)));
  await act(() => {
    void result.current.run(request, 'Could not save');
    void result.current.run(request);
  });
  expect(request).toHaveBeenCalledTimes(1);
  expect(result.current.busy).toBe(true);

  await act(async () => fail(new Error('That name is taken')));
  expect(result.current).toMatchObject({ busy: false, error: 'That name is taken' });

  await act(() => result.current.run(async () => LEAVING));
  expect(result.current).toMatchObject({ busy: true, error: undefined });
});

test.each([
  ['Could not reach the server', undefined],
  ['Wrong password', 'Wrong password'],
])('once the server responds, the error "%s" becomes %s', async (failure, left) => {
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
  expect(callbacks.size).toBe(0);
});
