import type { MessageBlock } from '@wemblix/schema/thread';
import { isSecretAskBlock } from '../approvals/askBlocks';
import { isBlockAt, isCenteredAgentEvent } from './blockKinds';

// Measures of the column of messages, in points.

/** The space beside the messages. */
export const THREAD_COLUMN_GUTTER = 20;
/** A header that floats over the messages takes this much more height than it shows. */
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

/**
 * Room for a floating header of this height: above the first message, and above one that the list
 * scrolls to.
 */
export function threadHeaderClearance(headerHeight: number) {
  if (headerHeight <= 0) return { padding: 8, anchor: 24, minHeight: 0 };
  const padding = headerHeight - THREAD_HEADER_PILL_BOTTOM_INSET + 14;
  return { padding, anchor: padding + 20, minHeight: padding };
}

/** Android's header stands above the messages, not over them. */
export const threadHeaderFloats = (): boolean => false;

/** No blur where messages scroll under the edges of the screen, on systems that would draw one. */
export const threadScrollEdgeEffects = {
  top: 'hidden',
  bottom: 'hidden',
  left: 'hidden',
  right: 'hidden',
} as const;

/** Header options of the screens that show a conversation. */
export const threadEdgeOptions = () => ({
  headerTransparent: threadHeaderFloats(),
  scrollEdgeEffects: threadScrollEdgeEffects,
});

/**
 * The widths of a message: those of its column, without which the content decides, and that of the
 * surface that takes its touches.
 */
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

/** The width that a message may take in a column of this width, its gutters included. */
export const messageMaxWidth = (columnWidth: number): number =>
  0.9 * (columnWidth - 2 * THREAD_COLUMN_GUTTER);

/** The width of a card in a window of this width. */
export const threadCardWidth = (windowWidth: number): number =>
  Math.min(340, Math.floor(Math.max(0, windowWidth - 2 * THREAD_COLUMN_GUTTER) * 0.9));
