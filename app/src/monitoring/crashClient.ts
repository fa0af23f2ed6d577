import * as Sentry from '@sentry/react-native';
import {
  cancelResponseBody,
  isRetryableError,
  requestDeadline,
  withAbort,
} from '@wemblix/client/server';

// The only module that imports the crash-reporting library, which is large: import it dynamically.

type LibraryOptions = Parameters<typeof Sentry.init>[0];
type Transport = ReturnType<NonNullable<LibraryOptions['transport']>>;
type Breadcrumb = Parameters<typeof Sentry.addBreadcrumb>[0];
export type CrashEvent = Parameters<NonNullable<LibraryOptions['beforeSend']>>[0];

interface CrashBuild {
  release?: string;
  dist?: string;
}

interface CrashClientOptions extends CrashBuild {
  dsn: string;
  environment?: string;
  send(url: string, init: RequestInit): Promise<Response>;
  /** Sanitizes an event; returning null drops it. */
  beforeSend(event: CrashEvent, error: unknown): CrashEvent | null;
  beforeBreadcrumb(breadcrumb: object): object | null;
}

/** Includes the build if the error occurred in a different one. */
interface CrashContext extends CrashBuild {
  tags: Record<string, string>;
  /** The mechanism that caught an unhandled error. */
  unhandled?: string;
}

export type CrashClient = ReturnType<typeof startCrashClient>;

/** A hanging report would delay the start of the next client. */
const SEND_TIMEOUT_MS = 8000;

/** The only default integrations that stay enabled. */
const KEPT_INTEGRATIONS = [
  'ReactNativeErrorHandlers',
  'GlobalHandlers',
  'NativeLinkedErrors',
  'LinkedErrors',
  'Dedupe',
  'InboundFilters',
  'EventFilters',
  'Release',
  'ReactNativeInfo',
  'RewriteFrames',
  'SdkInfo',
  'EventOrigin',
];

export function startCrashClient(options: CrashClientOptions) {
  const { dsn, environment, release, dist, send, beforeSend, beforeBreadcrumb } = options;
  Sentry.init({
    dsn,
    environment,
    release,
    dist,
    transport: ({ url }) =>
      createTransport((body, signal) => send(url, { method: 'POST', body, signal })),
    beforeBreadcrumb: (breadcrumb) => beforeBreadcrumb(breadcrumb) as Breadcrumb | null,
    beforeSend: (event, { originalException, data }) =>
      beforeSend({ ...event, ...(data as CrashBuild | undefined) }, originalException),
    integrations: (defaults) => [
      ...defaults.filter(({ name }) => KEPT_INTEGRATIONS.includes(name)),
      Sentry.breadcrumbsIntegration({ console: false, sentry: false }),
    ],
    // The native SDK would report crashes without the sanitizing done here. The Android app doesn't
    // contain it (`exclude` in package.json).
    enableNative: false,
    enableNativeCrashHandling: false,
    enableNativeNagger: false,
    sendDefaultPii: false,
    sendClientReports: false,
    enableLogs: false,
    enableAutoSessionTracking: false,
    enableAutoPerformanceTracing: false,
    attachScreenshot: false,
    attachViewHierarchy: false,
  });
  return {
    setTag: (name: string, value: string) => Sentry.setTag(name, value),
    setUser: (id: string | undefined) => Sentry.setUser(id ? { id, ip_address: null } : null),
    addBreadcrumb: (breadcrumb: Breadcrumb) => Sentry.addBreadcrumb(breadcrumb),
    capture(error: unknown, { tags, unhandled, ...build }: CrashContext) {
      Sentry.captureException(error, {
        captureContext: unhandled ? { tags, level: 'fatal' } : { tags },
        mechanism: unhandled ? { type: unhandled, handled: false } : undefined,
        data: build,
      });
    },
    /** Resolves to true if all captured events have arrived. */
    flush: () => Sentry.flush(),
    close: () => Sentry.close(),
  };
}

/**
 * Sends reports with `post`, so that they pass a gateway like any other request. The library's own
 * transport also treats reports as sent that never arrived.
 */
function createTransport(
  post: (body: string, signal: AbortSignal) => Promise<Response>,
): Transport {
  const pending = new Set<Promise<void>>();
  let hasFailed = false;
  return {
    async send([header, items]) {
      const lines = [header, ...items.flat()].map((part) => JSON.stringify(part));
      const { signal, dispose } = requestDeadline(SEND_TIMEOUT_MS, 'Request timed out');
      const task = withAbort(post(lines.join('\n'), signal), signal).then(
        (response) => {
          void cancelResponseBody(response);
          if (!response.ok && isRetryableError(response)) hasFailed = true;
        },
        () => {
          hasFailed = true;
        },
      );
      pending.add(task);
      await task;
      dispose();
      pending.delete(task);
      return {};
    },
    async flush() {
      await Promise.all(pending);
      const isDelivered = !hasFailed;
      hasFailed = false;
      return isDelivered;
    },
  };
}
