import {
  DEFAULT_LEADER_PROACTIVE_END_HOUR,
  DEFAULT_LEADER_PROACTIVE_INTERVAL_MINUTES,
  DEFAULT_LEADER_PROACTIVE_START_HOUR,
  DEFAULT_RESPONSE_STYLE,
  type ResponseStyle,
} from '@wemblix/schema/bots';
import type { ProcedureReply } from '@wemblix/schema/contract';
import type { AccountItem } from '@wemblix/schema/skills';
import {
  ENVIRONMENT_LEADER_NAME,
  type EnvironmentPreset,
  SPACE_TEAM_MAX,
  SPACE_TEAM_SKILLS_MAX,
} from '@wemblix/schema/spaces';

import { newClientId } from '../text';

export type SpaceTemplate = ProcedureReply<'spaces/listTemplates'>[number];

/** What fills in a new space: a ready-made team, or a space that somebody published. */
export interface StartingPoint {
  kind: 'preset' | 'template';
  id: string;
}

export interface NewSpaceMember {
  /** Names the row within the draft; it is never sent. */
  key: string;
  name: string;
  role: string;
  templateId?: string;
  /** The place of the bot in the chosen space template. */
  spaceTemplateBot?: number;
}

/** A new space as far as it has been filled in. Every change makes a new draft. */
export interface NewSpaceDraft {
  start?: StartingPoint;
  name: string;
  purpose: string;
  /** What the last starting point suggested: the user's own words are never replaced. */
  written: { name: string; purpose: string };
  leaderName: string;
  responseStyle: ResponseStyle;
  proactiveIntervalMinutes: number;
  proactiveStartHour: number;
  proactiveEndHour: number;
  /** The bots beside the leader. */
  team: readonly NewSpaceMember[];
  /** The skills of each bot that the user has changed, by its key. */
  chosen: ReadonlyMap<string, ReadonlySet<string>>;
}

/** The leader's key where members have theirs. */
export const TEAM_LEADER_KEY = 'leader';

export const newSpaceDraft = (): NewSpaceDraft => ({
  name: '',
  purpose: '',
  written: { name: '', purpose: '' },
  leaderName: ENVIRONMENT_LEADER_NAME,
  responseStyle: DEFAULT_RESPONSE_STYLE,
  proactiveIntervalMinutes: DEFAULT_LEADER_PROACTIVE_INTERVAL_MINUTES,
  proactiveStartHour: DEFAULT_LEADER_PROACTIVE_START_HOUR,
  proactiveEndHour: DEFAULT_LEADER_PROACTIVE_END_HOUR,
  team: [],
  chosen: new Map(),
});

interface StartingPoints {
  presets: readonly EnvironmentPreset[];
  templates: readonly SpaceTemplate[];
}

/** Fills the draft in from a starting point; choosing the same one again undoes that. */
export function chooseStartingPoint(
  draft: NewSpaceDraft,
  start: StartingPoint,
  { presets, templates }: StartingPoints,
): NewSpaceDraft {
  if (isStart(draft, start))
    return { ...draft, start: undefined, team: [], leaderName: ENVIRONMENT_LEADER_NAME };

  const hasId = ({ id }: { id: string }) => id === start.id;
  const preset = start.kind === 'preset' ? presets.find(hasId) : undefined;
  const template = start.kind === 'template' ? templates.find(hasId) : undefined;
  const filled: NewSpaceDraft = {
    ...draft,
    start,
    ...(start.kind === 'preset' && {
      team: teamFromPreset(preset),
      leaderName: ENVIRONMENT_LEADER_NAME,
    }),
    ...(template && teamFromTemplate(template)),
  };

  const name = preset?.label ?? template?.name;
  if (name === undefined || preset?.id === 'other') return filled;
  const suggested = { name, purpose: template?.role ?? name };
  const keepOwn = (field: 'name' | 'purpose') =>
    draft[field].trim() && draft[field] !== draft.written[field] ? draft[field] : suggested[field];
  return { ...filled, name: keepOwn('name'), purpose: keepOwn('purpose'), written: suggested };
}

export const isStart = ({ start }: NewSpaceDraft, { kind, id }: StartingPoint): boolean =>
  start?.kind === kind && start.id === id;

export const teamFromPreset = (preset: EnvironmentPreset | undefined): NewSpaceMember[] =>
  (preset?.members ?? []).slice(0, SPACE_TEAM_MAX).map(({ name, role, templateId }) => ({
    key: newClientId(),
    name,
    role,
    ...(templateId && { templateId }),
  }));

export function teamFromTemplate({ bots }: SpaceTemplate) {
  const leader = bots.find(({ isLeader }) => isLeader) ?? bots[0];
  const team = bots.flatMap((bot, spaceTemplateBot): NewSpaceMember[] =>
    bot === leader
      ? []
      : [{ key: newClientId(), name: bot.name ?? '', role: bot.role ?? '', spaceTemplateBot }],
  );
  return {
    leaderName: leader?.name || ENVIRONMENT_LEADER_NAME,
    team: team.slice(0, SPACE_TEAM_MAX),
  };
}

export const addNewSpaceMember = (draft: NewSpaceDraft): NewSpaceDraft =>
  draft.team.length < SPACE_TEAM_MAX
    ? { ...draft, team: [...draft.team, { key: newClientId(), name: '', role: '' }] }
    : draft;

export const editNewSpaceMember = (
  draft: NewSpaceDraft,
  key: string,
  changes: Partial<Pick<NewSpaceMember, 'name' | 'role'>>,
): NewSpaceDraft => ({
  ...draft,
  team: draft.team.map((member) => (member.key === key ? { ...member, ...changes } : member)),
});

export const removeNewSpaceMember = (draft: NewSpaceDraft, key: string): NewSpaceDraft => ({
  ...draft,
  team: draft.team.filter((member) => member.key !== key),
});

/** A skill of the account that the bots of a new space can have. */
export interface TeamSkill {
  id: string;
  name: string;
  /** It is there in every space, and so each bot has it unless the user says otherwise. */
  everywhere: boolean;
}

export const teamSkillsOf = (items: readonly AccountItem[]): TeamSkill[] =>
  items
    .filter(({ kind }) => kind === 'skill')
    .map(({ id, name, availability }) => ({ id, name, everywhere: availability.allSpaces }));

/** The skills of one bot. By itself it takes no more than the server lets it have. */
export const skillsTakenBy = (
  { chosen }: NewSpaceDraft,
  skills: readonly TeamSkill[],
  botKey: string,
): ReadonlySet<string> =>
  chosen.get(botKey) ??
  new Set(
    skills
      .filter(({ everywhere }) => everywhere)
      .slice(0, SPACE_TEAM_SKILLS_MAX)
      .map(({ id }) => id),
  );

export function setSkillTaken(
  draft: NewSpaceDraft,
  skills: readonly TeamSkill[],
  botKey: string,
  skillId: string,
  isTaken: boolean,
): NewSpaceDraft {
  const taken = new Set(skillsTakenBy(draft, skills, botKey));
  if (isTaken) taken.add(skillId);
  else taken.delete(skillId);
  return { ...draft, chosen: new Map(draft.chosen).set(botKey, taken) };
}
