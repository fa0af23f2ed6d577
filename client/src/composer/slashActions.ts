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

// For other programs, where the list of mentions is controlled by the keyboard.

/** Wraps around at both ends of the list. */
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
  /** The key belongs to an input method that is composing a character. */
  isComposing: boolean;
  optionCount: number;
  enterToSend?: boolean;
  highlightedIndex: number;
}

/** The action of a key while the list of mentions is open. Without options, it is closed. */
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
