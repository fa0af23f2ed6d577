/*
 * Builds the content of the details sheet for a failed run. `parseRunDiagnostic` reads the
 * technical part from the error text: it cuts off a leading status, parses the rest as JSON and
 * falls back to the plain text where that fails. The other functions work from the kind, period
 * and recovery already found for the run and choose the explanation and the button.
 */
import type { MessageKey, Translate } from '@wemblix/i18n';
import type { RunErrorKind } from '@wemblix/schema/routines';
import { type Fields, fieldsOf, jsonFields } from '../state/fields';
import { formatLocalDate } from '../text/localDates';
import { httpStatus, reportedError, resetTime } from './providerError';
import type { RunErrorRecovery } from './providerFinding';
import type { RunErrorSummary } from './runErrors';
import type { RunErrorPeriod } from './runErrorTexts';

// The details sheet of a failed run: what happened, in plain words, and what the provider reported.

export interface RunDiagnostic {
  status?: string;
  message: string;
  limit?: string;
  /** When the limit resets, as a localized date. */
  resets?: string;
}

/**
 * `now` decides whether a reset date is still ahead; the default is the current time.
 */
export function parseRunDiagnostic(details: string, locale: string, now = Date.now()) {
  const [prefix = '', digits] = /^\s*(\d{3})\s*:\s*/.exec(details) ?? [];
  const body = details.slice(prefix.length);
  const report = jsonFields(body);
  const error = reportedError(report);
  const metadata = fieldsOf(error.metadata ?? report.metadata);
  const message = (typeof error.message === 'string' ? error.message : body)
    .replace(/[{}[\]"“”]/g, '')
    .trim();

  // The first status present is used even if it is invalid: "700: nothing known" gives no status,
  // and later fields aren't tried. The limit is looked up in the error, then in the metadata, and
  // last in the message.
  const diagnostic: RunDiagnostic = {
    status: httpStatus(digits ?? report.status ?? report.code ?? error.code)?.toString(),
    message,
    limit: /\b(?:daily|weekly|monthly)\b/i
      .exec(String(error.limit ?? metadata.limit ?? message))?.[0]
      .toLowerCase(),
    resets: resetDate(announcedReset(error, metadata, message), locale, now),
  };
  return diagnostic;
}

/**
 * Seconds and fractions are optional, but an offset such as "+02:00" isn't accepted.
 */
const DATE = String.raw`\d{4}-\d\d-\d\d(?:T[\d:.]+)?Z?`;

/**
 * Fields take precedence over the message, where the date must directly follow "reset" or
 * "resets".
 */
const announcedReset = (error: Fields, metadata: Fields, message: string): unknown =>
  error.reset_at ??
  error.reset ??
  metadata.reset_at ??
  metadata.reset ??
  new RegExp(String.raw`\bresets?\s+(${DATE})`, 'i').exec(message)?.[1];

function resetDate(reset: unknown, locale: string, now: number): string | undefined {
  // The whole value must be a date, so numbers and words such as "soon" are dropped before
  // parsing.
  if (typeof reset !== 'string' || !new RegExp(`^${DATE}$`).test(reset)) return undefined;
  const time = resetTime(reset, now);
  const format = { dateStyle: 'medium', timeStyle: 'short' } as const;
  return time === undefined ? undefined : formatLocalDate(new Date(time), locale, format);
}

/**
 * Each table needs a text for every period, so a new period won't compile until its texts are
 * added.
 */
const KEY_LIMIT: Record<RunErrorPeriod, MessageKey> = {
  none: "This bot's reply stopped at its key's usage limit. Your own key has its own limits.",
  daily: "This bot's reply stopped at its key's daily limit. Your own key has its own limits.",
  weekly: "This bot's reply stopped at its key's weekly limit. Your own key has its own limits.",
  monthly: "This bot's reply stopped at its key's monthly limit. Your own key has its own limits.",
};
const PROVIDER_LIMIT: Record<RunErrorPeriod, MessageKey> = {
  none: "The bot couldn't reply because its provider's usage limit was reached.",
  daily: "The bot couldn't reply because its provider's daily limit was reached.",
  weekly: "The bot couldn't reply because its provider's weekly limit was reached.",
  monthly: "The bot couldn't reply because its provider's monthly limit was reached.",
};
/**
 * Kinds without an entry get the general sentence that points to the technical details.
 */
const CAUSES: Partial<Record<RunErrorKind, MessageKey>> = {
  rate: 'The provider received too many requests to answer this bot.',
  auth: 'The provider refused the key this bot used for its reply.',
  model: "The provider couldn't serve the model selected for this bot.",
};

export function runErrorWhatHappened(
  t: Translate,
  { kind, period = 'none' }: Pick<RunErrorSummary, 'kind' | 'period'>,
): string {
  if (kind === 'key') return t(KEY_LIMIT[period]);
  // Credit and spending limits share their texts, since both are limits of the provider's account
  // and not of one key.
  if (kind === 'credit' || kind === 'spending') return t(PROVIDER_LIMIT[period]);
  return t(
    (kind && CAUSES[kind]) ??
      "The bot couldn't finish its reply. Technical details includes the reported error.",
  );
}

/** The label of the recovery button; undefined if no button can help. */
export function runErrorActionLabel(
  t: Translate,
  kind: RunErrorKind | undefined,
  recovery: RunErrorRecovery | undefined,
): string | undefined {
  if (recovery === 'model') return t('Change model');
  // A rejected key can be replaced. A key at its limit, or no connection at all, calls for another
  // one.
  if (recovery === 'connection') return t(kind === 'auth' ? 'Replace key' : 'Add model');
  return undefined;
}

/**
 * True for an error without a kind as well.
 */
export const runErrorHasDiagnostics = ({ kind }: Pick<RunErrorSummary, 'kind'>): boolean =>
  kind !== 'run_cap';
