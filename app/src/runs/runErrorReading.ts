import { normalizeRunError, type RunErrorSummary } from '@wemblix/client/runs';
import { runAt } from '@wemblix/client/state';
import { runtimeText, type Translate, type TranslationParams } from '@wemblix/i18n';
import { useEffect, useState } from 'react';

import { useI18n } from '../appearance/language';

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

/** Returns a localized explanation of a run's error. Omits a reset date that has passed. */
export function useRunError(
  text: string | null | undefined,
  { withResetDate = true } = {},
): RunErrorSummary | undefined {
  const { t, locale } = useI18n();
  const [now, setNow] = useState(Date.now);
  const error = text
    ? normalizeRunError(text, summaryWords(t, withResetDate), locale, now)
    : undefined;
  const resetAt = error?.resetAt;
  useEffect(() => {
    if (resetAt === undefined) return;
    return runAt(resetAt, () => setNow(Math.max(Date.now(), resetAt)));
  }, [resetAt]);
  return error;
}
