/*
 * Keeps the skills of an account in a map, starting with two samples. The text of a skill
 * determines its name and description: creating and changing parse the front matter first, so a
 * document that lacks either one is rejected before the map is touched. Looking up an unknown id
 * throws, while removing one does nothing.
 */
import { randomUUID } from 'node:crypto';
import { ORPCError } from '@orpc/server';
import { SAMPLE_TIME } from '@wemblix/client/testing';
import type { AgentSkill } from '@wemblix/schema/skills';
import { notFound } from './notFound';

const documentOf = (name: string, description: string, steps: string) =>
  `---\nname: ${name}\ndescription: ${description}\n---\n\n${steps}\n`;

/** Parses the front matter of a skill. */
function readDocument(content: string) {
  // The lazy match ends at the first closing `---`. Without front matter `head` is undefined, so
  // both fields are missing and the document is rejected.
  const [, head] = /^---\n(.*?)\n---(?:\n|$)/s.exec(content) ?? [];
  // The `m` flag limits the match to one line, so `name: newsletter` gives `newsletter`. A value
  // of spaces only is trimmed to nothing and counts as missing.
  const field = (name: string) => new RegExp(`^${name}: *(.+)$`, 'm').exec(head ?? '')?.[1]?.trim();
  const [name, description] = [field('name'), field('description')];
  if (!name || !description)
    throw new ORPCError('BAD_REQUEST', { message: 'SKILL.md needs a name and a description' });
  return { name, description, content };
}

const sample = (own: Partial<AgentSkill> & Pick<AgentSkill, 'id' | 'name' | 'description'>) => ({
  content: documentOf(own.name, own.description, 'Ask for the notes, then write.'),
  source: 'user' as const,
  readOnly: false,
  availability: { allSpaces: true, spaceIds: ['space-home'] },
  createdAt: SAMPLE_TIME,
  updatedAt: SAMPLE_TIME,
  ...own,
});

/** The skills of an account. */
export function createSkills() {
  const skills = new Map<string, AgentSkill>();
  const add = (skill: AgentSkill) => {
    skills.set(skill.id, skill);
    return skill;
  };
  const find = (id: string | undefined) => {
    const skill = skills.get(id ?? '');
    if (!skill) throw notFound('This skill is gone');
    return skill;
  };
  add(
    sample({
      id: 'skill-minutes',
      name: 'meeting-notes',
      description: 'Turns notes into the minutes of a meeting',
      source: 'builtin',
      readOnly: true,
    }),
  );
  add(
    sample({
      id: 'skill-newsletter',
      name: 'newsletter',
      description: 'Writes our monthly letter to guests',
      availability: { allSpaces: false, spaceIds: ['space-home'] },
    }),
  );

  return {
    list: () => [...skills.values()],
    find,
    create: (content: string, spaceId: string) =>
      add({
        ...sample({ id: randomUUID(), ...readDocument(content) }),
        availability: { allSpaces: true, spaceIds: [spaceId] },
      }),
    // `find` runs first, so an unknown id is reported even if the content is invalid too. Setting
    // an existing key keeps its place in the map, so the order of `list` doesn't change.
    change: (id: string, content: string) =>
      add({ ...find(id), ...readDocument(content), updatedAt: new Date().toISOString() }),
    remove: (id: string) => skills.delete(id),
  };
}
