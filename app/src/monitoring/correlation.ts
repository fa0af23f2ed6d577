import { newClientId } from '@wemblix/client/text';

/** Tags that match a report with the server's logs. */
export const CORRELATION_TAG_KEYS = [
  'request.id',
  'trace.id',
  'job.id',
  'run.id',
  'space.id',
  'thread.id',
  'bot.id',
  'computer.id',
  'routine.id',
  'skill.id',
  'connector.id',
] as const;
type CorrelationTags = Partial<Record<(typeof CORRELATION_TAG_KEYS)[number], string>>;

export function clientCorrelationHeaders() {
  const digits = () => newClientId().replaceAll('-', '');
  return {
    'x-request-id': newClientId(),
    traceparent: `00-${digits()}-${digits().slice(0, 16)}-01`,
  };
}

/** Returns the ids of a request as tags for a report. */
export function responseCorrelation(headers: Readonly<Record<string, string>>): CorrelationTags {
  const requestId = /^[\w-]{1,128}$/.exec(headers['x-request-id'] ?? '')?.[0];
  const trace = /^00-([\da-f]{32})-[\da-f]{16}-[\da-f]{2}$/.exec(headers.traceparent ?? '');
  return {
    ...(requestId && { 'request.id': requestId }),
    ...(trace && { 'trace.id': trace[1] }),
  };
}
