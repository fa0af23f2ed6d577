import { isRecord } from '../state/fields';

// What a page may ask of the app. A bot wrote it: whatever breaks a rule is dropped without a word.

export const PAGE_COPY_MAX_LENGTH = 20_000;
const REPLY_MAX_LENGTH = 300;
const ID_MAX_LENGTH = 64;
const ADDRESS_MAX_LENGTH = 4096;
const LINK_SCHEMES = ['http:', 'https:', 'mailto:'];

const isText = (value: unknown, maxLength: number): value is string =>
  typeof value === 'string' && value !== '' && value.length <= maxLength;

const messageOf = (type: string, value: unknown) =>
  isRecord(value) && value.type === `wemblet-page:${type}` ? value : undefined;

/** The message that a web view has delivered; undefined when it is no JSON. */
export function pageMessage(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/** Words as a page may offer them to its chat: on one line, and few. */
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

/** The answer to a request to copy. */
export const pageCopyResult = (id: string, ok: boolean) => ({
  type: 'wemblet-page:copied',
  id,
  ok,
});

/** The address of a link as a parser reads it: what is judged and opened is not the page's own text. */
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
