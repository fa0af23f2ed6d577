/*
 * Checks which action each key gives while mentions are listed, including when there are no
 * options to pick from.
 */
import { resolveMentionPickerKey } from './mentionKeys';

// Rows override only the fields they name; the rest describe three options with the last one,
// index 2, highlighted. ArrowDown therefore wraps to 0, while a highlight of -4 is first clamped
// to 0, from where ArrowUp wraps to 2.
test.each<[string, Partial<Parameters<typeof resolveMentionPickerKey>[0]>, object]>([
  ['ArrowDown', {}, { type: 'move', index: 0 }],
  ['ArrowUp', {}, { type: 'move', index: 1 }],
  ['ArrowUp', { highlightedIndex: -4 }, { type: 'move', index: 2 }],
  ['Tab', { highlightedIndex: 7 }, { type: 'complete', index: 2 }],
  ['Enter', {}, { type: 'complete', index: 2 }],
  ['Enter', { ctrlKey: true }, { type: 'send' }],
  ['Enter', { shiftKey: true }, { type: 'none' }],
  ['Enter', { isComposing: true }, { type: 'none' }],
  ['Escape', {}, { type: 'dismiss' }],
  ['Enter', { optionCount: 0 }, { type: 'send' }],
  ['Enter', { optionCount: 0, enterToSend: false }, { type: 'none' }],
  ['Escape', { optionCount: 0 }, { type: 'none' }],
])('%s with %j while the list of mentions is open', (key, event, action) =>
  expect(
    resolveMentionPickerKey({
      key,
      isComposing: false,
      optionCount: 3,
      highlightedIndex: 2,
      ...event,
    }),
  ).toEqual(action),
);
