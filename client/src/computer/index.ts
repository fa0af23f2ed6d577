export { COMPUTER_LIFECYCLE_TIMEOUT_MS } from './lifecycle';
export {
  type ComputerUpdateAction,
  type ComputerUpdateStage,
  type ComputerUpdates,
  type ComputerUpdatesSnapshot,
  computerUpdateNeedsAttention,
  computerUpdateStages,
  createComputerUpdates,
} from './updateJobs';
