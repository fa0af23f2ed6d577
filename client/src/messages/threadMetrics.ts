import type { MessageBlock } from '@wemblix/schema/thread';
import { isSecretAskBlock } from '../approvals/askBlocks';
import { isBlockAt, isCenteredAgentEvent } from './blockKinds';

// Measures of the message column, in points.

/** The horizontal margin of the messages. */
export const THREAD_COLUMN_GUTTER = 20;
/** The part of a floating header's height that is empty. */
export const THREAD_HEADER_PILL_BOTTOM_INSET = 10;

interface SideGutters {
  left: number;
  right: number;
}

export function threadColumnPadding({ left, right }: SideGutters, isRtl: boolean) {
  const [start, end] = isRtl ? [right, left] : [left, right];
  return {
    paddingStart: THREAD_COLUMN_GUTTER + start,
    paddingEnd: THREAD_COLUMN_GUTTER + end,
  };
}

/** The space below a floating header for the first message, and for the target of a jump. */
export function threadHeaderClearance(headerHeight: number) {
  if (headerHeight <= 0) return { padding: 8, anchor: 24, minHeight: 0 };
  const padding = headerHeight - THREAD_HEADER_PILL_BOTTOM_INSET + 14;
  return { padding, anchor: padding + 20, minHeight: padding };
}

/** On Android, the header is above the messages and doesn't float. */
export const threadHeaderFloats = (): boolean => false;

/** Disables the blur that some systems render where content scrolls under the edges. */
export const threadScrollEdgeEffects = {
  top: 'hidden',
  bottom: 'hidden',
  left: 'hidden',
  right: 'hidden',
} as const;

export const threadEdgeOptions = () => ({
  headerTransparent: threadHeaderFloats(),
  scrollEdgeEffects: threadScrollEdgeEffects,
});

/** The widths of a message and of the area that opens its menu, within its column. */
export function messageRowLayout(blocks: readonly MessageBlock[], columnWidth: number) {
  const isSecret = blocks.some(isSecretAskBlock);
  const isWide = isSecret || isCenteredAgentEvent(blocks);
  const hasConnections = blocks.some((block) => isBlockAt(block, 'connection', 'approval'));

  const inner = columnWidth - 2 * THREAD_COLUMN_GUTTER;
  return {
    width: isWide ? '100%' : hasConnections ? '90%' : undefined,
    maxWidth: isWide ? '100%' : '90%',
    menuFullWidth: isSecret || hasConnections,
    menuMaxWidth: isWide ? inner : inner * 0.9,
  } as const;
}

/** The maximum width of a message. `columnWidth` includes the gutters. */
export const messageMaxWidth = (columnWidth: number): number =>
  0.9 * (columnWidth - 2 * THREAD_COLUMN_GUTTER);

export const threadCardWidth = (windowWidth: number): number =>
  Math.min(340, Math.floor(Math.max(0, windowWidth - 2 * THREAD_COLUMN_GUTTER) * 0.9));
