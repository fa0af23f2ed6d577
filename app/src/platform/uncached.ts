/** React Native's network layer caches responses unless the request has this header. */
export function uncached(init?: RequestInit): RequestInit {
  const headers = new Headers(init?.headers);
  headers.set('cache-control', 'no-store');
  return { ...init, headers };
}
