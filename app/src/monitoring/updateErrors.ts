import { requestDeadline, withAbort } from '@wemblix/client/server';
import { truncatePlainText } from '@wemblix/client/text';
import * as Updates from 'expo-updates';

import type { CrashClient } from './crashClient';
import { attempt, type MonitoringDevice, readRecord } from './startupRecords';

// If an update crashes before its JavaScript runs, the update service rolls it back and logs the
// error. Only builds of the diagnostic channel report these logs.

const CHANNEL = 'diagnostic';
const RECORD = 'wemblet.update-errors';
const RECORD_MAX_LENGTH = 1024;
const LOG_PERIOD_MS = 3_600_000;
const TIMEOUT_MS = 2000;
const MESSAGE_MAX_LENGTH = 8192;

/**
 * Limits which log entries are reported: a server must not receive errors from before it was used.
 */
interface UpdateErrorWindow {
  server: string;
  since: number;
  reportedThrough: number;
}

/** Returns the window for a server, creating it if needed. Null in other builds. */
export const startUpdateErrorWindow = (
  device: MonitoringDevice,
  serverAddress: string,
): UpdateErrorWindow | null =>
  attempt(() => {
    if (Updates.channel !== CHANNEL) return null;
    const { origin } = new URL(serverAddress);
    const known = attempt(() => readRecord(device, RECORD, RECORD_MAX_LENGTH));
    const { server, since, reportedThrough } = Object(known);
    if (server === origin && Number.isFinite(since) && Number.isFinite(reportedThrough))
      return { server, since, reportedThrough };
    const opened = { server: origin, since: Date.now(), reportedThrough: 0 };
    device.store.set(RECORD, JSON.stringify(opened));
    return opened;
  });

const markUpdateErrorReported = (
  reportedThrough: number,
  device: MonitoringDevice,
  window: UpdateErrorWindow,
) => attempt(() => device.store.set(RECORD, JSON.stringify({ ...window, reportedThrough })));

/** Reports the latest error that this server has not received yet. */
export async function reportUpdateError(
  client: CrashClient,
  tags: Record<string, string>,
  device: MonitoringDevice,
  serverAddress: string,
  parent: AbortSignal,
): Promise<void> {
  const window = startUpdateErrorWindow(device, serverAddress);
  if (!window) return;
  const { signal, dispose } = requestDeadline(TIMEOUT_MS, 'Request timed out', parent);
  try {
    const entries = await withAbort(Updates.readLogEntriesAsync(LOG_PERIOD_MS), signal);
    const [latest] = entries
      .filter(
        ({ code, level, timestamp }) =>
          code === Updates.UpdatesLogEntryCode.JS_RUNTIME_ERROR &&
          (level === 'error' || level === 'fatal') &&
          timestamp >= window.since &&
          timestamp > window.reportedThrough,
      )
      .sort((a, b) => b.timestamp - a.timestamp);
    if (!latest) return;
    const error = new Error(truncatePlainText(latest.message, MESSAGE_MAX_LENGTH));
    error.name = 'UpdateStartupError';
    client.capture(error, { tags, unhandled: 'update_recovery' });
    if (await withAbort(client.flush(), signal))
      markUpdateErrorReported(latest.timestamp, device, window);
  } finally {
    dispose();
  }
}
