import { type Fields, fieldsOf, jsonFields } from '../state/fields';

/** A model provider's error response, as far as it can be parsed from a run's error text. */
export interface ProviderError {
  status: number | undefined;
  message: string;
  /** Message, details and codes, one per line so that no phrase matches across two of them. */
  words: string;
  /** "Your OpenAI", or "Your model provider" if the response doesn't name it. */
  provider: string;
  param: unknown;
  code: unknown;
  metadata: Fields;
}

const STATUS_PREFIX = /^(?:[^\n\r():]{0,60} API error \((\d{3})\):\s+|(\d{3})(?:\s*:\s*|\s+))/;
const PROVIDERS = [
  ['Your OpenRouter', /\bopenrouter(?:\b|_)/i],
  ['Your OpenAI', /\bopenai(?:\b|_)/i],
  ['Your Anthropic', /\banthropic(?:\b|_)/i],
] as const;

const isFilled = (fields: Fields) => Object.keys(fields).length > 0;
const textForm = (value: unknown) =>
  typeof value === 'object' || value === undefined ? '' : String(value);

export function httpStatus(value: unknown): number | undefined {
  const status = Number(value);
  return Number.isInteger(status) && status >= 100 && status <= 599 ? status : undefined;
}

/** Some reports wrap the error in an `error` field, others are the error itself. */
export function reportedError(report: Fields): Fields {
  const error = fieldsOf(report.error);
  return isFilled(error) ? error : report;
}

/** Unwraps nested errors: gateways embed the provider's error, sometimes as a JSON string. */
function errorObject(report: Fields): Fields {
  const error = reportedError(report);
  const inner = fieldsOf(jsonFields(textForm(error.message)).error);
  return isFilled(inner) ? inner : error;
}

/** Parses the time at which a limit resets. Returns undefined if it is past or invalid. */
export function resetTime(date: string, now: number): number | undefined {
  const time = Date.parse(date);
  // Some engines parse February 30 as March 2.
  const isReal = time > now && new Date(time).toISOString().startsWith(date.slice(0, 10));
  return isReal ? time : undefined;
}

export function readProviderError(text: string): ProviderError {
  const [prefix = '', ...digits] = STATUS_PREFIX.exec(text) ?? [];
  const body = text.slice(prefix.length);
  const report = jsonFields(body);
  const error = errorObject(report);
  const message = typeof error.message === 'string' ? error.message : body;
  const metadata = error.metadata ?? report.metadata;
  const words = [
    message,
    JSON.stringify(metadata),
    JSON.stringify(error.details),
    ...[error.type, error.code, error.status, error.param].map(textForm),
  ].join('\n');
  return {
    status:
      [...digits, report.status, report.code, error.code, error.httpCode]
        .map(httpStatus)
        .find((status) => status !== undefined) ??
      (/^AccessDeniedException\b/.test(text) ? 403 : undefined),
    message,
    words,
    provider: PROVIDERS.find(([, name]) => name.test(words))?.[0] ?? 'Your model provider',
    param: error.param,
    code: error.code,
    metadata: fieldsOf(metadata),
  };
}
