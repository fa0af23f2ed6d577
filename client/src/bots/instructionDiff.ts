// For other programs: how changed instructions are shown to a model that reviews them.

/** Removed times added lines: more are not compared one by one. */
const MAX_CELLS = 40_000;

const linesOf = (text: string) => (text === '' ? [] : text.replaceAll('\r\n', '\n').split('\n'));

/** The old instructions and the new ones, each line marked; only the new ones where there were none. */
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

/** What differs between two versions of a bot's instructions, line by line. */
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
  if (before.length * after.length > MAX_CELLS)
    return { unchanged: 0, removed: before, added: after };
  const common = commonLengths(before, after);
  const removed: string[] = [];
  const added: string[] = [];
  let unchanged = 0;
  let old = 0;
  let now = 0;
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
  removed.push(...before.slice(old));
  added.push(...after.slice(now));
  return { unchanged, removed, added };
}

/** How many lines two texts have in common, in the same order, from a line of each on. */
function commonLengths(before: readonly string[], after: readonly string[]) {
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
