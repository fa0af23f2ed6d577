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

// Errors are told to the server in use, and only if it asks for them by handing out a key. Until it
// has answered, the first ones wait. A change of server or session starts all over, and whatever an
// earlier start still has under way sees by the generation that it is over.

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
/** What the last configuration was made for. */
let key: string | undefined;
let isConfigured = false;
let underWay: Promise<void> | undefined;
let reading = new AbortController();
let screen = 'other';
/** The error that ends or ended the app, until it has arrived. */
let pending: HeldError | undefined;
/** Wakes a flush that waits for a client. */
let settleConfiguration = () => {};

type Send = (url: string, init: RequestInit) => Promise<Response>;

/** Reports an error; `operation` says what the app was doing. */
export function reportMobileError(error: unknown, operation: string, tags?: ErrorTags): void {
  if (operation === 'rpc.transport' && isConnectionFailure(error)) return;
  reporter.capture(error, operation, tags);
}

/** Tells later reports which screen was open. */
export function setMobileMonitoringScreen(name = 'other'): void {
  screen = name;
  client?.setTag('screen', name);
  client?.addBreadcrumb({ type: 'navigation', category: 'navigation', data: { to: name } });
}

/** True while a client stands ready; its own handlers then hear of every uncaught error. */
export const isMonitoringOn = (): boolean => client !== null;

/** Takes up what the last launch could not report. */
export function beginMonitoring(ownDevice: MonitoringDevice): void {
  device = ownDevice;
  const saved = readStartupError(device);
  if (saved) pending = { ...saved, isFromPreviousLaunch: true };
}

/** Keeps the error that ends the app, unless an earlier one still waits to be reported. */
export function holdStartupError(error: unknown): void {
  if (pending) return;
  pending = { error, isFromPreviousLaunch: false };
  if (device) saveStartupError(error, device);
}

function forgetStartupError() {
  pending = undefined;
  if (device) clearStartupError(device);
}

/** Resolves when the held error has arrived, or after two seconds; it is then kept for later. */
export async function flushStartupError(): Promise<void> {
  const flush = async () => {
    if (!client && !isConfigured)
      await new Promise<void>((resolve) => {
        settleConfiguration = resolve;
      });
    const [sender, started] = [client, generation];
    if ((await sender?.flush()) && sender === client && started === generation)
      forgetStartupError();
  };
  const patience = requestDeadline(FLUSH_TIMEOUT_MS, 'The report took too long');
  await withAbort(flush(), patience.signal).catch(() => {});
  patience.dispose();
}

/** Turns monitoring off, with all that waits to be reported. */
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
 * Has errors reported to a server, if it wants them. Its answer is read with the given headers and
 * sent for by `send`, which also takes the reports there. Never fails.
 */
export function configureMobileMonitoring(
  serverAddress: string,
  headers: Readonly<Record<string, string>> = {},
  send: Send = networkFetch,
): Promise<void> {
  if (device) startUpdateErrorWindow(device, serverAddress);
  const next = JSON.stringify([serverAddress, headers]);
  if (next === key && (underWay || isConfigured)) return underWay ?? Promise.resolve();

  // The first configuration of a launch knows no headers yet; what it collected is still wanted.
  const isContinued = [undefined, next, JSON.stringify([serverAddress, {}])].includes(key);
  if (!isContinued) forgetStartupError();
  // Reports wait for the next client from here on.
  if (!isContinued || client) reporter.reset();
  reading.abort();
  reading = new AbortController();
  key = next;
  isConfigured = false;
  generation += 1;
  client?.setUser(undefined);

  const started = generation;
  const task = Promise.resolve(underWay)
    .then(() => configure(started, serverAddress, headers, send))
    .catch(() => {})
    .then(() => {
      if (underWay === task) underWay = undefined;
    });
  underWay = task;
  return task;
}

async function configure(
  started: number,
  serverAddress: string,
  headers: Readonly<Record<string, string>>,
  send: Send,
) {
  const isOver = () => generation !== started;
  const { signal } = reading;
  await closing;
  if (isOver()) return;
  const previous = client;
  client = null;
  await previous?.close();
  if (isOver()) return;

  const { dsn, environment, userId } = await readConfiguration(
    serverAddress,
    headers,
    send,
    signal,
  );
  const library = dsn && (await import('./crashClient'));
  if (isOver()) return;
  if (!library) {
    isConfigured = true;
    reporter.install(null);
    forgetStartupError();
    settleConfiguration();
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
      if (isOver() || (event.level !== 'fatal' && isAbandonedRequest(error))) return null;
      const tags = { ...event.tags, 'mobile.platform': 'android' };
      const isOfSomebodyElse = event.tags?.['startup.previous_launch'] === 'true';
      return sanitizeMonitoringEvent({ ...event, tags }, isOfSomebodyElse ? undefined : user);
    },
  });
  client = current;
  isConfigured = true;
  current.setTag('surface', 'mobile');
  current.setTag('screen', screen);
  current.setTag('mobile.platform', 'android');
  current.setUser(user);
  reporter.install((error, operation, tags) => {
    if (!isOver()) current.capture(error, { tags: { ...tags, operation, surface: 'mobile' } });
  });
  if (pending) {
    const { error, isFromPreviousLaunch, ...build } = pending;
    const tags = isFromPreviousLaunch ? PREVIOUS_LAUNCH_TAGS : STARTUP_TAGS;
    current.capture(error, { tags, unhandled: 'onerror', ...build });
  }
  settleConfiguration();
  if (pending) await flushStartupError();
  if (device && !isOver())
    await reportUpdateError(current, PREVIOUS_LAUNCH_TAGS, device, serverAddress, signal);
}

/** What a server answers that wants no reports. */
interface Configuration {
  dsn?: string;
  environment?: string;
  userId?: string;
}

/** Fails unless the server has answered. */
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
