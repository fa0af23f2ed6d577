import type { AgentSkillCatalogEntry } from '@wemblix/schema/skills';

/** The display name of a skill. Only built-in names have translations. */
export const skillDisplayName = (
  { name, source }: Pick<AgentSkillCatalogEntry, 'name' | 'source'>,
  translate: (text: string) => string,
): string => (source === 'builtin' ? translate(name) : name);
