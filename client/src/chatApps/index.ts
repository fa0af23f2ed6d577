export { messagingProviderLabel, messagingProviderName } from './providers';
