// Written by "npm run index -w schema": run it after adding a name.

export {
  ACCOUNT_EXPORT_FORMAT,
  ACCOUNT_EXPORT_MANIFEST_PATH,
  ACCOUNT_EXPORT_MAX_HOME_FILE_BYTES,
  ACCOUNT_EXPORT_VERSION,
  type AccountExportExecutables,
  AccountExportExecutablesSchema,
  type AccountExportManifest,
  AccountExportManifestSchema,
  type AccountImportResult,
  AccountImportResultSchema,
  accountExportPaths,
} from './archive';
export { type AccountExportRecord, AccountExportRecordSchema } from './records';
