/*
 * Declares the oRPC contract for a bot's videos: which input each operation takes and which output
 * it gives, with no handler code. A call's input is checked against its valibot schema, and the
 * reply has to fit the output schema. Many edits, such as `moveClip` and `editAudio`, answer with
 * the whole workspace, so a client can replace its state from the reply. The orders of generated
 * clips answer only with the id of a run, and the quote and search calls have result types of
 * their own. Small shared pieces at the top keep the address of a project the same across the
 * calls.
 */
import { oc } from '@orpc/contract';
import * as v from 'valibot';
import { Id, numberFrom, rules, text, trimmedText, wholeNumber } from '../shared/fields';
import {
  VideoClipMoveSchema,
  VideoPictureEditSchema,
  VideoSceneEditSchema,
  VideoSettingsSchema,
} from '../video/editCommands';
import { VIDEO_TIMELINE_LIMITS } from '../video/limits';
import { VideoCaptionStyleSchema } from '../video/soundTrack';
import {
  DEFAULT_SAAS_MUSIC_IDS,
  VideoAudioEditSchema,
  VideoMusicSearchResultSchema,
} from '../video/studio/audioEdits';
import { above0 } from '../video/studio/orders';
import { RestyleAnalysis, RestyleOrderInput, RestyleStatus } from '../video/studio/restyle';
import { StockVideoProviderSchema } from '../video/studio/stockProviders';
import {
  StudioAudioGenerateInput,
  StudioAudioGenerateResult,
  StudioAudioImportInput,
  StudioAudioPreviewInput,
  StudioAudioPreviewResult,
  StudioAudioQuoteInput,
  StudioAudioQuoteResult,
  StudioAudioSearchInput,
  StudioAudioSearchResult,
  StudioEffectImportInput,
  StudioEffectPlacements,
  StudioEffectPlanInput,
  StudioMusicPlan,
  StudioMusicPlanInput,
} from '../video/studio/studioAudio';
import {
  StudioVoiceApplyInput,
  StudioVoiceApplyResult,
  StudioVoiceOptionsInput,
  StudioVoiceOptionsResult,
  StudioVoiceQuoteInput,
  StudioVoiceQuoteResult,
} from '../video/studio/studioVoice';
import {
  SupportAnalysis,
  SupportOrderInput,
  SupportStatus,
  SupportStyleInput,
  SupportStyleResult,
  TimelineCustomClipOrderInput,
} from '../video/studio/supportClips';
import {
  RemoveSupportClipInput,
  SharedStockApplyBatchInput,
  SharedStockApplyInput,
  SharedStockSearchInput,
  SharedStockSearchResult,
  StockVideoApplyInput,
  StockVideoSearchResultSchema,
  UploadSupportClipInput,
} from '../video/studio/supportSources';
import { VideoProjectSummarySchema, VideoWorkspaceSchema } from '../video/workspace';
import { botInput, ok } from './replies';

/**
 * Plain entries, not a schema, so that `...project` can merge both ids into a larger `v.object`
 * with its own fields. Both ids are required here. Calls that may omit the project, such as `get`,
 * `updateSettings` and `editScene`, therefore write out `botId` and an optional `artifactId`
 * instead of spreading this.
 */
const project = { botId: Id, artifactId: Id };
/**
 * For calls that need nothing but the project: `select`, `restyleStatus`, `coverStatus` and
 * `remove`. `v.object` drops keys it doesn't know without an error, so an extra field sent to one
 * of these calls won't reach its handler until that call gets a schema which lists it.
 */
const projectInput = v.object(project);
/**
 * Shared by the search for stock clips and the search for music, so a change to the bounds 1 and
 * 200 applies to both. A search that needs filters or pages takes its own input type, as
 * `searchSharedStock` does.
 */
const searchInput = v.object({ ...project, query: trimmedText(1, 200) });
/**
 * The reply of `orderSupport`, `orderRestyle` and `orderTimelineCustomClip`. It carries neither a
 * clip nor a workspace, so a client can't update its timeline from it and has to read the new
 * state with another call.
 */
const started = v.object({ runId: Id });
/**
 * `coverStatus` wraps this in `nullable`, while `prepareCover` requires it, so a successful
 * `prepareCover` has to name a designer and a design. In `coverStatus` the designer and the design
 * id are nullable separately: a reply with a designer and a null `designArtifactId` is valid, and
 * clients must check each of them.
 */
const Designer = v.object({ id: Id, name: v.string() });
/**
 * Ids inside the timeline, used for `captionId` and `sceneId`. They are checked as text with the
 * bounds 1 and `VIDEO_TIMELINE_LIMITS.string` rather than as `Id`, so code that receives one can't
 * assume the format of an `Id`.
 */
const ClipId = text(1, VIDEO_TIMELINE_LIMITS.string);

/** valibot's `uuid` accepts only versions 1 to 8, but the music catalog contains others. */
const AnyUuid = v.pipe(
  v.string(),
  v.regex(/^[\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12}$/i, 'Expected the id of a track'),
);

/** Changes the style of all captions, or the text of one caption, or deletes it. */
const CaptionStyleInput = v.pipe(
  v.object({
    botId: Id,
    artifactId: v.optional(Id),
    captionStyle: VideoCaptionStyleSchema,
    captionId: v.optional(ClipId),
    text: v.optional(trimmedText(1, VIDEO_TIMELINE_LIMITS.text)),
    remove: v.optional(v.literal(true)),
  }),
  rules(({ captionId, text, remove }, refuse) => {
    // With a caption selected, a new text and a removal both have a target, so there is nothing
    // left to check. Without one the style applies to all captions: an input of only `botId` and
    // `captionStyle` passes both checks below.
    if (captionId !== undefined) return;
    // A text belongs to one caption, so without `captionId` the handler would not know which one
    // to change. The refusal names `captionId`, the field that is missing, and not `text`, so a
    // form can point at the selection. For example, `text: 'Hello'` without a caption is refused
    // on `captionId`.
    if (text !== undefined) refuse('Select a caption to change its text', 'captionId');
    // A plain truth test is enough, because the schema admits only `true` or an absent value;
    // `remove: false` already fails at the literal. Without this check, a removal with no caption
    // could be taken as a request that concerns all captions.
    if (remove) refuse('Select a caption to remove it', 'captionId');
  }),
);

/** Videos of bots: generated clips, sound and voice, and all edits of the timeline. @internal */
export const videoWorkspace = {
  get: oc
    .input(v.object({ botId: Id, artifactId: v.optional(Id) }))
    .output(v.nullable(VideoWorkspaceSchema)),
  list: oc.input(botInput).output(v.array(VideoProjectSummarySchema)),
  select: oc.input(projectInput).output(VideoWorkspaceSchema),
  supportStatus: oc
    .input(v.object({ ...project, includeAnalysis: v.optional(v.boolean()) }))
    .output(SupportStatus),
  planSupport: oc
    .input(v.object({ ...project, analysis: v.optional(SupportAnalysis) }))
    .output(SupportStatus),
  updateSupportStyle: oc.input(SupportStyleInput).output(SupportStyleResult),
  orderSupport: oc.input(SupportOrderInput).output(started),
  searchStockSupport: oc.input(searchInput).output(StockVideoSearchResultSchema),
  applyStockSupport: oc
    .input(StockVideoApplyInput)
    .output(
      v.object({ artifactId: Id, timelineArtifactId: Id, provider: StockVideoProviderSchema }),
    ),
  searchSharedStock: oc.input(SharedStockSearchInput).output(SharedStockSearchResult),
  applySharedStockSupport: oc
    .input(SharedStockApplyInput)
    .output(v.object({ artifactId: Id, timelineArtifactId: Id, sharedVideoId: Id })),
  applySharedStockMatches: oc.input(SharedStockApplyBatchInput).output(
    v.object({
      appliedCount: wholeNumber(0),
      skippedDuplicates: wholeNumber(0),
      timelineArtifactId: Id,
      appliedSceneIds: v.array(Id),
    }),
  ),
  uploadSupportClip: oc
    .input(UploadSupportClipInput)
    .output(v.object({ artifactId: Id, timelineArtifactId: Id, clipId: Id })),
  removeSupportClip: oc.input(RemoveSupportClipInput).output(VideoWorkspaceSchema),
  restyleStatus: oc.input(projectInput).output(RestyleStatus),
  planRestyle: oc.input(v.object({ ...project, analysis: RestyleAnalysis })).output(RestyleStatus),
  orderRestyle: oc.input(RestyleOrderInput).output(started),
  orderTimelineCustomClip: oc.input(TimelineCustomClipOrderInput).output(started),
  coverStatus: oc
    .input(projectInput)
    .output(v.object({ designer: v.nullable(Designer), designArtifactId: v.nullable(Id) })),
  prepareCover: oc
    .input(v.object({ ...project, createDesigner: v.optional(v.boolean()) }))
    .output(v.object({ designer: Designer, designArtifactId: Id })),
  updateCaptionStyle: oc.input(CaptionStyleInput).output(VideoWorkspaceSchema),
  updateSettings: oc
    .input(v.object({ botId: Id, artifactId: v.optional(Id), settings: VideoSettingsSchema }))
    .output(VideoWorkspaceSchema),
  searchAudioLibrary: oc.input(StudioAudioSearchInput).output(StudioAudioSearchResult),
  quoteAudioGeneration: oc.input(StudioAudioQuoteInput).output(StudioAudioQuoteResult),
  generateLibraryAudio: oc.input(StudioAudioGenerateInput).output(StudioAudioGenerateResult),
  previewLibraryAudio: oc.input(StudioAudioPreviewInput).output(StudioAudioPreviewResult),
  importLibraryAudio: oc.input(StudioAudioImportInput).output(VideoWorkspaceSchema),
  searchMusic: oc.input(searchInput).output(VideoMusicSearchResultSchema),
  importMusic: oc
    .input(
      v.object({ ...project, trackId: v.union([AnyUuid, v.picklist(DEFAULT_SAAS_MUSIC_IDS)]) }),
    )
    .output(VideoWorkspaceSchema),
  importCreativeClip: oc
    .input(
      v.object({
        ...project,
        sourceArtifactId: Id,
        start: numberFrom(0, VIDEO_TIMELINE_LIMITS.duration),
        duration: above0,
      }),
    )
    .output(VideoWorkspaceSchema),
  moveClip: oc
    .input(v.object({ ...project, move: VideoClipMoveSchema }))
    .output(VideoWorkspaceSchema),
  editPicture: oc
    .input(v.object({ ...project, edit: VideoPictureEditSchema }))
    .output(VideoWorkspaceSchema),
  importLibraryEffects: oc.input(StudioEffectImportInput).output(VideoWorkspaceSchema),
  planLibraryMusic: oc.input(StudioMusicPlanInput).output(StudioMusicPlan),
  planLibraryEffects: oc.input(StudioEffectPlanInput).output(StudioEffectPlacements),
  editAudio: oc
    .input(v.object({ ...project, edit: VideoAudioEditSchema }))
    .output(VideoWorkspaceSchema),
  voiceOptions: oc.input(StudioVoiceOptionsInput).output(StudioVoiceOptionsResult),
  quoteStudioVoice: oc.input(StudioVoiceQuoteInput).output(StudioVoiceQuoteResult),
  applyStudioVoice: oc.input(StudioVoiceApplyInput).output(StudioVoiceApplyResult),
  editScene: oc
    .input(
      v.object({
        botId: Id,
        artifactId: v.optional(Id),
        sceneId: ClipId,
        edit: VideoSceneEditSchema,
      }),
    )
    .output(VideoWorkspaceSchema),
  remove: oc.input(projectInput).output(ok),
};
