import type { ComposerText } from './composerText';

/** The text that stood there when dictation began, followed by the words heard. */
export function withDictated(state: ComposerText, base: string, heard: string): ComposerText {
  const text = [base.trimEnd(), heard.trim()].filter(Boolean).join(' ');
  const caret = { start: text.length, end: text.length };
  return {
    ...state,
    text,
    selection: caret,
    forcedSelection: caret,
    recentSelections: [caret],
    pendingEdit: undefined,
    suppressedCaret: undefined,
  };
}
