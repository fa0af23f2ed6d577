/*
 * Describes stored files, their versions and the folders that hold them. Folders form a tree
 * through `parentId`, and a file can refer to its folder by `folderId`. The schemas check the
 * shape of a record, not whether the ids in it exist.
 */
import * as v from 'valibot';
import { Id, integer } from '../shared/fields';

export const DRIVE_FOLDER_NAME_MAX_LENGTH = 80;

export const ArtifactOriginSchema = v.picklist(['bot_generated', 'user_upload', 'shared_upload']);
export type ArtifactOrigin = v.InferInput<typeof ArtifactOriginSchema>;

/** A folder of a bot, or of the whole space if `botId` is null. */
export const DriveFolderSchema = v.object({
  id: Id,
  spaceId: Id,
  botId: v.nullable(Id),
  /** Null for a top-level folder. */
  parentId: v.nullable(Id),
  name: v.string(),
  createdByUserId: Id,
  createdByName: v.nullish(v.string()),
  createdByEmail: v.nullish(v.string()),
  fileCount: v.optional(integer),
  createdAt: v.string(),
  updatedAt: v.string(),
});
export type DriveFolder = v.InferInput<typeof DriveFolderSchema>;

/**
 * `botId`, `groupId`, `runId` and `description` must be present even when they are null, whereas a
 * nullish field such as `folderId` may be left out.
 */
export const ArtifactSchema = v.object({
  id: Id,
  botId: v.nullable(Id),
  botName: v.nullish(v.string()),
  groupId: v.nullable(Id),
  /** The run that created the file. */
  runId: v.nullable(Id),
  folderId: v.nullish(Id),
  folderName: v.nullish(v.string()),
  uploadedByUserId: v.optional(Id),
  uploadedByName: v.nullish(v.string()),
  uploadedByEmail: v.nullish(v.string()),
  uploadedByRole: v.nullish(v.string()),
  origin: v.optional(ArtifactOriginSchema),
  name: v.string(),
  description: v.nullable(v.string()),
  mimeType: v.string(),
  /** In bytes. */
  size: integer,
  version: integer,
  createdAt: v.string(),
});
export type Artifact = v.InferInput<typeof ArtifactSchema>;

export const ArtifactVersionSchema = v.object({
  id: Id,
  version: integer,
  name: v.string(),
  createdAt: v.string(),
});
export type ArtifactVersion = v.InferInput<typeof ArtifactVersionSchema>;

/**
 * Parsing with `ArtifactSchema` drops the content, because `v.object` removes unknown keys. Base64
 * takes 4 characters for every 3 bytes, so a file of 300 bytes has 400 characters here.
 */
export const ArtifactWithContentSchema = v.object({
  ...ArtifactSchema.entries,
  contentBase64: v.string(),
});
export type ArtifactWithContent = v.InferInput<typeof ArtifactWithContentSchema>;
