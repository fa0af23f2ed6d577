import { type ComposerText, withSelection, withTypedText } from './composerText';
import type { ComposerMention } from './mentionBindings';
import { changeSize, editBetween, shortestChange, type TextRange } from './textEdits';

// React Native doesn't update the text of an Android field if the user has typed since the last
// render. On a slow phone, the field therefore still shows a sent text while the user types the next
// one: after "Hello", it reports "Helloa".

type Targets = readonly ComposerMention[];

/** Applies to `text` what the user has typed in a field that still showed another text. */
function mergeTyped(shown: string, text: string, typed: string): string {
  const edit = shortestChange(shown, typed);
  // A sent text is replaced at the start, even if the next one begins with the same letters.
  const change = editBetween(shown, text, { after: { start: 0, end: 0 } });
  const isBefore = edit.end <= change.start;
  if (!isBefore && edit.start < change.end) {
    // The user has deleted a part of the replaced text, or the keyboard has corrected it.
    if (!text) return typed.slice(edit.start);
    return typed.endsWith(text) ? text : typed;
  }
  const shift = isBefore ? 0 : text.length - shown.length;
  const inserted = typed.slice(edit.start, edit.start + edit.length);
  return text.slice(0, edit.start + shift) + inserted + text.slice(edit.end + shift);
}

/** Like `withTypedText`, for a field that may not show the text of the composer yet. */
export function withFieldText(state: ComposerText, typed: string, targets: Targets): ComposerText {
  const { shownTexts = [], text } = state;
  const sizeFrom = (shown: string) => changeSize(shortestChange(shown, typed));
  // The text with the smallest change is the one that the field has shown. There is always a change.
  const [shown = text] = [text, ...shownTexts]
    .filter((each) => each !== typed)
    .sort((one, other) => sizeFrom(one) - sizeFrom(other));
  const merged = shown === text ? typed : mergeTyped(shown, text, typed);
  const next = withTypedText(state, merged, targets);
  return merged === typed ? withShownText(next) : { ...next, shownTexts: [typed] };
}

/**
 * Like `withSelection`, for the same field. If `isForced`, the field is about to apply a selection:
 * only that of an edit counts.
 */
export function withFieldSelection(
  state: ComposerText,
  selection: TextRange,
  targets: Targets,
  isForced = false,
): ComposerText {
  const { shownTexts, text, pendingEdit } = state;
  if (pendingEdit) {
    const shift = text.length - (shownTexts?.at(-1) ?? text).length;
    const start = Math.max(0, selection.start + shift);
    const end = Math.max(0, selection.end + shift);
    return withSelection(state, { start, end }, targets);
  }
  // With a new text, the cursor of the field moves to the one of the composer.
  if (shownTexts) return selection.end === state.selection.end ? withShownText(state) : state;
  return isForced ? state : withSelection(state, selection, targets);
}

/** Notes that the field shows the text of the composer. */
export const withShownText = (state: ComposerText): ComposerText =>
  state.shownTexts ? { ...state, shownTexts: undefined } : state;
