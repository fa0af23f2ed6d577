/*
 * Checks skill documents in both directions and the handling of skill references in prompts.
 * Tables of cases pin down single rules of parsing and extraction, while a property test writes
 * random documents and requires the parser to return the same values. The prompt tests cover
 * expansion, renaming and the limit of the catalog, with names and contents that contain
 * replacement patterns such as `$&`.
 */
import { fc } from '../../src/testing/randomCases';
import { buildSkillMd, parseSkillMd } from './skillDocument';
import {
  expandSkillReferencesInPrompt,
  extractForcedSkillName,
  extractRoutineSkillMentions,
  formatSkillsCatalogInstruction,
  renameRoutineSkillMentions,
} from './skillTexts';

/**
 * Turns a refusal into its message, so that one assertion can compare either a document or an
 * error text.
 */
const read = (source: string) => {
  const result = parseSkillMd(source);
  return 'error' in result ? result.error.message : result;
};
const withLines = (...lines: string[]) =>
  ['---', 'name: Demo', 'description: Shows', ...lines, '---', 'Steps'].join('\n');

// In the `|+` case one empty line follows `one`, so the value ends with two line feeds. In the
// `>-2` case the width is fixed at 2, so `three` keeps one of its three spaces and isn't folded.
test.each<[string, string[], unknown]>([
  ['scalars', ['key: -1.50'], -1.5],
  ['a value that is null in standard YAML', ['key: null # none'], 'null # none'],
  ['a list on one line', ['key: [a, "b", , c]'], ['a', 'b', 'c']],
  ['a list with a trailing space', ['key: [a] '], '[a]'],
  ['a list that turns into a map', ['key:', '  - a', '  b: 1'], { b: 1 }],
  ['a map that turns into a list', ['key:', '  b: 1', '  - a'], ['a']],
  ['a literal block', ['key: |', '  one', '   two', ''], 'one\n two\n'],
  ['a block without trailing line feeds', ['key: |-', '  one', '', ''], 'one'],
  ['a block with all trailing line feeds', ['key: |+', '  one', ''], 'one\n\n'],
  ['a folded block', ['key: >-2', '  one', '  two', '', '   three'], 'one two\n\n three'],
  ['a key named like a prototype property', ['__proto__: x', 'key: y'], 'y'],
])('parses front matter with %s', (_, lines, value) => {
  // Matches a subset, because the front matter also holds `name`, `description` and, in the last
  // case, `__proto__`.
  expect(read(withLines(...lines))).toMatchObject({
    name: 'Demo',
    body: 'Steps',
    frontmatter: { key: value },
  });
});

// The second and third sources differ by one empty line: without it there is no header, with it
// the header is empty and the name is missing. The lengths 81 and 2001 are the first ones beyond
// the limits.
test.each([
  ['Steps', 'SKILL.md must start with YAML frontmatter (--- ... ---).'],
  ['---\n---\n', 'SKILL.md must start with YAML frontmatter (--- ... ---).'],
  ['---\n\n---\n', 'SKILL.md frontmatter requires name.'],
  ['---\nname:\n  - a\n---\n', 'SKILL.md frontmatter requires name.'],
  ['---\nname: 42\n---\n', 'SKILL.md frontmatter requires description.'],
  ['---\nname : a\n---\n', 'Invalid frontmatter line: name : a'],
  ['---\n name: a\n---\n', 'Unexpected indented frontmatter line without a key.'],
  [withLines().replace('Demo', 'D'.repeat(81)), 'Skill name must be at most 80 characters.'],
  [
    withLines().replace('Shows', 'S'.repeat(2001)),
    'Skill description must be at most 2000 characters.',
  ],
])('rejects invalid document %#', (source, message) => {
  expect(read(source)).toBe(message);
});

test('parses a written document back unchanged', () => {
  // Characters with a meaning in YAML, several kinds of line break, and `true` and `12`, which
  // would change their type if written without quotes.
  const piece = fc.constantFrom(
    ...'a1-#,:[]{}"\'\\|>&*!\n\r\u2028é '.split(''),
    ': ',
    'true',
    '12',
  );
  const text = fc.array(piece, { maxLength: 8 }).map((pieces) => pieces.join(''));
  // A block scalar loses common indentation, and carriage returns at the ends of lines.
  const line = text.map((value) => value.trim().replace(/\r+\n/g, '\n').replace(/\n\s+/g, '\n'));
  // An empty map is written as a bare `key:` and read back as an empty string, hence `minKeys`.
  // Lists and maps can use unrestricted text because their strings with line feeds are written as
  // JSON on one line.
  const value = fc.oneof(
    line,
    fc.boolean(),
    fc.array(text, { minLength: 1 }),
    fc.dictionary(fc.constantFrom('one', 'two'), text, { minKeys: 1 }),
  );
  fc.assert(
    fc.property(line, value, text, (description, key, body) => {
      // An empty description is refused by `buildSkillMd`, and a body loses a line feed at its
      // start, so neither can come back unchanged.
      fc.pre(description !== '' && !/^[\r\n]/.test(body));
      const skill = { name: 'Demo', description, body };
      const source = buildSkillMd({ ...skill, frontmatter: { key } });
      expect(read(source)).toEqual({
        ...skill,
        frontmatter: { name: 'Demo', description, key },
      });
    }),
    { numRuns: 2000 },
  );
});

// The parser here would read the first three texts correctly without quotes too, so the round trip
// can't show that the quotes are written.
test.each([
  ['Use this when:', '"Use this when:"'],
  ['- one', '"- one"'],
  ['-', '"-"'],
  ['-one:two', '-one:two'],
])('writes %j so that other YAML parsers accept it', (description, written) => {
  const source = buildSkillMd({ name: 'Demo', description, body: '' });
  expect(source).toContain(`\ndescription: ${written}\n`);
});

test('writes the keys in order', () => {
  const skill = { name: ' Demo ', description: 'Shows', body: 'Steps' };
  // Covers several rules at once: `name` gives way to the skill's own name, numbers in a list are
  // written as strings, null leaves a bare key, and `beta` sorts before `Zeta` despite the
  // capital.
  const frontmatter = { beta: [1, 2], Zeta: null, alpha: 'one\ntwo\n', name: 'Other' };
  expect(buildSkillMd({ ...skill, frontmatter })).toBe(
    '---\nname: Demo\ndescription: Shows\nalpha: |\n  one\n  two\nbeta: ["1", "2"]\nZeta:\n---\n\nSteps',
  );
  expect(() => buildSkillMd({ ...skill, name: ' ' })).toThrow('Skill name is required.');
  expect(() => buildSkillMd({ ...skill, description: '' })).toThrow(
    'Skill description is required.',
  );
});

test.each([
  ['/Daily\nfor Ann', { name: 'Daily', rest: 'for Ann' }],
  [' USE skill:\nDaily', { name: 'Daily', rest: '' }],
  ['/Daily\r\nfor Ann', null],
  [`/${'x'.repeat(81)}`, null],
  ['/chat  settings', null],
  ['/Settings: dark', null],
  ['Daily', null],
])('finds the forced skill of prompt %#', (prompt, forced) => {
  expect(extractForcedSkillName(prompt)).toEqual(forced);
});

test.each<[string, string[] | undefined, string[]]>([
  ['@daily report now, a@Daily', ['Daily', 'Daily report'], ['Daily report']],
  ['@Daily reports', ['Daily', 'Daily report'], ['Daily']],
  ['（@C++）', ['C++', ' '], ['C++']],
  ['@everyone @Weekly digest for the boss', undefined, ['Weekly digest for the boss']],
  ['@Weekly digest and then, @Daily, @weekly Digest.', [], ['Weekly digest', 'Daily']],
])('finds the mentions in %j, given %j: %j', (text, known, mentioned) => {
  expect(extractRoutineSkillMentions(text, known)).toEqual(mentioned);
});

test('expands a prompt only once', () => {
  // The second content would be altered if it were ever used as a replacement string.
  const skills = [
    { name: 'Daily report', content: ' Count.\n' },
    { name: 'Daily', content: '$& and $1' },
  ];
  const expand = (prompt: string) => expandSkillReferencesInPrompt(prompt, skills);
  expect(expand('Send  the @daily report to Ann')).toBe(
    'Use skill: Daily report\n\nCount.\n\nSend the to Ann',
  );
  const forced = expand('/daily\nfor Ann');
  expect(forced).toBe('Use skill: Daily\n\n$& and $1\n\nfor Ann');
  // The second call finds the content already below the first line and returns the prompt as it
  // is.
  expect(expand(forced)).toBe(forced);
  // Without a known mention the prompt comes back untouched, including its leading spaces.
  expect(expand('  no @dailyx')).toBe('  no @dailyx');
});

test('updates mentions of a renamed skill', () => {
  // As a plain replacement string, `$&` would insert the matched mention instead of these two
  // characters.
  const names = new Map([['Daily', 'Morning $&']]);
  expect(renameRoutineSkillMentions('Run (@daily), not @dailyx', names)).toBe(
    'Run (@Morning $&), not @dailyx',
  );
});

test('lists at most 50 skills in the prompt', () => {
  const skills = Array.from({ length: 60 }, (_, index) => ({ name: `${index}`, description: 'x' }));
  expect(formatSkillsCatalogInstruction(skills)?.match(/^- .*$/gm)).toHaveLength(50);
  expect(formatSkillsCatalogInstruction([])).toBeUndefined();
});
