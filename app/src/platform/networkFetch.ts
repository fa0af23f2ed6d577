import './abortReasons';

import { uncached } from './uncached';

/**
 * The platform's fetch, whose replies stream. No cookie is kept or sent: a sign-in is carried by its
 * token alone, and must end with it; so must what was read with it, which no cache may keep. A request
 * that was cut short fails with the reason of its signal; the phone's own failure would read as a
 * network error.
 */
export async function networkFetch(input: string | URL, init?: RequestInit): Promise<Response> {
  try {
    return await fetch(input, { ...uncached(init), credentials: 'omit' });
  } catch (error) {
    if (init?.signal?.aborted) throw init.signal.reason ?? error;
    throw error;
  }
}
