import { sanitizedError } from '@wemblix/client/monitoring';
import { truncatePlainText } from '@wemblix/client/text';

/** Device access for monitoring, injected since it starts before all other modules. */
export interface MonitoringDevice {
  store: { get(name: string): string | null; set(name: string, value: string): void };
  application: { id: string | null; version: string | null; build: string | null };
  /** Origin of the stored server, or null if unknown. */
  storedServer(): string | null;
}

// Error reporting must never throw.
export function attempt<Result>(task: () => Result): Result | null {
  try {
    return task();
  } catch {
    return null;
  }
}

/** Returns the parsed record, or an empty object if it is missing or too long. */
export const readRecord = (device: MonitoringDevice, name: string, maxLength: number) => {
  const text = device.store.get(name);
  return Object(text && text.length <= maxLength ? JSON.parse(text) : null);
};

/** The fatal error to report at the next start. */
const STARTUP_ERROR_RECORD = 'wemblet.startup-error';
const STARTUP_ERROR_MAX_LENGTH = 8192;

/** Release name in crash reports. */
export function releaseOf({ application: { id, version, build } }: MonitoringDevice) {
  return id && version && build ? { release: `${id}@${version}+${build}`, dist: build } : {};
}

export function saveStartupError(error: unknown, device: MonitoringDevice): void {
  attempt(() => {
    const server = device.storedServer();
    if (!server) return;
    const { name, message, stack } = sanitizedError(error);
    const record = {
      server,
      ...releaseOf(device),
      name: truncatePlainText(name, 128),
      message: truncatePlainText(message, 1024),
      stack: stack && truncatePlainText(stack, 4096),
    };
    const excess = JSON.stringify(record).length - STARTUP_ERROR_MAX_LENGTH;
    if (excess > 0 && record.stack)
      record.stack = truncatePlainText(record.stack, Math.max(0, record.stack.length - excess));
    const text = JSON.stringify(record);
    if (text.length <= STARTUP_ERROR_MAX_LENGTH) device.store.set(STARTUP_ERROR_RECORD, text);
  });
}

export interface SavedStartupError {
  error: Error;
  /** The build in which the error occurred. */
  release?: string;
  dist?: string;
}

export const readStartupError = (device: MonitoringDevice): SavedStartupError | null =>
  attempt(() => {
    const record = readRecord(device, STARTUP_ERROR_RECORD, STARTUP_ERROR_MAX_LENGTH);
    const { server, release, dist, name, message, stack } = record;
    if (!server || server !== device.storedServer()) return null;
    if (typeof name !== 'string' || typeof message !== 'string') return null;
    const error = Object.assign(new Error(message), { name });
    error.stack = typeof stack === 'string' ? stack : undefined;
    return {
      error: sanitizedError(error),
      release: typeof release === 'string' ? release : undefined,
      dist: typeof dist === 'string' ? dist : undefined,
    };
  });

export function clearStartupError(device: MonitoringDevice): void {
  attempt(() => {
    if (device.store.get(STARTUP_ERROR_RECORD)) device.store.set(STARTUP_ERROR_RECORD, '');
  });
}
