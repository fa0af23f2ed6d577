// Diffs of a bot's instructions, for a model that reviews them.

/** Limits the comparison table (removed times added lines). Larger diffs are not aligned. */
const MAX_CELLS = 40_000;

/**
 * Splitting an empty text would give one empty line, which would then count as removed or added.
 */
const linesOf = (text: string) => (text === '' ? [] : text.replaceAll('\r\n', '\n').split('\n'));

/** Marks every old and new line. Returns only the new text if there was none before. */
export function instructionUpdateDiff(previous: string, next: string): string {
  if (previous.trim() === '') return next;
  const marked = (mark: string, text: string) => text.split('\n').map((line) => `${mark} ${line}`);
  return [...marked('-', previous), ...marked('+', next)].join('\n');
}

interface InstructionDiffSummary {
  previousLength: number;
  nextLength: number;
  unchangedLines: number;
  removed: string[];
  added: string[];
}

/**
 * Strips the common lines at both ends before aligning the rest, which keeps the comparison table
 * small when an edit touches one place. Lengths are in characters of the original texts, while the
 * other fields are about lines.
 */
export function compactInstructionDiffForReview(
  previous: string,
  next: string,
): InstructionDiffSummary {
  const before = linesOf(previous);
  const after = linesOf(next);
  const shorter = Math.min(before.length, after.length);
  let start = 0;
  while (start < shorter && before[start] === after[start]) start += 1;
  let end = 0;
  // The limit stops a line from counting at both ends. For "a, a" against "a", start is 1 and no
  // lines are left for the end, so one line is unchanged and one removed.
  while (end < shorter - start && before.at(-1 - end) === after.at(-1 - end)) end += 1;

  const middle = changedLines(
    before.slice(start, before.length - end),
    after.slice(start, after.length - end),
  );
  return {
    previousLength: previous.length,
    nextLength: next.length,
    unchangedLines: start + end + middle.unchanged,
    removed: middle.removed,
    added: middle.added,
  };
}

function changedLines(before: string[], after: string[]) {
  // Above the limit the whole middle counts as replaced, even if it contains equal lines.
  if (before.length * after.length > MAX_CELLS)
    return { unchanged: 0, removed: before, added: after };
  const common = commonLengths(before, after);
  const removed: string[] = [];
  const added: string[] = [];
  let unchanged = 0;
  let old = 0;
  let now = 0;
  // Walks both texts from the top and skips the line whose loss leaves the longer common rest. On
  // a tie the old line goes first: "a, b" to "b, a" removes a, keeps b and adds a.
  while (old < before.length && now < after.length) {
    if (before[old] === after[now]) {
      unchanged += 1;
      old += 1;
      now += 1;
    } else if (common(old + 1, now) >= common(old, now + 1)) {
      removed.push(before[old]!);
      old += 1;
    } else {
      added.push(after[now]!);
      now += 1;
    }
  }
  // At least one text is used up here, so what is left of the other has no counterpart.
  removed.push(...before.slice(old));
  added.push(...after.slice(now));
  return { unchanged, removed, added };
}

/** Builds a table of longest common subsequences for the suffixes of both texts. */
function commonLengths(before: readonly string[], after: readonly string[]) {
  // The extra column and row stay 0 and stand for empty suffixes, so lookups one past the last
  // line need no check.
  const width = after.length + 1;
  const lengths = new Uint16Array((before.length + 1) * width);
  const at = (old: number, now: number) => lengths[old * width + now]!;
  for (let old = before.length - 1; old >= 0; old -= 1)
    for (let now = after.length - 1; now >= 0; now -= 1)
      lengths[old * width + now] =
        before[old] === after[now]
          ? at(old + 1, now + 1) + 1
          : Math.max(at(old + 1, now), at(old, now + 1));
  return at;
}
