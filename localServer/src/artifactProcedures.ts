/*
 * Stores, lists and removes the files of a space. Reads and removals by id go through
 * `artifactOf`, so a missing file gives the same error in each of them.
 */
import { done, signedIn } from './context';
import { notFound, type World } from './world';

const DEFAULT_LIMIT = 30;

function artifactOf(world: World, id: string) {
  const artifact = world.artifacts.get(id);
  if (!artifact) throw notFound('This file is gone');
  return artifact;
}

const { artifacts } = signedIn;

export const artifactProcedures = {
  artifacts: {
    create: artifacts.create.handler(({ context: { world, account, spaceId }, input }) =>
      world.once('artifacts/create', input.clientNonce, () => {
        // The nonce serves only `once` and is kept out of the stored file. A missing bot or group
        // becomes null.
        const { clientNonce: _, botId = null, groupId = null, ...file } = input;
        // Runs before the file is added, so an error here leaves nothing stored.
        world.chat(input, spaceId);
        return world.artifacts.add({
          ...file,
          botId,
          groupId,
          spaceId,
          origin: 'user_upload',
          uploadedByUserId: account.userId,
        });
      }),
    ),
    get: artifacts.get.handler(({ context: { world, spaceId }, input }) => {
      world.chat(input, spaceId);
      return artifactOf(world, input.artifactId);
    }),
    getById: artifacts.getById.handler(({ context: { world }, input }) =>
      artifactOf(world, input.artifactId),
    ),
    listSpace: artifacts.listSpace.handler(({ context: { world, spaceId }, input }) => {
      const { botId, cursor, limit = DEFAULT_LIMIT } = input;
      // The cursor is the start index as text. With 70 files and the default limit, the pages
      // start at 0, 30 and 60; the last has 10 items and a null cursor.
      const start = Number(cursor ?? 0);
      const found = world.artifacts.listed(spaceId, botId);
      const end = start + limit;
      return {
        items: found.slice(start, end),
        nextCursor: end < found.length ? String(end) : null,
      };
    }),
    listVersions: artifacts.listVersions.handler(({ context: { world }, input }) =>
      world.artifacts.versions(artifactOf(world, input.familyId).id),
    ),
    remove: artifacts.remove.handler(({ context: { world }, input }) => {
      // The lookup throws for an unknown id before anything is removed.
      world.artifacts.remove(artifactOf(world, input.artifactId).id);
      return done;
    }),
  },
};
