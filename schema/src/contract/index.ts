// Written by "npm run index -w schema": run it after adding a name.

export {
  appContract,
  type ProcedureInput,
  type ProcedureName,
  type ProcedureReply,
} from './appContract';
export type { ThreadTargetInput } from './replies';
export {
  type OrganizationDashboard,
  OrganizationDashboardSchema,
  type OrganizationList,
  OrganizationListSchema,
} from './spaces';
export type {
  MentionTarget,
  ThreadSendInput,
  ThreadSendResult,
  ThreadSendWithRoutinesInput,
} from './thread';
