import type { SearchHit } from '@wemblix/schema/thread';

import { textBoundary, truncatePlainText } from '../text';

/** Escapes text for a SQL `LIKE` pattern. */
export const escapeSearchWildcards = (text: string): string => text.replace(/[\\%_]/g, '\\$&');

/** Escapes text for a `LIKE` pattern that is matched against stored JSON. */
export const escapeJsonSearchWildcards = (text: string): string =>
  escapeSearchWildcards(JSON.stringify(text).slice(1, -1));

const WORDS_BEFORE_MATCH = 40;
/** How far a snippet's start may move to the next word boundary. */
const WORD_SEARCH = 15;

/** Cuts out the text around the first match of the query. */
export function snippetAroundMatch(text: string, query: string, maxLength = 120): string {
  const wanted = query.trim().toLowerCase();
  const match = wanted ? matchPosition(text, wanted) : -1;
  if (match < 0) return truncatePlainText(text, maxLength);

  const start = wordStart(text, textBoundary(text, Math.max(0, match - WORDS_BEFORE_MATCH)), match);
  const end = textBoundary(text, Math.min(text.length, start + maxLength));
  return (start > 0 ? '…' : '') + text.slice(start, end) + (end < text.length ? '…' : '');
}

function matchPosition(text: string, wanted: string): number {
  const lowered = text.toLowerCase();
  const match = lowered.indexOf(wanted);
  if (match < 0 || lowered.length === text.length) return match;
  // Some letters get longer in lowercase, so the index must be mapped back.
  let position = 0;
  let loweredLength = 0;
  for (const character of text) {
    loweredLength += character.toLowerCase().length;
    if (loweredLength > match) break;
    position += character.length;
  }
  return position;
}

const isSpace = (character: string | undefined) => character !== undefined && /\s/.test(character);

function wordStart(text: string, start: number, match: number): number {
  if (start === 0 || isSpace(text[start - 1]) || isSpace(text[start])) return start;
  const space = text.slice(start, Math.min(start + WORD_SEARCH, match)).search(/\s/);
  return space < 0 ? start : start + space + 1;
}

const LINK_RUN = /https?:\/\/[^\s<>"'\]][^\s<>"']*/gi;
const LINK_START = /https?:\/\/[^\s<>"'\]]/gi;

/** Extracts distinct URLs, without surrounding punctuation and brackets. */
export function extractLinksFromText(text: string): string[] {
  const links = new Set<string>();
  for (const [run] of text.matchAll(LINK_RUN)) {
    LINK_START.lastIndex = 0;
    for (let start = LINK_START.exec(run); start; start = LINK_START.exec(run)) {
      const end = linkEnd(run, start.index);
      links.add(run.slice(start.index, endWithoutMarks(run, end)));
      LINK_START.lastIndex = end;
    }
  }
  return [...links];
}

/** The first closing bracket that the link did not open, or the end of the run. */
function linkEnd(run: string, start: number): number {
  const open = { round: 0, square: 0 };
  for (let index = start; index < run.length; index += 1) {
    const character = run[index];
    if (character === '(') open.round += 1;
    if (character === '[') open.square += 1;
    if (character === ')') open.round -= 1;
    if (character === ']') open.square -= 1;
    if (open.round < 0 || open.square < 0) return index;
  }
  return run.length;
}

function endWithoutMarks(run: string, end: number): number {
  let index = end;
  while ('.,;:!?'.includes(run[index - 1]!)) index -= 1;
  return index;
}

export function searchHitThreadTarget({
  botId,
  groupId,
}: Pick<SearchHit, 'botId' | 'groupId'>): { groupId: string } | { botId: string } {
  if (groupId && !botId) return { groupId };
  if (botId && !groupId) return { botId };
  throw new Error('Search hit must target exactly one of a bot or group');
}

/** Hits with the same key are duplicates. */
export const searchHitListKey = (hit: SearchHit): string =>
  [
    hit.kind,
    hit.groupId || hit.botId || '',
    hit.messageId ?? '',
    hit.artifactId ?? '',
    hit.routineId ?? '',
    hit.url ?? '',
  ].join('\0');

export function dedupeSearchHits(hits: readonly SearchHit[]): SearchHit[] {
  const seen = new Set<string>();
  return hits.filter((hit) => {
    const key = searchHitListKey(hit);
    if (seen.has(key)) return false;
    seen.add(key);
    return true;
  });
}
