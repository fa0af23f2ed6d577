// What "/" offers in the composer, and what a chosen skill makes of the text.

export const SLASH_ACTIONS = [
  { id: 'chat-settings', label: 'Chat Settings' },
  { id: 'settings-general', label: 'Settings: General' },
] as const;

/** Its label is English: translate it wherever it is shown or searched. */
export type SlashAction = (typeof SLASH_ACTIONS)[number];

/** The prompt that is sent: a line with the chosen skill, by the name that the server knows, and the text. */
export function serializeComposerPrompt(
  text: string,
  skill?: { readonly name: string } | null,
): string {
  const rest = text.trimStart();
  if (!skill) return rest.trimEnd();
  return rest ? `/${skill.name}\n${rest}` : `/${skill.name}`;
}

/** The description of a skill in one line. */
export function truncateSlashDescription(text: string, max = 72): string {
  const line = text.replace(/\s+/g, ' ').trim();
  const characters = [...line];
  if (characters.length <= max) return line;
  return `${characters
    .slice(0, max - 1)
    .join('')
    .trimEnd()}…`;
}

// For other programs, in which a keyboard drives the list of mentions.

/** The next entry beyond the last is the first. */
export const wrapMentionHighlightIndex = (index: number, count: number): number =>
  count > 0 ? ((index % count) + count) % count : 0;

export const clampMentionHighlightIndex = (index: number, count: number): number =>
  Math.max(0, Math.min(index, count - 1));

export type MentionPickerKeyAction =
  { type: 'none' | 'send' | 'dismiss' } | { type: 'move' | 'complete'; index: number };

export interface MentionPickerKey {
  key: string;
  shiftKey?: boolean;
  ctrlKey?: boolean;
  metaKey?: boolean;
  /** An input method still puts a character together: the key is part of that. */
  isComposing: boolean;
  optionCount: number;
  enterToSend?: boolean;
  highlightedIndex: number;
}

/** What a key does while the list of mentions is open; with no options it is closed. */
export function resolveMentionPickerKey(event: MentionPickerKey): MentionPickerKeyAction {
  const { key, shiftKey, ctrlKey, metaKey, optionCount, enterToSend = true } = event;
  if (event.isComposing) return { type: 'none' };
  const isEnter = key === 'Enter' && !shiftKey;
  if (isEnter && (ctrlKey || metaKey)) return { type: 'send' };
  if (optionCount === 0) return { type: isEnter && enterToSend ? 'send' : 'none' };

  const index = clampMentionHighlightIndex(event.highlightedIndex, optionCount);
  const moveTo = (next: number) =>
    ({ type: 'move', index: wrapMentionHighlightIndex(next, optionCount) }) as const;
  if (key === 'ArrowDown') return moveTo(index + 1);
  if (key === 'ArrowUp') return moveTo(index - 1);
  if (isEnter || key === 'Tab') return { type: 'complete', index };
  return { type: key === 'Escape' ? 'dismiss' : 'none' };
}
