import { normalizeRunError, type RunErrorSummary } from '@wemblix/client/runs';
import { runtimeText, type Translate, type TranslationParams } from '@wemblix/i18n';
import type { Run } from '@wemblix/schema/routines';

import { useI18n } from '../appearance/language';
import { useNow } from '../ui/useNow';

const PROVIDER_NAMES: Readonly<Record<string, string>> = {
  'Your OpenRouter': 'OpenRouter',
  'Your OpenAI': 'OpenAI',
  'Your Anthropic': 'Anthropic',
};

/**
 * Replaces the first words of a summary with the provider's name, and omits the reset date if it is
 * shown separately.
 */
const summaryWords =
  (t: Translate, withResetDate: boolean) =>
  (template: string, params?: TranslationParams): string => {
    if (template === '{summary} Resets {date}.' && !withResetDate)
      return String(params?.summary ?? '');
    if (template === 'Your model provider') return t('Model provider');
    return PROVIDER_NAMES[template] ?? t(runtimeText(template), params);
  };

/** Returns the time at which a run has ended, if the server has sent it. */
export const endOfRun = ({ completedAt }: Pick<Run, 'completedAt'>): number | undefined =>
  Date.parse(completedAt ?? '') || undefined;

interface RunErrorOptions {
  /** When the run has ended. By default, the error is new. */
  endedAt?: number;
  withResetDate?: boolean;
}

/** Returns a localized explanation of a run's error. Omits a reset date that has passed. */
export function useRunError(
  text: string | null | undefined,
  { endedAt, withResetDate = true }: RunErrorOptions = {},
): RunErrorSummary | undefined {
  const { t, locale } = useI18n();
  const now = useNow();
  return text
    ? normalizeRunError(text, summaryWords(t, withResetDate), locale, now, endedAt)
    : undefined;
}
