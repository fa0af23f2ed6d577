import { type CreationAttempts, createOnce } from '@wemblix/client/server';
import type { AgentSkill, AgentSkillCatalogEntry } from '@wemblix/schema/skills';

import type { rpc } from '../server/procedureCall';

/**
 * Creates a skill. After a lost response, identifies it by its content, which the list doesn't include.
 */
export const createSkill = (call: typeof rpc, content: string, attempts: CreationAttempts) =>
  createOnce<AgentSkillCatalogEntry | AgentSkill, AgentSkill>({
    attempts,
    async list() {
      const { before } = attempts;
      const skills = await call('agentSkills/list');
      if (!before) return skills;
      const added = skills.filter(({ id }) => !before.has(id));
      return Promise.all(added.map(({ id }) => call('agentSkills/get', { skillId: id })));
    },
    isAsked: (skill) => 'content' in skill && skill.content === content,
    create: () => call('agentSkills/create', { content }),
  });
