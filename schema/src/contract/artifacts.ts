/*
 * Declares the procedures for files, drive folders and web pages. Lists of files return metadata,
 * while the content is fetched one file at a time through `get` or `getById`; `get` also requires
 * exactly one target, `getById` only the id. The two paged lists return a `nextCursor` that may be
 * null, but their input accepts only a string or nothing, so a null cursor must not be sent back.
 * The inputs of `pages` are strict and refuse unknown keys, whereas those of `artifacts` silently
 * drop them.
 */
import { oc } from '@orpc/contract';
import * as v from 'valibot';
import {
  ArtifactSchema,
  ArtifactVersionSchema,
  ArtifactWithContentSchema,
  DRIVE_FOLDER_NAME_MAX_LENGTH,
  DriveFolderSchema,
} from '../artifacts/artifact';
import {
  ARTIFACT_DESCRIPTION_MAX_LENGTH,
  ARTIFACT_NAME_MAX_LENGTH,
} from '../artifacts/attachments';
import {
  PAGE_LIST_MAX_LIMIT,
  PageDetailSchema,
  PageSummarySchema,
  PageTitleSchema,
  PageVisibilitySchema,
} from '../artifacts/pages';
import { Id, integer, number, text, trimmedText, wholeNumber } from '../shared/fields';
import { botInput, ClientNonce, exactlyOneTarget, ok, targetFields } from './replies';

/**
 * Spread into `create` and `uploadDriveFile`, so a changed limit or a new field applies to both;
 * they differ in where the file goes. The content travels inside the request as Base64, which
 * takes four characters for three bytes: a file of 3,000,000 bytes arrives as 4,000,000
 * characters. No maximum is passed for it here, unlike for the name and the description.
 */
const fileFields = {
  name: text(1, ARTIFACT_NAME_MAX_LENGTH),
  description: v.optional(text(0, ARTIFACT_DESCRIPTION_MAX_LENGTH)),
  mimeType: text(1),
  contentBase64: text(1),
  clientNonce: v.optional(ClientNonce),
};
/**
 * Shared by `createFolder` and `renameFolder`, so that both accept exactly the same names. With
 * separate limits, a folder could be created under a name that a later rename would refuse.
 */
const FolderName = trimmedText(1, DRIVE_FOLDER_NAME_MAX_LENGTH);
/**
 * For `getById` and `remove`, which need no target. `imagePreview` and `moveFile` declare
 * `artifactId` themselves next to their other fields, so a field added here does not reach them.
 * In `moveFile`, null and a missing value both pass for `botId` and `folderId`, and the handler
 * can still tell them apart.
 */
const artifactInput = v.object({ artifactId: Id });

/** Files and folders of conversations and of the space. @internal */
export const artifacts = {
  list: oc.input(botInput).output(v.array(ArtifactSchema)),
  listSpace: oc
    .input(
      v.object({
        botId: v.optional(Id),
        cursor: v.optional(v.string()),
        limit: v.optional(wholeNumber(1, 60)),
      }),
    )
    .output(
      v.object({
        items: v.array(v.object({ ...ArtifactSchema.entries, versionCount: integer })),
        nextCursor: v.nullable(v.string()),
      }),
    ),
  listVersions: oc.input(v.object({ familyId: Id })).output(v.array(ArtifactVersionSchema)),
  create: oc
    .input(v.pipe(v.object({ ...targetFields, ...fileFields }), exactlyOneTarget()))
    .output(ArtifactSchema),
  get: oc
    .input(v.pipe(v.object({ ...targetFields, artifactId: Id }), exactlyOneTarget()))
    .output(ArtifactWithContentSchema),
  getById: oc.input(artifactInput).output(ArtifactWithContentSchema),
  imagePreview: oc
    .input(v.object({ artifactId: Id, size: v.picklist(['thumbnail', 'canvas']) }))
    .output(v.object({ mimeType: v.literal('image/webp'), contentBase64: v.string() })),
  remove: oc.input(artifactInput).output(ok),
  storageSummary: oc.output(
    v.object({
      usedBytes: number,
      spaceUsedBytes: number,
      quotaBytes: number,
      spaceCount: integer,
    }),
  ),
  uploadDriveFile: oc
    .input(v.object({ botId: v.optional(Id), folderId: v.optional(Id), ...fileFields }))
    .output(ArtifactSchema),
  listFolders: oc
    .input(v.optional(v.object({ botId: v.nullish(Id) })))
    .output(v.array(DriveFolderSchema)),
  createFolder: oc
    .input(v.object({ name: FolderName, botId: v.nullish(Id), parentId: v.nullish(Id) }))
    .output(DriveFolderSchema),
  renameFolder: oc.input(v.object({ folderId: Id, name: FolderName })).output(DriveFolderSchema),
  deleteFolder: oc
    .input(v.object({ folderId: Id }))
    .output(v.object({ ok: v.literal(true), movedFilesCount: integer })),
  moveFile: oc
    .input(v.object({ artifactId: Id, botId: v.nullish(Id), folderId: v.nullish(Id) }))
    .output(ArtifactSchema),
};

/** Web pages created by bots. @internal */
export const pages = {
  list: oc
    .input(
      v.strictObject({
        botId: v.optional(Id),
        groupId: v.optional(Id),
        cursor: v.optional(text(0, 500)),
        limit: v.optional(wholeNumber(1, PAGE_LIST_MAX_LIMIT)),
        query: v.optional(trimmedText(1, 200)),
      }),
    )
    .output(
      v.strictObject({ items: v.array(PageSummarySchema), nextCursor: v.nullable(v.string()) }),
    ),
  get: oc
    .input(
      v.strictObject({
        pageId: Id,
        version: v.optional(wholeNumber(1)),
        link: v.optional(v.boolean()),
      }),
    )
    .output(PageDetailSchema),
  rename: oc
    .input(v.strictObject({ pageId: Id, title: PageTitleSchema }))
    .output(PageSummarySchema),
  setVisibility: oc
    .input(v.strictObject({ pageId: Id, visibility: PageVisibilitySchema }))
    .output(v.strictObject({ visibility: PageVisibilitySchema, shareUrl: v.nullable(v.string()) })),
  pin: oc.input(v.strictObject({ pageId: Id, pinned: v.boolean() })).output(PageSummarySchema),
  remove: oc.input(v.strictObject({ pageId: Id })).output(ok),
};
