import { parseSkillMd } from '@wemblix/client/skills';
import { type CreationAttempts, createOnce } from '@wemblix/client/spaces';
import type { AgentSkill, AgentSkillCatalogEntry } from '@wemblix/schema/skills';

import type { rpc } from '../server/procedureCall';

/**
 * Saves what is written on one screen. The server makes a new skill of each creation, so when an answer
 * was lost, the list tells whether it has arrived; from then on that skill is changed.
 */
export function createSkillSaver(call: typeof rpc, openedId?: string) {
  const attempts: CreationAttempts = {};
  let skillId = openedId;
  return async (content: string): Promise<AgentSkill> => {
    if (!skillId) {
      const written = parseSkillMd(content);
      const made = await createOnce<AgentSkillCatalogEntry, AgentSkill>(attempts, {
        // Bots write skills too, and theirs must not be taken for this one.
        name: 'name' in written ? written.name : undefined,
        list: async () =>
          (await call('agentSkills/list')).filter(({ source }) => source === 'user'),
        create: () => call('agentSkills/create', { content }),
      });
      skillId = made.id;
      if ('content' in made && made.content === content) return made;
    }
    // The document may have changed since the try that has arrived.
    return call('agentSkills/update', { skillId, content });
  };
}
