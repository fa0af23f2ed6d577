import { literalPattern } from '../text/literalPattern';

interface NamedBot {
  id: string;
  name: string;
}

const EVERYONE = 'everyone';
const NAME = '[a-z0-9][a-z0-9_-]{0,39}';
// A mention ends at any character that can't be part of a name.
const NAME_CHARACTER = String.raw`[\p{L}\p{Nd}_-]`;

const inLowerCase = (text: string) => text.trim().toLowerCase();

const mentionPattern = (names: readonly string[]) =>
  new RegExp(
    `(?<!${NAME_CHARACTER})@(${names.map(literalPattern).join('|')})(?!${NAME_CHARACTER})`,
    'giu',
  );

export const memberName = (
  members: readonly { botId: string; name: string }[] | null | undefined,
  botId: string | null | undefined,
): string | undefined =>
  botId ? members?.find((member) => member.botId === botId)?.name : undefined;

/** Whether the text mentions this bot with "@". */
export const hasMentionToken = (text: string, name: string): boolean =>
  name.trim() !== '' && mentionPattern([name.trim()]).test(text);

/** Every name after an "@", in lower case, whether or not such a bot exists. */
export const parseMentionNames = (text: string): string[] => [
  ...new Set(
    Array.from(text.matchAll(new RegExp(`@(${NAME})`, 'gi')), ([, name]) =>
      inLowerCase(name ?? ''),
    ),
  ),
];

export interface GroupMessage {
  members: readonly NamedBot[];
  /** The ids that the user picked from the list of suggestions. */
  explicitMentions?: readonly string[] | null;
  text: string;
}

/** The members that a group message mentions; "@everyone" mentions all of them. */
export function mentionedGroupBotIds({ members, explicitMentions, text }: GroupMessage): string[] {
  const ids = members.map(({ id }) => id);
  const explicit = (explicitMentions ?? []).filter((id) => ids.includes(id));
  // Longest name first: "@Ann Lee" must not match Ann.
  const names = [EVERYONE, ...members.map(({ name }) => name.trim()).filter(Boolean)].sort(
    (a, b) => b.length - a.length,
  );
  const found = Array.from(text.matchAll(mentionPattern(names)), ([, name]) =>
    inLowerCase(name ?? ''),
  );
  const named = found.includes(EVERYONE)
    ? ids
    : members.filter(({ name }) => found.includes(inLowerCase(name))).map(({ id }) => id);
  return [...new Set([...explicit, ...named])];
}

/** The bots that should answer a group message: those mentioned, or all. */
export function resolveGroupTargetBotIds(message: GroupMessage): string[] {
  const mentioned = mentionedGroupBotIds(message);
  return mentioned.length ? mentioned : message.members.map(({ id }) => id);
}

/** The bot to which a text hands over work: "hand this to Nova", "@Nova take it". */
export const inferHandoffTargetName = (text: string): string | undefined =>
  (new RegExp(String.raw`hand(?:\s+(?:this|off|it))?\s+to\s+@?(${NAME})`, 'i').exec(text) ??
    new RegExp(String.raw`@(${NAME})\s+take`, 'i').exec(text))?.[1];

export function inferHandoffTargetBotId(
  text: string,
  bots: readonly NamedBot[],
): string | undefined {
  const isHandedTo = ({ name }: NamedBot) =>
    name.trim() !== '' &&
    new RegExp(
      String.raw`(?<!\w)to\s+@?${literalPattern(name.trim())}(?!${NAME_CHARACTER})`,
      'iu',
    ).test(text);
  const target = inferHandoffTargetName(text)?.toLowerCase();
  const bot =
    bots.find(isHandedTo) ??
    bots.find(({ name }) => hasMentionToken(text, name)) ??
    bots.find(({ name }) => name.toLowerCase() === target);
  return bot?.id;
}
