export { projectMessages } from './projectMessages';
export {
  IDLE_TIMEOUT_MS,
  runThreadSubscription,
  type ThreadSubscriptionOptions,
} from './threadSubscription';
