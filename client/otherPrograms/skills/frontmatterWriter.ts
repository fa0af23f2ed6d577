// Writes front matter that the parser reads back unchanged, as far as its subset allows.
import {
  isBlank,
  OTHER_LINE_BREAKS,
  parseYamlScalar,
  withoutFinalLineFeeds,
} from './frontmatterReader';
import { jsonOnOneLine } from './jsonOnOneLine';

export type Json = string | number | boolean | null | Json[] | { [key: string]: Json };

/** Other YAML parsers take "- " at the start for a list, and a colon at the end for a map. */
const SPECIAL_CHARACTERS = /[#{}[\],&*?|>!%@`]|^["']|^-(?: |$)|:$/;

function literalBlock(text: string): string {
  const content = withoutFinalLineFeeds(text);
  const lineFeeds = text.length - content.length;
  const lines = [...content.split('\n'), ...Array<string>(Math.max(0, lineFeeds - 1)).fill('')];
  const header = ['|-', '|'][lineFeeds] ?? '|+';
  return [header, ...lines.map((line) => `  ${line}`)].join('\n');
}

function formatYamlText(text: string, isNested: boolean): string {
  const isOneLine = !text.includes('\n');
  if (isBlank(text) || (isOneLine && OTHER_LINE_BREAKS.test(text))) return jsonOnOneLine(text);
  // The parser supports no block scalars in nested maps.
  if (!isOneLine || text.includes(': ')) return isNested ? jsonOnOneLine(text) : literalBlock(text);
  const isPlain = !SPECIAL_CHARACTERS.test(text) && parseYamlScalar(text) === text;
  return isPlain ? text : jsonOnOneLine(text);
}

const formatYamlItem = (item: Json): string =>
  typeof item === 'string' && !/[\n\r\u2028\u2029]/.test(item) && parseYamlScalar(item) === item
    ? item
    : jsonOnOneLine(item);

function formatYamlList(items: readonly Json[], isNested: boolean): string {
  const asLines = (lines: string[]) => lines.map((line) => `\n  - ${line}`).join('');
  if (!items.every((item) => typeof item === 'string' || typeof item === 'number'))
    return asLines(items.map(formatYamlItem));
  const texts = items.map(String);
  const quoted = texts.map(jsonOnOneLine);
  // In an inline list, the parser splits at every comma and drops empty strings.
  const needsLines = !isNested && texts.some((text) => text === '' || text.includes(','));
  return needsLines ? asLines(quoted) : ` [${quoted.join(', ')}]`;
}

export function formatYamlLine(key: string, value: Json | undefined, isNested = false): string {
  if (value === null || value === undefined) return `${key}:`;
  if (typeof value === 'string') return `${key}: ${formatYamlText(value, isNested)}`;
  if (Array.isArray(value)) return `${key}:${formatYamlList(value, isNested)}`;
  if (typeof value !== 'object') return `${key}: ${value}`;
  const entries = Object.entries(value).map((entry) => `\n  ${formatYamlLine(...entry, true)}`);
  return `${key}:${entries.join('')}`;
}
