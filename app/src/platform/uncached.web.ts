/** Uses the fetch option, since the header would trigger a CORS preflight request. */
export const uncached = (init?: RequestInit): RequestInit => ({ ...init, cache: 'no-store' });
