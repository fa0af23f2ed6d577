/*
 * Turns the form state of a new space into a create request, and sends it so that a retry after a
 * lost response finds the space instead of making another. `newSpaceRequest` resolves the template
 * and the skill selection from the draft, and `createSpaceRequest` trims the texts and drops
 * defaults. `createNewSpaceOnce` then compares the list of spaces before and after the request. It
 * keeps its progress in the `NewSpaceAttempts` object, so all tries of one wizard must pass the
 * same object.
 */
import {
  DEFAULT_LEADER_PROACTIVE_END_HOUR,
  DEFAULT_LEADER_PROACTIVE_INTERVAL_MINUTES,
  DEFAULT_LEADER_PROACTIVE_START_HOUR,
  DEFAULT_RESPONSE_STYLE,
} from '@wemblix/schema/bots';
import type { ProcedureReply } from '@wemblix/schema/contract';
import type { CreateSpaceWithTeamInput } from '@wemblix/schema/spaces';

import { mayHaveArrived } from '../server';
import { newClientId } from '../text';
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
  /** The skills of every bot by its key. If undefined, the server selects them. */
  skills?: ReadonlyMap<string, readonly string[]>;
}

const LEADER_DEFAULTS: LeaderProactivity = {
  proactiveIntervalMinutes: DEFAULT_LEADER_PROACTIVE_INTERVAL_MINUTES,
  proactiveStartHour: DEFAULT_LEADER_PROACTIVE_START_HOUR,
  proactiveEndHour: DEFAULT_LEADER_PROACTIVE_END_HOUR,
};

/** Omits default values, so that the server's own defaults apply. */
export function createSpaceRequest(space: NewSpaceDescription): NewSpaceRequest {
  const { responseStyle, leaderProactivity, team, template, skills } = space;
  // Without `skills` this is undefined, and spreading it adds no field. With `skills`, a bot that
  // has no entry gets an explicit empty `skillIds`, which is a different request from omitting the
  // field.
  const skillsOf = (key: string) => skills && { skillIds: [...(skills.get(key) ?? [])] };
  // If only the interval was changed, only `proactiveIntervalMinutes` is sent and both hours are
  // left out.
  const ownProactivity = Object.entries(leaderProactivity).filter(
    ([field, value]) =>
      value !== undefined && value !== LEADER_DEFAULTS[field as keyof LeaderProactivity],
  );
  // The index refers to the template's bots, so it is sent only along with a template. It is
  // compared with undefined because 0 is a valid index.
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
  // A template id that is no longer in `templates` gives undefined, which drops both
  // `spaceTemplateId` and the bot indexes, while the names and roles are still sent.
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

interface OpenAttempt {
  /** The ids of the spaces that existed before. */
  before: ReadonlySet<string>;
  /**
   * Trimmed, because `spaceMadeSince` compares it with trimmed names.
   */
  name: string;
}

export interface NewSpaceAttempts {
  /** The idempotency key, shared by all requests of the wizard. */
  key?: string;
  /** A request whose response was lost, if the list could not be fetched afterwards either. */
  unsettled?: OpenAttempt;
}

export const newSpaceAttempts = (): NewSpaceAttempts => ({});

type ListedSpaces = Pick<ProcedureReply<'spaces/list'>, 'spaces'>;

interface SpaceAccess {
  list: () => Promise<ListedSpaces>;
  create: (input: CreateSpaceWithTeamInput) => Promise<ProcedureReply<'spaces/createWithTeam'>>;
}

/**
 * Creates the space at most once. `leaderBotId` is empty if the list doesn't include the leader.
 */
export async function createNewSpaceOnce(
  attempts: NewSpaceAttempts,
  { list, create }: SpaceAccess,
  request: NewSpaceRequest,
): Promise<{ id: string; leaderBotId: string }> {
  attempts.key ??= newClientId();
  // Must come before `create`, as it is the snapshot that reveals a new space. If it fails,
  // nothing is sent and `unsettled` is kept for the next try.
  const listed = await list();
  const { unsettled } = attempts;
  attempts.unsettled = undefined;
  const earlier = unsettled && spaceMadeSince(unsettled, listed);
  if (earlier) return earlier;

  // With s1 listed before and s1 and s2 afterwards, both of the requested name, only s2 counts as
  // made by this request.
  const open = { before: new Set(listed.spaces.map(({ id }) => id)), name: request.name.trim() };
  try {
    return await create({ ...request, idempotencyKey: attempts.key });
  } catch (error) {
    if (!mayHaveArrived(error)) throw error;
    // A failure of this list is swallowed, so that the caller gets the error of `create`. The
    // attempt is then left for the next call to settle.
    const now = await list().catch(() => undefined);
    if (!now) attempts.unsettled = open;
    const made = now && spaceMadeSince(open, now);
    if (!made) throw error;
    return made;
  }
}

/**
 * Returns undefined if no new space has the name. The leader is the bot without a parent.
 */
function spaceMadeSince({ before, name }: OpenAttempt, { spaces }: ListedSpaces) {
  const made = spaces.find((space) => !before.has(space.id) && space.name.trim() === name);
  const leader = made?.bots.find(({ parentBotId }) => parentBotId === null);
  return made && { id: made.id, leaderBotId: leader?.id ?? '' };
}
