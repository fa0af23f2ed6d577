/*
 * Converts the files of a Hermes home into the parts of an import: instructions, memory and
 * skills. Files are looked up by fixed paths, and those without text are left out. Skills that the
 * bundled manifest lists are moved from the imported ones to the skipped ones.
 */
import type { AgentImportFile } from '@wemblix/schema/bots';
import { withLineFeeds } from '../../src/text/lineBreaks';
import {
  BUNDLED_MANIFEST,
  byPath,
  fileMap,
  HERMES_INSTRUCTION_FILES,
  HERMES_MEMORY_FILES,
  skillFolder,
} from './homePaths';
import { type ImportedParts, instructionItem, memoryItem } from './importedParts';
import { type SkillFiles, skillItems } from './skillItems';
import { isHermesDefault } from './stockTemplates';

/** Parses the manifest of bundled skills, with one "name:hash" per line, to lowercase names. */
export const bundledSkillNames = (manifest: string): Set<string> =>
  new Set(
    manifest
      .split('\n')
      .map((line) => (line.split(':', 1)[0] as string).trim().toLowerCase())
      .filter(Boolean),
  );

/** Hermes separates the entries of a memory file with "§" lines. */
function hermesEntries(text: string): string {
  // Starts with an open group for the text before the first separator. The lines "a", "§", "§",
  // "b" give three groups; the empty one is dropped and "a\n\nb\n" remains.
  const entries: string[][] = [[]];
  for (const line of withLineFeeds(text).split('\n'))
    if (line.trim() === '§') entries.push([]);
    else entries.at(-1)?.push(line);
  const texts = entries.map((lines) => lines.join('\n').trim()).filter(Boolean);
  return texts.length ? `${texts.join('\n\n')}\n` : '';
}

export function parseHermes(
  list: readonly AgentImportFile[],
  skillFiles: SkillFiles = {},
): ImportedParts {
  const files = fileMap(list);
  const contentOf = (path: string) => files.get(path) ?? '';
  // Without a manifest this set is empty, so no skill counts as bundled.
  const shipped = bundledSkillNames(contentOf(BUNDLED_MANIFEST));
  const { skills, skipped } = skillItems(files, skillFiles);
  // Relies on ids that consist of "skills:" and the path; the prefix is cut by length without a
  // check.
  const pathOf = ({ id }: { id: string }) => id.slice('skills:'.length);
  // Either the skill's name or its folder is enough for a match. Both are compared in lowercase,
  // like the names from the manifest.
  const isShipped = (skill: { id: string; name: string }) =>
    shipped.has(skill.name.toLowerCase()) || shipped.has(skillFolder(pathOf(skill)));

  return {
    suggestedName: 'Hermes',
    suggestedDescription: '',
    instructions: HERMES_INSTRUCTION_FILES.filter(([path]) => contentOf(path).trim()).map(
      ([path, role]) =>
        instructionItem(path, contentOf(path), {
          role,
          stock: role === 'persona' && isHermesDefault(contentOf(path)),
        }),
    ),
    memory: HERMES_MEMORY_FILES.map(([path, name]) =>
      memoryItem(path, path, name, hermesEntries(contentOf(path))),
    ).filter(({ content }) => content),
    skills: skills.filter((skill) => !isShipped(skill)),
    skipped: [
      ...skipped,
      ...skills
        .filter(isShipped)
        .map((skill) => ({ path: pathOf(skill), reason: 'builtin' as const })),
    ].sort(byPath),
  };
}
