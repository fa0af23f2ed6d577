// The actions that "/" offers in the composer, and the prompt with a chosen skill.

export const SLASH_ACTIONS = [
  { id: 'chat-settings', label: 'Chat Settings' },
  { id: 'settings-general', label: 'Settings: General' },
] as const;

/** The label is in English: translate it for display and search. */
export type SlashAction = (typeof SLASH_ACTIONS)[number];

/** The prompt to send. Its first line is the name of the chosen skill. */
export function serializeComposerPrompt(
  text: string,
  skill?: { readonly name: string } | null,
): string {
  const rest = text.trimStart();
  if (!skill) return rest.trimEnd();
  return rest ? `/${skill.name}\n${rest}` : `/${skill.name}`;
}

/** Truncates the description of a skill to one line. */
export function truncateSlashDescription(text: string, max = 72): string {
  const line = text.replace(/\s+/g, ' ').trim();
  const characters = [...line];
  if (characters.length <= max) return line;
  return `${characters
    .slice(0, max - 1)
    .join('')
    .trimEnd()}…`;
}
