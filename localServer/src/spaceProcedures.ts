import { randomUUID } from 'node:crypto';
import { ORPCError } from '@orpc/server';
import { BOT_LEADER_SPAWN_KEY } from '@wemblix/schema/bots';
import type { Space } from '@wemblix/schema/spaces';
import { done, signedIn } from './context';
import { notFound, type World } from './world';

const contentOf = (world: World, spaceId: string) => ({
  bots: world.botsOf(spaceId),
  groups: world.groupsOf(spaceId),
  externalConversations: [],
  botSections: world.spaces.get(spaceId)?.sections ?? [],
});

function spaceRecord(world: World, spaceId: string): Space {
  const space = world.spaces.get(spaceId);
  if (!space) throw notFound('This space is gone');
  const { id, name, isDefault } = space;
  const content = contentOf(world, id);
  return {
    id,
    name,
    isDefault,
    hasContent: content.bots.length > 0,
    canRename: true,
    canDelete: !isDefault,
    botCount: content.bots.length,
    ...content,
  };
}

/** What stays when something is deleted: the first space of the user. */
const firstSpaceId = (world: World) => [...world.spaces.keys()][0]!;

function removeSpace(world: World, spaceId: string) {
  for (const chats of [world.bots, world.groups])
    for (const [id, chat] of chats)
      if (chat.spaceId === spaceId) {
        chats.delete(id);
        world.threads.delete(id);
      }
  world.spaces.delete(spaceId);
}

function addOrganization(world: World, name: string) {
  const organization = { id: randomUUID(), name };
  world.organizations.push(organization);
  const space = { name: 'Personal', organizationId: organization.id, isDefault: true };
  const { id: defaultSpaceId } = world.addSpace({ id: randomUUID(), ...space });
  return { ...organization, defaultSpaceId };
}

const { organizations, spaces } = signedIn;

export const spaceProcedures = {
  spaces: {
    list: spaces.list.handler(({ context: { world, space } }) => ({
      current: { id: space.id, name: space.name, ...contentOf(world, space.id) },
      spaces: [...world.spaces.keys()].map((id) => spaceRecord(world, id)),
    })),
    create: spaces.create.handler(({ context: { world, space }, input }) =>
      world.once('spaces/create', input.idempotencyKey, () => {
        const { organizationId } = space;
        const { id: spaceId } = world.addSpace({
          id: randomUUID(),
          name: input.name,
          organizationId,
          isDefault: false,
        });
        const spawnKey = BOT_LEADER_SPAWN_KEY;
        const leader = world.addBot({ id: randomUUID(), name: 'Leader', spaceId, spawnKey });
        return { ...spaceRecord(world, spaceId), leaderBotId: leader.id };
      }),
    ),
    remove: spaces.remove.handler(({ context: { world }, input }) => {
      if (spaceRecord(world, input.spaceId).isDefault)
        throw new ORPCError('FORBIDDEN', { message: 'The default space stays' });
      removeSpace(world, input.spaceId);
      return { ...done, activeSpaceId: firstSpaceId(world) };
    }),
  },

  organizations: {
    list: organizations.list.handler(({ context: { world, space } }) => ({
      activeOrganizationId: space.organizationId,
      organizations: world.organizations.map((organization) => {
        const own = [...world.spaces.values()].filter(
          ({ organizationId }) => organizationId === organization.id,
        );
        return {
          ...organization,
          defaultSpaceId: own.find(({ isDefault }) => isDefault)!.id,
          spaceIds: own.map(({ id }) => id),
          canManage: true,
        };
      }),
    })),
    create: organizations.create.handler(({ context: { world }, input }) =>
      addOrganization(world, input.name),
    ),
    /** Any code of the right form opens an organization of somebody else. */
    acceptSeat: organizations.acceptSeat.handler(({ context: { world } }) => ({
      spaceId: addOrganization(world, 'Lindholm & Daughters').defaultSpaceId,
    })),
    remove: organizations.remove.handler(({ context: { world }, input }) => {
      const index = world.organizations.findIndex(({ id }) => id === input.organizationId);
      if (index < 0) throw notFound('This organization is gone');
      if (world.organizations.length === 1)
        throw new ORPCError('FORBIDDEN', { message: 'Your last organization stays' });
      world.organizations.splice(index, 1);
      for (const { id, organizationId } of [...world.spaces.values()])
        if (organizationId === input.organizationId) removeSpace(world, id);
      return { ...done, activeSpaceId: firstSpaceId(world) };
    }),
  },
};
