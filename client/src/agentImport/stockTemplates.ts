import { withLineFeeds } from '../text/lineBreaks';

// Runtimes put template files into a new home. A file that its owner never changed says nothing
// about the agent. Templates are known by the fingerprints of their texts; so far none is listed.

const OPENCLAW_TEMPLATES: Readonly<Record<string, readonly string[]>> = {
  'SOUL.md': [],
  'AGENTS.md': [],
  'USER.md': [],
  'IDENTITY.md': [],
};
const HERMES_PERSONAS: readonly string[] = [];

/** The text's FNV-1a hash and length in bytes, whatever its line breaks and blanks. */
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

/** Is it a template of OpenClaw that nobody changed? */
export function isOpenClawDefault(name: string, text: string): boolean {
  const templates = Object.hasOwn(OPENCLAW_TEMPLATES, name) ? OPENCLAW_TEMPLATES[name] : undefined;
  if (!templates) return false;
  const body = withLineFeeds(text.replace(/^\uFEFF/, '')).replace(
    /^---\n(?:[\s\S]*?\n)?---(?:\n|$)/,
    '',
  );
  return templates.includes(fingerprint(body));
}

/** Is it a persona that Hermes ships? */
export const isHermesDefault = (text: string): boolean =>
  HERMES_PERSONAS.includes(fingerprint(text));
