import { runtimeText, type Translate } from '@wemblix/i18n';
import type { AgentSkillCatalogEntry } from '@wemblix/schema/skills';

/** The display name of a skill. Only built-in names have translations. */
export const skillDisplayName = (
  { name, source }: Pick<AgentSkillCatalogEntry, 'name' | 'source'>,
  translate: Translate,
): string => (source === 'builtin' ? translate(runtimeText(name)) : name);
