import type { Bot, Group, UpdateBotInput, UpdateGroupInput } from '@wemblix/schema/bots';

// Answers to changes overtake each other. Each tells the whole record, but only of what it was asked
// to change it is sure to be the newest word.

const fieldsOf = <Chat extends object>(chat: Chat, names: readonly string[]) =>
  Object.fromEntries(names.map((name) => [name, chat[name as keyof Chat]])) as Partial<Chat>;

/** What the server changes along with a field. */
const CHANGED_ALONG: Readonly<Record<string, readonly (keyof Bot)[]>> = {
  // It renames the bot in them.
  name: ['instructions', 'instructionHistory'],
  instructions: ['instructionHistory'],
  // Not every model thinks, or can be reached by each connection.
  modelId: ['modelCredentialId', 'thinkingLevel'],
};

/** What the answer to a change of a bot tells of this change. A field that was emptied is undefined. */
export function confirmedBotFields(change: Partial<UpdateBotInput>, bot: Bot): Partial<Bot> {
  const { botId: _, expectedInstructions: _i, expectedSettings: _s, ...fields } = change;
  const names = Object.keys(fields);
  return fieldsOf(bot, [...names, ...names.flatMap((name) => CHANGED_ALONG[name] ?? [])]);
}

export function confirmedGroupFields(change: UpdateGroupInput, group: Group): Partial<Group> {
  const { groupId: _, expectedBotIds: _e, botIds, ...fields } = change;
  return fieldsOf(group, [...Object.keys(fields), ...(botIds ? ['members'] : [])]);
}
