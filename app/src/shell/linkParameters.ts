/**
 * Removes repeated query parameters: the router would pass an array, but screens expect strings.
 */
export function withSingleParameters(link: string): string {
  const [address = '', query] = link.replace(/#.*/s, '').split(/\?(.*)/s);
  if (!query) return address;
  // The first value is kept.
  const parameters = new Map([...new URLSearchParams(query)].reverse());
  return `${address}?${new URLSearchParams([...parameters].reverse())}`;
}

/**
 * Required parameters by route. Without them, a screen would load forever or show an empty form.
 */
const REQUIRED_PARAMETERS: Readonly<Record<string, readonly string[]>> = {
  artifact: ['artifactId'],
  'bot-profile': ['botId'],
  'bot-settings': ['botId'],
  computer: ['botId'],
  'group-settings': ['groupId'],
  image: ['artifactId'],
  'peer-chat': ['botId', 'peerBotId'],
  routines: ['botId'],
};

/** Does the link lack a required parameter of its screen? */
export const lacksRequiredParameter = (route: string, parameters: object = {}): boolean =>
  REQUIRED_PARAMETERS[route]?.some((name) => !(parameters as Record<string, unknown>)[name]) ??
  false;
