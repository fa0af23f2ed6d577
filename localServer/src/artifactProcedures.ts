import { randomUUID } from 'node:crypto';
import { anArtifact } from '@wemblix/client/testing';
import type { Artifact } from '@wemblix/schema/artifacts';
import { done, signedIn } from './context';
import { notFound, type World } from './world';

const DEFAULT_LIMIT = 30;

function artifactOf(world: World, id: string) {
  const artifact = world.artifacts.get(id);
  if (!artifact) throw notFound('This file is gone');
  return artifact;
}
/** Every version is a file of its own; here each file has but one. */
const version = ({ id, version, name, createdAt }: Artifact) => ({ id, version, name, createdAt });

const { artifacts } = signedIn;

export const artifactProcedures = {
  artifacts: {
    create: artifacts.create.handler(({ context: { world, account, spaceId }, input }) =>
      world.once('artifacts/create', input.clientNonce, () => {
        const { botId = null, groupId = null, name, description, mimeType, contentBase64 } = input;
        world.chat(input, spaceId);
        const artifact = anArtifact({
          id: randomUUID(),
          botId,
          groupId,
          name,
          description: description ?? null,
          mimeType,
          size: Buffer.from(contentBase64, 'base64').length,
          origin: 'user_upload',
          uploadedByUserId: account.userId,
          createdAt: new Date().toISOString(),
        });
        world.artifacts.set(artifact.id, { ...artifact, spaceId, contentBase64 });
        return artifact;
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
      const start = Number(cursor ?? 0);
      const found = [...world.artifacts.values()]
        .filter((artifact) => artifact.spaceId === spaceId && (!botId || artifact.botId === botId))
        .reverse();
      const end = start + limit;
      return {
        items: found.slice(start, end).map((artifact) => ({ ...artifact, versionCount: 1 })),
        nextCursor: end < found.length ? String(end) : null,
      };
    }),
    listVersions: artifacts.listVersions.handler(({ context: { world }, input }) => [
      version(artifactOf(world, input.familyId)),
    ]),
    remove: artifacts.remove.handler(({ context: { world }, input }) => {
      world.artifacts.delete(artifactOf(world, input.artifactId).id);
      return done;
    }),
  },
};
