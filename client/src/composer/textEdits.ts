// Locates an edit by comparing the old and the new text, and by recent selections. The texts alone
// can be ambiguous: of two equal letters in a row, either could be the new one.

/** In UTF-16 code units. The end is exclusive. */
export interface TextRange {
  start: number;
  end: number;
}

/** An edit that replaced the range by `length` characters. */
export interface ComposerTextChange extends TextRange {
  length: number;
}

export interface ComposerSelections {
  /** The selections before the edit, latest first. */
  before?: readonly TextRange[];
  /** The selection after the edit, once the text field has reported it. */
  after?: TextRange;
}

export const isCaret = ({ start, end }: TextRange) => start === end;

/** Describes the edit that replaces this range, if it can result in the new text. */
function changeOf(
  before: string,
  after: string,
  start: number,
  end: number,
): ComposerTextChange | undefined {
  const length = after.length - before.length + end - start;
  if (start < 0 || end < start || end > before.length || length < 0) return undefined;
  const leads = after.startsWith(before.slice(0, start)) && after.endsWith(before.slice(end));
  return leads ? { start, end, length } : undefined;
}

/** Describes the edit that was made at a selection, if it can result in the new text. */
function changeAt(before: string, after: string, selection: TextRange, next?: TextRange) {
  const growth = after.length - before.length;
  const { start, end } = selection;
  if (!isCaret(selection)) return changeOf(before, after, start, end);
  if (growth >= 0) return changeOf(before, after, start, start);
  const backward = changeOf(before, after, start + growth, start);
  const forward = changeOf(before, after, start, start - growth);
  const isForward = next && isCaret(next) && next.start === start && forward;
  return isForward || backward || forward;
}

function commonStart(one: string, other: string, limit: number): number {
  let length = 0;
  while (length < limit && one[length] === other[length]) length += 1;
  return length;
}

function commonEnd(one: string, other: string, limit: number): number {
  let length = 0;
  while (length < limit && one.at(-1 - length) === other.at(-1 - length)) length += 1;
  return length;
}

/** The shortest edit that turns one text into the other. */
export function shortestChange(before: string, after: string): ComposerTextChange {
  const shorter = Math.min(before.length, after.length);
  const start = commonStart(before, after, shorter);
  const kept = commonEnd(before, after, shorter - start);
  return { start, end: before.length - kept, length: after.length - kept - start };
}

export const changeSize = ({ start, end, length }: ComposerTextChange): number =>
  end - start + length;

export function editBetween(
  before: string,
  after: string,
  selections: ComposerSelections,
): ComposerTextChange {
  for (const selection of selections.before ?? []) {
    const change = changeAt(before, after, selection, selections.after);
    if (change) return change;
  }
  const shortest = shortestChange(before, after);
  const caret = selections.after;
  if (!caret || !isCaret(caret) || caret.start < 0 || caret.start > after.length) return shortest;
  const behind = commonEnd(before, after, Math.min(before.length, after.length - caret.start));
  const end = before.length - behind;
  const atCaret = changeOf(
    before,
    after,
    commonStart(before, after, Math.min(caret.start, end)),
    end,
  );
  return atCaret && changeSize(atCaret) === changeSize(shortest) ? atCaret : shortest;
}
