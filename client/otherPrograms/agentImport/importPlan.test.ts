/*
 * Checks the import from uploaded paths to the finished plan. Most tests build small homes in
 * memory, send them through the file selection or the parser, and compare the result with a
 * partial plan. The tables cover the choice of a root folder, the detection of a source and the
 * size limits. The tests at the end cover unique names, combined instructions and the recognition
 * of a home. toMatchObject ignores extra properties but compares the length of arrays, so an
 * unexpected item in a listed array still fails.
 */
import { openAgentImportArchive } from './archive';
import { agentImportFolder, isAgentHome } from './folderChoice';
import {
  combineImportedInstructions,
  parseAgentImport,
  resolveAgentImportNames,
} from './importPlan';
import { chooseAgentImportFiles } from './importUpload';
import { tarOf, zipOf } from './testing/archives';
import { folderOf, planOf, skillMd, uploadOf } from './testing/importing';

/**
 * An OpenClaw home with one file for each rule under test. The two files with the text "no" must
 * not show up in the plan, not even as skipped. The config.yaml in the workspace must not turn the
 * source into Hermes, although a file of that name at the root of a home would.
 */
const HOME = {
  'openclaw.json': '{agents: {defaults: {model: "claude/opus"}}}',
  'workspace/SOUL.md': 'Be kind.',
  'workspace/AGENTS.md': '# AGENTS.md - rules\n\n## 💓 Heartbeats\nRead BOOT.md.',
  'workspace/IDENTITY.md':
    '- **Name:** Iris\n- **Creature:** _(a hint)_\n- Vibe: `calm`\n- Emoji: 🌷',
  'workspace/MEMORY.md': 'Likes tea.',
  'workspace/memory/2024-01-02.md': 'Rain.',
  'workspace/config.yaml': 'model: {}',
  'workspace/skills/tea/SKILL.md': skillMd('Tea', 'Run scripts/brew'),
  'workspace/skills/tea/scripts/brew': '#!/bin/sh',
  'workspace/HEARTBEAT.md': 'tick',
  'workspace/logs/SOUL.md': 'no',
  'sessions/one.md': 'no',
};
/**
 * The archives get these paths without an enclosing folder, while inFolder puts the same files
 * below a folder.
 */
const entries = Object.entries(HOME).map(([path, content]) => ({ path, content }));
const inFolder = (folder: string) =>
  folderOf(
    Object.fromEntries(Object.entries(HOME).map(([path, text]) => [`${folder}/${path}`, text])),
  );

test('creates the same plan from a folder, a ZIP and a tar archive', async () => {
  const plan = planOf(await uploadOf(inFolder('.openclaw')));
  // The creature is only a hint in parentheses, so the description falls through to the vibe
  // "calm". HEARTBEAT.md and the emoji have no counterpart in the plan and are reported as runtime
  // parts.
  expect(plan).toMatchObject({
    source: 'openclaw',
    suggestedName: 'Iris',
    suggestedDescription: 'calm',
    instructions: [
      { title: 'SOUL.md', role: 'persona', mentions: [] },
      { title: 'AGENTS.md', role: 'working', mentions: ['💓 Heartbeats', 'BOOT.md'] },
    ],
    memory: [{ path: 'MEMORY.md' }, { path: 'memory/2024-01-02.md' }],
    skills: [
      {
        name: 'Tea',
        warnings: ['bundled_files', 'runs_code'],
        status: { kind: 'needs_setup', needs: [{ kind: 'bundled_files' }] },
      },
    ],
    skipped: [
      { path: 'HEARTBEAT.md', reason: 'runtime' },
      { path: 'IDENTITY.md: Emoji', reason: 'runtime' },
    ],
  });
  // Compares with toEqual, so a difference in any field fails, including one caused by the missing
  // .openclaw folder.
  for (const pack of [zipOf, tarOf])
    expect(planOf(await uploadOf(openAgentImportArchive(pack(entries))))).toEqual(plan);
});

// The manifest names "arxiv" while the folder is ARXIV and the skill is called Papers, so the
// match has to use the folder name and ignore case.
test('does not import skills that are bundled with Hermes', async () => {
  const home = folderOf({
    'home/SOUL.md': 'Be kind.',
    'home/memories/MEMORY.md': 'Tea.\n§\n\n§\nRain.\r\n',
    'home/memories/USER.md': '§\n§',
    'home/skills/.bundled_manifest': 'arxiv:12ab\nmaps:34cd',
    'home/skills/web/ARXIV/SKILL.md': skillMd('Papers'),
    'home/skills/own/SKILL.md': skillMd('Own'),
    // The server rejects both of these paths.
    [`home/skills/own/${'x'.repeat(301)}`]: '',
    'home/memory/a\\b.md': 'Milk.',
  });
  // The § lines separate entries and disappear: "Tea." and "Rain." end up as two paragraphs with
  // line feeds. USER.md holds nothing but separators and yields no memory. The overlong path and
  // the path with a backslash are dropped without an entry in skipped.
  expect(planOf(await uploadOf(home))).toMatchObject({
    source: 'hermes',
    suggestedName: 'Hermes',
    memory: [{ title: 'memories/MEMORY.md', spacePath: 'MEMORY.md', content: 'Tea.\n\nRain.\n' }],
    skills: [{ name: 'Own' }],
    skipped: [],
  });
});

// Each row holds a title, the given paths, the expected root and the expected paths relative to
// the home. In the first row, both skill files map to skills/x/SKILL.md, and only one of them may
// remain. Two workspaces with suffixes are ambiguous, so nothing is selected unless one is called
// exactly "workspace".
test.each<[string, string[], string, string[]]>([
  [
    'the workspace before the home',
    [
      'a/openclaw.json',
      'a/workspace/SOUL.md',
      'a/skills/x/SKILL.md',
      'a/workspace/skills/x/SKILL.md',
    ],
    'workspace',
    ['SOUL.md', 'skills/x/SKILL.md', 'openclaw.json'],
  ],
  ['one of two workspaces', ['workspace-a/SOUL.md', 'workspace-b/SOUL.md'], '', []],
  [
    '"workspace" of several',
    ['workspace-a/SOUL.md', 'workspace/USER.md'],
    'workspace',
    ['USER.md'],
  ],
  ['a folder of skills alone', ['skills/x/SKILL.md'], '', ['skills/x/SKILL.md']],
  [
    'nothing private',
    ['x/cron/jobs.json', 'x/cron/SOUL.md', 'x/.env'],
    'x',
    ['cron/jobs.json', '.env'],
  ],
])('selects %s', (_, paths, root, files) => {
  // The keys of choice.files are the given paths and the values are the home paths. Spreading them
  // into an array also checks their order.
  const choice = agentImportFolder(paths);
  expect([choice.root, [...choice.files.values()]]).toEqual([root, files]);
});

// The text of x/MEMORY.md would pass as an agent document, but its name belongs to a home, so it
// is read as a folder. A document with nothing but a name isn't enough to import.
test.each([
  ['notes.md', '# Name\nIris\n# Memory\nTea', 'document'],
  ['sessions/notes.md', '# Instructions\nBe kind.', 'document'],
  ['x/MEMORY.md', '# Memory\nTea', 'openclaw'],
  ['notes.md', '# Name\nIris', 'No OpenClaw, Hermes or agent document found.'],
])('detects the source of %s with %j: %s', (path, content, outcome) => {
  const plan = parseAgentImport([{ path, content }]);
  expect('error' in plan ? plan.error.message : plan.source).toBe(outcome);
});

// Each limit is tested at its last accepted value and just above it: 500 files, 400,000 bytes for
// one file, and a total that allows 40 × 400,000 = 16,000,000 bytes but not 41 × 400,000 =
// 16,400,000.
test.each([
  [500, 1, true],
  [501, 1, false],
  [1, 400_000, true],
  [1, 400_001, false],
  [40, 400_000, true],
  [41, 400_000, false],
])('accepts %i files of %i bytes: %s', async (count, size, isTaken) => {
  const paths = Array.from({ length: count }, (_, index) => `memory/${index}.md`);
  const read = jest.fn(() => '');
  const options = { size: () => size, includeSecrets: false };
  // Not awaited yet, so that the same promise can be checked for a result or for a rejection.
  const choice = chooseAgentImportFiles(paths, read, options);
  if (isTaken) expect((await choice).entries).toHaveLength(count);
  else await expect(choice).rejects.toMatchObject({ reason: 'too_large' });
  // A rejected import must not have read a single file, since the sizes are checked first.
  expect(read).toHaveBeenCalledTimes(isTaken ? count : 0);
});

test('makes names unique', () => {
  const plan = planOf({
    files: [
      { path: 'MEMORY.md', content: `ghp_${'a1'.repeat(20)}` },
      { path: 'skills/a/SKILL.md', content: skillMd('Research') },
      { path: 'skills/b/SKILL.md', content: skillMd('research') },
    ],
  });
  expect(plan.memory).toMatchObject([{ containsKey: true }]);
  expect(plan.skills[0]).not.toHaveProperty('containsKey');
  // "research" differs from "Research" only in case, so it gets a number, and the name inside its
  // SKILL.md changes with it.
  expect(plan.skills[1]).toMatchObject({ name: 'research-2', content: skillMd('research-2') });
  // Names are resolved again from the original titles. With "research" taken, the first skill
  // becomes Research-2 and the second moves on to research-3 instead of research-2-2.
  const taken = { spaceMemoryPaths: ['memory.md'], skillNames: [' RESEARCH '] };
  expect(resolveAgentImportNames(plan, taken)).toMatchObject({
    memory: [{ spacePath: 'MEMORY-2.md' }],
    skills: [{ name: 'Research-2' }, { name: 'research-3' }],
  });
});

test('combines instructions', () => {
  const item = (title: string, content: string, role: 'persona' | 'working') => ({
    id: title,
    title,
    content,
    role,
  });
  // This heading names another file than the item's own title, so it must be kept. The same
  // heading in x/SOUL.md repeats the file name and is removed.
  const rules = item('AGENTS.md', '# SOUL.md - me\r\nRules', 'working');
  const soul = item('x/SOUL.md', '\n# SOUL.md - me\n\nKind', 'persona');
  // The other item is blank, which leaves one role and therefore no role headings.
  expect(combineImportedInstructions([rules, item('b', ' ', 'persona')])).toBe(
    '# SOUL.md - me\nRules',
  );
  expect(combineImportedInstructions([rules, soul])).toBe(
    '# Persona\n\nKind\n\n# Working instructions\n\n# SOUL.md - me\nRules',
  );
});

test.each([
  [['.hermes/x.txt'], true],
  [['x/openclaw.json'], true],
  [['skills/a/SKILL.md', 'USER.md'], false],
])('%j looks like an agent home: %s', (paths, isHome) => {
  expect(isAgentHome(paths)).toBe(isHome);
});
