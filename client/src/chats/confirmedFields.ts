import type { Bot, Group, UpdateBotInput, UpdateGroupInput } from '@wemblix/schema/bots';

// Responses to updates can arrive out of order. Each contains the whole record, but only the fields
// of its own update are certainly current.

const fieldsOf = <Chat extends object>(chat: Chat, names: readonly string[]) =>
  Object.fromEntries(names.map((name) => [name, chat[name as keyof Chat]])) as Partial<Chat>;

/** Other fields that the server changes together with a field. */
const CHANGED_ALONG: Readonly<Record<string, readonly (keyof Bot)[]>> = {
  // The server replaces the old name in the instructions.
  name: ['instructions', 'instructionHistory'],
  instructions: ['instructionHistory'],
  // The new model may not support the thinking level or the connection.
  modelId: ['modelCredentialId', 'thinkingLevel'],
};

/** The fields that the response to an update confirms. Cleared fields are undefined. */
export function confirmedBotFields(change: Partial<UpdateBotInput>, bot: Bot): Partial<Bot> {
  const { botId: _, expectedInstructions: _i, expectedSettings: _s, ...fields } = change;
  const names = Object.keys(fields);
  return fieldsOf(bot, [...names, ...names.flatMap((name) => CHANGED_ALONG[name] ?? [])]);
}

export function confirmedGroupFields(change: UpdateGroupInput, group: Group): Partial<Group> {
  const { groupId: _, expectedBotIds: _e, botIds, ...fields } = change;
  return fieldsOf(group, [...Object.keys(fields), ...(botIds ? ['members'] : [])]);
}
