import { randomUUID } from 'node:crypto';
import { anArtifact } from '@wemblix/client/testing';
import type { Artifact, ArtifactVersion, ArtifactWithContent } from '@wemblix/schema/artifacts';

interface StoredFile extends ArtifactWithContent {
  spaceId: string;
  /** Id of the first version. */
  familyId: string;
}

interface NewFile extends Partial<Omit<Artifact, 'version' | 'size'>> {
  spaceId: string;
  contentBase64: string;
  /** Id of any previous version of the file. */
  renews?: string;
}

/** The files of all spaces. Each version has its own id. */
export function createFiles() {
  /** In the order of creation. */
  const files = new Map<string, StoredFile>();
  /** Newest first. */
  const versionsOf = (id: string): StoredFile[] => {
    const familyId = files.get(id)?.familyId;
    return [...files.values()].filter((file) => file.familyId === familyId).reverse();
  };

  return {
    get: (id: string): StoredFile | undefined => files.get(id),
    versions: (id: string): ArtifactVersion[] =>
      versionsOf(id).map(({ id, version, name, createdAt }) => ({ id, version, name, createdAt })),

    add({ contentBase64, renews, ...own }: NewFile): StoredFile {
      const [last] = renews ? versionsOf(renews) : [];
      const id = own.id ?? randomUUID();
      const file: StoredFile = {
        ...anArtifact({ createdAt: new Date().toISOString(), ...own, id }),
        version: (last?.version ?? 0) + 1,
        size: Buffer.from(contentBase64, 'base64').length,
        spaceId: own.spaceId,
        familyId: last?.familyId ?? id,
        contentBase64,
      };
      files.set(id, file);
      return file;
    },

    /** The latest version of each file, newest first. */
    listed(spaceId: string, botId?: string) {
      const families = new Map<string, StoredFile & { versionCount: number }>();
      for (const file of files.values()) {
        if (file.spaceId !== spaceId || (botId && file.botId !== botId)) continue;
        const versionCount = (families.get(file.familyId)?.versionCount ?? 0) + 1;
        families.delete(file.familyId);
        families.set(file.familyId, { ...file, versionCount });
      }
      return [...families.values()].sort((a, b) => b.createdAt.localeCompare(a.createdAt));
    },

    /** Deletes all versions of a file. */
    remove(id: string): void {
      for (const { id: version } of versionsOf(id)) files.delete(version);
    },
  };
}
