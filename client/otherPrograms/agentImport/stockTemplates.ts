import { withLineFeeds } from '../../src/text/lineBreaks';

// Runtimes create template files in a new home. An unchanged template says nothing about the agent
// and is not imported. Templates are recognized by a fingerprint; none is registered yet.

const OPENCLAW_TEMPLATES: Readonly<Record<string, readonly string[]>> = {
  'SOUL.md': [],
  'AGENTS.md': [],
  'USER.md': [],
  'IDENTITY.md': [],
};
const HERMES_PERSONAS: readonly string[] = [];

/** The FNV-1a hash and the length in bytes. Ignores differences in whitespace. */
export function fingerprint(text: string): string {
  const bytes = new TextEncoder().encode(
    text
      .replace(/^\uFEFF/, '')
      .replace(/\s+/g, ' ')
      .trim(),
  );
  let hash = 2166136261;
  for (const byte of bytes) hash = Math.imul(hash ^ byte, 16777619);
  return `${(hash >>> 0).toString(16)}:${bytes.length}`;
}

export function isOpenClawDefault(name: string, text: string): boolean {
  const templates = Object.hasOwn(OPENCLAW_TEMPLATES, name) ? OPENCLAW_TEMPLATES[name] : undefined;
  if (!templates) return false;
  const body = withLineFeeds(text.replace(/^\uFEFF/, '')).replace(
    /^---\n(?:[\s\S]*?\n)?---(?:\n|$)/,
    '',
  );
  return templates.includes(fingerprint(body));
}

export const isHermesDefault = (text: string): boolean =>
  HERMES_PERSONAS.includes(fingerprint(text));
