export {
  type ClientErrorReporter,
  createClientErrorReporter,
  type ErrorSink,
  type ErrorTags,
} from './errorReporter';
export {
  isMonitoringUserId,
  nativeMonitoringDsn,
  sanitizedError,
  sanitizeMonitoringBreadcrumb,
  sanitizeMonitoringEvent,
  scrubMonitoringText,
  stripMonitoringUrl,
} from './monitoringEvents';
export { redactBindings, redactSensitiveText } from './redaction';
