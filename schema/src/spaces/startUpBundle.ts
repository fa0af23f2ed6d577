import * as v from 'valibot';
import { MeSchema } from '../account/me';
import { BotAvatarSetSchema } from '../bots/avatarValue';
import { BotSchema } from '../bots/bot';
import { GroupSchema } from '../bots/groups';
import { RoutineSchema } from '../routines/routine';
import { Id } from '../shared/fields';
import { ThreadMessageSchema } from '../thread/message';
import { ThreadSnapshotSchema } from '../thread/threadSnapshot';
import { BotSectionSchema, SpaceSchema } from './space';

/** Initial data of a client. */
export const AppBootstrapSchema = v.object({
  me: MeSchema,
  /** Bots of the current space. */
  bots: v.array(BotSchema),
  groups: v.array(GroupSchema),
  botSections: v.array(BotSectionSchema),
  archivedBots: v.array(BotSchema),
  archivedGroups: v.array(GroupSchema),
  /** A preloaded thread, which is not necessarily the open one. */
  thread: v.nullable(ThreadSnapshotSchema),
  routines: v.array(RoutineSchema),
  spaces: v.array(SpaceSchema),
  /** Space of the requested bot. */
  botSpaceId: v.optional(Id),
});
export type AppBootstrap = v.InferInput<typeof AppBootstrapSchema>;

/** An exported bot in JSON format. */
export const ExportManifestSchema = v.object({
  version: v.literal(1),
  exportedAt: v.string(),
  bot: v.object({
    ...v.pick(BotSchema, ['name', 'description', 'instructions']).entries,
    color: v.optional(v.string()),
    avatarSet: v.optional(BotAvatarSetSchema),
  }),
  memory: v.array(v.object({ path: v.string(), content: v.string() })),
  routines: v.array(v.pick(RoutineSchema, ['name', 'prompt', 'crons', 'timezone'])),
  files: v.array(
    v.object({
      path: v.string(),
      content: v.string(),
      /** If absent, `content` is plain text. */
      encoding: v.optional(v.literal('base64')),
    }),
  ),
  history: v.array(ThreadMessageSchema),
});
export type ExportManifest = v.InferInput<typeof ExportManifestSchema>;
