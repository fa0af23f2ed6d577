export {
  type ComputerUpdateAction,
  type ComputerUpdateStage,
  type ComputerUpdates,
  type ComputerUpdatesSnapshot,
  computerUpdateNeedsAttention,
  computerUpdateStages,
  createComputerUpdates,
} from './updateJobs';
