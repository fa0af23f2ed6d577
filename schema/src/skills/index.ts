// Written by "npm run index -w schema": run it after adding a name.

export {
  type AccountItem,
  AccountItemSchema,
  type AgentSkill,
  type AgentSkillCatalogEntry,
  AgentSkillCatalogEntrySchema,
  AgentSkillSchema,
  type AgentSkillSource,
  AgentSkillSourceSchema,
  type AvailabilityKind,
  AvailabilityKindSchema,
  CreateAgentSkillInput,
  type SpaceAvailability,
  SpaceAvailabilitySchema,
  UpdateAgentSkillInput,
} from './skill';
export {
  type SkillPlaybook,
  SkillPlaybookSchema,
  type TaughtSkill,
  TaughtSkillSchema,
  type TaughtSkillStatus,
  TaughtSkillStatusSchema,
  type TeachRecording,
  type TeachRecordingEvent,
  TeachRecordingEventSchema,
  TeachRecordingSchema,
  type TeachSnapshot,
  TeachSnapshotSchema,
} from './taughtSkill';
