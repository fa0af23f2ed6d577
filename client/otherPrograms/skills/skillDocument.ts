// A skill is a SKILL.md document: front matter, followed by the steps in Markdown.
import { MessageError } from '@wemblix/schema/shared';
import {
  type Frontmatter,
  type FrontmatterValue,
  parseSimpleYamlObject,
} from './frontmatterReader';
import { formatYamlLine, type Json } from './frontmatterWriter';

interface SkillDocument {
  name: string;
  description: string;
  body: string;
  frontmatter: Frontmatter;
}

interface SkillInput {
  name: string;
  description: string;
  body: string;
  frontmatter?: Readonly<Record<string, Json | undefined>>;
}

export const SKILL_NAME_MAX_LENGTH = 80;
const MAX_DESCRIPTION_LENGTH = 2000;

/**
 * Lists and maps count as missing. A number is accepted as text: `name: 42` gives the name `42`.
 */
const scalarText = (value: FrontmatterValue | undefined): string =>
  value === undefined || typeof value === 'object' ? '' : String(value).trim();

/**
 * Hands errors back as a value, whereas `buildSkillMd` throws them. The returned name and
 * description are trimmed; `frontmatter` keeps the values as parsed.
 */
export function parseSkillMd(source: string): SkillDocument | { error: MessageError } {
  // With a byte order mark in front, the opening dashes wouldn't be at the start and the header
  // wouldn't match.
  const document = source.replace(/^\uFEFF/, '');
  // The lazy group stops at the first later line that starts with `---`. At least one line,
  // possibly empty, must lie between the two markers.
  const header = /^---\r?\n([\s\S]*?)\r?\n---\r?\n?/.exec(document);
  const refuse = (template: string) => ({ error: new MessageError(template) });
  if (!header) return refuse('SKILL.md must start with YAML frontmatter (--- ... ---).');

  let frontmatter: Frontmatter;
  try {
    frontmatter = parseSimpleYamlObject(header[1] as string);
  } catch (cause) {
    if (cause instanceof MessageError) return { error: cause };
    return { error: new MessageError('Invalid SKILL.md frontmatter.', {}, { cause }) };
  }

  const name = scalarText(frontmatter.name);
  const description = scalarText(frontmatter.description);
  if (!name) return refuse('SKILL.md frontmatter requires name.');
  if (!description) return refuse('SKILL.md frontmatter requires description.');
  const tooLong = lengthRefusal(name, description);
  if (tooLong) return { error: tooLong };
  const body = document.slice(header[0].length).replace(/^\r?\n/, '');
  return { name, description, body, frontmatter };
}

/**
 * Reading and writing share these limits. Both pass trimmed texts, and a name of exactly 80
 * characters is still accepted.
 */
function lengthRefusal(name: string, description: string): MessageError | undefined {
  if (name.length > SKILL_NAME_MAX_LENGTH)
    return new MessageError('Skill name must be at most 80 characters.');
  if (description.length > MAX_DESCRIPTION_LENGTH)
    return new MessageError('Skill description must be at most 2000 characters.');
  return undefined;
}

/** Throws if name or description is missing or too long. */
export function buildSkillMd(skill: SkillInput): string {
  const name = skill.name.trim();
  const description = skill.description.trim();
  if (!name) throw new MessageError('Skill name is required.');
  if (!description) throw new MessageError('Skill description is required.');
  const tooLong = lengthRefusal(name, description);
  if (tooLong) throw tooLong;

  // The skill's own fields win over `name` and `description` in the front matter, so neither key
  // is written twice. Sorting makes the output independent of insertion order.
  const others = Object.entries(skill.frontmatter ?? {})
    .filter(([key]) => key !== 'name' && key !== 'description')
    .sort(([a], [b]) => a.localeCompare(b));
  const lines = [
    formatYamlLine('name', name),
    formatYamlLine('description', description),
    ...others.map(([key, value]) => formatYamlLine(key, value)),
  ];
  // A body without a line feed at its start gets an empty line before it, which `parseSkillMd`
  // takes off again.
  const body = skill.body.replace(/^\r?\n/, '');
  return `---\n${lines.join('\n')}\n---\n${body.startsWith('\n') ? '' : '\n'}${body}`;
}
