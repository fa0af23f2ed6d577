import { joinWords } from '../text';
import type { ComposerText } from './composerText';
import { updateComposerMentionBindings } from './mentionBindings';

/** Appends the recognized words to the text that the composer had when dictation began. */
export function withDictated(state: ComposerText, base: string, heard: string): ComposerText {
  const text = joinWords(base, heard.trimEnd());
  const caret = { start: text.length, end: text.length };
  return {
    ...state,
    text,
    // Drops mentions that were picked during dictation, since their text is replaced.
    bindings: updateComposerMentionBindings(state.text, text, state.bindings),
    selection: caret,
    forcedSelection: caret,
    recentSelections: [caret],
    pendingEdit: undefined,
    suppressedCaret: undefined,
  };
}
