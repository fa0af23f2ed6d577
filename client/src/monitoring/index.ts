export {
  type ClientErrorReporter,
  createClientErrorReporter,
  type ErrorSink,
  type ErrorTags,
} from './errorReporter';
export { sanitizeJsonValue, sanitizeUtf16ForJson } from './jsonText';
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
export {
  containsSecret,
  createStreamingRedactor,
  redactSecrets,
  redactSecretsAfter,
  type StreamingRedactor,
} from './secretValues';
