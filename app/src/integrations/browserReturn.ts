import { isAppInForeground, subscribeAppState } from '../platform/appForeground';
import { openExternalAddress } from '../platform/externalAddress';

const RETRY_DELAY_MS = 5000;

/**
 * Calls `allowRetry` once the app has been in the foreground for 5 seconds: the user may have closed
 * the page in the browser by mistake. Returns a function that cancels this.
 */
export function afterReturn(allowRetry: () => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const restart = () => {
    clearTimeout(timer);
    if (isAppInForeground()) timer = setTimeout(end, RETRY_DELAY_MS);
  };
  const unsubscribe = subscribeAppState(restart);
  const cancel = () => {
    clearTimeout(timer);
    unsubscribe();
  };
  const end = () => {
    cancel();
    allowRetry();
  };
  restart();
  return cancel;
}

/**
 * Runs a task that opens a page with `openUrl` and waits for its result. Resolves when the task ends,
 * or once the user may retry. In that case the task continues, and has to show its errors itself.
 */
export const untilReturn = (
  task: (openUrl: typeof openExternalAddress) => Promise<void>,
): Promise<void> =>
  new Promise((resolve, reject) => {
    const openUrl = async (address: string) => {
      await openExternalAddress(address);
      afterReturn(resolve);
    };
    task(openUrl).then(resolve, reject);
  });
