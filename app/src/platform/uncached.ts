/** The phone's network layer keeps replies unless the request forbids it. */
export function uncached(init?: RequestInit): RequestInit {
  const headers = new Headers(init?.headers);
  headers.set('cache-control', 'no-store');
  return { ...init, headers };
}
