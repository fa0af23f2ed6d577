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
 * Hears of every uncaught error while there is no crash client yet to do so. One that ends the app
 * is stored first, and the system gets to end it once the report has arrived or two seconds are over.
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
