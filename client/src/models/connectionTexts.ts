/*
 * Supplies the texts for invalid limits and found models, and refuses unacceptable input before it
 * is sent. `requireAcceptable` reports a problem only by throwing, so callers need error handling
 * around it.
 */
import { t } from '@wemblix/i18n';
import {
  MAX_MODEL_CONTEXT_WINDOW,
  MAX_MODEL_MAX_TOKENS,
  type ModelConnectInput,
  ModelConnectInputSchema,
} from '@wemblix/schema/models';
import * as v from 'valibot';
import type { ModelConnectRequestResult } from './connectionForm';

type InvalidField = Extract<ModelConnectRequestResult, { status: 'invalid' }>['field'];

export function invalidFieldText(field: InvalidField): string {
  switch (field) {
    case 'maxTokens':
      return t('Enter a whole number from 1 to {max} for maximum output tokens.', {
        max: MAX_MODEL_MAX_TOKENS,
      });
    case 'maxImagesPerPrompt':
      return t('Enter a whole number from 1 to 1000 for the image limit.');
    case 'contextWindow':
      return t('Enter a whole number from 1 to {max} for the context limit.', {
        max: MAX_MODEL_CONTEXT_WINDOW,
      });
  }
}

export function foundModelsText(count: number): string {
  // Zero is not an error: the server answered, and the name can be typed by hand.
  if (count === 0) return t('Server found. Enter a model name.');
  return count === 1 ? t('Found {count} model.', { count }) : t('Found {count} models.', { count });
}

/** Validates the input locally, since the server's error has no details. */
export function requireAcceptable(input: ModelConnectInput): void {
  // These are selected, not typed. Connections may contain new values of a newer server.
  const typed = { ...input, apiProtocol: undefined, thinkingLevel: undefined };
  const { issues } = v.safeParse(ModelConnectInputSchema, typed);
  // Only a `raw_check` issue provides its message. If there are just other issues, `find` returns
  // undefined and the error has an empty message.
  if (issues) throw new Error(issues.find(({ type }) => type === 'raw_check')?.message);
}
