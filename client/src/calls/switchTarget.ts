// Matches "Could you put me through to Otto?" and captures the name.
const REQUEST =
  /^(?:(?:please|hey|ok|okay|so|can you|could you|would you)[\s,]+)*(?:switch|swap|transfer|put me through|connect me|take me)(?:\s+(?:me|us|over|back|the chat|this chat))*\s+(?:to|with)\s+(.+?)[\s.!?]*$/i;

const plainName = (name: string): string =>
  name
    .toLowerCase()
    .replace(/[^\p{L}\p{N}\s]/gu, '')
    .replace(/\s+/g, ' ')
    .trim();

/** Returns the bot that the user asks to talk to, or undefined if the name is unknown or ambiguous. */
export function findSwitchTarget<Bot extends { name: string }>(
  text: string,
  bots: readonly Bot[],
): Bot | undefined {
  const asked = REQUEST.exec(text.trim())?.[1];
  if (!asked) return undefined;
  const known = bots.map((bot) => ({ bot, name: plainName(bot.name) }));
  const name = plainName(asked);
  const polite = name.replace(/ please$/, '');
  const candidates = [name, polite].flatMap((each) => [each, each.replace(/^the /, '')]);
  for (const candidate of candidates.filter(Boolean)) {
    const named = known.filter((each) => each.name === candidate);
    if (named.length) return named.length === 1 ? named[0]?.bot : undefined;
  }
  const first = known.filter((each) => each.name.split(' ')[0] === candidates.at(-1));
  return first.length === 1 ? first[0]?.bot : undefined;
}
