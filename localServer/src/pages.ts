import { randomBytes, randomUUID } from 'node:crypto';
import type { PageSummary } from '@wemblix/schema/artifacts';
import { pageShareUrl } from '@wemblix/schema/artifacts';
import type { BlockOfKind } from '@wemblix/schema/thread';
import { guestList } from './samplePages';

interface WrittenPage extends PageSummary {
  /** Source code of each version. */
  versions: string[];
  /** Grants access to anyone with the link. Sharing again creates a new token. */
  token?: string;
}

const TOKEN_BYTES = 32;

/** The pages that bots have created. */
export function createPages() {
  const pages = new Map<string, WrittenPage>();
  const now = () => new Date().toISOString();

  /** Adds a page and returns the message block that shows it. */
  function write(page: Partial<WrittenPage> & Pick<PageSummary, 'title'>): BlockOfKind<'page'> {
    const { title, versions = [guestList(1)] } = page;
    const written: WrittenPage = {
      id: randomUUID(),
      botId: null,
      groupId: null,
      visibility: 'private',
      pinned: false,
      createdAt: now(),
      updatedAt: now(),
      ...page,
      versions,
      currentVersion: versions.length,
    };
    pages.set(written.id, written);
    return { kind: 'page', pageId: written.id, version: written.currentVersion, title };
  }

  /** Adds a version to a page and returns the message block that shows it. */
  function rewrite(pageId: string, code: string): BlockOfKind<'page'> {
    const page = pages.get(pageId)!;
    const version = page.versions.push(code);
    Object.assign(page, { currentVersion: version, updatedAt: now() });
    return { kind: 'page', pageId, version, title: page.title };
  }

  return {
    pages,
    write,
    rewrite,

    /** Creates the page on the first call for a chat, and a new version on later ones. */
    writeGuestList(chat: { botId: string } | { groupId: string }): BlockOfKind<'page'> {
      const title = 'Guest list';
      const isOfChat = (page: WrittenPage) =>
        'botId' in chat ? page.botId === chat.botId : page.groupId === chat.groupId;
      const known = [...pages.values()].find((page) => page.title === title && isOfChat(page));
      return known
        ? rewrite(known.id, guestList(known.currentVersion + 1))
        : write({ title, ...chat });
    },

    share(page: WrittenPage, visibility: PageSummary['visibility']) {
      page.visibility = visibility;
      page.token =
        visibility === 'link'
          ? (page.token ?? randomBytes(TOKEN_BYTES).toString('base64url'))
          : undefined;
    },
  };
}

export const summaryOf = ({
  versions: _code,
  token: _token,
  ...summary
}: WrittenPage): PageSummary => summary;

/** Null for private pages. */
export const shareUrlOf = ({ title, token }: WrittenPage, address: string): string | null =>
  token ? pageShareUrl(address, title, token) : null;
