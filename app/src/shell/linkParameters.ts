/**
 * The link with each of its parameters once. The router would make a list of a repeated one, where
 * every screen expects a text.
 */
export function withSingleParameters(link: string): string {
  const [address = '', query] = link.replace(/#.*/s, '').split(/\?(.*)/s);
  if (!query) return address;
  // The first one counts.
  const parameters = new Map([...new URLSearchParams(query)].reverse());
  return `${address}?${new URLSearchParams([...parameters].reverse())}`;
}
