// Written by "npm run index -w schema": run it after adding a name.

export { adsWorkspace } from './ads';
export { appContract, type ProcedureInput, type ProcedureName, type ProcedureReply } from './appContract';
export { type ThreadTargetInput } from './replies';
export { OrganizationDashboardSchema, OrganizationListSchema, type OrganizationDashboard, type OrganizationList } from './spaces';
export { type MentionTarget, type ThreadSendInput, type ThreadSendResult, type ThreadSendWithRoutinesInput } from './thread';
