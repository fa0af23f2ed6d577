/*
 * Offers sample teams for new spaces and creates a space together with its bots. The presets and
 * templates are plain data and are not read by addSpaceWithTeam, which takes the leader and the
 * team from its caller. It adds the space first, since each bot carries the space's id, then the
 * leader and then the rest of the team.
 */
import { randomUUID } from 'node:crypto';
import { BOT_LEADER_SPAWN_KEY } from '@wemblix/schema/bots';
import type { ProcedureReply } from '@wemblix/schema/contract';
import type { CreateSpaceWithTeamInput, EnvironmentPreset } from '@wemblix/schema/spaces';
import type { World } from './world';

/** Team templates for new spaces. */
export const PRESETS: EnvironmentPreset[] = [
  {
    id: 'marketing',
    label: 'Marketing',
    members: [
      { name: 'Ivy', role: 'Writes posts and newsletters' },
      { name: 'Theo', role: 'Watches what others do' },
    ],
  },
  {
    id: 'accounting',
    label: 'Accounting',
    members: [{ name: 'Penny', role: 'Files receipts and chases invoices' }],
  },
  { id: 'sales', label: 'Sales', members: [{ name: 'Rex', role: 'Follows up on offers' }] },
  { id: 'other', label: 'Something else', members: [] },
];

/**
 * The list of bots includes the leader, so botCount is 3 here and not 2.
 */
export const TEMPLATES: ProcedureReply<'spaces/listTemplates'> = [
  {
    id: 'template-bakery',
    name: 'Bakery',
    role: 'Orders, guests and the weekly plan',
    botCount: 3,
    bots: [
      { name: 'Crumb', role: 'Runs the bakery', isLeader: true },
      { name: 'Rye', role: 'Orders flour and butter', isLeader: false },
      { name: 'Poppy', role: 'Answers guests', isLeader: false },
    ],
  },
];

/** Creates a space with its bots. The first bot is the leader. */
export function addSpaceWithTeam(
  world: World,
  organizationId: string,
  { name, leader, team = [] }: Pick<CreateSpaceWithTeamInput, 'name' | 'leader' | 'team'>,
) {
  const { id: spaceId } = world.addSpace({
    id: randomUUID(),
    name,
    organizationId,
    isDefault: false,
  });
  // This key marks the leader; the other bots are added without it and get a role instead.
  const spawnKey = BOT_LEADER_SPAWN_KEY;
  const { id: leaderBotId } = world.addBot({
    id: randomUUID(),
    spaceId,
    name: leader.name,
    spawnKey,
  });
  // Without a team the loop does nothing and the space has just its leader. Ids are random, so
  // members with equal names stay separate bots.
  for (const { name: botName, role } of team)
    world.addBot({ id: randomUUID(), spaceId, name: botName, role });
  return { spaceId, leaderBotId };
}
