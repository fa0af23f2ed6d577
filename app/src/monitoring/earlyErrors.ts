import {
  beginMonitoring,
  flushStartupError,
  holdStartupError,
  isMonitoringOn,
  reportMobileError,
} from './errorReports';
import type { MonitoringDevice } from './startupRecords';

let isInstalled = false;

/**
 * Handles uncaught errors until a crash client is running. A fatal error is stored first. Then the
 * default handler, which terminates the app, runs once the report has arrived or after two seconds.
 */
export function installMobileEarlyErrorReporting(device: MonitoringDevice): void {
  if (isInstalled) return;
  isInstalled = true;
  beginMonitoring(device);

  const next = ErrorUtils.getGlobalHandler();
  let isEnding = false;
  ErrorUtils.setGlobalHandler((error, isFatal) => {
    if (isMonitoringOn()) return next(error, isFatal);
    if (!isFatal) {
      reportMobileError(error, 'react.render');
      return next(error, isFatal);
    }
    if (isEnding) return;
    isEnding = true;
    holdStartupError(error);
    void flushStartupError().then(() => next(error, isFatal));
  });
}
