import * as v from 'valibot';
import { Id, IsoDate } from '../../shared/fields';

// The archive with which a person moves an account from one server to another.

export const ACCOUNT_EXPORT_FORMAT = 'wemblet-account-export';
export const ACCOUNT_EXPORT_VERSION = 1;
export const ACCOUNT_EXPORT_MANIFEST_PATH = 'manifest.json';
export const ACCOUNT_EXPORT_MAX_HOME_FILE_BYTES = 8 * 1024 * 1024;

/** Where the parts of a space stand in the archive. */
export const accountExportPaths = {
  /** One record a line. */
  records: (spaceId: Id) => `spaces/${spaceId}/records.jsonl`,
  artifact: (spaceId: Id, artifactId: Id) => `spaces/${spaceId}/artifacts/${artifactId}`,
  /** Whoever unpacks it has to check the path: it comes from outside. */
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

/** The files in the homes of bots that can be run. */
export const AccountExportExecutablesSchema = v.array(v.object({ botId: Id, path: v.string() }));
export type AccountExportExecutables = v.InferInput<typeof AccountExportExecutablesSchema>;

/** The spaces that an import made. */
export const AccountImportResultSchema = v.object({
  spaces: v.array(v.object({ id: Id, name: v.string() })),
});
export type AccountImportResult = v.InferInput<typeof AccountImportResultSchema>;
