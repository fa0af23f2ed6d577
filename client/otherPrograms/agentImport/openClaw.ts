/*
 * Reads the files of an OpenClaw workspace into instructions, memory, skills and skipped parts.
 * parseOpenClaw looks up the known files by their home paths, and the identity file supplies the
 * suggested name and description. Text that still equals a template is marked as stock. Mentions
 * of things that exist only in the OpenClaw runtime are collected, so that they can be shown with
 * the instructions they occur in.
 */
import type { AgentImportFile, AgentImportInstruction } from '@wemblix/schema/bots';
import { withLineFeeds } from '../../src/text/lineBreaks';
import {
  byPath,
  fileMap,
  isOpenClawDailyMemory,
  OPENCLAW_IDENTITY_FILE,
  OPENCLAW_INSTRUCTION_FILES,
  OPENCLAW_MEMORY_FILES,
  OPENCLAW_RUNTIME_FILES,
} from './homePaths';
import { type ImportedParts, instructionItem, memoryItem } from './importedParts';
import { type SkillFiles, type SkippedPart, skillItems } from './skillItems';
import { isOpenClawDefault } from './stockTemplates';

/**
 * Written the way identityValue compares them: in lower case, with single spaces and with plain
 * hyphens instead of long dashes.
 */
const PLACEHOLDERS: ReadonlySet<string> = new Set([
  'not set yet',
  'pick something you like',
  'ai? robot? familiar? ghost in the machine? something weirder?',
  'how do you come across? sharp? warm? chaotic? calm?',
  'your signature - pick one that feels right',
  'workspace-relative path, http(s) url, or data uri',
]);

/** Removes emphasis. Returns "" for a placeholder. */
function identityValue(written: string): string {
  let value = written.trim();
  // Removes one pair of marks at a time, so "**calm**" becomes "*calm*" and then "calm". The
  // length check ends the loop at a lone mark.
  while (value.length > 1 && /[*_`]/.test(value.charAt(0)) && value.at(-1) === value.charAt(0))
    value = value.slice(1, -1).trim();
  value = value.replace(/\s+/g, ' ');
  // Tested after the emphasis is gone, so "_(a hint)_" is recognized as well.
  const isHint = value.startsWith('(') && value.endsWith(')');
  const isPlaceholder = PLACEHOLDERS.has(value.replace(/[–—]/g, '-').toLowerCase());
  return isHint || isPlaceholder ? '' : value;
}

interface OpenClawIdentity {
  name?: string;
  description?: string;
  /** Labels of fields that can't be imported. */
  unused: string[];
}

export function parseOpenClawIdentity(text: string): OpenClawIdentity {
  const values = new Map<string, string>();
  for (const line of withLineFeeds(text).split('\n')) {
    const entry = line
      .trim()
      .replace(/^-\s*/, '')
      .replace(/^([*_`]+)([a-z]+:)\1/i, '$2');
    const colon = entry.indexOf(':');
    // Skips lines without a colon and lines with nothing before it.
    if (colon < 1) continue;
    const key = entry.slice(0, colon).replace(/[*_`]/g, '').trim().toLowerCase();
    const value = identityValue(entry.slice(colon + 1));
    // A placeholder yields "" and isn't stored, so a later line with the same label can still
    // supply the value.
    if (value && !values.has(key)) values.set(key, value);
  }
  const name = values.get('name');
  // The first of these that is filled in becomes the description.
  const description = values.get('theme') ?? values.get('creature') ?? values.get('vibe');
  return {
    ...(name && { name }),
    ...(description && { description }),
    unused: ['Emoji', 'Avatar'].filter((label) => values.has(label.toLowerCase())),
  };
}

const RUNTIME_FILE = /\b(?:BOOTSTRAP\.md|HEARTBEAT\.md|BOOT\.md|memory\/YYYY-MM-DD\.md)\b/g;

/** Returns the heading if it starts a section that is specific to the OpenClaw runtime. */
function runtimeHeading(line: string): string | undefined {
  // The lookahead requires a space after the marks, so "#tag" isn't a heading.
  const marks = /^#{1,6}(?=\s)/.exec(line)?.[0];
  if (!marks) return undefined;
  const heading = line.slice(marks.length).trimStart();
  const decoration = /^\W*/.exec(heading)?.[0] ?? '';
  // Drops a leading emoji or symbol only if a space follows it: "💓 Heartbeats" is compared as
  // "Heartbeats". The returned heading keeps the emoji.
  const title = decoration.trimEnd() === decoration ? heading : heading.slice(decoration.length);
  // "First run" and "Session startup" must be the whole title, while words may follow "Heartbeat".
  return /^(?:(?:first run|session startup)$|heartbeats?\b)/i.test(title) ? heading : undefined;
}

export function openClawRuntimeMentions(text: string): string[] {
  // A set lists each mention once, in the order of the text.
  const mentions = new Set<string>();
  for (const line of withLineFeeds(text).split('\n')) {
    const heading = runtimeHeading(line.trim());
    if (heading) mentions.add(heading);
    for (const [file] of line.matchAll(RUNTIME_FILE)) mentions.add(file);
  }
  return [...mentions];
}

export function parseOpenClaw(
  list: readonly AgentImportFile[],
  folderName: string,
  skillFiles: SkillFiles = {},
): ImportedParts {
  const files = fileMap(list);
  const contentOf = (path: string) => files.get(path) ?? '';
  // A missing file reads as "", so this also excludes files that don't exist.
  const isFilled = (path: string) => contentOf(path).trim() !== '';

  const instructions = OPENCLAW_INSTRUCTION_FILES.filter(([path]) => isFilled(path)).map(
    ([path, role]): AgentImportInstruction => {
      const content = contentOf(path);
      const stock = isOpenClawDefault(path, content);
      // Stock text gets no mentions, and neither do persona files.
      const mentions = role === 'working' && !stock ? openClawRuntimeMentions(content) : [];
      return instructionItem(path, content, { role, stock, mentions });
    },
  );
  // Sorted by path, which puts names such as memory/2024-01-02.md in order of date.
  const dailyMemory = [...files.keys()].filter(isOpenClawDailyMemory).sort();
  const memory = [...OPENCLAW_MEMORY_FILES, ...dailyMemory].filter(isFilled).map((path) => ({
    ...memoryItem(path, path, path, contentOf(path)),
    stock: isOpenClawDefault(path, contentOf(path)),
  }));
  const { skills, skipped } = skillItems(files, skillFiles);

  const identity = parseOpenClawIdentity(contentOf(OPENCLAW_IDENTITY_FILE));
  const runtimeParts = [
    ...OPENCLAW_RUNTIME_FILES.filter((path) => files.has(path)),
    ...identity.unused.map((label) => `${OPENCLAW_IDENTITY_FILE}: ${label}`),
  ].map((path): SkippedPart => ({ path, reason: 'runtime' }));
  if (isOpenClawDefault(OPENCLAW_IDENTITY_FILE, contentOf(OPENCLAW_IDENTITY_FILE)))
    skipped.push({ path: OPENCLAW_IDENTITY_FILE, reason: 'default' });

  return {
    suggestedName: identity.name ?? (/^workspace-([\s\S]+)$/.exec(folderName)?.[1] || 'OpenClaw'),
    suggestedDescription: identity.description ?? '',
    instructions,
    memory,
    skills,
    skipped: [...runtimeParts, ...skipped].sort(byPath),
  };
}
