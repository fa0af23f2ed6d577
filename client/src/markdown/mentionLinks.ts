import { t } from '@wemblix/i18n';
import type { GroupMember } from '@wemblix/schema/bots';
import type { MessageBlock } from '@wemblix/schema/thread';
import LinkifyIt, { type SchemaRules } from 'linkify-it';
import type MarkdownIt from 'markdown-it';
import { displayName } from '../server/displayIdentity';
import { literalPattern } from '../text/literalPattern';
import { MENTION_SCHEME, sanitizeMarkdownUrl } from './linkRules';
import { isProseBlock } from './proseBlocks';
import { urlPattern } from './urlPattern';

// Mentions in the text of a bot

/** A bot whose name is linked where a text mentions it. */
export interface LinkedBot {
  id: string;
  name: string;
}

// Without `[\s\S]*?`, for which Hermes takes quadratic time.
const CODE =
  /```[^`]*(?:`{1,2}(?!`)[^`]*)*(?:```|$)|~~~[^~]*(?:~{1,2}(?!~)[^~]*)*(?:~~~|$)|(?<![^\n])(?: {4}|\t)[^\n]*|`[^`\n]+`/;
// Must not backtrack over the whole text for each opening bracket: links don't start at escaped
// brackets, and their address contains only balanced parentheses.
const LINK = /!?(?<!\\)\[(?:\\.|[^[\]\\\n])+\]\((?:[^()\n]|\([^()\n]*\))+\)/;
const CODE_OR_LINK = new RegExp(`${CODE.source}|${LINK.source}`, 'g');
const MENTION_LINK = new RegExp(
  String.raw`\[([^[\]\n]+)\]\(\s*<?${MENTION_SCHEME}[^)\n]{0,999}\)`,
  'gi',
);

/** Applies a change to the text between the matches. */
function changeBetween(text: string, apart: RegExp, change: (piece: string) => string): string {
  let result = '';
  let position = 0;
  for (const match of text.matchAll(apart)) {
    result += change(text.slice(position, match.index)) + match[0];
    position = match.index + match[0].length;
  }
  return result + change(text.slice(position));
}

/**
 * Links the first mention of each bot in the texts; without one, adds a link at the start. Existing
 * mention links are removed first, so that a bot can't pretend to mention another one.
 */
export function withMentions(texts: readonly string[], mentions: readonly LinkedBot[]): string[] {
  const code = new RegExp(CODE, 'g');
  const result = texts.map((text) =>
    changeBetween(text, code, (piece) => piece.replace(MENTION_LINK, '$1')),
  );
  if (!result.length) return result;
  for (const { id, name: written } of mentions) {
    const name = written.trim();
    if (!name) continue;
    const link = `[${name.replace(/[\\[\]*_`<>]/g, '\\$&')}](${MENTION_SCHEME}${encodeURIComponent(id)})`;
    const word = new RegExp(`(?<![\\p{L}\\p{N}_])${literalPattern(name)}(?![\\p{L}\\p{N}_])`, 'u');
    let linked = false;
    const linkOnce = (piece: string) =>
      linked
        ? piece
        : piece.replace(word, () => {
            linked = true;
            return link;
          });
    for (let index = 0; index < result.length && !linked; index += 1)
      result[index] = changeBetween(result[index]!, CODE_OR_LINK, linkOnce);
    if (!linked) result[0] = `${link}${OPENS_BLOCK.test(result[0]!) ? '\n\n' : ' '}${result[0]}`;
  }
  return result;
}

/** Matches block syntax that must start on a new line. */
const OPENS_BLOCK = /^\s*(?:#|>|\||```|~~~|(?:[-*+]|\d+[.)])\s)/;

export function withBlockMentions(
  blocks: readonly MessageBlock[],
  mentions: readonly LinkedBot[],
): MessageBlock[] {
  const speaking = blocks.filter(isProseBlock) as { text: string }[];
  const texts = withMentions(
    speaking.map(({ text }) => text),
    mentions,
  );
  return blocks.map((block) =>
    isProseBlock(block) ? ({ ...block, text: texts.shift() } as MessageBlock) : block,
  );
}

// Links and mentions in the text of a user

export type LinkPart =
  | { type: 'text'; value: string }
  /** `value` is the address as written. */
  | { type: 'link'; value: string; href: string }
  | { type: 'page'; value: string; pageId: string };

let url: RegExp | undefined;

/** Returns the length of the URL whose scheme ends at the position. */
function validate(text: string, position: number): number {
  url ??= new RegExp(urlPattern(), 'iy');
  url.lastIndex = position;
  return url.exec(text)?.[0].length ?? 0;
}

/** The types lack null, which disables a scheme. */
const SCHEMES = { 'http:': { validate }, 'ftp:': null, '//': null } as object as SchemaRules;

let detector: LinkifyIt | undefined;

/**
 * Detects only URLs with a scheme, so that "e.g.this" and "report.md" aren't links. All texts share
 * the detector, and `add` isn't used, since it takes long to compile.
 */
function urlDetector(): LinkifyIt {
  detector ??= new LinkifyIt(SCHEMES, { fuzzyLink: false, fuzzyEmail: false });
  return detector;
}

export const linkifyExplicitUrls = (parser: MarkdownIt): MarkdownIt =>
  Object.assign(parser.set({ linkify: true }), { linkify: urlDetector() });

function appendPlainText(parts: LinkPart[], value: string): void {
  const last = parts.at(-1);
  if (last?.type === 'text') parts[parts.length - 1] = { type: 'text', value: last.value + value };
  else if (value) parts.push({ type: 'text', value });
}

function appendLinks(parts: LinkPart[], text: string): void {
  let position = 0;
  for (const match of urlDetector().match(text) ?? []) {
    if (match.index < position) continue;
    appendPlainText(parts, text.slice(position, match.index));
    const value = text.slice(match.index, match.lastIndex);
    const href = sanitizeMarkdownUrl(match.url);
    if (href) parts.push({ type: 'link', value, href });
    else appendPlainText(parts, value);
    position = match.lastIndex;
  }
  appendPlainText(parts, text.slice(position));
}

// Like `LINK`, must not start at escaped brackets.
const PAGE_LINK = /(?<!\\)\[((?:[^[\]\\\n]|\\[\\[\]])+)\]\(page:([\w-]{1,64})\)/g;

/** Splits the text of a user into text, links, and the pages from which a reply was sent. */
export function plainTextLinkParts(text: string): LinkPart[] {
  const parts: LinkPart[] = [];
  let position = 0;
  for (const { 0: link, 1: label = '', 2: pageId = '', index } of text.matchAll(PAGE_LINK)) {
    appendLinks(parts, text.slice(position, index));
    parts.push({ type: 'page', value: label.replace(/\\(.)/g, '$1'), pageId });
    position = index + link.length;
  }
  appendLinks(parts, text.slice(position));
  return parts.length ? parts : [{ type: 'text', value: text }];
}

/** A name that can be mentioned with "@" in this chat. */
export type UserMentionTarget =
  | ({ kind: 'bot'; id: string; name: string } & Pick<GroupMember, 'color' | 'avatarSet'>)
  | { kind: 'everyone'; id: 'everyone'; name: 'everyone' };

const EVERYONE: UserMentionTarget = { kind: 'everyone', id: 'everyone', name: 'everyone' };

/** Bots with the same name can't be distinguished in a text, so they can't be mentioned. */
export function userMentionTargets(members: readonly GroupMember[]): UserMentionTarget[] {
  const bots = members.map(({ botId, name, color, avatarSet }) => ({
    kind: 'bot' as const,
    id: botId,
    name: displayName(name, t('Bot')),
    color,
    avatarSet,
  }));
  const everyone = members.length > 1 ? [EVERYONE] : [];
  const names = [...everyone, ...bots].map(({ name }) => name.toLowerCase());
  const isOnlyOne = (name: string) => names.indexOf(name) === names.lastIndexOf(name);
  return [...everyone, ...bots.filter(({ name }) => isOnlyOne(name.toLowerCase()))];
}

export interface MentionSpan {
  start: number;
  end: number;
  /** In lower case. */
  name: string;
}

interface Named {
  name: string;
}

const nameOf = ({ name }: Named) => name.trim();
const MENTION_WORD = String.raw`[\p{L}\p{N}_-]`;

/** Finds mentions of the names, each with "@" before it. Longer names take precedence. */
export function composerMentionSpans(text: string, targets: readonly Named[]): MentionSpan[] {
  const names = [...new Set(targets.map(nameOf))].filter(Boolean);
  if (!names.length || !text.includes('@')) return [];
  const alternatives = names.sort((a, b) => b.length - a.length).map(literalPattern);
  const mention = new RegExp(
    `(?<!${MENTION_WORD})@(${alternatives.join('|')})(?!${MENTION_WORD})`,
    'giu',
  );
  return Array.from(text.matchAll(mention), ({ 0: whole, 1: name = '', index }) => ({
    start: index,
    end: index + whole.length,
    name: name.toLowerCase(),
  }));
}

/** A piece of text; with a `target`, a mention. */
export interface MentionRun<Target> {
  text: string;
  target?: Target;
}

export function splitMentionText<Target extends Named>(
  text: string,
  targets: readonly Target[],
): MentionRun<Target>[] {
  const runs: MentionRun<Target>[] = [];
  let position = 0;
  for (const { start, end, name } of composerMentionSpans(text, targets)) {
    const target = targets.find((candidate) => nameOf(candidate).toLowerCase() === name);
    if (!target) continue;
    if (start > position) runs.push({ text: text.slice(position, start) });
    runs.push({ text: text.slice(start, end), target });
    position = end;
  }
  if (position < text.length || !runs.length) runs.push({ text: text.slice(position) });
  return runs;
}

/** Splits a text at its mentions. Names inside URLs are ignored. */
export const textWithMentions = (
  text: string,
  targets: readonly UserMentionTarget[],
): MentionRun<UserMentionTarget>[] =>
  plainTextLinkParts(text).flatMap((part) =>
    part.type === 'text' ? splitMentionText(part.value, targets) : [{ text: part.value }],
  );

export type MentionedBot = Extract<UserMentionTarget, { kind: 'bot' }>;

export function mentionedBots(runs: readonly MentionRun<UserMentionTarget>[]): MentionedBot[] {
  const bots = new Map<string, MentionedBot>();
  for (const { target } of runs)
    if (target?.kind === 'bot' && !bots.has(target.id)) bots.set(target.id, target);
  return [...bots.values()];
}
