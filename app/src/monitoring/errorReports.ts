import {
  createClientErrorReporter,
  type ErrorTags,
  isMonitoringUserId,
  nativeMonitoringDsn,
  sanitizeMonitoringBreadcrumb,
  sanitizeMonitoringEvent,
} from '@wemblix/client/monitoring';
import {
  cancelResponseBody,
  isAbandonedRequest,
  isConnectionFailure,
  readBoundedJsonResponse,
  requestDeadline,
  withAbort,
} from '@wemblix/client/server';

import { networkFetch } from '../platform/networkFetch';
import type { CrashClient } from './crashClient';
import {
  clearStartupError,
  type MonitoringDevice,
  readStartupError,
  releaseOf,
  type SavedStartupError,
  saveStartupError,
} from './startupRecords';
import { reportUpdateError, startUpdateErrorWindow } from './updateErrors';

// Errors are reported to the current server, if its configuration contains a key. Until that has
// loaded, the first errors are queued. A change of server or session starts over; pending work of
// an earlier start detects this by comparing `generation`.

const CONFIGURATION_TIMEOUT_MS = 8000;
const MAX_CONFIGURATION_BYTES = 65_536;
const FLUSH_TIMEOUT_MS = 2000;

const STARTUP_TAGS = { operation: 'mobile.startup', surface: 'mobile' };
const PREVIOUS_LAUNCH_TAGS = { ...STARTUP_TAGS, 'startup.previous_launch': 'true' };
interface HeldError extends Omit<SavedStartupError, 'error'> {
  error: unknown;
  isFromPreviousLaunch: boolean;
}

const reporter = createClientErrorReporter();
let device: MonitoringDevice | undefined;
let client: CrashClient | null = null;
let closing: Promise<unknown> = Promise.resolve();
let generation = 0;
/** Server and headers of the last configuration. */
let key: string | undefined;
let isConfigured = false;
let configuring: Promise<void> | undefined;
let reading = new AbortController();
let screen = 'other';
/** The error that terminates or has terminated the app, until its report has arrived. */
let pending: HeldError | undefined;
/** Resumes a flush that waits for a client. */
let notifyConfigured = () => {};

type Send = (url: string, init: RequestInit) => Promise<Response>;

/** Reports an error. `operation` names what the app was doing. */
export function reportMobileError(error: unknown, operation: string, tags?: ErrorTags): void {
  if (operation === 'rpc.transport' && isConnectionFailure(error)) return;
  reporter.capture(error, operation, tags);
}

export function setMobileMonitoringScreen(name = 'other'): void {
  screen = name;
  client?.setTag('screen', name);
  client?.addBreadcrumb({ type: 'navigation', category: 'navigation', data: { to: name } });
}

/** True while a client is running, whose own handlers catch all uncaught errors. */
export const isMonitoringOn = (): boolean => client !== null;

/** Loads the fatal error of the last launch. */
export function beginMonitoring(ownDevice: MonitoringDevice): void {
  device = ownDevice;
  const saved = readStartupError(device);
  if (saved) pending = { ...saved, isFromPreviousLaunch: true };
}

/** Stores the error that terminates the app, unless an earlier one is still unreported. */
export function holdStartupError(error: unknown): void {
  if (pending) return;
  pending = { error, isFromPreviousLaunch: false };
  if (device) saveStartupError(error, device);
}

function forgetStartupError() {
  pending = undefined;
  if (device) clearStartupError(device);
}

/** Resolves when the fatal error has been reported, or after two seconds; it stays stored then. */
export async function flushStartupError(): Promise<void> {
  const flush = async () => {
    if (!client && !isConfigured)
      await new Promise<void>((resolve) => {
        notifyConfigured = resolve;
      });
    const [sender, started] = [client, generation];
    if ((await sender?.flush()) && sender === client && started === generation)
      forgetStartupError();
  };
  const patience = requestDeadline(FLUSH_TIMEOUT_MS, 'The report took too long');
  await withAbort(flush(), patience.signal).catch(() => {});
  patience.dispose();
}

/** Stops monitoring and deletes all unsent reports. */
export function resetMobileMonitoring(): void {
  generation += 1;
  reading.abort();
  key = undefined;
  isConfigured = false;
  reporter.reset();
  forgetStartupError();
  client?.setUser(undefined);
  closing = Promise.all([closing, client?.close()]).catch(() => {});
  client = null;
}

/**
 * Starts reporting errors to a server, if it accepts them. `headers` are sent with the request for
 * its configuration, and `send` is used for all requests. Never rejects.
 */
export function configureMobileMonitoring(
  serverAddress: string,
  headers: Readonly<Record<string, string>> = {},
  send: Send = networkFetch,
): Promise<void> {
  if (device) startUpdateErrorWindow(device, serverAddress);
  const next = JSON.stringify([serverAddress, headers]);
  if (next === key && (configuring || isConfigured)) return configuring ?? Promise.resolve();

  // The first configuration of a launch has no headers yet; errors queued since then are kept.
  const isContinued = [undefined, next, JSON.stringify([serverAddress, {}])].includes(key);
  if (!isContinued) forgetStartupError();
  // Queues new reports for the next client.
  if (!isContinued || client) reporter.reset();
  reading.abort();
  reading = new AbortController();
  key = next;
  isConfigured = false;
  generation += 1;
  client?.setUser(undefined);

  const started = generation;
  const task = Promise.resolve(configuring)
    .then(() => configure(started, serverAddress, headers, send))
    .catch(() => {})
    .then(() => {
      if (configuring === task) configuring = undefined;
    });
  configuring = task;
  return task;
}

async function configure(
  started: number,
  serverAddress: string,
  headers: Readonly<Record<string, string>>,
  send: Send,
) {
  const isStale = () => generation !== started;
  const { signal } = reading;
  await closing;
  if (isStale()) return;
  const previous = client;
  client = null;
  await previous?.close();
  if (isStale()) return;

  const { dsn, environment, userId } = await readConfiguration(
    serverAddress,
    headers,
    send,
    signal,
  );
  const library = dsn && (await import('./crashClient'));
  if (isStale()) return;
  if (!library) {
    isConfigured = true;
    reporter.install(null);
    forgetStartupError();
    notifyConfigured();
    return;
  }

  const user = isMonitoringUserId(userId) ? userId : undefined;
  const current = library.startCrashClient({
    dsn: nativeMonitoringDsn(serverAddress, dsn, 'mobile'),
    environment,
    ...(device && releaseOf(device)),
    send,
    beforeBreadcrumb: sanitizeMonitoringBreadcrumb,
    beforeSend(event, error) {
      if (isStale() || (event.level !== 'fatal' && isAbandonedRequest(error))) return null;
      const tags = { ...event.tags, 'mobile.platform': 'android' };
      const isFromPreviousLaunch = event.tags?.['startup.previous_launch'] === 'true';
      return sanitizeMonitoringEvent({ ...event, tags }, isFromPreviousLaunch ? undefined : user);
    },
  });
  client = current;
  isConfigured = true;
  current.setTag('surface', 'mobile');
  current.setTag('screen', screen);
  current.setTag('mobile.platform', 'android');
  current.setUser(user);
  reporter.install((error, operation, tags) => {
    if (!isStale()) current.capture(error, { tags: { ...tags, operation, surface: 'mobile' } });
  });
  if (pending) {
    const { error, isFromPreviousLaunch, ...build } = pending;
    const tags = isFromPreviousLaunch ? PREVIOUS_LAUNCH_TAGS : STARTUP_TAGS;
    current.capture(error, { tags, unhandled: 'onerror', ...build });
  }
  notifyConfigured();
  if (pending) await flushStartupError();
  if (device && !isStale())
    await reportUpdateError(current, PREVIOUS_LAUNCH_TAGS, device, serverAddress, signal);
}

/** All fields are missing if the server accepts no reports. */
interface Configuration {
  dsn?: string;
  environment?: string;
  userId?: string;
}

/** Rejects unless the server responds successfully. */
async function readConfiguration(
  serverAddress: string,
  headers: Readonly<Record<string, string>>,
  send: Send,
  parent: AbortSignal,
): Promise<Configuration> {
  const limit = requestDeadline(CONFIGURATION_TIMEOUT_MS, 'Request timed out', parent);
  try {
    const { signal } = limit;
    const response = await send(`${serverAddress}/api/monitoring/config`, { headers, signal });
    if (!response.ok) {
      void cancelResponseBody(response);
      throw new Error(`Monitoring is not available (${response.status})`);
    }
    const body = await readBoundedJsonResponse(response, MAX_CONFIGURATION_BYTES, signal);
    const textOf = (value: unknown) => (value && typeof value === 'string' ? value : undefined);
    const { dsn, environment, userId } = Object(body);
    return { dsn: textOf(dsn), environment: textOf(environment), userId: textOf(userId) };
  } finally {
    limit.dispose();
  }
}
