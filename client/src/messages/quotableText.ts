import {
  type MessageBlock,
  type MessageRole,
  type ReplyPreview,
  truncateReplyQuote,
} from '@wemblix/schema/thread';
import { blocksToAgentHistoryText } from '../attachments/historyText';
import { visibleTextFromMarkdown } from '../markdown/visibleText';
import { truncatePlainText } from '../text/cutText';
import { withLineFeeds } from '../text/lineBreaks';
import { replyAttachment } from './replyPreviews';

/** The most text that a message may hold and still be quoted. */
export const MAX_QUOTABLE_SOURCE_LENGTH = 100_000;
const EXCERPT_LENGTH = 280;

type Blocks = readonly MessageBlock[];

/** The texts of a message, in order; none at all where they are too long to be searched. */
function quotableTexts(blocks: Blocks): string[] {
  const texts = blocks.flatMap((block) => (block.kind === 'text' && block.text ? block.text : []));
  const length = texts.reduce((sum, text) => sum + text.length, 0);
  return length > MAX_QUOTABLE_SOURCE_LENGTH ? [] : texts;
}

const segments = new WeakMap<Blocks, Map<MessageRole, readonly string[]>>();

/** What can be quoted of a message, as its reader sees it: a user writes plain text, others markdown. */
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

/**
 * Whether anything of a message can be quoted. Rows ask while they are drawn: where the text begins with
 * a word and not with a number of a list, its reader sees that, whatever follows.
 */
export const isQuotable = (role: MessageRole, blocks: Blocks): boolean =>
  quotableTexts(blocks).some((text) => /^\s*(?:\p{L}|\d+[^\d.)])/u.test(text)) ||
  quotableMessageSegments(role, blocks).length > 0;

interface NormalizedText {
  text: string;
  /** For each code unit of the text, the range of the source that it stands for. */
  starts: number[];
  ends: number[];
}

/** The text with single spaces only. The ranges point into the composed (NFC) form of the source. */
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

/** The text without needless space: lines trimmed, at most one empty line between two others. */
export const cleanVisibleExcerpt = (text: string): string =>
  withLineFeeds(text)
    .split('\n')
    .map((line) => line.replace(/\s+/g, ' ').trim())
    .join('\n')
    .replace(/\n{3,}/g, '\n\n')
    .trim();

/**
 * The words that a user selected, as they stand in the message: the selection may have lost its line
 * breaks on the way. Null where the message does not hold them.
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

/** What a block says in a reply to it; undefined for the kinds that say nothing. */
export function replyBlockText(block: MessageBlock): string | undefined {
  switch (block.kind) {
    case 'text':
    case 'ask':
    case 'channel_message':
    case 'computer':
    case 'meta':
    case 'progress':
    case 'handoff':
    case 'bot_message_sent':
    case 'bot_message_received':
      return block.text;
    case 'choice':
      return block.question;
    case 'card':
      return block.lines.map(({ k, v }) => `${k}: ${v}`).join(', ');
    case 'steps':
      return block.steps.map(({ label }) => label).join(', ');
    case 'voice_call':
    case 'cloud_agent':
    case 'page':
      return block.title;
    case 'mail_card':
      return block.subject;
    case 'call_request':
      return block.reason;
    case 'subagent':
      return block.name || block.task;
    case 'child_bot':
    case 'skill_draft':
    case 'connect':
    case 'app_connect':
    case 'mcp_approval':
    case 'chart':
      return block.name;
    case 'import_setup':
      return block.undone
        ? ''
        : block.items.map((item) => ('name' in item ? item.name : item.title)).join(', ');
    case 'image':
    case 'file':
      return block.name || blocksToAgentHistoryText([block]);
  }
}

/** The first line that a message says, its own words before anything that it carries. */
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

/** Is the message nothing but pages? */
export const isPageCardMessage = (blocks: Blocks): boolean =>
  blocks.length > 0 && blocks.every(({ kind }) => kind === 'page');

/** What stands for a message in the replies to it. */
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
