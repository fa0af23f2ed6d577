/*
 * Manages organizations in the world, together with the spaces that belong to them. Creating one
 * and accepting a seat share a helper that adds a default space, which the list handler relies on.
 * Renaming and removing first pass through a lookup that refuses missing and unmanaged
 * organizations.
 */
import { randomUUID } from 'node:crypto';
import { ORPCError } from '@orpc/server';
import { done, signedIn } from './context';
import { notFound, type World } from './world';

/**
 * Keeps the rule that an organization has a default space: the list handler reads the id of that
 * space without a check.
 */
function addOrganization(world: World, name: string, canManage: boolean) {
  const organization = { id: randomUUID(), name, canManage };
  world.organizations.push(organization);
  const space = { name: 'Personal', organizationId: organization.id, isDefault: true };
  const { id: defaultSpaceId } = world.addSpace({ id: randomUUID(), ...space });
  return { id: organization.id, name, defaultSpaceId };
}

function managedOrganization(world: World, organizationId: string) {
  const organization = world.organizations.find(({ id }) => id === organizationId);
  if (!organization) throw notFound('This organization is gone');
  // Only an explicit false refuses. An organization without the field counts as managed, which
  // matches the default of true in the list.
  if (organization.canManage === false)
    throw new ORPCError('FORBIDDEN', { message: 'Only a manager can do this' });
  return organization;
}

const { organizations } = signedIn;

export const organizationProcedures = {
  organizations: {
    list: organizations.list.handler(({ context: { world, space } }) => ({
      activeOrganizationId: space.organizationId,
      organizations: world.organizations.map((organization) => {
        const own = [...world.spaces.values()].filter(
          ({ organizationId }) => organizationId === organization.id,
        );
        // The spread comes after the default, so a stored canManage of false wins over true.
        return {
          canManage: true,
          ...organization,
          defaultSpaceId: own.find(({ isDefault }) => isDefault)!.id,
          spaceIds: own.map(({ id }) => id),
        };
      }),
    })),
    create: organizations.create.handler(({ context: { world }, input }) =>
      addOrganization(world, input.name, true),
    ),
    rename: organizations.rename.handler(({ context: { world }, input }) => {
      const organization = managedOrganization(world, input.organizationId);
      organization.name = input.name;
      return { id: organization.id, name: organization.name };
    }),
    /** Accepts each well-formed code once, and creates a new organization for it. */
    acceptSeat: organizations.acceptSeat.handler(({ context: { world }, input }) => {
      // A repeated code stops here, before a second organization is made.
      if (world.usedCodes.has(input.code))
        throw new ORPCError('CONFLICT', { message: 'This invitation was already used' });
      world.usedCodes.add(input.code);
      const { defaultSpaceId } = addOrganization(world, 'Lindholm & Daughters', false);
      return { spaceId: defaultSpaceId };
    }),
    remove: organizations.remove.handler(({ context: { world }, input }) => {
      const organization = managedOrganization(world, input.organizationId);
      // The rights check has already run, so an unmanaged organization gives its own message even
      // when it is the last one.
      if (world.organizations.length === 1)
        throw new ORPCError('FORBIDDEN', { message: 'Your last organization stays' });
      world.organizations.splice(world.organizations.indexOf(organization), 1);
      // Spaces do not disappear with their organization, so they are removed one by one, from a
      // copied list.
      for (const { id, organizationId } of [...world.spaces.values()])
        if (organizationId === organization.id) world.removeSpace(id);
      // Read after the removals, so that the id belongs to a space that still exists.
      return { ...done, activeSpaceId: world.firstSpaceId() };
    }),
  },
};
