import { isRecord } from '../state/fields';

// Messages from a page's sandboxed frame to the app. Pages are untrusted, so invalid messages are
// silently ignored.

export const PAGE_COPY_MAX_LENGTH = 20_000;
const REPLY_MAX_LENGTH = 300;
const ID_MAX_LENGTH = 64;
const ADDRESS_MAX_LENGTH = 4096;
const LINK_SCHEMES = ['http:', 'https:', 'mailto:'];

const isText = (value: unknown, maxLength: number): value is string =>
  typeof value === 'string' && value !== '' && value.length <= maxLength;

const messageOf = (type: string, value: unknown) =>
  isRecord(value) && value.type === `wemblet-page:${type}` ? value : undefined;

/** Parses a message from the web view. Returns undefined for invalid JSON. */
export function pageMessage(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/** Collapses whitespace. Returns null if the text is empty or too long for a reply. */
export function pageReplyText(text: unknown): string | null {
  const words = typeof text === 'string' ? text.replace(/\s+/g, ' ').trim() : '';
  return isText(words, REPLY_MAX_LENGTH) ? words : null;
}

export const pageReplyRequest = (message: unknown): string | null =>
  pageReplyText(messageOf('reply', message)?.text);

export interface PageCopyRequest {
  id: string;
  text: string;
}

export function pageCopyRequest(message: unknown): PageCopyRequest | null {
  const { id, text } = messageOf('copy', message) ?? {};
  return isText(id, ID_MAX_LENGTH) && isText(text, PAGE_COPY_MAX_LENGTH) ? { id, text } : null;
}

export const pageCopyResult = (id: string, ok: boolean) => ({
  type: 'wemblet-page:copied',
  id,
  ok,
});

/** Returns the normalized URL, so that the URL that was checked is the one that opens. */
export function pageLinkRequest(message: unknown): string | null {
  const address = messageOf('open-link', message)?.url;
  if (!isText(address, ADDRESS_MAX_LENGTH)) return null;
  try {
    const { protocol, href } = new URL(address);
    return LINK_SCHEMES.includes(protocol) ? href : null;
  } catch {
    return null;
  }
}
