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

/** What a screen is about. Without it, the screen would wait for ever or show an empty form. */
const SUBJECTS: Readonly<Record<string, readonly string[]>> = {
  artifact: ['artifactId'],
  'bot-profile': ['botId'],
  'bot-settings': ['botId'],
  computer: ['botId'],
  'group-settings': ['groupId'],
  image: ['artifactId'],
  'peer-chat': ['botId', 'peerBotId'],
  routines: ['botId'],
};

/** Does the link that has opened a screen leave out what the screen is about? */
export const lacksSubject = (route: string, parameters: object = {}): boolean =>
  SUBJECTS[route]?.some((name) => !(parameters as Record<string, unknown>)[name]) ?? false;
