import { joinWords } from '../text';
import type { ComposerText } from './composerText';
import { updateComposerMentionBindings } from './mentionBindings';

/** The text that stood there when dictation began, followed by the words heard. */
export function withDictated(state: ComposerText, base: string, heard: string): ComposerText {
  const text = joinWords(base, heard.trimEnd());
  const caret = { start: text.length, end: text.length };
  return {
    ...state,
    text,
    // A name that was put in meanwhile is gone, and must not be mentioned then.
    bindings: updateComposerMentionBindings(state.text, text, state.bindings),
    selection: caret,
    forcedSelection: caret,
    recentSelections: [caret],
    pendingEdit: undefined,
    suppressedCaret: undefined,
  };
}
