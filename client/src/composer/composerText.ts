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

// A text field tells of each edit twice: first the new text, then where the selection went. Nothing
// here waits for the second report. What the first one suggested is shown at once, and the second
// settles it.

/** What is being written, and what the field has to show of it. */
export interface ComposerText {
  readonly text: string;
  readonly bindings: readonly ComposerMentionBinding[];
  readonly selection: TextRange;
  /** The selections reported since the text last changed, the latest first. */
  readonly recentSelections: readonly TextRange[];
  /** The last edit, until the field has told where the selection went. */
  readonly pendingEdit?: PendingEdit;
  /** The start of the mention that the next backspace deletes. */
  readonly selectedMention?: number;
  /** A caret that is no reason to offer mentions: it stands behind one that was just picked. */
  readonly suppressedCaret?: number;
  /** A selection that the field has to take over; without it the user's own stands. */
  readonly forcedSelection?: TextRange;
  /** The name that is being typed after an "@". */
  readonly mentionQuery?: ComposerMentionQuery;
  /** The skill that the prompt begins with. It stands before the text, not in it. */
  readonly skill?: AgentSkillCatalogEntry;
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

/** A text that was written before, such as a draft. */
export const composerText = (
  text: string,
  bindings: readonly ComposerMentionBinding[] = [],
): ComposerText => ({ text, bindings, selection: caretAt(text.length), recentSelections: [] });

export const EMPTIED_COMPOSER_TEXT: ComposerText = {
  ...composerText(''),
  forcedSelection: caretAt(0),
};

/** What stands after the "/" of a text that is one line and begins with it; undefined for any other. */
export const slashQueryOf = ({ text, skill }: ComposerText): string | undefined =>
  skill ? undefined : /^\/(.*)$/.exec(text)?.[1];

/** Drops what is known of the last edit and of older selections, and puts the caret in its place. */
const withCaret = (state: ComposerText, selection: TextRange): ComposerText => ({
  ...state,
  selection,
  recentSelections: [selection],
  forcedSelection: selection,
  pendingEdit: undefined,
});

/** The names offered, and those that the text already mentions: an offer can end. */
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

/** The field reports a new text. */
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

/** The field reports its selection. */
export function withSelection(
  state: ComposerText,
  selection: TextRange,
  targets: Targets,
): ComposerText {
  const [last] = state.recentSelections;
  const isSettled = !state.pendingEdit && !state.forcedSelection;
  // Browsers report a selection once more when the key is let go.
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

/** Does the caret still stand in the selected mention, or behind it? */
function isAtSelectedMention(
  { text, bindings, selectedMention }: ComposerText,
  selection: TextRange,
): boolean {
  const mention = bindings.find(({ start }) => start === selectedMention);
  if (!mention || !isCaret(selection)) return false;
  const end = mention.end + (text[mention.end] === ' ' ? 1 : 0);
  return selection.start > mention.start && selection.start <= end;
}

/** One of the offered mentions was picked. */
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
  };
}

/** A skill was picked, in the place of the "/" and what followed. */
export const withPickedSkill = (skill: AgentSkillCatalogEntry): ComposerText => ({
  ...EMPTIED_COMPOSER_TEXT,
  skill,
});

/** Adds a text on a line of its own, and leaves the caret where it is. */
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
  // The edit that it belongs to would take the added text away again.
  return { ...state, text, bindings: [...state.bindings, ...added], pendingEdit: undefined };
}

/** Adds the first words of a reply, for the user to go on from. */
export function withReply(state: ComposerText, reply: string): ComposerText {
  const before = state.text.trimEnd();
  const text = before ? `${before} ${reply}` : reply;
  return { ...withCaret(state, caretAt(text.length)), text, suppressedCaret: undefined };
}
