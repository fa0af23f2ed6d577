/*
 * Turns the outcome of reading a page into what the app can show: a card state, a load problem, a
 * preview size and the chat to open. pageReadFailure reduces an error to a string, which
 * pageCardState accepts in place of a page and tells apart by its type.
 */
import type { PageDetail } from '@wemblix/schema/artifacts';

import { isServerUnreachable } from '../server/classifyError';

/**
 * Object() turns null and undefined into an empty object, so reading the code of such an error
 * gives undefined instead of throwing.
 */
const codeOf = (error: unknown): unknown => Object(error).code;

export type PageReadFailure = 'deleted' | 'failed';

export const pageReadFailure = (error: unknown): PageReadFailure =>
  codeOf(error) === 'NOT_FOUND' ? 'deleted' : 'failed';

export type PageLoadProblem = 'gone' | 'offline' | 'failed';

export function pageLoadProblem(error: unknown): PageLoadProblem {
  // Checked first, so a NOT_FOUND code wins whatever isServerUnreachable says of the error.
  if (codeOf(error) === 'NOT_FOUND') return 'gone';
  return isServerUnreachable(error) ? 'offline' : 'failed';
}

export type PageCardState =
  | { status: 'loading' | 'failed' | 'deleted'; title: string }
  | { status: 'ready'; title: string; detail: PageDetail };

export function pageCardState(
  { title }: { title: string },
  read: PageDetail | PageReadFailure | undefined,
): PageCardState {
  if (!read) return { status: 'loading', title };
  if (typeof read === 'string') return { status: read, title };
  // The title that was read replaces the one the caller passed in.
  return { status: 'ready', title: read.title, detail: read };
}

/** Height divided by width. */
export const PAGE_PREVIEW_RATIO = 0.525;
const PREVIEW_SCALE = 0.6;

/** The page is laid out at a larger size than its preview and scaled down. */
export function pagePreviewLayout(width: number) {
  // A width of 300 gives a height of 157.5 and a frame of 500 by 262.5, which the scale of 0.6
  // shrinks back to 300 by 157.5.
  const height = width * PAGE_PREVIEW_RATIO;
  return {
    height,
    frameWidth: width / PREVIEW_SCALE,
    frameHeight: height / PREVIEW_SCALE,
    scale: PREVIEW_SCALE,
  };
}

export type PageChat =
  | { pathname: '/group-thread'; key: 'groupId'; threadKey: string }
  | { pathname: '/thread'; key: 'botId'; threadKey: string };

export function pageChat({
  groupId,
  botId,
}: Pick<PageDetail, 'groupId' | 'botId'>): PageChat | undefined {
  // The group wins if both ids are set, and an empty id counts as none.
  if (groupId) return { pathname: '/group-thread', key: 'groupId', threadKey: groupId };
  if (botId) return { pathname: '/thread', key: 'botId', threadKey: botId };
  return undefined;
}
