/*
 * Describes spaces and what their lists hold, from the short entries of a sidebar to the full data
 * of the open space. The short bot and group schemas are picked from BotSchema and GroupSchema, so
 * a changed field rule there applies here too. SpaceSchema collects these short forms for one
 * space. SpaceNavigationSchema then combines a list of such spaces with a `current` space, whose
 * bots and groups use the full schemas.
 */
import * as v from 'valibot';
import { BotSchema } from '../bots/bot';
import { ResponseStyleSchema } from '../bots/botTraits';
import { GroupSchema } from '../bots/groups';
import { Id, trimmedText, wholeNumber } from '../shared/fields';
import { ExternalConversationSchema } from './externalConversations';

/** The code of an invitation to an organization. */
export const INVITATION_CODE = /^[\w-]{43}$/;

/**
 * Bounds a section name to 1 to 60 characters. BotSectionSchema below reads `name` as a plain
 * string, so parsing a section doesn't apply this limit.
 */
export const BotSectionName = trimmedText(1, 60);

/** A section of the user's list of bots and groups. */
export const BotSectionSchema = v.object({
  id: Id,
  name: v.string(),
  position: wholeNumber(0),
  createdAt: v.string(),
  updatedAt: v.string(),
});
export type BotSection = v.InferInput<typeof BotSectionSchema>;

/** A bot in the list of spaces. */
export const SpaceBotSchema = v.object({
  ...v.pick(BotSchema, [
    'id',
    'spaceId',
    'name',
    'title',
    'color',
    'avatarSet',
    'notifyOnFinish',
    'pinned',
    'sectionId',
    'unread',
    'parentBotId',
    'preview',
    'status',
    'threadStatus',
    'runErrorId',
    'pausedAt',
    'updatedAt',
  ]).entries,
  description: v.optional(v.string()),
  role: v.nullish(v.string()),
  spawnKey: v.nullish(v.string()),
});
/**
 * v.object drops unknown keys, so parsing a full bot with SpaceBotSchema removes the fields that
 * aren't listed there. A field needed in the list must be added to the pick.
 */
export type SpaceBot = v.InferInput<typeof SpaceBotSchema>;

/** A group in the list of spaces. */
export const SpaceGroupSchema = v.pick(GroupSchema, [
  'id',
  'spaceId',
  'name',
  'pinned',
  'sectionId',
  'members',
  'preview',
  'unread',
  'updatedAt',
]);
export type SpaceGroup = v.InferInput<typeof SpaceGroupSchema>;

export const SpaceSchema = v.object({
  id: Id,
  name: v.string(),
  isDefault: v.boolean(),
  responseStyle: v.optional(ResponseStyleSchema),
  hasContent: v.boolean(),
  canRename: v.optional(v.boolean()),
  canDelete: v.optional(v.boolean()),
  botCount: v.optional(wholeNumber(0)),
  bots: v.array(SpaceBotSchema),
  groups: v.array(SpaceGroupSchema),
  externalConversations: v.array(ExternalConversationSchema),
  botSections: v.array(BotSectionSchema),
});
export type Space = v.InferInput<typeof SpaceSchema>;

/** Details of the current space, and a list of all spaces. */
export const SpaceNavigationSchema = v.object({
  current: v.object({
    id: Id,
    name: v.string(),
    responseStyle: v.optional(ResponseStyleSchema),
    bots: v.array(BotSchema),
    groups: v.array(GroupSchema),
    externalConversations: v.array(ExternalConversationSchema),
    botSections: v.array(BotSectionSchema),
  }),
  spaces: v.array(SpaceSchema),
});
export type SpaceNavigation = v.InferInput<typeof SpaceNavigationSchema>;
