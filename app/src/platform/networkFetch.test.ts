/*
 * Aborts a pending request through a fake controller that loses the reason, and expects
 * `networkFetch` to reject with that reason all the same.
 */
import { keepAbortReasons } from './abortReasons';
import { networkFetch } from './networkFetch';

test('a timeout rejects with the reason of its signal, not with a network error', async () => {
  // Mimics React Native: the controller drops the reason, and all fetch errors look alike.
  class ForgetfulController extends AbortController {}
  ForgetfulController.prototype.abort = function () {
    const event = new Event('abort');
    // The built-in `aborted` is a getter without a setter, so the signal gets a property of its
    // own. `networkFetch` checks it once `fetch` has failed.
    Object.defineProperty(this.signal, 'aborted', { value: true });
    this.signal.dispatchEvent(event);
  };
  keepAbortReasons(ForgetfulController);
  jest.spyOn(globalThis, 'fetch').mockImplementation(
    (_, init) =>
      new Promise((_resolve, reject) => {
        init!.signal!.addEventListener('abort', () => reject(new Error('fetch failed: canceled')));
      }),
  );

  const controller = new ForgetfulController();
  const request = networkFetch('https://server.example/', { signal: controller.signal });
  const timeout = new Error('Request timed out');
  controller.abort(timeout);
  // Compares identity: an equal message in another error wouldn't do.
  await expect(request).rejects.toBe(timeout);
  expect(fetch).toHaveBeenCalledWith(
    expect.anything(),
    expect.objectContaining({ credentials: 'omit', headers: expect.any(Headers) }),
  );
});
