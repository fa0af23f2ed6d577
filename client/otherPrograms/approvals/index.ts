export {
  type ActionFacts,
  applyJudgeDecision,
  approvalModeFromPreference,
  approvalPreferenceFromMode,
  batchActions,
  newSiteOutcome,
  planActionGate,
  repeatsDeniedAction,
  SITE_SENDING_TOOLS,
} from './approvalPolicy';
export {
  type ActionToJudge,
  type ApprovalDetail,
  decisiveActionApprovalRules,
  outboundSiteGate,
  resolveActionApproval,
  resolveActionApprovalDetail,
  resolveActionApprovalForTools,
  siteAlwaysAllowed,
  type ToolAction,
  watchToolRefusal,
} from './approvalRules';
export {
  connectorKindFromToolName,
  connectorReadRequiresApproval,
  connectorToolRequiresApproval,
  isOwnerStartedRun,
  toolRequiresApproval,
  toolRequiresExplicitApproval,
  toolResultTaintsRun,
  unattendedTriggerToolRequiresApproval,
} from './toolActions';
