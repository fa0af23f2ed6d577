import * as v from 'valibot';
import { Id, IsoDate } from '../../shared/fields';

// The archive format for moving an account to another server.

export const ACCOUNT_EXPORT_FORMAT = 'wemblet-account-export';
export const ACCOUNT_EXPORT_VERSION = 1;
export const ACCOUNT_EXPORT_MANIFEST_PATH = 'manifest.json';
export const ACCOUNT_EXPORT_MAX_HOME_FILE_BYTES = 8 * 1024 * 1024;

/** Paths within the archive. */
export const accountExportPaths = {
  /** One JSON record per line. */
  records: (spaceId: Id) => `spaces/${spaceId}/records.jsonl`,
  artifact: (spaceId: Id, artifactId: Id) => `spaces/${spaceId}/artifacts/${artifactId}`,
  /** `path` is untrusted and must be validated before extraction. */
  homeFile: (spaceId: Id, botId: Id, path: string) => `spaces/${spaceId}/homes/${botId}/${path}`,
  executables: (spaceId: Id) => `spaces/${spaceId}/executables.json`,
};

export const AccountExportManifestSchema = v.object({
  format: v.literal(ACCOUNT_EXPORT_FORMAT),
  version: v.literal(ACCOUNT_EXPORT_VERSION),
  exportedAt: IsoDate,
  user: v.object({ name: v.string(), email: v.string(), timezone: v.nullable(v.string()) }),
  spaces: v.array(v.object({ id: Id, name: v.string(), createdAt: IsoDate })),
});
export type AccountExportManifest = v.InferInput<typeof AccountExportManifestSchema>;

/** Executable files in the home folders of bots. */
export const AccountExportExecutablesSchema = v.array(v.object({ botId: Id, path: v.string() }));
export type AccountExportExecutables = v.InferInput<typeof AccountExportExecutablesSchema>;

/** The spaces that were created by an import. */
export const AccountImportResultSchema = v.object({
  spaces: v.array(v.object({ id: Id, name: v.string() })),
});
export type AccountImportResult = v.InferInput<typeof AccountImportResultSchema>;
