/*
 * Lists, shows, renames, shares, pins and deletes the pages stored in the world. Handlers that
 * take a page id share one lookup, which throws when the page is gone. Answers are built from
 * summaries, which leave out the source code and the token; only the get handler adds the code of
 * one version.
 */
import { done, signedIn } from './context';
import { shareUrlOf, summaryOf } from './pages';
import { notFound, type World } from './world';

const DEFAULT_LIMIT = 20;

function pageOf({ pages: { pages } }: World, id: string) {
  const page = pages.get(id);
  if (!page) throw notFound('This page is gone');
  return page;
}

const { pages } = signedIn;

export const pageProcedures = {
  pages: {
    list: pages.list.handler(({ context: { world }, input }) => {
      const { botId, groupId, cursor, limit = DEFAULT_LIMIT } = input;
      // A group id takes precedence over a bot id. Pinned pages come first, then the most recently
      // updated; ISO timestamps can be compared as text.
      const found = [...world.pages.pages.values()]
        .filter((page) => (groupId ? page.groupId === groupId : page.botId === botId))
        .sort(
          (a, b) => Number(b.pinned) - Number(a.pinned) || (a.updatedAt < b.updatedAt ? 1 : -1),
        );
      const start = Number(cursor ?? 0);
      // With 45 pages and a limit of 20, cursor '20' returns indexes 20 to 39 and the next cursor
      // '40'. The call after that returns five pages and null.
      const end = start + limit;
      return {
        items: found.slice(start, end).map(summaryOf),
        nextCursor: end < found.length ? String(end) : null,
      };
    }),
    get: pages.get.handler(({ context: { world, account, headers }, input }) => {
      const page = pageOf(world, input.pageId);
      const version = input.version ?? page.currentVersion;
      // Versions count from 1 and the array from 0, so version 3 is at index 2. Version 0 or one
      // beyond the last gives undefined.
      const code = page.versions[version - 1];
      if (code === undefined) throw notFound('This version is gone');
      return {
        ...summaryOf(page),
        version,
        code,
        owner: { name: account.name, image: null },
        shareUrl: input.link ? shareUrlOf(page, `http://${headers.host}`) : null,
      };
    }),
    rename: pages.rename.handler(({ context: { world }, input }) => {
      const page = pageOf(world, input.pageId);
      // The update time stays as it was, so a new title does not move the page in the list.
      page.title = input.title;
      return summaryOf(page);
    }),
    setVisibility: pages.setVisibility.handler(({ context: { world, headers }, input }) => {
      const page = pageOf(world, input.pageId);
      // Must run before the address is built, because sharing creates or clears the token that the
      // address contains.
      world.pages.share(page, input.visibility);
      return {
        visibility: page.visibility,
        shareUrl: shareUrlOf(page, `http://${headers.host}`),
      };
    }),
    pin: pages.pin.handler(({ context: { world }, input }) => {
      const page = pageOf(world, input.pageId);
      page.pinned = input.pinned;
      return summaryOf(page);
    }),
    remove: pages.remove.handler(({ context: { world }, input }) => {
      world.pages.pages.delete(pageOf(world, input.pageId).id);
      return done;
    }),
  },
};
