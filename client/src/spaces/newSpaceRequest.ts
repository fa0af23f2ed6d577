import {
  DEFAULT_LEADER_PROACTIVE_END_HOUR,
  DEFAULT_LEADER_PROACTIVE_INTERVAL_MINUTES,
  DEFAULT_LEADER_PROACTIVE_START_HOUR,
  DEFAULT_RESPONSE_STYLE,
} from '@wemblix/schema/bots';
import type { ProcedureReply } from '@wemblix/schema/contract';
import type { CreateSpaceWithTeamInput } from '@wemblix/schema/spaces';

import { newClientId } from '../text';
import { type CreationAttempts, createOnce } from './createOnce';
import {
  type NewSpaceDraft,
  type NewSpaceMember,
  type SpaceTemplate,
  skillsTakenBy,
  TEAM_LEADER_KEY,
  type TeamSkill,
} from './newSpaceDraft';

export type NewSpaceRequest = Omit<CreateSpaceWithTeamInput, 'idempotencyKey'>;

type LeaderProactivity = Pick<
  NewSpaceDraft,
  'proactiveIntervalMinutes' | 'proactiveStartHour' | 'proactiveEndHour'
>;

interface NewSpaceDescription
  extends Pick<NewSpaceDraft, 'name' | 'purpose' | 'leaderName' | 'team'> {
  responseStyle?: NewSpaceDraft['responseStyle'];
  leaderProactivity: Partial<LeaderProactivity>;
  template?: SpaceTemplate;
  /** The skills of every bot by its key; without it the server decides. */
  skills?: ReadonlyMap<string, readonly string[]>;
}

const LEADER_DEFAULTS: LeaderProactivity = {
  proactiveIntervalMinutes: DEFAULT_LEADER_PROACTIVE_INTERVAL_MINUTES,
  proactiveStartHour: DEFAULT_LEADER_PROACTIVE_START_HOUR,
  proactiveEndHour: DEFAULT_LEADER_PROACTIVE_END_HOUR,
};

/** What is left to its default is left out, so that the server's own default holds. */
export function createSpaceRequest(space: NewSpaceDescription): NewSpaceRequest {
  const { responseStyle, leaderProactivity, team, template, skills } = space;
  const skillsOf = (key: string) => skills && { skillIds: [...(skills.get(key) ?? [])] };
  const ownProactivity = Object.entries(leaderProactivity).filter(
    ([field, value]) =>
      value !== undefined && value !== LEADER_DEFAULTS[field as keyof LeaderProactivity],
  );
  const member = ({ key, name, role, templateId, spaceTemplateBot }: NewSpaceMember) => ({
    name: name.trim(),
    role: role.trim(),
    ...(templateId && { templateId }),
    ...(template && spaceTemplateBot !== undefined && { spaceTemplateBot }),
    ...skillsOf(key),
  });
  return {
    name: space.name.trim(),
    purpose: space.purpose.trim(),
    ...(responseStyle && responseStyle !== DEFAULT_RESPONSE_STYLE && { responseStyle }),
    leader: {
      name: space.leaderName.trim(),
      ...skillsOf(TEAM_LEADER_KEY),
      ...Object.fromEntries(ownProactivity),
    },
    team: team.map(member),
    ...(template && { spaceTemplateId: template.id }),
  };
}

export function newSpaceRequest(
  draft: NewSpaceDraft,
  skills: readonly TeamSkill[],
  templates: readonly SpaceTemplate[],
): NewSpaceRequest {
  const { start, team, proactiveIntervalMinutes, proactiveStartHour, proactiveEndHour } = draft;
  const keys = [TEAM_LEADER_KEY, ...team.map(({ key }) => key)];
  return createSpaceRequest({
    ...draft,
    leaderProactivity: { proactiveIntervalMinutes, proactiveStartHour, proactiveEndHour },
    template: start?.kind === 'template' ? templates.find(({ id }) => id === start.id) : undefined,
    skills:
      skills.length > 0
        ? new Map(keys.map((key) => [key, [...skillsTakenBy(draft, skills, key)]]))
        : undefined,
  });
}

/** What one wizard has tried so far. */
export interface NewSpaceAttempts extends CreationAttempts {
  /** Every try of the wizard sends the same one, so that the server makes the space only once. */
  key?: string;
}

export const newSpaceAttempts = (): NewSpaceAttempts => ({});

interface SpaceAccess {
  list: () => Promise<Pick<ProcedureReply<'spaces/list'>, 'spaces'>>;
  create: (input: CreateSpaceWithTeamInput) => Promise<ProcedureReply<'spaces/createWithTeam'>>;
}

/** Makes the space at most once. Its leader's id is empty where it can't be told. */
export async function createNewSpaceOnce(
  attempts: NewSpaceAttempts,
  { list, create }: SpaceAccess,
  request: NewSpaceRequest,
): Promise<{ id: string; leaderBotId: string }> {
  attempts.key ??= newClientId();
  const idempotencyKey = attempts.key;
  const made = await createOnce(attempts, {
    name: request.name,
    list: async () => (await list()).spaces,
    create: () => create({ ...request, idempotencyKey }),
    repeatable: true,
  });
  if ('leaderBotId' in made) return made;
  const leader = made.bots.find(({ parentBotId }) => parentBotId === null);
  return { id: made.id, leaderBotId: leader?.id ?? '' };
}
