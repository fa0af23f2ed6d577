/*
 * Connects the signed-in skill and availability procedures to the request's world. The skill
 * handlers pass straight through to `world.skills`, while both availability handlers work on one
 * combined list of skills, plugin installs and MCP servers. That list is rebuilt on each call, but
 * its entries wrap the given objects without copying them, which is what lets `set` change an item
 * through it.
 */
import type { AccountItem, SpaceAvailability } from '@wemblix/schema/skills';
import { done, signedIn } from './context';
import { notFound, type World } from './world';

const { agentSkills, availability } = signedIn;

/** Everything the account owns that can be enabled in its spaces. */
const accountItems = ({ skills, plugins, botContext }: World) => [
  ...skills.list().map((item) => ({ kind: 'skill' as const, item })),
  ...[...plugins.installs.values()].map((item) => ({ kind: 'install' as const, item })),
  ...botContext.servers.map((item) => ({ kind: 'mcpServer' as const, item })),
];

export const skillProcedures = {
  agentSkills: {
    list: agentSkills.list.handler(({ context: { world } }) => world.skills.list()),
    get: agentSkills.get.handler(({ context: { world }, input }) =>
      world.skills.find(input.skillId),
    ),
    create: agentSkills.create.handler(({ context: { world, spaceId }, input }) =>
      world.skills.create(input.content ?? '', spaceId),
    ),
    update: agentSkills.update.handler(({ context: { world }, input }) =>
      world.skills.change(input.skillId, input.content ?? ''),
    ),
    remove: agentSkills.remove.handler(({ context: { world }, input }) => {
      // An unknown id is no error here: the result of the deletion is ignored.
      world.skills.remove(input.skillId);
      return done;
    }),
  },
  availability: {
    items: availability.items.handler(({ context: { world } }) =>
      accountItems(world).flatMap(({ kind, item }): AccountItem[] => {
        // Items without an availability setting disappear, because `flatMap` drops the empty
        // array.
        const { id, name, availability } = item;
        return availability ? [{ kind, id, name, availability }] : [];
      }),
    ),
    set: availability.set.handler(({ context: { world }, input }) => {
      const { kind, id, allSpaces, spaceIds } = input;
      // Kind and id must both match, so an id that occurs in two kinds stays unambiguous.
      const owned = accountItems(world).find(
        (other) => other.kind === kind && other.item.id === id,
      );
      if (!owned) throw notFound('This is gone');
      const changed: SpaceAvailability = { allSpaces, spaceIds };
      // Writes to the object behind the entry. For a skill this bypasses `change`, so `updatedAt`
      // keeps its value.
      owned.item.availability = changed;
      return changed;
    }),
  },
};
