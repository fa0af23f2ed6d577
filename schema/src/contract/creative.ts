/*
 * Declares the oRPC contract for a bot's design projects, their assets and generated covers.
 * `generateCover` returns a `runId`, which `coverProgress` accepts optionally next to the
 * project's ids. Opening, creating, saving and selecting a version share the workspace schema as
 * their reply, so a client can replace its state with the result of each. Only `get` may reply
 * null.
 */
import { oc } from '@orpc/contract';
import * as v from 'valibot';
import { ARTIFACT_NAME_MAX_LENGTH } from '../artifacts/attachments';
import { DesignPresetIdSchema } from '../creative/designPresets';
import { CanvasSide, DesignDocumentSchema } from '../creative/designs/designDocument';
import { DesignNameSchema, PictureId } from '../creative/designs/designLayers';
import {
  DesignProjectSummarySchema,
  DesignWorkspaceSchema,
} from '../creative/designs/designWorkspace';
import { GenerateReelCoverInput, ReelCoverProgress } from '../creative/imageRequest';
import { Id, text, trimmedText } from '../shared/fields';
import { botInput, ok } from './replies';

/**
 * These are bare entries and not a schema, so that `coverProgress` and `selectVersion` can spread
 * them beside their own fields. A field added here becomes part of those inputs and of
 * `projectInput`.
 */
const project = { botId: Id, artifactId: Id };
/**
 * The same two ids as a finished schema, for `remove`, which needs nothing else.
 */
const projectInput = v.object(project);

/** Designs of a bot, and generated video covers. @internal */
export const designWorkspace = {
  generateCover: oc.input(GenerateReelCoverInput).output(v.object({ runId: Id })),
  coverProgress: oc
    .input(v.object({ ...project, runId: v.optional(Id) }))
    .output(ReelCoverProgress),
  get: oc
    .input(v.object({ botId: Id, artifactId: v.optional(Id) }))
    .output(v.nullable(DesignWorkspaceSchema)),
  list: oc.input(botInput).output(v.array(DesignProjectSummarySchema)),
  create: oc
    .input(
      v.object({
        botId: Id,
        title: DesignNameSchema,
        preset: v.optional(DesignPresetIdSchema),
        width: v.optional(CanvasSide),
        height: v.optional(CanvasSide),
      }),
    )
    .output(DesignWorkspaceSchema),
  save: oc
    .input(
      v.object({
        botId: Id,
        artifactId: v.optional(Id),
        expectedArtifactId: v.optional(Id),
        document: DesignDocumentSchema,
      }),
    )
    .output(DesignWorkspaceSchema),
  selectVersion: oc
    .input(v.object({ ...project, versionArtifactId: PictureId }))
    .output(DesignWorkspaceSchema),
  remove: oc.input(projectInput).output(ok),
  uploadAsset: oc
    .input(
      v.object({
        botId: Id,
        name: trimmedText(1, ARTIFACT_NAME_MAX_LENGTH),
        mimeType: v.picklist(['image/png', 'image/jpeg', 'image/webp']),
        contentBase64: text(1),
      }),
    )
    .output(v.object({ artifactId: Id, name: v.string(), mimeType: v.string() })),
};
