import type { AgentImportMemory, AgentImportSkill } from '@wemblix/schema/bots';
import { BOT_NAME_MAX_LENGTH } from '@wemblix/schema/bots';
import { MessageError } from '@wemblix/schema/shared';
import { buildSkillMd } from '../skills/skillDocument';
import { type DocumentSection, documentSections, subsections } from './documentSections';
import { freeName } from './freeNames';
import { type ImportedParts, instructionItem, memoryItem } from './importedParts';
import { type SkippedPart, skillItem } from './skillItems';

// Any assistant can be imported from a document that it writes for `AGENT_IMPORT_PROMPT`.

const MAX_SLUG_LENGTH = 60;
const MEMORY_FILE = 'MEMORY.md';

const textOf = (lines: readonly string[]): string => lines.join('\n').trim();
const markdown = (lines: readonly string[]): string => {
  const text = textOf(lines);
  return text && `${text}\n`;
};

const slug = (text: string): string =>
  text
    .toLowerCase()
    .replace(/[^\p{L}\p{N}]+/gu, '-')
    .replace(/^-|-$/g, '')
    .slice(0, MAX_SLUG_LENGTH) || 'note';

/** Whether the text has at least one section other than the name. */
export function isAgentDocument(text: string): boolean {
  const sections = documentSections(text);
  return ['instructions', 'memory', 'skills'].some((key) => sections.has(key));
}

function memoryItems({ lines }: DocumentSection): AgentImportMemory[] {
  const taken = new Set<string>();
  return subsections(lines).flatMap(({ heading, lines: content }) => {
    const text = markdown(content);
    if (!text) return [];
    const path = freeName(heading ? `${slug(heading)}.md` : MEMORY_FILE, taken, '.md');
    return heading
      ? [memoryItem(path, heading, path, `# ${heading}\n\n${text}`)]
      : [memoryItem(path, path, path, text)];
  });
}

/** Converts a section to SKILL.md. Its first line is the skill's description. */
function skillDocument(name: string, lines: readonly string[]): string | undefined {
  const [first = '', ...body] = markdown(lines).split('\n');
  const description = first.replace(/^\s*[*_]*description[*_]*\s*:\s*/i, '');
  try {
    return `${buildSkillMd({ name, description, body: textOf(body) })}\n`;
  } catch (error) {
    if (error instanceof MessageError) return undefined;
    throw error;
  }
}

function skillDocuments(section: DocumentSection) {
  const skills: AgentImportSkill[] = [];
  const skipped: SkippedPart[] = [];
  const taken = new Set<string>();
  for (const { heading, lines } of subsections(section.lines)) {
    if (!heading) continue;
    const content = skillDocument(heading, lines);
    const skill = content && skillItem(`skills:${freeName(slug(heading), taken)}`, content);
    if (skill) skills.push(skill);
    else skipped.push({ path: `${section.heading}/${heading}`, reason: 'invalid_skill' });
  }
  return { skills, skipped };
}

export function parseAgentDocument(text: string): ImportedParts {
  const sections = documentSections(text);
  const [name = ''] = textOf(sections.get('name')?.lines ?? []).split('\n', 1);
  const instructions = sections.get('instructions');
  const memory = sections.get('memory');
  const skills = sections.get('skills');
  const instructionText = markdown(instructions?.lines ?? []);
  return {
    suggestedName: name.trim().slice(0, BOT_NAME_MAX_LENGTH),
    suggestedDescription: '',
    instructions:
      instructions && instructionText
        ? [instructionItem(instructions.heading, instructionText, { role: 'working' })]
        : [],
    memory: memory ? memoryItems(memory) : [],
    ...(skills ? skillDocuments(skills) : { skills: [], skipped: [] }),
  };
}
