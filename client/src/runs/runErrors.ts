import { COMPUTER_RATE_LIMIT_ERROR } from '@wemblix/schema/routines';
import { fillMessage } from '@wemblix/schema/shared';
import * as v from 'valibot';
import { errorTemplate } from '../server/classifyError';
import { MODEL_IMAGE_INPUT_ERROR, MODEL_IMAGE_INPUT_UNKNOWN } from '../server/knownErrors';
import { fieldsOf, jsonFields } from '../state/fields';
import { readProviderError } from './providerError';
import { providerFinding, type RunErrorFinding, type RunErrorRecovery } from './providerFinding';
import {
  APPROVED_ACTION_NOT_RUN_ERROR,
  MANAGED_RUN_ERROR,
  MISSING_MODEL_RUN_ERROR,
  MISSING_TOOL_FINAL_RESPONSE_ERROR,
  MODEL_CONTEXT_TOO_SMALL_ERROR,
  MODEL_OUTPUT_CUT_ERROR,
  MODEL_REQUEST_LIMIT_ERROR,
  MODEL_REQUIRED_SEND_ERROR,
  MODEL_RUN_CAP_RUN_ERROR,
  VERBATIM_TOOL_RESULT_TOO_LARGE_ERROR,
} from './runErrorTexts';
import { STUCK_ANSWER_STOPPED, STUCK_QUEUED_STOPPED, STUCK_SCREEN_STOPPED } from './stuckWork';

// A failed run has one error text: either one of the server or the raw response of the model's
// provider. This module turns it into a user-facing summary and a way to recover.

export interface RunErrorSummary extends RunErrorFinding {
  details: string;
}

type Translate = (template: string, params?: Readonly<Record<string, string>>) => string;

/** Texts of the server that need no summary. */
const KNOWN_SENTENCES: Readonly<Record<string, Omit<RunErrorFinding, 'summary'>>> = {
  [MODEL_IMAGE_INPUT_ERROR]: { kind: 'model', recovery: 'model' },
  [MODEL_IMAGE_INPUT_UNKNOWN]: { kind: 'model', recovery: 'model' },
  [MISSING_TOOL_FINAL_RESPONSE_ERROR]: { kind: 'output' },
  [APPROVED_ACTION_NOT_RUN_ERROR]: { kind: 'output' },
  [MISSING_MODEL_RUN_ERROR]: { recovery: 'connection' },
  [COMPUTER_RATE_LIMIT_ERROR]: {},
  [STUCK_QUEUED_STOPPED]: {},
  [STUCK_ANSWER_STOPPED]: {},
  [STUCK_SCREEN_STOPPED]: {},
  [MODEL_OUTPUT_CUT_ERROR]: { kind: 'output', recovery: 'model' },
  [MODEL_RUN_CAP_RUN_ERROR]: { kind: 'run_cap' },
  [MODEL_CONTEXT_TOO_SMALL_ERROR]: { kind: 'context', recovery: 'model' },
  [MODEL_REQUEST_LIMIT_ERROR]: { kind: 'context', recovery: 'model' },
  [VERBATIM_TOOL_RESULT_TOO_LARGE_ERROR]: { kind: 'context', recovery: 'model' },
};

const ModelBackupSchema = v.object({
  provider: v.string(),
  modelId: v.string(),
  reason: v.string(),
  /** "skipped": not tried, since it could not serve this request. */
  status: v.picklist(['failed', 'skipped']),
});
export type ModelBackup = v.InferInput<typeof ModelBackupSchema>;

const ModelFallbackSchema = v.object({
  modelFallbackVersion: v.literal(1),
  primaryError: v.string(),
  backups: v.pipe(v.array(ModelBackupSchema), v.minLength(1)),
});

/** A run failed with its own model and then with each backup model. */
export interface ModelFallbackFailure {
  primaryError: string;
  backups: ModelBackup[];
}

export const modelFallbackFailure = (
  primaryError: string,
  backups: readonly ModelBackup[],
): string => JSON.stringify({ modelFallbackVersion: 1, primaryError, backups });

export function parseModelFallbackFailure(text: string): ModelFallbackFailure | undefined {
  const record = jsonFields(text.trim());
  if (!v.is(ModelFallbackSchema, record)) return undefined;
  return { primaryError: record.primaryError, backups: record.backups };
}

/**
 * `translate` receives English templates, and the provider name as one of them. Providers announce
 * resets relative to `endedAt`, the end of the run. A reset before `now` is omitted.
 */
export function normalizeRunError(
  details: string,
  translate: Translate = fillMessage,
  locale = 'en-US',
  now = Date.now(),
  endedAt = now,
): RunErrorSummary {
  const text = details.trim();
  if (Object.hasOwn(KNOWN_SENTENCES, text))
    return { summary: translate(text), details, ...KNOWN_SENTENCES[text] };

  const fallback = parseModelFallbackFailure(text);
  if (fallback) {
    const primary = normalizeRunError(fallback.primaryError, translate, locale, now, endedAt);
    return {
      ...primary,
      summary: translate(backupsTemplate(fallback), { summary: primary.summary }),
      details: [
        fallback.primaryError,
        ...fallback.backups.map(
          ({ provider, modelId, reason }) => `${provider} ${modelId}: ${reason}`,
        ),
      ].join('\n'),
    };
  }

  const error = readProviderError(text);
  const { resetAt, ...finding } = providerFinding(text, error, endedAt);
  const summary = translate(finding.summary, { provider: translate(error.provider) });
  if (resetAt === undefined || resetAt <= now) return { ...finding, summary, details };
  const date = resetDay(resetAt, locale);
  return {
    ...finding,
    resetAt,
    summary: translate('{summary} Resets {date}.', { summary, date }),
    details,
  };
}

/** Formatted in UTC, since providers reset limits on UTC days. */
export const resetDay = (resetAt: number, locale: string): string =>
  new Intl.DateTimeFormat(locale, { month: 'short', day: 'numeric', timeZone: 'UTC' }).format(
    resetAt,
  );

function backupsTemplate({ backups }: ModelFallbackFailure): string {
  const failed = backups.filter(({ status }) => status === 'failed').length;
  if (!failed) return '{summary} No backup model was usable for this request.';
  return failed === backups.length
    ? '{summary} Your backup models also failed.'
    : '{summary} Backup models failed or were unavailable for this request.';
}

/** The error shown to members who don't manage their models. Provider responses are hidden. */
export function managedRunError(text: string): string {
  if (!text.trim()) return text;
  const { summary, details, kind } = normalizeRunError(text);
  return kind === 'run_cap' || summary.trim() === details.trim() ? text : MANAGED_RUN_ERROR;
}

/** Members can't change managed models or keys. */
export const memberRunErrorRecovery = (
  recovery: RunErrorRecovery | undefined,
  { modelsManaged }: { modelsManaged?: boolean },
): RunErrorRecovery | undefined => (modelsManaged ? undefined : recovery);

/** Translates one of the server's own texts; returns any other text unchanged. */
export function runErrorNotice(
  text: string,
  now = Date.now(),
  translate: Translate = fillMessage,
  locale = 'en-US',
): string {
  const isOwnSentence = normalizeRunError(text, fillMessage, 'en-US', now).summary === text.trim();
  return isOwnSentence ? normalizeRunError(text, translate, locale, now).summary : text;
}

/** Whether the server asks for confirmation to send without images, which the model can't read. */
export function isImageInputConfirmation(error: unknown): boolean {
  const { status, data } = fieldsOf(error);
  return status === 409 && fieldsOf(data).reason === 'model_image_input_unsupported';
}

export const isModelRequiredSendError = (error: unknown): boolean =>
  errorTemplate(error).trim() === MODEL_REQUIRED_SEND_ERROR;
