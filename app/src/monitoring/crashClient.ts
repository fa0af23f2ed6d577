import * as Sentry from '@sentry/react-native';
import {
  cancelResponseBody,
  isRetryableError,
  requestDeadline,
  withAbort,
} from '@wemblix/client/server';

// The one place that knows the crash-reporting library. It is large: load it when it is wanted.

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
  /** The event as it may leave the device; null keeps it here. */
  beforeSend(event: CrashEvent, error: unknown): CrashEvent | null;
  beforeBreadcrumb(breadcrumb: object): object | null;
}

/** Names the build if the error happened in another one. */
interface CrashContext extends CrashBuild {
  tags: Record<string, string>;
  /** Set for an error that nobody caught, after what caught it in the end. */
  unhandled?: string;
}

export type CrashClient = ReturnType<typeof startCrashClient>;

/** A report that hangs would hold up the client that comes after this one. */
const SEND_TIMEOUT_MS = 8000;

/** What is left on of all that the library records by itself. */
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
    // Its native half reports crashes by itself, past everything that is taken out of them here.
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
    /** True when all that was captured has arrived. */
    flush: () => Sentry.flush(),
    close: () => Sentry.close(),
  };
}

/**
 * Sends reports like any request of the app: through whatever gateway stands before the server. The
 * library's own transport also takes a report for sent that never arrived.
 */
function createTransport(
  post: (body: string, signal: AbortSignal) => Promise<Response>,
): Transport {
  const underWay = new Set<Promise<void>>();
  let isLost = false;
  return {
    async send([header, items]) {
      const lines = [header, ...items.flat()].map((part) => JSON.stringify(part));
      const { signal, dispose } = requestDeadline(SEND_TIMEOUT_MS, 'Request timed out');
      const task = withAbort(post(lines.join('\n'), signal), signal).then(
        (response) => {
          void cancelResponseBody(response);
          if (!response.ok && isRetryableError(response)) isLost = true;
        },
        () => {
          isLost = true;
        },
      );
      underWay.add(task);
      await task;
      dispose();
      underWay.delete(task);
      return {};
    },
    async flush() {
      await Promise.all(underWay);
      const hasArrived = !isLost;
      isLost = false;
      return hasArrived;
    },
  };
}
