// Written by "npm run index -w schema": run it after adding a name.

export { AccountItemSchema, AgentSkillCatalogEntrySchema, AgentSkillSchema, AgentSkillSourceSchema, AvailabilityKindSchema, CreateAgentSkillInput, SpaceAvailabilitySchema, type AccountItem, type AgentSkill, type AgentSkillCatalogEntry, type AgentSkillSource, type AvailabilityKind, type SpaceAvailability, UpdateAgentSkillInput } from './skill';
export { SkillPlaybookSchema, TaughtSkillSchema, TaughtSkillStatusSchema, TeachRecordingEventSchema, TeachRecordingSchema, TeachSnapshotSchema, type SkillPlaybook, type TaughtSkill, type TaughtSkillStatus, type TeachRecording, type TeachRecordingEvent, type TeachSnapshot } from './taughtSkill';
