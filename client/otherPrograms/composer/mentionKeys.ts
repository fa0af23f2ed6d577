// Controls the list of mentions with the keyboard.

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
