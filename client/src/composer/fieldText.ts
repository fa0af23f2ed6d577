import { type ComposerText, withSelection, withTypedText } from './composerText';
import type { ComposerMention } from './mentionBindings';
import { changeSize, editBetween, shortestChange, type TextRange } from './textEdits';

// React Native doesn't update the text of an Android field if the user has typed since the last
// render. On a slow phone, the field therefore still shows a sent text while the user types the
// next one: after "Hello", it reports "Helloa".

type Targets = readonly ComposerMention[];

/** Applies an edit to `text` that the user has made while the field still showed another text. */
function mergeTyped(shown: string, text: string, typed: string): string {
  const edit = shortestChange(shown, typed);
  // If several changes are possible, the first one: a sent text comes before what is typed next.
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

const lettersOf = (text: string) => text.toLowerCase().replace(/[\s\p{P}]/gu, '');

/** Punctuation that doesn't end a sentence. */
const OTHER_END = /[^\P{P}.?!…。？！؟।]$/u;

/**
 * Whether the keyboard's dictation has corrected capitals and punctuation of a sent text. Other
 * punctuation at the end begins the next message.
 */
function isCorrected(sent: string, typed: string, typedLetters: number): boolean {
  // Dictation adds whole words. After single letters, punctuation is typed, too.
  if (typedLetters > 1 && typed.startsWith(sent)) return false;
  const letters = lettersOf(typed);
  return typed !== sent && letters !== '' && letters === lettersOf(sent) && !OTHER_END.test(typed);
}

/** Like `withTypedText`, for a field that may not show the text of the composer yet. */
export function withFieldText(state: ComposerText, typed: string, targets: Targets): ComposerText {
  const { shownTexts = [], text, typedLetters = 0 } = state;
  if (!text && shownTexts.some((sent) => isCorrected(sent, typed, typedLetters)))
    return { ...state, shownTexts: [typed] };
  const sizeFrom = (shown: string) => changeSize(shortestChange(shown, typed));
  // The field has shown the text that differs least. It never reports an unchanged text.
  const [shown = text] = [text, ...shownTexts]
    .filter((each) => each !== typed)
    .sort((one, other) => sizeFrom(one) - sizeFrom(other));
  const merged = shown === text ? typed : mergeTyped(shown, text, typed);
  const next = {
    ...withTypedText(state, merged, targets),
    typedLetters: sizeFrom(shown) === 1 ? typedLetters + 1 : 0,
  };
  return merged === typed ? withShownText(next) : { ...next, shownTexts: [typed] };
}

/**
 * Like `withSelection`, for the same field. While it waits for a selection of the composer
 * (`isSelectionPending`), only the selection after an edit counts.
 */
export function withFieldSelection(
  state: ComposerText,
  selection: TextRange,
  targets: Targets,
  isSelectionPending = false,
): ComposerText {
  const { shownTexts, text, pendingEdit } = state;
  if (pendingEdit) {
    const shift = text.length - (shownTexts?.at(-1) ?? text).length;
    const start = Math.max(0, selection.start + shift);
    const end = Math.max(0, selection.end + shift);
    return withSelection(state, { start, end }, targets);
  }
  // Once the field shows the text of the composer, its cursor is in the same place.
  if (shownTexts) return selection.end === state.selection.end ? withShownText(state) : state;
  return isSelectionPending ? state : withSelection(state, selection, targets);
}

/** Notes that the field shows the text of the composer. */
export const withShownText = (state: ComposerText): ComposerText =>
  state.shownTexts ? { ...state, shownTexts: undefined } : state;
