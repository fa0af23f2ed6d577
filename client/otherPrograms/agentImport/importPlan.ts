/*
 * Turns an uploaded folder or a single document into an import plan. parseAgentImport first tries
 * the upload as one document, then as an agent's home, whose detected source selects the parser.
 * Both ways end in planOf, which marks possible credentials and makes names unique within the
 * plan. resolveAgentImportNames can run again on a finished plan with the names used in a space,
 * because it starts from item.path and skill.title and not from its earlier results.
 * combineImportedInstructions joins the instruction texts into one.
 */
import type {
  AgentImportFile,
  AgentImportInstruction,
  AgentImportInstructionRole,
  AgentImportPlan,
  AgentImportSource,
} from '@wemblix/schema/bots';
import { MessageError } from '@wemblix/schema/shared';
import { withLineFeeds } from '../../src/text/lineBreaks';
import { isAgentDocument, parseAgentDocument } from './agentDocument';
import type { SecretsOption } from './configFiles';
import { looksLikeCredential } from './credentialCheck';
import { isAgentText } from './folderChoice';
import { freeName, renameSkillMd } from './freeNames';
import { parseHermes } from './hermes';
import { baseName } from './homePaths';
import type { ImportedParts } from './importedParts';
import { prepareUploadedFolder } from './importUpload';
import { parseOpenClaw } from './openClaw';
import type { SkillFiles } from './skillItems';

export const AGENT_IMPORT_NOT_FOUND = 'No OpenClaw, Hermes or agent document found.';

export const IMPORTED_INSTRUCTION_HEADINGS: Readonly<Record<AgentImportInstructionRole, string>> = {
  persona: 'Persona',
  working: 'Working instructions',
};

/**
 * Paths relative to the home that decide for Hermes. SOUL.md isn't listed because OpenClaw homes
 * have one too.
 */
const HERMES_FILES = [
  'memories/MEMORY.md',
  'memories/USER.md',
  'HERMES.md',
  '.hermes.md',
  'config.yaml',
];

/**
 * Hermes is tested first because the fallback is broad: any Markdown file that was selected counts
 * as OpenClaw. A home with only SOUL.md is therefore Hermes if its folder is called .hermes, and
 * OpenClaw otherwise.
 */
function detectSource(
  files: ReadonlyMap<string, string>,
  root: string,
): Exclude<AgentImportSource, 'document'> | undefined {
  if (root === '.hermes' || HERMES_FILES.some((path) => files.has(path))) return 'hermes';
  return Array.from(files.keys()).some((path) => path.endsWith('.md')) ? 'openclaw' : undefined;
}

/** Returns the agent's files and their source, or undefined if no agent is found. */
export function readAgentImportFolder(
  uploaded: readonly AgentImportFile[],
  options: SecretsOption,
) {
  const { root, files } = prepareUploadedFolder(uploaded, options);
  const source = detectSource(files, root);
  return source && { source, root, files };
}

/**
 * Sets containsKey only on items that look like they hold a credential. Other items are returned
 * unchanged and lack the property altogether.
 */
const withKeyMark = <T extends { content: string; title: string; description?: string }>(
  item: T,
): T =>
  [item.content, item.title, item.description ?? ''].some(looksLikeCredential)
    ? { ...item, containsKey: true }
    : item;

/**
 * Passes empty lists of taken names, so only duplicates within the plan are renamed here. The
 * model, servers, routines and API keys stay empty because ImportedParts doesn't carry them.
 */
const planOf = (source: AgentImportSource, parts: ImportedParts): AgentImportPlan =>
  resolveAgentImportNames(
    {
      source,
      ...parts,
      instructions: parts.instructions.map(withKeyMark),
      memory: parts.memory.map(withKeyMark),
      skills: parts.skills.map(withKeyMark),
      model: null,
      mcpServers: [],
      routines: [],
      apiKeys: [],
    },
    { spaceMemoryPaths: [], skillNames: [] },
  );

/** The text of a single uploaded document, if it is not a file of an agent's home. */
function singleDocument(files: readonly AgentImportFile[]): string | undefined {
  // More than one file is always treated as a folder.
  const [file, ...others] = files;
  if (!file || others.length) return undefined;
  const parts = file.path.split('/');
  // Tests each tail of the path, because the user may have picked a file from deep inside a home.
  // For x/MEMORY.md these are "x/MEMORY.md" and "MEMORY.md", and the second one matches.
  const isHomeFile = parts.some((_, index) => isAgentText(parts.slice(index).join('/')));
  return !isHomeFile && isAgentDocument(file.content) ? file.content : undefined;
}

export function parseAgentImport(
  uploaded: readonly AgentImportFile[],
  skillFiles: SkillFiles = {},
): AgentImportPlan | { error: MessageError } {
  // Has to come before the folder, since a single Markdown file could otherwise be taken for an
  // OpenClaw home. The comparison with undefined keeps an empty string distinct from no document.
  const document = singleDocument(uploaded);
  if (document !== undefined) return planOf('document', parseAgentDocument(document));

  const folder = readAgentImportFolder(uploaded, { includeSecrets: false });
  if (folder) {
    const files = Array.from(folder.files, ([path, content]) => ({ path, content }));
    const parts =
      folder.source === 'hermes'
        ? parseHermes(files, skillFiles)
        : parseOpenClaw(files, folder.root, skillFiles);
    // A recognized folder without any usable item gets the same error as an unknown one. Skipped
    // parts alone don't make a plan.
    if (parts.instructions.length || parts.memory.length || parts.skills.length)
      return planOf(folder.source, parts);
  }
  return { error: new MessageError(AGENT_IMPORT_NOT_FOUND) };
}

/** Renames items whose names are already used in the space or within the plan. */
export function resolveAgentImportNames(
  plan: AgentImportPlan,
  { spaceMemoryPaths, skillNames }: { spaceMemoryPaths: string[]; skillNames: string[] },
): AgentImportPlan {
  // Compared in lower case, so MEMORY.md collides with memory.md. The same set is passed for each
  // item, so that later items also avoid the names given to earlier ones.
  const takenPaths = new Set(spaceMemoryPaths.map((path) => path.toLowerCase()));
  const takenSkills = new Set(skillNames.map((name) => name.trim().toLowerCase()));
  return {
    ...plan,
    memory: plan.memory.map((item) => ({
      ...item,
      spacePath: freeName(item.path, takenPaths, '.md'),
    })),
    skills: plan.skills.map((skill) => {
      // Starts from the title, not from skill.name, which may already carry a number from an
      // earlier run.
      const name = freeName(skill.title, takenSkills);
      // The name is also written in the text of SKILL.md, so both have to change together. A skill
      // that keeps its name keeps its text untouched.
      return name === skill.name
        ? skill
        : { ...skill, name, content: renameSkillMd(skill.content, name) };
    }),
  };
}

/** Removes a leading heading that repeats the file name. */
function instructionText({ title, content }: AgentImportInstruction): string {
  const text = withLineFeeds(content).trim();
  const [line = ''] = text.split('\n', 1);
  // Only a first-level heading counts, and text may follow the name: "# AGENTS.md - rules" is
  // removed for AGENTS.md, while "## AGENTS.md" stays.
  const repeatsName = /^#\s/.test(line) && line.slice(1).trimStart().startsWith(baseName(title));
  return repeatsName ? text.slice(line.length).trim() : text;
}

export function combineImportedInstructions(items: readonly AgentImportInstruction[]): string {
  // Items without a role count as working instructions. Texts that are empty after trimming are
  // dropped, so they leave no blank paragraphs.
  const textOf = (role: AgentImportInstructionRole) =>
    items
      .filter((item) => (item.role ?? 'working') === role)
      .map(instructionText)
      .filter(Boolean)
      .join('\n\n');
  const persona = textOf('persona');
  const working = textOf('working');
  // Headings are only needed to tell two roles apart. With one role its text is returned alone,
  // and with none the result is "".
  if (!persona || !working) return persona || working;
  const headings = IMPORTED_INSTRUCTION_HEADINGS;
  return [`# ${headings.persona}`, persona, `# ${headings.working}`, working].join('\n\n');
}
