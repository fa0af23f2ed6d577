import type { AgentSkillCatalogEntry } from '@wemblix/schema/skills';
import {
  bindComposerMention,
  bindPromptMentions,
  type ComposerMention,
  type ComposerMentionBinding,
  type ComposerMentionEditResult,
  composerSelectedMentions,
  type PromptMention,
  resolveComposerMentionBackspace,
  resolveComposerMentionEdit,
} from './mentionBindings';
import { type ComposerMentionQuery, composerMentionQuery } from './mentionOptions';
import { isCaret, shortestChange, type TextRange } from './textEdits';

// A text field reports each edit twice: first the new text, then the selection after it. The result
// of the first report is rendered at once, and the second one corrects it if needed.

/** The state of the text in the composer, and what the text field has to render. */
export interface ComposerText {
  readonly text: string;
  readonly bindings: readonly ComposerMentionBinding[];
  readonly selection: TextRange;
  /** The selections reported since the text last changed, the latest first. */
  readonly recentSelections: readonly TextRange[];
  /** The last edit, until the field has reported the selection after it. */
  readonly pendingEdit?: PendingEdit;
  /** The start of the mention that the next backspace deletes. */
  readonly selectedMention?: number;
  /** A caret position that doesn't open the list of mentions: the end of one just picked. */
  readonly suppressedCaret?: number;
  /** A selection that the field must apply; undefined to keep the user's own. */
  readonly forcedSelection?: TextRange;
  /** The name that is being typed after "@". */
  readonly mentionQuery?: ComposerMentionQuery;
  /** The skill at the start of the prompt. It isn't part of `text`. */
  readonly skill?: AgentSkillCatalogEntry;
  /** Earlier texts, one of which an Android field may still show: see `fieldText`. */
  readonly shownTexts?: readonly string[];
  /** Number of consecutive edits that changed a single letter, including those of a sent text. */
  readonly typedLetters?: number;
}

interface PendingEdit {
  beforeText: string;
  afterText: string;
  bindings: readonly ComposerMentionBinding[];
  beforeSelections: readonly TextRange[];
  selectedMention?: number;
}

type Targets = readonly ComposerMention[];

const MAX_RECENT_SELECTIONS = 4;

const caretAt = (place: number): TextRange => ({ start: place, end: place });

/** The state for an existing text, such as a draft. */
export const composerText = (
  text: string,
  bindings: readonly ComposerMentionBinding[] = [],
): ComposerText => ({ text, bindings, selection: caretAt(text.length), recentSelections: [] });

/** What the field may still show after the composer has replaced its text. */
const shownTexts = (state: ComposerText) => [...(state.shownTexts ?? []), state.text];

/** Empties the composer, except for a skill picked from the list for "/". */
export const emptiedComposerText = (
  state: ComposerText,
  skill?: AgentSkillCatalogEntry,
): ComposerText => ({
  ...composerText(''),
  skill,
  shownTexts: shownTexts(state),
  typedLetters: state.typedLetters,
});

/** The query after a "/" at the start of a single-line text; undefined for other texts. */
export const slashQueryOf = ({ text, skill }: ComposerText): string | undefined =>
  skill ? undefined : /^\/(.*)$/.exec(text)?.[1];

/** Moves the caret, and discards the pending edit and older selections. */
const withCaret = (state: ComposerText, selection: TextRange): ComposerText => ({
  ...state,
  selection,
  recentSelections: [selection],
  forcedSelection: selection,
  pendingEdit: undefined,
});

/** Updates the query. Mentions in the text count as targets even if they are no longer offered. */
const withMentionQuery = (
  state: ComposerText,
  { start, end }: TextRange,
  targets: Targets,
): ComposerText => {
  const { text, bindings, selectedMention } = state;
  const known = [...targets, ...composerSelectedMentions(bindings)];
  const mentionQuery =
    selectedMention === undefined
      ? composerMentionQuery(text, start, end, known, bindings)
      : undefined;
  return { ...state, mentionQuery };
};

function resolveEdit(edit: PendingEdit, after: TextRange): ComposerMentionEditResult {
  const { beforeText, afterText, bindings, beforeSelections: before, selectedMention } = edit;
  const change = [beforeText, afterText, bindings, { before, after }] as const;
  return (
    resolveComposerMentionBackspace(...change, selectedMention) ??
    resolveComposerMentionEdit(...change)
  );
}

const withResult = (state: ComposerText, result: ComposerMentionEditResult): ComposerText => ({
  ...state,
  text: result.text,
  bindings: result.bindings,
  selectedMention: result.selected,
  suppressedCaret: undefined,
});

/** Handles the first report of an edit: the new text. */
export function withTypedText(state: ComposerText, text: string, targets: Targets): ComposerText {
  if (text === state.text) return state;
  const pendingEdit = {
    beforeText: state.text,
    afterText: text,
    bindings: state.bindings,
    beforeSelections: [state.selection, ...state.recentSelections],
    selectedMention: state.selectedMention,
  };
  const result = resolveEdit(pendingEdit, state.selection);
  const { start, length } = shortestChange(state.text, text);
  const caret = caretAt(result.caret ?? start + length);
  const isForced = result.caret !== undefined;
  const next = {
    ...withResult(state, result),
    pendingEdit,
    recentSelections: [],
    selection: isForced ? caret : state.selection,
    forcedSelection: isForced ? caret : undefined,
  };
  return withMentionQuery(next, caret, targets);
}

/** Handles a change of the selection, including the second report of an edit. */
export function withSelection(
  state: ComposerText,
  selection: TextRange,
  targets: Targets,
): ComposerText {
  const [last] = state.recentSelections;
  const isSettled = !state.pendingEdit && !state.forcedSelection;
  // Browsers report the selection again when the key is released.
  if (isSettled && last?.start === selection.start && last.end === selection.end) return state;
  let current = state;
  if (state.pendingEdit) {
    const result = resolveEdit(state.pendingEdit, selection);
    current = { ...withResult(state, result), pendingEdit: undefined };
    if (result.caret !== undefined || result.text !== state.text) {
      const forced = result.caret === undefined ? selection : caretAt(result.caret);
      return withMentionQuery(withCaret(current, forced), forced, targets);
    }
  }

  const recentSelections = [selection, ...current.recentSelections].slice(0, MAX_RECENT_SELECTIONS);
  const selectedMention = isAtSelectedMention(current, selection)
    ? current.selectedMention
    : undefined;
  const next = {
    ...current,
    selection,
    recentSelections,
    selectedMention,
    forcedSelection: undefined,
  };
  if (isCaret(selection) && selection.start === current.suppressedCaret) return next;
  return withMentionQuery({ ...next, suppressedCaret: undefined }, selection, targets);
}

/** Whether the caret is still in the selected mention, or directly after it. */
function isAtSelectedMention(
  { text, bindings, selectedMention }: ComposerText,
  selection: TextRange,
): boolean {
  const mention = bindings.find(({ start }) => start === selectedMention);
  if (!mention || !isCaret(selection)) return false;
  const end = mention.end + (text[mention.end] === ' ' ? 1 : 0);
  return selection.start > mention.start && selection.start <= end;
}

/** Replaces the query by a mention from the list. */
export function withPickedMention(state: ComposerText, mention: ComposerMention): ComposerText {
  const { text, bindings, mentionQuery } = state;
  if (!mentionQuery) return state;
  const bound = bindComposerMention(text, mentionQuery, mention, bindings);
  return {
    ...withCaret(state, caretAt(bound.caret)),
    text: bound.text,
    bindings: bound.bindings,
    selectedMention: undefined,
    suppressedCaret: bound.caret,
    mentionQuery: undefined,
    shownTexts: shownTexts(state),
  };
}

/** Appends a text on a new line, without moving the caret. */
export function withInsertedText(
  state: ComposerText,
  inserted: string,
  mentions: readonly PromptMention[] = [],
): ComposerText {
  const text = state.text ? `${state.text}\n${inserted}` : inserted;
  const shift = text.length - inserted.length;
  const added = bindPromptMentions(inserted, mentions).map(({ start, end, mention }) => ({
    start: start + shift,
    end: end + shift,
    mention,
  }));
  // Resolving the pending edit would remove the inserted text.
  return {
    ...state,
    text,
    bindings: [...state.bindings, ...added],
    pendingEdit: undefined,
    shownTexts: shownTexts(state),
  };
}

/** Appends the beginning of a reply, which the user then completes. */
export function withReply(state: ComposerText, reply: string): ComposerText {
  const before = state.text.trimEnd();
  const text = before ? `${before} ${reply}` : reply;
  return { ...withCaret(state, caretAt(text.length)), text, suppressedCaret: undefined };
}
