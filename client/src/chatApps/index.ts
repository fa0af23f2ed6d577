export { identityBots, isLinkUsed, type PendingLink } from './pendingLink';
export {
  INSTALLED_PROVIDER,
  type MessagingConnectOption,
  messagingConnectOptions,
  messagingProviderLabel,
  messagingProviderName,
} from './providers';
export {
  AUTOMATED_SENDER_MODES,
  ambientValue,
  DEFAULT_ROLLUP_HOURS,
  type ListenMode,
  listenMode,
  requireFewPolicies,
  roomAutomatedSenders,
  senderPolicy,
  withRollupHours,
  withSenderMode,
  withTypedHours,
} from './teamPolicy';
