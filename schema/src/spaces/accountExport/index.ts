// Written by "npm run index -w schema": run it after adding a name.

export { ACCOUNT_EXPORT_FORMAT, ACCOUNT_EXPORT_MANIFEST_PATH, ACCOUNT_EXPORT_MAX_HOME_FILE_BYTES, ACCOUNT_EXPORT_VERSION, AccountExportExecutablesSchema, AccountExportManifestSchema, accountExportPaths, AccountImportResultSchema, type AccountExportExecutables, type AccountExportManifest, type AccountImportResult } from './archive';
export { AccountExportRecordSchema, type AccountExportRecord } from './records';
