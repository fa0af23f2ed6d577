/** A browser would first ask another server whether it may send the header that the phone needs. */
export const uncached = (init?: RequestInit): RequestInit => ({ ...init, cache: 'no-store' });
