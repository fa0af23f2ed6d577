/*
 * Describes groups of bots and validates the input that creates or changes them. Creation and
 * update share the rules for names and members, so an update can't bring in a list that creation
 * would refuse. The default name joins the names of the members, cuts the result to the limit for
 * names and trims it again, since the cut can leave a space at the end.
 */
import * as v from 'valibot';
import { Id, listOf, trimmedText } from '../shared/fields';
import { cutText } from '../shared/textMeasures';
import { BotAvatarSetSchema } from './avatarValue';
import { distinctBotIds } from './bot';

export const GROUP_MEMBER_MIN = 2;
export const GROUP_MEMBER_MAX = 10;
export const GROUP_NAME_MAX_LENGTH = 80;

export const GroupMemberSchema = v.object({
  botId: Id,
  name: v.string(),
  /** Avatar value of the bot. */
  color: v.string(),
  avatarSet: v.optional(BotAvatarSetSchema),
  status: v.optional(v.string()),
  pausedAt: v.nullish(v.string()),
});
export type GroupMember = v.InferInput<typeof GroupMemberSchema>;

export const GroupSchema = v.object({
  id: Id,
  spaceId: Id,
  name: v.string(),
  pinned: v.boolean(),
  sectionId: v.nullable(Id),
  archivedAt: v.nullable(v.string()),
  members: v.array(GroupMemberSchema),
  threadId: Id,
  preview: v.string(),
  unread: v.boolean(),
  updatedAt: v.string(),
  createdAt: v.string(),
});
export type Group = v.InferInput<typeof GroupSchema>;

const GroupName = trimmedText(1, GROUP_NAME_MAX_LENGTH);
/**
 * The count alone isn't enough: ['a', 'a'] has the required two entries but one bot, and is
 * refused by the second step.
 */
const MemberIds = v.pipe(listOf(Id, GROUP_MEMBER_MIN, GROUP_MEMBER_MAX), distinctBotIds);

export const CreateGroupInput = v.object({ name: GroupName, botIds: MemberIds });
export type CreateGroupInput = v.InferInput<typeof CreateGroupInput>;

/** Absent fields remain unchanged. */
export const UpdateGroupInput = v.object({
  groupId: Id,
  name: v.optional(GroupName),
  /** Replaces the list of members. */
  botIds: v.optional(MemberIds),
  /** The members as last read by the caller. Prevents lost updates. */
  expectedBotIds: v.optional(listOf(Id, 0, GROUP_MEMBER_MAX)),
  pinned: v.optional(v.boolean()),
  sectionId: v.nullish(Id),
});
export type UpdateGroupInput = v.InferInput<typeof UpdateGroupInput>;

/** Default name of a group, from the names of its members. */
export const defaultGroupName = (names: readonly string[]) =>
  cutText(names.join(', ').trim(), GROUP_NAME_MAX_LENGTH).trim();
