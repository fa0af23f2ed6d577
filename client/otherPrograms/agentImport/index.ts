export { type AgentImportArchive, openAgentImportArchive } from './archive';
export { AgentImportArchiveError } from './archiveError';
export { AGENT_IMPORT_ARCHIVE_LIMITS, safeArchivePath } from './archiveFiles';
export {
  hasAgentImportSecrets,
  isAgentImportSecretFile,
  prepareAgentImportFiles,
  readAgentImportConfig,
  stripAgentImportSecrets,
} from './configFiles';
export { looksLikeCredential } from './credentialCheck';
export { parseDotEnv } from './dotEnv';
export { agentImportFolder, isAgentHome, isAgentImportCandidate } from './folderChoice';
export { bundledSkillNames } from './hermes';
export {
  AGENT_IMPORT_NOT_FOUND,
  combineImportedInstructions,
  IMPORTED_INSTRUCTION_HEADINGS,
  parseAgentImport,
  readAgentImportFolder,
  resolveAgentImportNames,
} from './importPlan';
export { AGENT_IMPORT_PROMPT } from './importPrompt';
export { agentImportSkillFiles, agentImportUpload, chooseAgentImportFiles } from './importUpload';
export { mcpServerImportable } from './mcpServers';
export { AGENT_IMPORT_PROVIDER_KEYS, normalizeImportProvider } from './providers';
