import { settleDeletion } from '@wemblix/client/server';
import type { PageDetail, PageSummary, PageVisibility } from '@wemblix/schema/artifacts';
import type { ProcedureReply } from '@wemblix/schema/contract';

import { chatOnScreen } from '../chats/chatOnScreen';
import { rpc } from '../server/procedureCall';
import { rpcIn } from '../server/spaceCall';
import { registerSessionDiskCache } from '../session/sessionHooks';

interface PageRead {
  read: Promise<PageDetail>;
  at: number;
}

/** Responses by page, shared by everything that shows the page. */
const reads = new Map<string, PageRead>();
registerSessionDiskCache(() => reads.clear());

interface PageReadOptions {
  /** Ignores the cache. */
  refresh?: boolean;
  /** Ignores cached pages from before this time. */
  since?: number;
  atLeastVersion?: number;
  /** Includes the public link of the page. */
  link?: boolean;
}

export async function getLatestPage(
  pageId: string,
  { refresh, since = chatOnScreen.get(), atLeastVersion = 0, link }: PageReadOptions = {},
): Promise<PageDetail> {
  const known = reads.get(pageId);
  if (refresh || !known || known.at < since) return readPage(pageId, link);
  const page = await known.read;
  if (page.currentVersion >= atLeastVersion) return page;
  // Another card of the same version may already have sent the request.
  const newer = reads.get(pageId);
  return newer && newer !== known ? newer.read : readPage(pageId);
}

function readPage(pageId: string, link?: boolean): Promise<PageDetail> {
  const at = performance.now();
  const read = rpc('pages/get', link ? { pageId, link } : { pageId });
  reads.set(pageId, { read, at });
  read.catch(() => {
    if (reads.get(pageId)?.read === read) reads.delete(pageId);
  });
  return read;
}

/** Removes the page from the cache after a change, even if the request failed. */
const changing = <Reply>(pageId: string, change: Promise<Reply>): Promise<Reply> =>
  change.finally(() => reads.delete(pageId));

export const renamePage = (pageId: string, title: string): Promise<PageSummary> =>
  changing(pageId, rpc('pages/rename', { pageId, title }));

export const setPageVisibility = (
  pageId: string,
  visibility: PageVisibility,
): Promise<ProcedureReply<'pages/setVisibility'>> =>
  changing(pageId, rpc('pages/setVisibility', { pageId, visibility }));

export function removePage(pageId: string): Promise<unknown> {
  // In another space, "not found" wouldn't mean deleted.
  const call = rpcIn();
  return changing(
    pageId,
    settleDeletion(() => call('pages/remove', { pageId })),
  );
}
