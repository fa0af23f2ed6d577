/*
 * Checks the sanitizers for events, breadcrumbs and errors, the DSN for native reports, and the
 * queue of the error reporter. The inputs mix harmless fields with made-up user data. Most
 * expectations compare the whole result, so a field that starts to slip through fails the test.
 * The reporter test runs one reporter through its states in order: queueing, sending, refusing and
 * queueing again.
 */
import { createClientErrorReporter } from './errorReporter';
import {
  nativeMonitoringDsn,
  sanitizedError,
  sanitizeMonitoringBreadcrumb,
  sanitizeMonitoringEvent,
} from './monitoringEvents';

test('removes user data from an event', () => {
  const event = {
    level: 'error',
    message: 'token=abc',
    extra: { prompt: 'x' },
    server_name: 'phone',
    user: { email: 'ada@mail.example' },
    request: {
      url: 'https://a.example/x?key=1#y',
      headers: {},
      cookies: {},
      data: 'x',
      method: 'GET',
    },
    breadcrumbs: [{ category: 'console', message: 'x' }],
    exception: {
      values: [
        {
          type: 'Error',
          value: 'token=abc',
          stacktrace: { frames: [{ filename: '/home/ada/x.js?a=1', vars: { a: 1 }, lineno: 3 }] },
        },
      ],
    },
  };
  // 64 hex digits are the only form that `isMonitoringUserId` accepts.
  const hash = 'a'.repeat(64);
  // The console breadcrumb is dropped, and since no other is left, the `breadcrumbs` field is
  // missing too. The file name loses its query first and its user folder after that.
  expect(sanitizeMonitoringEvent(event, hash)).toEqual({
    level: 'error',
    message: 'token=[Redacted]',
    user: { id: hash, ip_address: null },
    request: { url: 'https://a.example/x', method: 'GET' },
    exception: {
      values: [
        {
          type: 'Error',
          value: 'token=[Redacted]',
          stacktrace: { frames: [{ filename: '/[user]/x.js', lineno: 3 }] },
        },
      ],
    },
  });
  expect(sanitizeMonitoringEvent(event, 'ada')).toMatchObject({ user: { ip_address: null } });
});

// `p4ge` contains a digit and so counts as an id, while `v1` is let through as a version. An
// address that can't be parsed gets the same result as a foreign path.
test.each([
  ['https://a.example/rpc/threads/get?x=1', '/rpc/threads/get'],
  ['/api/v1/pages/p4ge', '/api/v1/pages/:id'],
  ['https://a.example/private/page', '[external]'],
  ['https://[', '[external]'],
])('records the request %s as %s', (url, path) => {
  const breadcrumb = {
    category: 'fetch',
    data: { url, method: 'GET', status_code: 200, body: 'x' },
  };
  expect(sanitizeMonitoringBreadcrumb(breadcrumb)).toEqual({
    category: 'fetch',
    data: { url: path, method: 'GET', status_code: 200 },
  });
});

test('keeps only allowed fields of a breadcrumb', () => {
  // `loud` isn't a known level, and `Ada Lovelace` contains a space, which a device fact can't
  // have. The ISO time becomes 2 seconds.
  expect(
    sanitizeMonitoringBreadcrumb({
      category: 'navigation',
      type: 'navigation',
      level: 'loud',
      timestamp: '1970-01-01T00:00:02Z',
      message: 'Ada',
      data: { to: 'thread', from: 'Ada Lovelace', name: 'Ada', level: 3 },
    }),
  ).toEqual({
    category: 'navigation',
    type: 'navigation',
    timestamp: 2,
    data: { to: 'thread', level: 3 },
  });
  expect(sanitizeMonitoringBreadcrumb({ category: 'ui.input' })).toBeNull();
});

test('redacts an error and its causes, even if they are circular', () => {
  const inner: Error & { meta?: object } = new TypeError('passwd=x');
  // The value of `e` lies five levels below `meta`, which is where the copy is cut off.
  inner.meta = { list: ['token=abc'], a: { b: { c: { d: { e: { f: 1 } } } } } };
  const outer = new Error('outer', { cause: inner });
  inner.cause = outer;
  const { cause } = sanitizedError(outer) as { cause: Error & { meta: object } };
  expect(cause).toMatchObject({ name: 'TypeError', message: 'passwd=[Redacted]' });
  expect(cause.meta).toEqual({
    list: ['token=[Redacted]'],
    a: { b: { c: { d: { e: '[Truncated]' } } } },
  });
  // The chain leads back to `outer`, which is replaced when it is met for the second time.
  expect(cause.cause).toMatchObject({ message: '[Truncated cause]' });
  expect(sanitizedError({ token: 1 }).message).toBe('Unknown failure');
});

// The password, host, path, query and fragment of the DSN are all dropped.
test("sends reports to the current server with the DSN's public key", () => {
  expect(
    nativeMonitoringDsn('https://a.example:8443', 'https://K:p@b.example/7?x#y', 'mobile'),
  ).toBe('https://K@a.example:8443/api/monitoring/native/mobile/0');
});

test('queues the first twenty errors until a sink is installed', () => {
  const reporter = createClientErrorReporter();
  const sent: unknown[] = [];
  // Report 21 finds the queue full and is lost.
  for (let index = 1; index <= 21; index += 1) reporter.capture(index, 'start');
  // The sink throws after each report, which must not stop the rest of the queue or reach the
  // caller of `capture`.
  reporter.install((error) => {
    sent.push(error);
    throw new Error('broken');
  });
  reporter.capture(22, 'later');
  expect(sent).toEqual([...Array.from({ length: 20 }, (_, index) => index + 1), 22]);
  // After null, report 23 is discarded and not queued. Only `reset` makes the reporter queue
  // again.
  reporter.install(null);
  reporter.capture(23, 'refused');
  reporter.reset();
  reporter.capture(24, 'kept');
  reporter.install((error) => sent.push(error));
  expect(sent.at(-1)).toBe(24);
  expect(sent).not.toContain(23);
});
