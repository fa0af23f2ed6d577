/*
 * Answers requests about spaces with records assembled from the world. `spaceRecord` joins a
 * stored space with its bots, groups and conversations, and it serves listing, creation and the
 * check before removal. Both ways of creating a space share `addSpaceWithTeam` and run inside
 * `world.once` with the client's idempotency key.
 */
import { ORPCError } from '@orpc/server';
import type { Space } from '@wemblix/schema/spaces';
import { done, signedIn } from './context';
import { addSpaceWithTeam, PRESETS, TEMPLATES } from './newSpaces';
import { notFound, type World } from './world';

/**
 * Doesn't check that the space exists: an unknown id gets empty sections instead of an error.
 * `spaceRecord` makes that check before it calls this.
 */
const contentOf = (world: World, spaceId: string) => ({
  bots: world.botsOf(spaceId),
  groups: world.groupsOf(spaceId),
  externalConversations: world.messaging.conversations.filter(
    (conversation) => conversation.spaceId === spaceId,
  ),
  botSections: world.spaces.get(spaceId)?.sections ?? [],
});

function spaceRecord(world: World, spaceId: string): Space {
  const space = world.spaces.get(spaceId);
  if (!space) throw notFound('This space is gone');
  const { id, name, isDefault } = space;
  const content = contentOf(world, id);
  // Only bots count for `hasContent`; a space with groups but no bots reports false.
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

const { spaces } = signedIn;

export const spaceProcedures = {
  spaces: {
    list: spaces.list.handler(({ context: { world, space } }) => ({
      current: { id: space.id, name: space.name, ...contentOf(world, space.id) },
      spaces: [...world.spaces.keys()].map((id) => spaceRecord(world, id)),
    })),
    create: spaces.create.handler(({ context: { world, space }, input }) =>
      world.once('spaces/create', input.idempotencyKey, () => {
        const leader = { name: 'Leader' };
        // The new space joins the organization of the space in which the request was made.
        const made = addSpaceWithTeam(world, space.organizationId, { name: input.name, leader });
        // The record can only be built after the space was added, since `spaceRecord` throws for
        // an unknown id.
        return { ...spaceRecord(world, made.spaceId), leaderBotId: made.leaderBotId };
      }),
    ),
    createWithTeam: spaces.createWithTeam.handler(({ context: { world, space }, input }) =>
      world.once('spaces/createWithTeam', input.idempotencyKey, () => {
        const made = addSpaceWithTeam(world, space.organizationId, input);
        return { ...spaceRecord(world, made.spaceId), leaderBotId: made.leaderBotId };
      }),
    ),
    presets: spaces.presets.handler(() => PRESETS),
    listTemplates: spaces.listTemplates.handler(() => TEMPLATES),
    remove: spaces.remove.handler(({ context: { world }, input }) => {
      // Building the record also rejects an unknown space, before the default check.
      if (spaceRecord(world, input.spaceId).isDefault)
        throw new ORPCError('FORBIDDEN', { message: 'The default space stays' });
      world.removeSpace(input.spaceId);
      // Asked after the removal, so that the answer reflects the remaining spaces.
      return { ...done, activeSpaceId: world.firstSpaceId() };
    }),
  },
};
