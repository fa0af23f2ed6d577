/*
 * Builds the blocks of a bot message as text and tool calls come in, and counts repeated calls.
 * Text and calls extend the last block if it has the same kind and start a new one otherwise, so
 * the blocks keep the order of events. Notes are added to and removed from the end. The functions
 * return new values and leave their input unchanged, and the streaks take the previous result as
 * an argument.
 */
import type { BlockOfKind, MessageBlock } from '@wemblix/schema/thread';
import { humanizeToolName } from '../approvals/toolNames';

type ToolStep = BlockOfKind<'steps'>['steps'][number];

/** Consecutive calls of the same tool are one step with a count. */
export function appendToolStep(steps: readonly ToolStep[], toolName: string): ToolStep[] {
  // Labels are compared, not names, so two tools with the same label share a step.
  const label = humanizeToolName(toolName);
  const last = steps.at(-1);
  return last && last.label === label
    ? [...steps.slice(0, -1), { ...last, count: last.count + 1 }]
    : [...steps, { label, count: 1 }];
}

export function appendTextSegment(blocks: readonly MessageBlock[], text: string): MessageBlock[] {
  // Empty text must not create a block, as that would separate tool calls that belong together.
  if (!text) return [...blocks];
  const last = blocks.at(-1);
  return last?.kind === 'text'
    ? [...blocks.slice(0, -1), { ...last, text: last.text + text }]
    : [...blocks, { kind: 'text', text }];
}

/**
 * Text between two calls of the same tool keeps them apart, because only the last block is
 * extended.
 */
export function appendToolCallSegment(
  blocks: readonly MessageBlock[],
  toolName: string,
): MessageBlock[] {
  const last = blocks.at(-1);
  return last?.kind === 'steps'
    ? [...blocks.slice(0, -1), { kind: 'steps', steps: appendToolStep(last.steps, toolName) }]
    : [...blocks, { kind: 'steps', steps: appendToolStep([], toolName) }];
}

/** Adds a note to the last tool call only. A step with a count is split for that. */
export function noteLastToolStep(blocks: readonly MessageBlock[], note: string): MessageBlock[] {
  // Without a steps block the position is -1, `block` is undefined and the blocks are returned as
  // a copy.
  const position = blocks.findLastIndex(({ kind }) => kind === 'steps');
  const block = blocks[position];
  const step = block?.kind === 'steps' && block.steps.at(-1);
  if (!step) return [...blocks];
  // A step with count 3 becomes one with count 2 and one with count 1 that has the note. A single
  // call that already has a note gets the new one after a blank line.
  const noted =
    step.count > 1
      ? [
          { ...step, count: step.count - 1 },
          { label: step.label, count: 1, note },
        ]
      : [{ ...step, note: step.note ? `${step.note}\n\n${note}` : note }];
  const changed = [...blocks];
  changed[position] = { ...block, steps: [...block.steps.slice(0, -1), ...noted] };
  return changed;
}

/**
 * Calls `change` from the last item to the first but keeps the order of the result. The copy
 * protects the input, since `reverse` works in place.
 */
const mapFromLast = <Item>(items: readonly Item[], change: (item: Item) => Item): Item[] =>
  [...items].reverse().map(change).reverse();

/** Removes the last `count` notes. */
export function withoutLastToolStepNotes(
  blocks: readonly MessageBlock[],
  count: number,
): MessageBlock[] {
  // Shared by all blocks, so the removal continues in earlier ones: with notes a, b and c and a
  // count of 2, only a remains. Steps without a note don't use it up.
  let left = count;
  const withoutNote = (step: ToolStep): ToolStep => {
    const { note, ...bare } = step;
    if (note === undefined || left <= 0) return step;
    left -= 1;
    return bare;
  };
  return mapFromLast(blocks, (block) =>
    block.kind === 'steps' && left > 0
      ? { ...block, steps: mapFromLast(block.steps, withoutNote) }
      : block,
  );
}

/** Counts repeated tool calls: equal ones, and those that differ only in their digits. */
export interface ToolCallStreak {
  key: string;
  count: number;
  shape: string;
  shapeCount: number;
}

export function trackToolCallStreak(
  previous: (Omit<ToolCallStreak, 'shapeCount'> & { shapeCount?: number }) | undefined,
  name: string,
  args: unknown,
): ToolCallStreak {
  // A run of digits in a string becomes a single #, so "page 9" and "page 10" have the same shape.
  const withoutNumbers = (_key: string, value: unknown) =>
    typeof value === 'string' ? value.replace(/\d+/g, '#') : value;
  const key = `${name}:${JSON.stringify(args)}`;
  const shape = `${name}:${JSON.stringify(args, withoutNumbers)}`;
  // For "page 1", "page 1", "page 2", `count` is 1, 2, 1 and `shapeCount` is 1, 2, 3.
  return {
    key,
    count: previous?.key === key ? previous.count + 1 : 1,
    shape,
    shapeCount: previous?.shape === shape ? (previous.shapeCount ?? 0) + 1 : 1,
  };
}

export interface ToolNameStreak {
  name: string;
  count: number;
}

export const trackToolNameStreak = (
  previous: ToolNameStreak | undefined,
  name: string,
): ToolNameStreak => ({ name, count: previous?.name === name ? previous.count + 1 : 1 });
