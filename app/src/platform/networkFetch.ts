import './abortReasons';

import { uncached } from './uncached';

/**
 * `fetch` without cookies and HTTP cache: only the session token authenticates a request, and no
 * response may outlive the session. An aborted request rejects with the reason of its signal, since
 * React Native's own error would look like a network error.
 */
export async function networkFetch(input: string | URL, init?: RequestInit): Promise<Response> {
  try {
    return await fetch(input, { ...uncached(init), credentials: 'omit' });
  } catch (error) {
    if (init?.signal?.aborted) throw init.signal.reason ?? error;
    throw error;
  }
}
