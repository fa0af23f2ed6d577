/*
 * Checks the parsers and helpers that work on the text or path of a single file. It covers the
 * agent document, the status and size of skills, renaming within SKILL.md, free names, skill
 * paths, the OpenClaw identity and the fingerprint of a text. The inputs mix line endings, letter
 * case and unusual Markdown, since users and other assistants write these files by hand.
 */
import { isAgentDocument, parseAgentDocument } from './agentDocument';
import { freeName, renameSkillMd } from './freeNames';
import { isSkillPath } from './homePaths';
import { parseOpenClawIdentity } from './openClaw';
import { skillItem } from './skillItems';
import { fingerprint } from './stockTemplates';
import { skillMd } from './testing/importing';

test('parses an agent document', () => {
  // The outer fence has four backticks, so the inner fences with three belong to the content. "#
  // Memory" and "## boil" inside them must not start a section or a skill. The lines are joined
  // with CRLF, but the results below contain line feeds only.
  const text = [
    'Here you go!',
    '````markdown',
    '# Name',
    'Iris',
    '# INSTRUCTIONS',
    'Be kind.',
    '```',
    '# Memory',
    '```',
    '# Memory',
    'Tea.',
    '## Projects ##',
    'One',
    '## projects',
    'Two',
    '## !',
    'Three',
    '## Empty',
    '# Skills',
    '## make-tea',
    '**Description**: For guests',
    '```sh',
    '## boil',
    '```',
    '## nothing',
    '# memory',
    '## Memory',
    'Four',
    '````',
    '# Skills',
  ].join('\r\n');
  // "projects" repeats "Projects" and becomes projects-2.md. The heading "!" has no character that
  // suits a file name and falls back to note.md. The empty topic is dropped. The second memory
  // section adds to the first, and its topic "Memory" becomes memory-2.md because MEMORY.md is
  // taken.
  expect(parseAgentDocument(text)).toMatchObject({
    suggestedName: 'Iris',
    instructions: [{ id: 'instructions:INSTRUCTIONS', content: 'Be kind.\n```\n# Memory\n```\n' }],
    memory: [
      { id: 'memory:MEMORY.md', content: 'Tea.\n' },
      { path: 'projects.md', title: 'Projects', content: '# Projects\n\nOne\n' },
      { path: 'projects-2.md' },
      { path: 'note.md', title: '!' },
      { path: 'memory-2.md', content: '# Memory\n\nFour\n' },
    ],
    skills: [
      {
        id: 'skills:make-tea',
        name: 'make-tea',
        description: 'For guests',
        status: { kind: 'needs_review', reason: 'runs_code' },
      },
    ],
    skipped: [{ path: 'Skills/nothing', reason: 'invalid_skill' }],
  });
  expect(isAgentDocument('# Name\nIris')).toBe(false);
  expect(isAgentDocument('# Skills')).toBe(true);
});

// Each row holds a title, the body, extra frontmatter lines, the expected warnings and the
// expected status. "myscripts/" must not count as a reference to a scripts folder, and frontmatter
// that can't be parsed must not make the skill fail.
test.each<[string, string, string[], string[], string]>([
  ['plain steps', 'Say myscripts/ aloud', [], [], 'ready'],
  ['code', '~~~ Python3\n~~~', [], ['runs_code'], 'needs_review'],
  ['a bundled file', 'Read `references/a`', [], ['bundled_files'], 'needs_setup'],
  [
    'requirements',
    '',
    [
      'metadata: {openclaw: {os: [Linux, darwin], requires: {bins: [jq, " jq "], env: {A: 1}}}}',
      'prerequisites:',
      '  commands: git',
      'required_environment_variables: [{name: B}, {toString: 1}]',
    ],
    ['needs_setup'],
    'needs_setup',
  ],
  ['another platform', '', ['platforms: [macos, {toString: 1}]'], ['needs_setup'], 'unsupported'],
  ['settings that only look like YAML', '', ['os: [macos', 'b: "'], [], 'ready'],
])('determines the status of a skill with %s', (_, body, lines, warnings, kind) => {
  const skill = skillItem('a', skillMd('Tea', body, ...lines));
  expect(skill).toMatchObject({ warnings, status: { kind } });
  // The names come from three different settings. "jq" and " jq " count once, the env object
  // contributes its key A, and the entry without a name is ignored.
  if (lines.includes('prerequisites:'))
    expect(skill?.status).toEqual({
      kind,
      needs: [{ kind: 'requires', names: ['jq', 'A', 'git', 'B'] }],
    });
});

test('keeps the original text of a skill', () => {
  const content = `\uFEFF${skillMd('Tea')}`.replaceAll('\n', '\r\n');
  // The byte order mark and the CRLF line endings survive, although parsing has to see past them
  // to find the name.
  expect(skillItem('a', content)).toMatchObject({ name: 'Tea', content });
  // The body alone has 100,000 characters, so the frontmatter takes the file over the limit and no
  // skill is returned.
  expect(skillItem('a', skillMd('Tea', 'x'.repeat(100_000)))).toBeNull();
});

// Only the top-level name in the frontmatter may change, not a nested one or one in the body. A
// block value is replaced with its continuation lines. "Yes" and "12" get quotes because YAML
// could read them as a boolean and a number. A closing line with a trailing space still ends the
// frontmatter, and text without frontmatter stays as it is.
test.each([
  ['---\nname: Old  \r\nb: 1\n---\nname: x', 'New 1.0', '---\nname: New 1.0\r\nb: 1\n---\nname: x'],
  ['---\r\nname: >\r\n  Old\r\n\r\nb: 1\r\n---', 'Yes', '---\r\nname: "Yes"\r\nb: 1\r\n---'],
  ['---\na:\n  name: x\nname: |-\n  Old\n---\n', '12', '---\na:\n  name: x\nname: "12"\n---\n'],
  ['---\nname: Old\n--- \nname: x\n---', 'New', '---\nname: New\n--- \nname: x\n---'],
  ['name: Old', 'New', 'name: Old'],
])('renames %j to %s', (text, name, renamed) => {
  expect(renameSkillMd(text, name)).toBe(renamed);
});

// The number goes before the suffix, whose case is kept. A name of 80 characters is cut to 78 so
// that it still has 80 with "-2".
test.each([
  ['Notes.MD', '.md', 'Notes-2.MD'],
  ['x'.repeat(80), '', `${'x'.repeat(78)}-2`],
  ['free', '', 'free'],
])('makes %s unique', (wanted, suffix, name) => {
  expect(freeName(wanted, new Set(['notes.md', 'x'.repeat(80)]), suffix)).toBe(name);
});

// A skill may lie one to four folders below skills, and skills has to be at the start of the path
// or inside .agents.
test.each([
  ['.agents/skills/a/b/c/d/SKILL.md', true],
  ['skills/a/b/c/d/e/SKILL.md', false],
  ['skills/SKILL.md', false],
  ['x/skills/a/SKILL.md', false],
])('%s is a skill path: %s', (path, isSkill) => {
  expect(isSkillPath(path)).toBe(isSkill);
});

// Placeholders count as missing even with emphasis or a long dash. The first real name wins, so
// Rose is ignored.
test.each([
  ['**Name:** *Not set yet*\n- Theme : __Sea  side__', { description: 'Sea side' }],
  [
    '- `Name:` Iris\nName: Rose\nVibe: Your signature — pick one that feels right',
    { name: 'Iris' },
  ],
])('parses the identity %j as %j', (text, identity) => {
  expect(parseOpenClawIdentity(text)).toEqual({ ...identity, unused: [] });
});

test('the fingerprint ignores whitespace', () => {
  expect(fingerprint('\uFEFF foobar\r\n')).toBe('bf9cf968:6');
});
