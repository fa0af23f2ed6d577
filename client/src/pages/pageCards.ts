/*
 * Tracks which card of a page is current, picks the message a reply should quote, and converts
 * between page links and titles. newestPageCards builds a map that pageCardSuperseded then
 * queries, so both need the same notion of an owner id. pageLink escapes a title and
 * pageLinksAsTitles removes that escaping again, while codeEnd lets the latter jump over code.
 */
import type { ThreadMessage } from '@wemblix/schema/thread';

type MessageWithCards = Pick<ThreadMessage, 'id' | 'blocks'>;

const cardKey = (ownerId: string, version: number) => `${ownerId}:${version}`;

/** Maps each page to the key of its last card. Only that card is current. */
export function newestPageCards(
  messages: readonly MessageWithCards[],
  ownerOf: (messageId: string) => string = (id) => id,
): Map<string, string> {
  // A later card overwrites an earlier one, so message order decides and not the version number.
  const newest = new Map<string, string>();
  for (const { id, blocks } of messages)
    for (const block of blocks)
      if (block.kind === 'page') newest.set(block.pageId, cardKey(ownerOf(id), block.version));
  return newest;
}

export function pageCardSuperseded(
  newest: ReadonlyMap<string, string>,
  ownerId: string,
  { pageId, version }: { pageId: string; version: number },
): boolean {
  const key = newest.get(pageId);
  // A page without an entry in the map is not superseded.
  return key !== undefined && key !== cardKey(ownerId, version);
}

/** Skips streaming and unsent messages, whose ids contain a ":". */
export const pageReplyTargetId = (
  messages: readonly MessageWithCards[],
  pageId: string,
): string | undefined =>
  messages.findLast(
    ({ id, blocks }) =>
      !id.includes(':') && blocks.some((block) => block.kind === 'page' && block.pageId === pageId),
  )?.id;

/**
 * Brackets and backslashes would end or distort the link text, so the title "A [b]" becomes "[A
 * \[b\]](page:…)".
 */
const pageLink = ({ id, title }: { id: string; title: string }) =>
  `[${title.replace(/[\\[\]]/g, String.raw`\$&`)}](page:${id})`;

/** Quotes the page's card, or else links to the page. */
export function pageReply(
  text: string,
  messages: readonly MessageWithCards[],
  page: { id: string; title: string } | null | undefined,
  replyTargetId?: string | null,
): { text: string; replyToMessageId?: string } {
  if (!page || replyTargetId) return { text };
  const replyToMessageId = pageReplyTargetId(messages, page.id);
  // An empty target id also falls back to the link, which gets its own line above the text.
  return replyToMessageId ? { text, replyToMessageId } : { text: `${pageLink(page)}\n${text}` };
}

/** Returns the end of the code that a run of "`" or "~" opens, or undefined if it opens none. */
function codeEnd(text: string, start: number, run: string): number | undefined {
  const end = start + run.length;
  // Four characters are enough to tell: a fence may be indented by up to three spaces, so a fourth
  // character must be the line break, unless the text itself starts there.
  const lineStart = text.slice(Math.max(0, start - 4), start);
  if (run.length >= 3 && /(?:^|\n)[^\S\n]{0,3}$/.test(lineStart)) {
    const closing = /^[^\S\n]{0,3}(`{3,}|~{3,})[ \t]*$/gm;
    closing.lastIndex = end;
    // The closing run must use the same character and be at least as long as the opening one,
    // which startsWith checks in one go.
    for (let line = closing.exec(text); line; line = closing.exec(text))
      if (line[1]?.startsWith(run)) return closing.lastIndex;
    // An unclosed fence makes the rest of the text code.
    return text.length;
  }
  if (!run.startsWith('`')) return undefined;
  const later = /`+/g;
  later.lastIndex = end;
  for (let other = later.exec(text); other; other = later.exec(text))
    if (other[0].length === run.length) return later.lastIndex;
  // Without a later run of equal length the backticks are literal, so scanning resumes right
  // behind them and links there still count.
  return end;
}

/** Replaces links to pages, except in code, with the page's title. */
export function pageLinksAsTitles(text: string): string {
  // Escapes come first, so an escaped "[" or "`" is consumed as a pair and opens nothing.
  const token =
    /\\[\s\S]|`+|~+|\[((?:\\[!-/:-@[-`{-~]|\\(?![!-/:-@[-`{-~])|[^\\[\]\n])*)\]\(page:[\w-]{1,64}\)/g;
  let result = '';
  let copied = 0;
  for (let match = token.exec(text); match; match = token.exec(text)) {
    const [whole, title] = match;
    if (title !== undefined) {
      result += text.slice(copied, match.index) + title.replace(/\\([!-/:-@[-`{-~])/g, '$1');
      copied = token.lastIndex;
    } else if (!whole.startsWith('\\') && text[match.index - 1] !== whole[0])
      token.lastIndex = codeEnd(text, match.index, whole) ?? token.lastIndex;
  }
  // copied stays 0 until a link is replaced.
  return copied ? result + text.slice(copied) : text;
}
