import type { AgentSkillCatalogEntry } from '@wemblix/schema/skills';

/** The name under which a skill is shown. The built-in ones have names that can be translated. */
export const skillDisplayName = (
  { name, source }: Pick<AgentSkillCatalogEntry, 'name' | 'source'>,
  translate: (text: string) => string,
): string => (source === 'builtin' ? translate(name) : name);
