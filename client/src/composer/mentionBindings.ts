import type { BotAvatarSet } from '@wemblix/schema/bots';
import { composerMentionSpans } from '../markdown/mentionLinks';
import {
  type ComposerSelections,
  type ComposerTextChange,
  editBetween,
  isCaret,
  type TextRange,
} from './textEdits';

// A text field reports no more than its new text and, apart from that, its selection. What was picked
// after an "@" has to stay bound to its name while the text around it changes: so each change is
// located first, by the places where the caret has just been, and the bindings move along with it.
// One that the change touches is a mention no more.

export const COMPOSER_MENTION_KINDS = ['bot', 'group', 'routine', 'connector', 'everyone'] as const;
export type ComposerMentionKind = (typeof COMPOSER_MENTION_KINDS)[number];

/** What "@" can stand before. */
export interface ComposerMention {
  kind: ComposerMentionKind;
  /** Of a connector that needs a sign-in first: its place in the catalog. */
  id: string;
  name: string;
  subtitle?: string;
  color?: string;
  avatarSet?: BotAvatarSet;
  /** The bot of a routine. */
  botId?: string;
  connectionId?: string;
  /** Of a connector. */
  authStatus?: 'connected' | 'needs_auth';
}

/** A mention together with the place of its "@" and name in the text. */
export interface ComposerMentionBinding extends TextRange {
  mention: ComposerMention;
}

/** Names the target: two bindings with the same key mention the same one. */
export const mentionChipKey = ({ kind, id }: Pick<ComposerMention, 'kind' | 'id'>): string =>
  `${kind}:${id}`;

const tokenOf = ({ name }: ComposerMention) => `@${name}`;

const WORD_BEFORE = /[\p{L}\p{N}_-]$/u;
const WORD_AFTER = /^[\p{L}\p{N}_-]/u;

/** Does the mention stand there in full, and apart from other words? */
const validBinding = (text: string, { start, end, mention }: ComposerMentionBinding): boolean =>
  Number.isInteger(start) &&
  Number.isInteger(end) &&
  start >= 0 &&
  end > start &&
  end <= text.length &&
  text.slice(start, end) === tokenOf(mention) &&
  !WORD_BEFORE.test(text.slice(Math.max(0, start - 2), start)) &&
  !WORD_AFTER.test(text.slice(end, end + 2));

// Bindings across a change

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

/** What the composer has to show after a change. */
export interface ComposerMentionEditResult {
  text: string;
  bindings: ComposerMentionBinding[];
  /** Where the caret has to go; without it the field's own stands. */
  caret?: number;
  /** The start of the mention that the next backspace deletes. */
  selected?: number;
}

/** A deleted range with all of the mentions that it cuts into; undefined when it cuts into none. */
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

/** A change of the text. Deleting any part of a mention deletes all of it. */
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
 * A backspace right behind a mention, or behind the space after it: the first one selects the mention,
 * the second deletes it. Undefined for every other change.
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

export function completeComposerMention(
  text: string,
  { start, end }: TextRange,
  mention: ComposerMention,
): { text: string; caret: number } {
  const rest = text.slice(end);
  const token = tokenOf(mention) + (rest ? '' : ' ');
  return {
    text: text.slice(0, start) + token + rest,
    caret: start + token.length + (rest.startsWith(' ') ? 1 : 0),
  };
}

/** Puts a picked mention in the place of what was typed of it. */
export function bindComposerMention(
  text: string,
  { start, end }: TextRange,
  mention: ComposerMention,
  bindings: readonly ComposerMentionBinding[],
): { text: string; caret: number; bindings: ComposerMentionBinding[] } {
  const completed = completeComposerMention(text, { start, end }, mention);
  const length = completed.text.length - text.length + end - start;
  const others = carryBindings(completed.text, bindings, { start, end, length });
  const binding = { start, end: start + tokenOf(mention).length, mention };
  return { ...completed, bindings: inOrder([...others, binding]) };
}

const inOrder = (bindings: ComposerMentionBinding[]) => bindings.sort((a, b) => a.start - b.start);

// Keeping, sending and drawing

const isText = (value: unknown): value is string => typeof value === 'string' && value !== '';

/** What a stored draft says of a mention, as far as that can be relied on. */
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

/** The bindings of a stored draft that still fit its text. */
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

/** Each target once, in the order in which the text mentions them. */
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

/** A mention of a prompt that is about to be sent. */
export interface PromptMention extends ComposerMention {
  /** Where the prompt names it: these names are cut out, for they are no part of what is said. */
  ranges?: TextRange[];
}

/** The mentions that go with the prompt that `serializeComposerPrompt` makes of the same text. */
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

/** The places of the mentions in a prompt that the user gets back, to write it anew. */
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

/** A piece of the text; with a binding, a mention. */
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
