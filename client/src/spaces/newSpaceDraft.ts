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

/** Prefills a new space: a preset team, or a published space template. */
export interface StartingPoint {
  kind: 'preset' | 'template';
  id: string;
}

export interface NewSpaceMember {
  /** A local key of the row, never sent. */
  key: string;
  name: string;
  role: string;
  templateId?: string;
  /** The index of the bot in the selected space template. */
  spaceTemplateBot?: number;
}

/** The form state of a new space. Immutable. */
export interface NewSpaceDraft {
  start?: StartingPoint;
  name: string;
  purpose: string;
  /**
   * Suggested by the last starting point. The next one replaces only these, never the user's text.
   */
  written: { name: string; purpose: string };
  leaderName: string;
  responseStyle: ResponseStyle;
  proactiveIntervalMinutes: number;
  proactiveStartHour: number;
  proactiveEndHour: number;
  /** The bots besides the leader. */
  team: readonly NewSpaceMember[];
  /** By bot key, the skills of bots whose selection the user has changed. */
  chosen: ReadonlyMap<string, ReadonlySet<string>>;
}

/** The leader's key in `chosen`. */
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

/** Prefills the draft. Choosing the current starting point again clears it. */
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

/** Suggested by the current starting point. */
export function suggestedLeaderName(
  draft: NewSpaceDraft,
  templates: readonly SpaceTemplate[],
): string {
  const template = templates.find(({ id }) => isStart(draft, { kind: 'template', id }));
  return template ? teamFromTemplate(template).leaderName : ENVIRONMENT_LEADER_NAME;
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

/** An account skill that can be assigned to the bots of a new space. */
export interface TeamSkill {
  id: string;
  name: string;
  /** Available in all spaces, and therefore selected by default. */
  everywhere: boolean;
}

export const teamSkillsOf = (items: readonly AccountItem[]): TeamSkill[] =>
  items
    .filter(({ kind }) => kind === 'skill')
    .map(({ id, name, availability }) => ({ id, name, everywhere: availability.allSpaces }));

/** The selected skills of a bot. The default selection is limited to the server's maximum. */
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
