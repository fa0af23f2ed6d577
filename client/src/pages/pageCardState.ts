import type { PageDetail } from '@wemblix/schema/artifacts';

import { isServerUnreachable } from '../server/classifyError';

const codeOf = (error: unknown): unknown => Object(error).code;

export type PageReadFailure = 'deleted' | 'failed';

/** What a card makes of a page that could not be read. */
export const pageReadFailure = (error: unknown): PageReadFailure =>
  codeOf(error) === 'NOT_FOUND' ? 'deleted' : 'failed';

export type PageLoadProblem = 'gone' | 'offline' | 'failed';

/** What a screen makes of it. */
export function pageLoadProblem(error: unknown): PageLoadProblem {
  if (codeOf(error) === 'NOT_FOUND') return 'gone';
  return isServerUnreachable(error) ? 'offline' : 'failed';
}

export type PageCardState =
  | { status: 'loading' | 'failed' | 'deleted'; title: string }
  | { status: 'ready'; title: string; detail: PageDetail };

/** The card of a block, with what was read of its page so far. */
export function pageCardState(
  { title }: { title: string },
  read: PageDetail | PageReadFailure | undefined,
): PageCardState {
  if (!read) return { status: 'loading', title };
  if (typeof read === 'string') return { status: read, title };
  return { status: 'ready', title: read.title, detail: read };
}

/** The height of a preview, as a part of its width. */
export const PAGE_PREVIEW_RATIO = 0.525;
const PREVIEW_SCALE = 0.6;

/** The page is laid out larger than its preview, and drawn smaller. */
export function pagePreviewLayout(width: number) {
  const height = width * PAGE_PREVIEW_RATIO;
  return {
    height,
    frameWidth: width / PREVIEW_SCALE,
    frameHeight: height / PREVIEW_SCALE,
    scale: PREVIEW_SCALE,
  };
}

/** The conversation that a page belongs to. */
export type PageChat =
  | { pathname: '/group-thread'; key: 'groupId'; threadKey: string }
  | { pathname: '/thread'; key: 'botId'; threadKey: string };

export function pageChat({
  groupId,
  botId,
}: Pick<PageDetail, 'groupId' | 'botId'>): PageChat | undefined {
  if (groupId) return { pathname: '/group-thread', key: 'groupId', threadKey: groupId };
  if (botId) return { pathname: '/thread', key: 'botId', threadKey: botId };
  return undefined;
}
