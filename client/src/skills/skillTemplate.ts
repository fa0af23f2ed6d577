/*
 * Builds the starter text of a skill, translated at each call and ending in a newline.
 */
import { t } from '@wemblix/i18n';

export const skillTemplate = (): string =>
  [
    '---',
    'name: my-skill',
    `description: ${t('What this skill does and when the agent should use it.')}`,
    '---',
    '',
    t('Steps the agent should follow.'),
    '',
  ].join('\n');
