import type { AgentImportFile, AgentImportInstructionRole } from '@wemblix/schema/bots';

// Well-known files, relative to the agent's home directory.

type InstructionFiles = readonly (readonly [path: string, AgentImportInstructionRole])[];

export const OPENCLAW_INSTRUCTION_FILES: InstructionFiles = [
  ['SOUL.md', 'persona'],
  ['AGENTS.md', 'working'],
];
export const OPENCLAW_MEMORY_FILES = ['MEMORY.md', 'USER.md'] as const;
/** Specific to the OpenClaw runtime, so they are not imported. */
export const OPENCLAW_RUNTIME_FILES = [
  'TOOLS.md',
  'HEARTBEAT.md',
  'BOOTSTRAP.md',
  'BOOT.md',
] as const;
export const OPENCLAW_IDENTITY_FILE = 'IDENTITY.md';

export const HERMES_INSTRUCTION_FILES: InstructionFiles = [
  ['SOUL.md', 'persona'],
  ['AGENTS.md', 'working'],
  ['HERMES.md', 'working'],
  ['.hermes.md', 'working'],
];
/** With their file names after the import. */
export const HERMES_MEMORY_FILES = [
  ['memories/MEMORY.md', 'MEMORY.md'],
  ['memories/USER.md', 'USER.md'],
] as const;
/** Lists the skills that are bundled with Hermes. */
export const BUNDLED_MANIFEST = 'skills/.bundled_manifest';

/** All files with a fixed path, except config files. */
export const AGENT_FILE_NAMES: ReadonlySet<string> = new Set([
  ...OPENCLAW_INSTRUCTION_FILES.map(([path]) => path),
  ...OPENCLAW_MEMORY_FILES,
  ...OPENCLAW_RUNTIME_FILES,
  OPENCLAW_IDENTITY_FILE,
  ...HERMES_INSTRUCTION_FILES.map(([path]) => path),
  ...HERMES_MEMORY_FILES.map(([path]) => path),
]);

/** Sessions, logs and credentials are never read. */
export const isPrivatePath = (path: string): boolean =>
  /^(?:sessions|logs|cron|credentials)\//.test(path);

export const isSkillPath = (path: string): boolean =>
  /^(?:\.agents\/)?skills\/(?:[^/]+\/){1,4}SKILL\.md$/.test(path);

export const skillFolder = (path: string): string => (path.split('/').at(-2) ?? '').toLowerCase();

export const isOpenClawDailyMemory = (path: string): boolean => /^memory\/[^/]+\.md$/.test(path);

export const baseName = (path: string): string => path.slice(path.lastIndexOf('/') + 1);

export const byPath = (a: { path: string }, b: { path: string }): number =>
  Number(a.path > b.path) - Number(a.path < b.path);

/** Maps paths to contents, without private files. */
export const fileMap = (files: readonly AgentImportFile[]): Map<string, string> =>
  new Map(
    files.filter(({ path }) => !isPrivatePath(path)).map(({ path, content }) => [path, content]),
  );
