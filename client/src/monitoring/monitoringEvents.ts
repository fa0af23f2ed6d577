/*
 * Builds sanitized copies of events, breadcrumbs and errors, and leaves the objects it is given
 * unchanged. Free text goes through `redactSensitiveText`. Breadcrumbs are rebuilt from lists of
 * allowed categories and fields, whereas an event keeps the fields that `sanitizeMonitoringEvent`
 * doesn't name. That function also applies the breadcrumb sanitizer to each breadcrumb of the
 * event. `sanitizedError` works on its own and follows the chain of causes.
 */
import { type Fields, isRecord } from '../state/fields';
import { truncatePlainText } from '../text/cutText';
import { redactSensitiveText } from './redaction';

// Removes user data from error reports before they leave the device.

const recordsOf = (value: unknown): Fields[] =>
  Array.isArray(value) ? value.filter(isRecord) : [];

/** Users are identified by a hash only. */
export const isMonitoringUserId = (value: unknown): value is string =>
  typeof value === 'string' && /^[\da-f]{64}$/.test(value);

export const scrubMonitoringText = redactSensitiveText;

/** Removes query and fragment, and redacts the rest. */
export const stripMonitoringUrl = (address: string): string =>
  scrubMonitoringText(address.split(/[?#]/, 1)[0] ?? '');

/** Routes reports through the app's own server, with the public key of the given DSN. */
export function nativeMonitoringDsn(serverAddress: string, dsn: string, surface: string): string {
  // Starts from the server address, so that its protocol, host, port and base path are kept. Only
  // the user name is taken from the DSN.
  const url = new URL(serverAddress);
  url.username = new URL(dsn).username;
  url.password = '';
  url.search = '';
  url.hash = '';
  // The trailing slash is cut to avoid a double one: `/app/` and `/app` both give
  // `/app/api/monitoring/native/...`, and the root `/` gives `/api/monitoring/native/...`.
  url.pathname = `${url.pathname.replace(/\/$/, '')}/api/monitoring/native/${surface}/0`;
  return url.href;
}

/**
 * Counts the outermost error too: five errors of a chain are copied, and the sixth becomes
 * `[Truncated cause]`.
 */
const MAX_CAUSES = 5;
const MAX_DEPTH = 5;

/**
 * Copies the error into a plain `Error` that has the original's name, and calls itself for the
 * cause. `seen` holds the errors on the way from the outermost one, so callers leave it out.
 */
export function sanitizedError(
  error: unknown,
  scrub: (text: string) => string = scrubMonitoringText,
  seen: readonly unknown[] = [],
): Error {
  // Other thrown values can have any content, so only a string is used, after scrubbing.
  if (!(error instanceof Error))
    return new Error(typeof error === 'string' ? scrub(error) : 'Unknown failure');
  // The first check ends circular chains, the second one long chains.
  if (seen.includes(error) || seen.length >= MAX_CAUSES) return new Error('[Truncated cause]');

  const { code, meta } = error as { code?: unknown; meta?: unknown };
  const sanitized: Error & { code?: string; meta?: unknown } = new Error(scrub(error.message));
  sanitized.name = scrub(error.name);
  // Overwrites the stack that the new error got here, which would point to this function.
  sanitized.stack = error.stack && scrub(error.stack);
  if (typeof code === 'string') sanitized.code = scrub(code);
  if (isRecord(meta)) sanitized.meta = scrubbedValue(meta, scrub);
  if (error.cause !== undefined)
    sanitized.cause = sanitizedError(error.cause, scrub, [...seen, error]);
  return sanitized;
}

/**
 * Copies nested data up to `MAX_DEPTH`. Strings are scrubbed before the depth is checked, so a
 * string at the limit is still kept, while an object or array there becomes `[Truncated]`. The
 * limit also ends circular data.
 */
function scrubbedValue(value: unknown, scrub: (text: string) => string, depth = 0): unknown {
  if (typeof value === 'string') return scrub(value);
  if (typeof value !== 'object' || value === null) return value;
  if (depth >= MAX_DEPTH) return '[Truncated]';
  const scrubbed = (part: unknown) => scrubbedValue(part, scrub, depth + 1);
  if (Array.isArray(value)) return value.map(scrubbed);
  // Only the values are scrubbed. The names stay as they are.
  return Object.fromEntries(Object.entries(value).map(([name, part]) => [name, scrubbed(part)]));
}

const HTTP_CATEGORIES = ['http', 'xhr', 'fetch'];
const OTHER_CATEGORIES = [
  'navigation',
  'app.lifecycle',
  'ui.lifecycle',
  'device.event',
  'device.orientation',
  'network.event',
  'system',
];
const LEVELS = ['fatal', 'error', 'warning', 'info', 'debug', 'log'];
const DEVICE_FACTS = [
  'screen',
  'state',
  'action',
  'from',
  'to',
  'level',
  'charging',
  'plugged',
  'position',
  'orientation',
  'type',
];

/** Keeps only allowed fields. Returns null for an unknown category. */
export function sanitizeMonitoringBreadcrumb(breadcrumb: unknown): Fields | null {
  if (!isRecord(breadcrumb)) return null;
  const { category, type, level, timestamp, data } = breadcrumb;
  const isHttp = HTTP_CATEGORIES.includes(category as string);
  if (!isHttp && !OTHER_CATEGORIES.includes(category as string)) return null;
  // Text dates are converted from milliseconds to seconds, while numbers are taken to be in
  // seconds already. An invalid date gives NaN, which the `Number.isFinite` check below leaves
  // out.
  const time = typeof timestamp === 'string' ? Date.parse(timestamp) / 1000 : timestamp;
  // Request data and device data have different allowed fields, so the category decides which
  // filter is used.
  const facts = isRecord(data) ? (isHttp ? requestFacts(data) : deviceFacts(data)) : {};
  return {
    category,
    ...(isText(type, /^[a-z]{1,20}$/) && { type }),
    ...(LEVELS.includes(level as string) && { level }),
    ...(Number.isFinite(time) && { timestamp: time }),
    ...(Object.keys(facts).length > 0 && { data: facts }),
  };
}

const isText = (value: unknown, pattern: RegExp): value is string =>
  typeof value === 'string' && pattern.test(value);

/**
 * A field with an unexpected type or form is left out, and the others are still kept.
 */
const requestFacts = ({ method, status_code, url }: Fields): Fields => ({
  ...(isText(method, /^[A-Z]{1,10}$/) && { method }),
  ...(Number.isInteger(status_code) && { status_code }),
  ...(typeof url === 'string' && { url: anonymousPath(url) }),
});

/**
 * The name must be listed and the value must be simple. Text can't contain spaces, which keeps out
 * sentences and full names.
 */
const deviceFacts = (data: Fields): Fields =>
  Object.fromEntries(
    Object.entries(data).filter(
      ([name, value]) =>
        DEVICE_FACTS.includes(name) &&
        (typeof value === 'boolean' || Number.isFinite(value) || isText(value, /^[\w.:-]{1,100}$/)),
    ),
  );

/** The path of a request to the app's server, with ids replaced. */
function anonymousPath(address: string): string {
  try {
    // The base is needed for relative addresses such as `/api/v1/pages`, which `URL` can't parse
    // alone. An absolute address ignores it. The host and query are dropped here, as only the path
    // is used.
    const { pathname } = new URL(address, 'https://server.invalid');
    // The name must be a whole segment: `/api/x` passes, `/apis/x` doesn't.
    if (!/^\/(?:api|rpc)(?:\/|$)/.test(pathname)) return '[external]';
    // A segment is kept if it starts with a letter and has no digits, or if it is a version like
    // `v1`. The pattern also accepts an empty segment, which keeps the leading slash.
    const segments = pathname
      .split('/')
      .map((segment) => (/^(?:[a-z][a-z_.-]{0,63}|v\d{1,2})?$/i.test(segment) ? segment : ':id'));
    return truncatePlainText(segments.join('/'), 200);
  } catch {
    return '[external]';
  }
}

const MAX_BREADCRUMBS = 100;

export function sanitizeMonitoringEvent<Event extends object>(
  event: Event,
  userId?: string,
): Event {
  // Takes out the fields that are dropped or rebuilt. `kept` may still contain `user`, which is
  // overwritten below because it comes later in the object.
  const { extra, server_name, request, breadcrumbs, message, exception, ...kept } = event as Fields;
  const user = isMonitoringUserId(userId) ? { id: userId, ip_address: null } : { ip_address: null };
  // Accepts a plain array as well as an object with `values`. The newest 100 are chosen before the
  // filter, so fewer may remain. The empty array makes `flatMap` skip a rejected breadcrumb.
  const crumbs = recordsOf(isRecord(breadcrumbs) ? breadcrumbs.values : breadcrumbs)
    .slice(-MAX_BREADCRUMBS)
    .flatMap((breadcrumb) => sanitizeMonitoringBreadcrumb(breadcrumb) ?? []);
  return {
    ...kept,
    user,
    ...(isRecord(request) && { request: sanitizedRequest(request) }),
    ...(crumbs.length > 0 && { breadcrumbs: crumbs }),
    ...(typeof message === 'string' && { message: scrubMonitoringText(message) }),
    ...(isRecord(exception) && {
      exception: { ...exception, values: recordsOf(exception.values).map(sanitizedException) },
    }),
  } as Event;
}

/**
 * The first four names are only there to keep these fields out of `request`.
 */
function sanitizedRequest({ headers, cookies, data, query_string, ...request }: Fields): Fields {
  const { url } = request;
  return typeof url === 'string' ? { ...request, url: stripMonitoringUrl(url) } : request;
}

const sanitizedException = (exception: Fields): Fields => {
  const { value, stacktrace } = exception;
  return {
    ...exception,
    ...(typeof value === 'string' && { value: scrubMonitoringText(value) }),
    ...(isRecord(stacktrace) && {
      stacktrace: { ...stacktrace, frames: recordsOf(stacktrace.frames).map(sanitizedFrame) },
    }),
  };
};

/**
 * `vars` is removed as a whole, since local variables can hold any user data.
 */
const sanitizedFrame = ({ vars, ...frame }: Fields): Fields => {
  const { filename, abs_path } = frame;
  return {
    ...frame,
    ...(typeof filename === 'string' && { filename: stripMonitoringUrl(filename) }),
    ...(typeof abs_path === 'string' && { abs_path: stripMonitoringUrl(abs_path) }),
  };
};
