import type { AgentImportFile, AgentImportInstructionRole } from '@wemblix/schema/bots';

// The files of an agent's home, by their paths in it.

type InstructionFiles = readonly (readonly [path: string, AgentImportInstructionRole])[];

export const OPENCLAW_INSTRUCTION_FILES: InstructionFiles = [
  ['SOUL.md', 'persona'],
  ['AGENTS.md', 'working'],
];
export const OPENCLAW_MEMORY_FILES = ['MEMORY.md', 'USER.md'] as const;
/** They steer the runtime itself and mean nothing elsewhere. */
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
/** With the names that they take after the import. */
export const HERMES_MEMORY_FILES = [
  ['memories/MEMORY.md', 'MEMORY.md'],
  ['memories/USER.md', 'USER.md'],
] as const;
/** Lists the skills that ship with Hermes. */
export const BUNDLED_MANIFEST = 'skills/.bundled_manifest';

/** Every file of an agent that has a fixed path, except its settings. */
export const AGENT_FILE_NAMES: ReadonlySet<string> = new Set([
  ...OPENCLAW_INSTRUCTION_FILES.map(([path]) => path),
  ...OPENCLAW_MEMORY_FILES,
  ...OPENCLAW_RUNTIME_FILES,
  OPENCLAW_IDENTITY_FILE,
  ...HERMES_INSTRUCTION_FILES.map(([path]) => path),
  ...HERMES_MEMORY_FILES.map(([path]) => path),
]);

/** Sessions, logs and credentials of the old runtime are never read. */
export const isPrivatePath = (path: string): boolean =>
  /^(?:sessions|logs|cron|credentials)\//.test(path);

export const isSkillPath = (path: string): boolean =>
  /^(?:\.agents\/)?skills\/(?:[^/]+\/){1,4}SKILL\.md$/.test(path);

/** The folder that holds a SKILL.md, in lower case. */
export const skillFolder = (path: string): string => (path.split('/').at(-2) ?? '').toLowerCase();

/** Is it the memory of one day? */
export const isOpenClawDailyMemory = (path: string): boolean => /^memory\/[^/]+\.md$/.test(path);

export const baseName = (path: string): string => path.slice(path.lastIndexOf('/') + 1);

export const byPath = (a: { path: string }, b: { path: string }): number =>
  Number(a.path > b.path) - Number(a.path < b.path);

/** The files that an importer may see, by path. */
export const fileMap = (files: readonly AgentImportFile[]): Map<string, string> =>
  new Map(
    files.filter(({ path }) => !isPrivatePath(path)).map(({ path, content }) => [path, content]),
  );
