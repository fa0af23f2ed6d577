/*
 * Turns the texts of SKILL.md files into import items, each with a list of warnings and one
 * status. `skillItems` takes the skill paths in sorted order and gives each text to `skillItem`,
 * which parses it, collects requirements from the front matter and searches the body for bundled
 * files and code. A text that is too long or can't be parsed goes to the skipped list, so one bad
 * skill doesn't stop the others.
 */
import type {
  AgentImportNeed,
  AgentImportPlan,
  AgentImportSkill,
  AgentImportStatus,
  AgentImportWarning,
} from '@wemblix/schema/bots';
import { type Fields, fieldsOf, isRecord } from '../../src/state/fields';
import { withLineFeeds } from '../../src/text/lineBreaks';
import { parseSkillMd } from '../skills/skillDocument';
import { isSkillPath } from './homePaths';
import { readUntrustedYaml } from './untrustedYaml';

const MAX_SKILL_LENGTH = 100_000;

/** Maps the path of a SKILL.md to the other files in its directory, as relative paths. */
export type SkillFiles = Readonly<Record<string, readonly string[]>>;
export type SkippedPart = AgentImportPlan['skipped'][number];

/**
 * The folder name must follow the start, whitespace, a quote, a parenthesis or a slash:
 * `./scripts/run.sh` matches, but `myscripts/run.sh` doesn't.
 */
const BUNDLED_FILE = /\{baseDir\}|(?:^|[\s(`'"/])(?:scripts|references|templates|assets)\//;
const CODE_FENCE =
  /^(?:`{3,}|~{3,})\s*(?:bash|sh|shell|zsh|fish|console|powershell|pwsh|ps1|cmd|bat|python|python3|py|javascript|js|node|typescript|ts|ruby|rb|perl|php|applescript|osascript|lua|go|rust)\b/i;

/**
 * Fences are recognized when indented, for example in a list, but `#!` only at the very start of a
 * line. A fence without a language doesn't count as code.
 */
const runsCode = (body: string): boolean =>
  body.split('\n').some((line) => line.startsWith('#!') || CODE_FENCE.test(line.trimStart()));

/** Parses all levels of the front matter. `parseSkillMd` supports only one. */
function frontmatter(text: string): Fields {
  const source = /^---\n([\s\S]*?)\n---/.exec(text)?.[1];
  return source === undefined ? {} : fieldsOf(readUntrustedYaml(source));
}

/** Authors write requirements as a list, a map or a string. */
function namesIn(value: unknown): unknown[] {
  // A list may mix both forms: `[{ name: 'A' }, 'B']` gives 'A' and 'B'. Values that aren't
  // strings may remain, and `skillRequirements` filters them out.
  if (Array.isArray(value)) return value.map((item) => (isRecord(item) ? item.name : item));
  return isRecord(value) ? Object.keys(value) : [value];
}

/**
 * Only a list with at least one entry can exclude Linux, so a missing or empty list means no
 * restriction.
 */
const excludesLinux = (platforms: unknown): boolean =>
  Array.isArray(platforms) &&
  platforms.length > 0 &&
  !platforms.some((name) => typeof name === 'string' && name.toLowerCase() === 'linux');

const REQUIREMENT_KEYS = [
  'metadata',
  'prerequisites',
  'required_environment_variables',
  'os',
  'platforms',
];

function skillRequirements(fields: Fields) {
  const metadata = fieldsOf(fields.metadata);
  const openClaw = fieldsOf(metadata.openclaw);
  const { bins, anyBins, env, config } = fieldsOf(openClaw.requires);
  const names = [
    bins,
    anyBins,
    env,
    config,
    fieldsOf(fields.prerequisites).commands,
    fields.required_environment_variables,
    fieldsOf(metadata.hermes).requires_toolsets,
  ]
    .flatMap(namesIn)
    .filter((name) => typeof name === 'string')
    .map((name) => name.trim())
    .filter(Boolean);
  // The same name can occur in several fields, such as `bins` and `anyBins`, but is reported once.
  return {
    names: [...new Set(names)],
    otherPlatform: [openClaw.os, fields.os, fields.platforms].some(excludesLinux),
  };
}

/** Parses a SKILL.md and checks whether the skill will work here. Returns null if it is invalid. */
export function skillItem(
  id: string,
  content: string,
  otherFiles: readonly string[] = [],
): AgentImportSkill | null {
  if (content.length > MAX_SKILL_LENGTH) return null;
  // `frontmatter` matches `---` only at the very start and only with plain line feeds. The
  // returned item still carries the unchanged `content`.
  const text = withLineFeeds(content.replace(/^\uFEFF/, ''));
  const skill = parseSkillMd(text);
  if ('error' in skill) return null;

  // The full YAML is parsed again only if one of these keys exists. Otherwise, empty fields yield
  // no requirements.
  const hasRequirements = REQUIREMENT_KEYS.some((key) => Object.hasOwn(skill.frontmatter, key));
  const { names, otherPlatform } = skillRequirements(hasRequirements ? frontmatter(text) : {});
  const usesFiles = BUNDLED_FILE.test(skill.body);
  const hasScripts = otherFiles.some((path) => path.startsWith('scripts/'));
  // A script file alone doesn't require a review. The body must also mention a bundled folder.
  const needsReview = runsCode(skill.body) || (usesFiles && hasScripts);

  const warnings: AgentImportWarning[] = [];
  if (names.length || otherPlatform) warnings.push('needs_setup');
  if (usesFiles) warnings.push('bundled_files');
  if (needsReview) warnings.push('runs_code');

  const needs: AgentImportNeed[] = [];
  if (names.length) needs.push({ kind: 'requires', names });
  if (usesFiles) needs.push({ kind: 'bundled_files' });

  // The order sets the priority, since there is one status but any number of warnings. A skill
  // with required names and a shell fence gets the status `needs_setup`, and `runs_code` remains
  // visible only as a warning.
  let status: AgentImportStatus = { kind: 'ready' };
  if (otherPlatform) status = { kind: 'unsupported', reason: 'other_platform' };
  else if (needs.length) status = { kind: 'needs_setup', needs };
  else if (needsReview) status = { kind: 'needs_review', reason: 'runs_code' };

  const { name, description } = skill;
  return { id, title: name, name, description, content, warnings, status };
}

export function skillItems(
  files: ReadonlyMap<string, string>,
  skillFiles: SkillFiles = {},
): { skills: AgentImportSkill[]; skipped: SkippedPart[] } {
  const skills: AgentImportSkill[] = [];
  const skipped: SkippedPart[] = [];
  for (const path of [...files.keys()].filter(isSkillPath).sort()) {
    const others = Object.hasOwn(skillFiles, path) ? skillFiles[path] : [];
    const skill = skillItem(`skills:${path}`, files.get(path) ?? '', others);
    if (skill) skills.push(skill);
    else skipped.push({ path, reason: 'invalid_skill' });
  }
  return { skills, skipped };
}
