// References to skills in prompts: "/Name" at the start runs a skill, "@Name" mentions one.
import type { AgentSkillSource } from '@wemblix/schema/skills';
import { literalPattern } from '../../src/text';
import { SKILL_NAME_MAX_LENGTH } from './skillDocument';

interface SkillReference {
  name: string;
  content: string;
}

interface SkillCatalogLine {
  name: string;
  description: string;
}

const MAX_CATALOG_SKILLS = 50;

/**
 * Names are compared in this form, so ` Daily ` and `daily` are the same skill.
 */
const folded = (name: string): string => name.trim().toLowerCase();

/** Only the user's own skills can be edited. */
export const isSkillReadOnly = (source: AgentSkillSource): boolean => source !== 'user';

export const skillCatalogLine = ({ name, description }: SkillCatalogLine): string =>
  `- ${name}: ${description}`;

/**
 * Lists the first 50 skills in the given order and leaves out the rest. Without skills there is no
 * instruction at all.
 */
export function formatSkillsCatalogInstruction(
  skills: readonly SkillCatalogLine[],
): string | undefined {
  if (!skills.length) return undefined;
  return [
    'Available Claude Agent Skills (SKILL.md recipes shared across assistants; generic how-tos, not account-specific routines). The Pi runtime already understands this format; we persist and inject them:',
    ...skills.slice(0, MAX_CATALOG_SKILLS).map(skillCatalogLine),
    "When a skill matches the user's request, call skill_read for that name and follow it immediately. Prefer matching skills over improvising multi-step recipes.",
    'Users can force a skill with /Name in the composer. Routines may mention a skill as @Name — that loads the skill at fire time.',
    'Create a skill with skill_create when a multi-step task is worth repeating (or when asked). After creating one, mention /Name so the user can open it.',
    'Only skill_update / skill_delete user-created skills (not builtin or plugin).',
  ].join('\n');
}

export function findSkillByName<S extends { name: string }>(
  skills: readonly S[],
  name: string,
): S | undefined {
  const wanted = folded(name);
  // A blank name finds nothing, even if some skill has a blank name. Of several equal names, the
  // first skill wins.
  return wanted ? skills.find((skill) => folded(skill.name) === wanted) : undefined;
}

/** Merges both lists. Skills of the second replace those with the same name in the first. */
export function mergeBuiltinSkills<S extends { name: string }>(
  skills: readonly S[],
  builtin: readonly S[],
): S[] {
  // Skills with blank names stay in the result, since an empty key doesn't identify a skill.
  const replaced = new Set(builtin.map(({ name }) => folded(name)));
  return [...skills.filter(({ name }) => !folded(name) || !replaced.has(folded(name))), ...builtin];
}

/**
 * `extractForcedSkillName` recognises the first line written here, which is how an expanded prompt
 * can be detected later.
 */
export function formatForcedSkillPrompt(name: string, content: string, rest = ''): string {
  const parts = [`Use skill: ${name}`, content.trim()];
  if (rest.trim()) parts.push(rest.trim());
  return parts.join('\n\n');
}

/** The skill named in the first line of a prompt, and the text after that line. */
export function extractForcedSkillName(prompt: string): { name: string; rest: string } | null {
  const text = prompt.trimStart();
  // The whitespace after `use skill:` may include line feeds, so the name may stand on the next
  // line.
  const command = /^(?:\/|use\s+skill:\s*)/i.exec(text)?.[0];
  if (!command) return null;
  const [line = ''] = text.slice(command.length).split('\n', 1);
  // The split was at line feeds alone. A carriage return left in the line, as in `/Daily\r\nfor
  // Ann`, means that no skill is named.
  if (/[\r\u2028\u2029]/.test(line)) return null;
  const name = line.trim().replace(/^\/+/, '').trim();
  // Prompts such as `/chat settings` and `/settings: dark` don't count as references to skills.
  const isSettingsAction = /^(?:chat\s+settings|settings:)/i.test(name);
  if (!name || name.length > SKILL_NAME_MAX_LENGTH || isSettingsAction) return null;
  // Uses the length of the untrimmed line, because `name` may have lost slashes and spaces and
  // would give a wrong position.
  return { name, rest: text.slice(command.length + line.length).trimStart() };
}

// A mention is delimited by whitespace or punctuation, including full-width characters.
const MENTION_START = '(^|[\\s(,，。、；：！？（【「『《])@';
const MENTION_END = '(?=$|[\\s,.)，。、；：！？）】」』》])';
/**
 * Takes one to six words, each starting with a letter. `matchAll` works on a copy of the pattern,
 * so the shared global expression keeps no position between calls.
 */
const FREE_MENTION = new RegExp(
  `${MENTION_START}([a-z][\\w-]*(?: +[a-z][\\w-]*){0,5})${MENTION_END}`,
  'gi',
);
const WORDS_AFTER_A_NAME = new Set(
  'then and or to for with from via before after please the a an'.split(' '),
);

/** Matches mentions of these names. Earlier names take precedence. */
const mentionPattern = (names: readonly string[]): RegExp => {
  const alternatives = names.map(literalPattern).join('|');
  return new RegExp(`${MENTION_START}(${alternatives})${MENTION_END}`, 'gi');
};

/**
 * A regular expression tries alternatives from left to right, so `Daily report` must come before
 * `Daily`. Blank names are dropped because an empty alternative would match a bare `@`.
 */
const longestFirst = (names: readonly string[]): string[] =>
  names.filter((name) => name.trim()).sort((a, b) => b.length - a.length);

function distinct(names: readonly string[]): string[] {
  const byKey = new Map<string, string>();
  for (const name of names) {
    const key = name.toLowerCase();
    if (!byKey.has(key)) byKey.set(key, name);
  }
  return [...byKey.values()];
}

function mentionsOf(text: string, skillNames: readonly string[]): string[] {
  const names = longestFirst(skillNames.map((name) => name.trim()));
  if (!names.length) return [];
  const found = new Set(
    Array.from(text.matchAll(mentionPattern(names)), (match) => match[2]?.toLowerCase()),
  );
  return distinct(names.filter((name) => found.has(name.toLowerCase())));
}

function freeMentionsOf(text: string): string[] {
  const names = Array.from(text.matchAll(FREE_MENTION), (match) => {
    const words = (match[2] as string).split(/ +/);
    // Removes such words from the end only: `Weekly digest and then` becomes `Weekly digest`, but
    // `Weekly digest for the boss` stays whole. One word is always left.
    while (words.length > 1 && WORDS_AFTER_A_NAME.has((words.at(-1) as string).toLowerCase()))
      words.pop();
    return words.join(' ');
  });
  return distinct(names.filter((name) => name.toLowerCase() !== 'everyone'));
}

/** Without known names, anything that looks like a mention counts. */
export const extractRoutineSkillMentions = (
  text: string,
  knownNames: readonly string[] = [],
): string[] => (knownNames.length ? mentionsOf(text, knownNames) : freeMentionsOf(text));

/** Adds the instructions of every referenced skill to the prompt. */
export function expandSkillReferencesInPrompt(
  prompt: string,
  skills: readonly SkillReference[],
): string {
  const forced = extractForcedSkillName(prompt);
  const forcedSkill = forced && findSkillByName(skills, forced.name);
  if (forcedSkill) {
    const content = forcedSkill.content.trim();
    const rest = forced.rest.trim();
    // If the text after the first line already begins with the skill's content, the prompt was
    // expanded before. Adding the content again would double it on a second call.
    const isExpanded =
      rest === content || rest.startsWith(`${content}\n`) || rest.startsWith(`${content}\r\n`);
    return isExpanded
      ? prompt.trimStart()
      : formatForcedSkillPrompt(forcedSkill.name, forcedSkill.content, forced.rest);
  }

  const mentioned = mentionsOf(
    prompt,
    skills.map(({ name }) => name),
  );
  if (!mentioned.length) return prompt;
  const blocks: string[] = [];
  let text = prompt;
  for (const name of mentioned) {
    const skill = findSkillByName(skills, name);
    if (!skill) continue;
    blocks.push(formatForcedSkillPrompt(skill.name, skill.content));
    text = text.replace(mentionPattern([name]), '$1');
  }
  // Taking out a mention leaves the spaces on both sides of it. Runs of spaces and tabs shrink to
  // one space, while line feeds stay.
  const rest = text.replace(/[ \t]{2,}/g, ' ').trim();
  return [...blocks, ...(rest ? [rest] : [])].join('\n\n');
}

export function renameRoutineSkillMentions(
  text: string,
  newNames: ReadonlyMap<string, string>,
): string {
  const names = longestFirst([...newNames.keys()]);
  if (!names.length) return text;
  const byOldName = new Map(names.map((name) => [name.toLowerCase(), newNames.get(name)]));
  // One pass handles all names, so swapping two names works: inserted text isn't searched again. A
  // callback also keeps `$&` in a new name literal.
  return text.replace(mentionPattern(names), (match, before: string, name: string) => {
    const newName = byOldName.get(name.toLowerCase());
    return newName === undefined ? match : `${before}@${newName}`;
  });
}
