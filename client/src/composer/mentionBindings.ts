import type { BotAvatarSet } from '@wemblix/schema/bots';
import { composerMentionSpans } from '../markdown/mentionLinks';
import {
  type ComposerSelections,
  type ComposerTextChange,
  editBetween,
  isCaret,
  type TextRange,
} from './textEdits';

// A picked mention stays bound to its name while the text around it changes. A text field reports
// only its new text and, separately, its selection. So each edit is first located, with the help of
// recent selections, and the bindings are shifted accordingly. A mention that the edit touches
// loses its binding.

export const COMPOSER_MENTION_KINDS = ['bot', 'group', 'routine', 'connector', 'everyone'] as const;
export type ComposerMentionKind = (typeof COMPOSER_MENTION_KINDS)[number];

/** Something that can be mentioned with "@". */
export interface ComposerMention {
  kind: ComposerMentionKind;
  /** For a connector that needs a sign-in, the id of its catalog entry. */
  id: string;
  name: string;
  subtitle?: string;
  color?: string;
  avatarSet?: BotAvatarSet;
  /** The bot that runs a routine. */
  botId?: string;
  connectionId?: string;
  /** The state of a connector. */
  authStatus?: 'connected' | 'needs_auth';
}

/** A mention and its range in the text, including the "@". */
export interface ComposerMentionBinding extends TextRange {
  mention: ComposerMention;
}

/** Identifies the target: bindings with equal keys mention the same one. */
export const mentionChipKey = ({ kind, id }: Pick<ComposerMention, 'kind' | 'id'>): string =>
  `${kind}:${id}`;

const tokenOf = ({ name }: ComposerMention) => `@${name}`;

const WORD_BEFORE = /[\p{L}\p{N}_-]$/u;
const WORD_AFTER = /^[\p{L}\p{N}_-]/u;

/** Whether the range contains exactly the mention, separated from other words. */
const validBinding = (text: string, { start, end, mention }: ComposerMentionBinding): boolean =>
  Number.isInteger(start) &&
  Number.isInteger(end) &&
  start >= 0 &&
  end > start &&
  end <= text.length &&
  text.slice(start, end) === tokenOf(mention) &&
  !WORD_BEFORE.test(text.slice(Math.max(0, start - 2), start)) &&
  !WORD_AFTER.test(text.slice(end, end + 2));

// Updating bindings after an edit

function carryBindings(
  text: string,
  bindings: readonly ComposerMentionBinding[],
  change: ComposerTextChange,
): ComposerMentionBinding[] {
  const shift = change.length - (change.end - change.start);
  return bindings
    .filter(({ start, end }) => end <= change.start || start >= change.end)
    .map((binding) =>
      binding.end <= change.start
        ? binding
        : { ...binding, start: binding.start + shift, end: binding.end + shift },
    )
    .filter((binding) => validBinding(text, binding));
}

export function updateComposerMentionBindings(
  beforeText: string,
  afterText: string,
  bindings: readonly ComposerMentionBinding[],
  selections: ComposerSelections = {},
): ComposerMentionBinding[] {
  if (beforeText === afterText)
    return bindings.filter((binding) => validBinding(afterText, binding));
  return carryBindings(afterText, bindings, editBetween(beforeText, afterText, selections));
}

/** The state of the composer after an edit. */
export interface ComposerMentionEditResult {
  text: string;
  bindings: ComposerMentionBinding[];
  /** The new position of the caret; undefined to keep that of the text field. */
  caret?: number;
  /** The start of the mention that the next backspace deletes. */
  selected?: number;
}

/** Extends a deleted range to all mentions that it overlaps; undefined if that changes nothing. */
export function composerMentionDeletionRange(
  bindings: readonly TextRange[],
  range: TextRange,
): TextRange | undefined {
  const touched = bindings.filter(({ start, end }) => start < range.end && end > range.start);
  const start = Math.min(range.start, ...touched.map((binding) => binding.start));
  const end = Math.max(range.end, ...touched.map((binding) => binding.end));
  return start === range.start && end === range.end ? undefined : { start, end };
}

function withoutRange(
  text: string,
  bindings: readonly ComposerMentionBinding[],
  { start, end }: TextRange,
): ComposerMentionEditResult {
  const rest = text.slice(0, start) + text.slice(end);
  return {
    text: rest,
    bindings: carryBindings(rest, bindings, { start, end, length: 0 }),
    caret: start,
  };
}

/** Resolves an edit. Deleting a part of a mention deletes the whole mention. */
export function resolveComposerMentionEdit(
  beforeText: string,
  afterText: string,
  bindings: readonly ComposerMentionBinding[],
  selections: ComposerSelections = {},
): ComposerMentionEditResult {
  if (afterText.length < beforeText.length) {
    const change = editBetween(beforeText, afterText, selections);
    const range = change.length === 0 && composerMentionDeletionRange(bindings, change);
    if (range) return withoutRange(beforeText, bindings, range);
  }
  return {
    text: afterText,
    bindings: updateComposerMentionBindings(beforeText, afterText, bindings, selections),
  };
}

/**
 * Resolves a backspace directly after a mention, or after the space behind it: the first one
 * selects the mention, the second one deletes it. Undefined for other edits.
 */
export function resolveComposerMentionBackspace(
  beforeText: string,
  afterText: string,
  bindings: readonly ComposerMentionBinding[],
  selections: ComposerSelections,
  selectedMention?: number,
): ComposerMentionEditResult | undefined {
  if (afterText.length !== beforeText.length - 1) return undefined;
  const { start, end, length } = editBetween(beforeText, afterText, selections);
  const isBackspace =
    length === 0 &&
    end - start === 1 &&
    selections.before?.some((selection) => isCaret(selection) && selection.end === end);
  if (!isBackspace) return undefined;

  const binding = bindings.find(
    (each) => each.end === end || (each.end === end - 1 && beforeText[each.end] === ' '),
  );
  if (!binding) return undefined;
  if (binding.start !== selectedMention)
    return { text: beforeText, bindings: [...bindings], caret: end, selected: binding.start };
  const space = beforeText[binding.end] === ' ' ? 1 : 0;
  return withoutRange(beforeText, bindings, { start: binding.start, end: binding.end + space });
}

// Picking a mention

/** Replaces the range by the mention, with the spaces that separate it from other words. */
export function completeComposerMention(
  text: string,
  { start, end }: TextRange,
  mention: ComposerMention,
): { text: string; caret: number } {
  const before = text.slice(0, start);
  const rest = text.slice(end);
  const completed =
    before +
    (WORD_BEFORE.test(before) ? ' ' : '') +
    tokenOf(mention) +
    (!rest || WORD_AFTER.test(rest) ? ' ' : '');
  return { text: completed + rest, caret: completed.length + (rest.startsWith(' ') ? 1 : 0) };
}

/** Replaces the typed query by a picked mention. */
export function bindComposerMention(
  text: string,
  { start, end }: TextRange,
  mention: ComposerMention,
  bindings: readonly ComposerMentionBinding[],
): { text: string; caret: number; bindings: ComposerMentionBinding[] } {
  const completed = completeComposerMention(text, { start, end }, mention);
  const length = completed.text.length - text.length + end - start;
  const others = carryBindings(completed.text, bindings, { start, end, length });
  // A space may have been inserted before the mention.
  const at = completed.text.indexOf('@', start);
  const binding = { start: at, end: at + tokenOf(mention).length, mention };
  return { ...completed, bindings: inOrder([...others, binding]) };
}

const inOrder = (bindings: ComposerMentionBinding[]) => bindings.sort((a, b) => a.start - b.start);

// Drafts, prompts and rendering

const isText = (value: unknown): value is string => typeof value === 'string' && value !== '';

/** Validates the mention of a stored draft, and drops invalid fields. */
function restoredMention(value: unknown): ComposerMention | undefined {
  const { kind, id, name, subtitle, color, botId, connectionId, authStatus } = Object(value);
  if (!COMPOSER_MENTION_KINDS.includes(kind) || !isText(id) || !isText(name)) return undefined;
  return {
    kind,
    id,
    name,
    ...(typeof subtitle === 'string' && { subtitle }),
    ...(typeof color === 'string' && { color }),
    ...(typeof botId === 'string' && { botId }),
    ...(typeof connectionId === 'string' && { connectionId }),
    ...((authStatus === 'connected' || authStatus === 'needs_auth') && { authStatus }),
  };
}

/** Returns the bindings of a stored draft that still match its text. */
export function validateComposerMentionBindings(
  text: string,
  value: unknown,
): ComposerMentionBinding[] {
  if (!Array.isArray(value)) return [];
  const restored = value.flatMap((entry: unknown) => {
    const { start, end, mention: stored } = Object(entry);
    const mention = restoredMention(stored);
    const binding = mention && { start, end, mention };
    return binding && validBinding(text, binding) ? binding : [];
  });
  let free = 0;
  return inOrder(restored).filter(({ start, end }) => {
    if (start < free) return false;
    free = end;
    return true;
  });
}

/** Each mentioned target once, in the order of the text. */
export function composerSelectedMentions(
  bindings: readonly ComposerMentionBinding[],
): ComposerMention[] {
  const mentions = new Map<string, ComposerMention>();
  for (const { mention } of bindings) {
    const key = mentionChipKey(mention);
    if (!mentions.has(key)) mentions.set(key, mention);
  }
  return [...mentions.values()];
}

/** A mention in a prompt to be sent. */
export interface PromptMention extends ComposerMention {
  /** Its ranges in the prompt, which are removed before sending: they aren't part of the text. */
  ranges?: TextRange[];
}

/** The mentions that belong to the result of `serializeComposerPrompt` for the same text. */
export function composerMentionsForPrompt(
  text: string,
  skill: { name: string } | null | undefined,
  bindings: readonly ComposerMentionBinding[],
): PromptMention[] {
  const prefix = skill ? `/${skill.name}\n`.length : 0;
  const shift = prefix - (text.length - text.trimStart().length);
  return composerSelectedMentions(bindings).map((mention) => {
    if (mention.kind === 'bot' || mention.kind === 'everyone') return mention;
    const key = mentionChipKey(mention);
    const ranges = bindings
      .filter((binding) => mentionChipKey(binding.mention) === key)
      .map(({ start, end }) => ({ start: start + shift, end: end + shift }));
    return { ...mention, ranges };
  });
}

/** Binds the mentions of a sent prompt again, so that the user can edit it. */
export function bindPromptMentions(
  prompt: string,
  mentions: readonly PromptMention[],
): ComposerMentionBinding[] {
  const spansOf = ({ name }: ComposerMention) =>
    composerMentionSpans(prompt, mentions).filter((span) => span.name === name.toLowerCase());
  const bindings = mentions.flatMap(({ ranges, ...mention }) =>
    (ranges ?? spansOf(mention)).map(({ start, end }) => ({ start, end, mention })),
  );
  return validateComposerMentionBindings(prompt, bindings);
}

/** A piece of the text; with a `binding`, a mention. */
export interface ComposerMentionSegment {
  text: string;
  binding?: ComposerMentionBinding;
}

export function composerMentionSegments(
  text: string,
  bindings: readonly ComposerMentionBinding[],
): ComposerMentionSegment[] {
  const segments: ComposerMentionSegment[] = [];
  let position = 0;
  for (const binding of bindings) {
    if (binding.start < position) continue;
    if (binding.start > position) segments.push({ text: text.slice(position, binding.start) });
    segments.push({ text: text.slice(binding.start, binding.end), binding });
    position = binding.end;
  }
  if (position < text.length) segments.push({ text: text.slice(position) });
  return segments;
}
