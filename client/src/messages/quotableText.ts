import {
  type MessageBlock,
  type MessageRole,
  type ReplyPreview,
  truncateReplyQuote,
} from '@wemblix/schema/thread';
import { visibleTextFromMarkdown } from '../markdown/visibleText';
import { truncatePlainText } from '../text/cutText';
import { withLineFeeds } from '../text/lineBreaks';
import { textOfBlock } from './blockTexts';
import { replyAttachment } from './replyPreviews';

/** Longer messages can't be quoted. */
export const MAX_QUOTABLE_SOURCE_LENGTH = 100_000;
const EXCERPT_LENGTH = 280;

type Blocks = readonly MessageBlock[];

/** The texts of a message, in order. Empty if they are too long to be searched. */
function quotableTexts(blocks: Blocks): string[] {
  const texts = blocks.flatMap((block) => (block.kind === 'text' && block.text ? block.text : []));
  const length = texts.reduce((sum, text) => sum + text.length, 0);
  return length > MAX_QUOTABLE_SOURCE_LENGTH ? [] : texts;
}

const segments = new WeakMap<Blocks, Map<MessageRole, readonly string[]>>();

/** The texts that can be quoted, as they are rendered: plain text of users, markdown of others. */
export function quotableMessageSegments(role: MessageRole, blocks: Blocks): readonly string[] {
  const byRole = segments.get(blocks) ?? new Map<MessageRole, readonly string[]>();
  segments.set(blocks, byRole);
  const known = byRole.get(role);
  if (known) return known;
  const texts = quotableTexts(blocks);
  const visible = role === 'user' ? texts : texts.map(visibleTextFromMarkdown);
  const result = visible.filter((text) => text.trim());
  byRole.set(role, result);
  return result;
}

/** A letter, and before it nothing that may open an image, code, HTML or an entity. */
const STARTS_WITH_TEXT = /^[^[`~<&]*?\p{L}/u;

/** Whether a message has text to quote. Called for each rendered row, so it avoids parsing markdown. */
export const isQuotable = (role: MessageRole, blocks: Blocks): boolean =>
  quotableTexts(blocks).some((text) => STARTS_WITH_TEXT.test(text)) ||
  quotableMessageSegments(role, blocks).length > 0;

interface NormalizedText {
  text: string;
  /** For each UTF-16 code unit of `text`, its range in the source. */
  starts: number[];
  ends: number[];
}

/** Collapses white space. The ranges refer to the NFC form of the source. */
export function normalizeWithOffsets(source: string): NormalizedText {
  const composed = source.normalize('NFC');
  const units: string[] = [];
  const starts: number[] = [];
  const ends: number[] = [];
  const write = (unit: string, start: number, end: number) => {
    units.push(unit);
    starts.push(start);
    ends.push(end);
  };
  let gap = -1;
  for (let position = 0; position < composed.length; position += 1) {
    const unit = composed[position]!;
    if (/\s/.test(unit)) {
      if (gap < 0) gap = position;
      continue;
    }
    if (gap >= 0 && units.length) write(' ', gap, position);
    gap = -1;
    write(unit, position, position + 1);
  }
  return { text: units.join(''), starts, ends };
}

/** Trims each line, and allows at most one empty line between two others. */
export const cleanVisibleExcerpt = (text: string): string =>
  withLineFeeds(text)
    .split('\n')
    .map((line) => line.replace(/\s+/g, ' ').trim())
    .join('\n')
    .replace(/\n{3,}/g, '\n\n')
    .trim();

/**
 * Finds the selected text in the message again, even if the selection has lost its line breaks, and
 * returns it as written there. Null if the message doesn't contain it.
 */
export function deriveMessageQuote(
  blocks: Blocks,
  selection: string,
  format: 'markdown' | 'plain',
): string | null {
  const wanted = normalizeWithOffsets(truncateReplyQuote(selection.trim())).text;
  if (!wanted) return null;
  for (const text of quotableTexts(blocks)) {
    const source = format === 'markdown' ? visibleTextFromMarkdown(text) : text;
    const normalized = normalizeWithOffsets(source);
    const found = normalized.text.indexOf(wanted);
    if (found < 0) continue;
    const start = normalized.starts[found];
    const end = normalized.ends[found + wanted.length - 1];
    return truncateReplyQuote(cleanVisibleExcerpt(source.normalize('NFC').slice(start, end)));
  }
  return null;
}

/** Returns what a reply quotes of a block; undefined for kinds without text. */
export const replyBlockText = (block: MessageBlock): string | undefined =>
  textOfBlock(block, 'reply');

/** The first line of a message. Its texts take precedence over other blocks. */
export function messageReplyExcerpt(blocks: Blocks, role: MessageRole): string {
  const isText = ({ kind }: MessageBlock) => kind === 'text';
  const inOrder = [...blocks.filter(isText), ...blocks.filter((block) => !isText(block))];
  for (const block of inOrder) {
    const text = truncatePlainText(replyBlockText(block) ?? '', MAX_QUOTABLE_SOURCE_LENGTH);
    const shown = isText(block) && role !== 'user' ? visibleTextFromMarkdown(text) : text;
    const line = shown
      .split('\n')
      .map((candidate) => candidate.trim())
      .find(Boolean);
    if (line) return truncatePlainText(line, EXCERPT_LENGTH);
  }
  return '';
}

/** Whether the message consists of pages only. */
export const isPageCardMessage = (blocks: Blocks): boolean =>
  blocks.length > 0 && blocks.every(({ kind }) => kind === 'page');

/** The preview of a message that is shown in replies to it. */
export function messageReplyPreview(
  blocks: Blocks,
  role: MessageRole,
  botId?: string,
): ReplyPreview {
  const attachment = replyAttachment(blocks);
  const speaking = blocks.filter(({ kind }) => kind !== 'image' && kind !== 'file');
  const fileName = attachment?.kind === 'file' ? attachment.name : '';
  return {
    role,
    botId,
    text: messageReplyExcerpt(speaking, role) || fileName,
    ...(attachment && { attachment }),
    ...(isPageCardMessage(blocks) && { page: true }),
  };
}
