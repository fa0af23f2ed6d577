/*
 * Declares the procedures for spaces, organizations, settings, boards and tickets, along with the
 * start-up bundle. Removing a space or an organization returns the space that becomes active,
 * which the client has to switch to. A seat passes through two calls: inviteSeat returns a code,
 * and acceptSeat trims it, checks its pattern and returns the space to open. Board changes arrive
 * as a stream from subscribe, while most ticket calls reply with the full ticket.
 * spaceSettings.overrides and boards.get take no input, so their space has to come from the
 * context of the request.
 */
import { eventIterator, oc } from '@orpc/contract';
import * as v from 'valibot';
import { ResponseStyleSchema } from '../bots/botTraits';
import { SpaceSettingSchema } from '../shared/baseTypes';
import {
  EmailAddress,
  Id,
  integer,
  listOf,
  numberFrom,
  rules,
  text,
  trimmedText,
  utcDateTime,
  wholeNumber,
} from '../shared/fields';
import {
  ExternalConversationPolicySchema,
  UpdateExternalConversationPolicyInput,
} from '../spaces/externalConversations';
import {
  CreateSpaceWithTeamInputSchema,
  EnvironmentPresetSchema,
  SpaceCreationKeySchema,
} from '../spaces/newSpace';
import { INVITATION_CODE, SpaceNavigationSchema, SpaceSchema } from '../spaces/space';
import { AppBootstrapSchema } from '../spaces/startUpBundle';
import {
  BoardEventSchema,
  BoardSchema,
  CommentTicketInput,
  CreateTicketInput,
  GetTicketInput,
  ListTicketsInput,
  ListTicketsOutput,
  MoveTicketInput,
  RenameBoardInput,
  TicketCommentSchema,
  TicketSchema,
  UpdateTicketInput,
} from '../spaces/tickets';
import { idInput, ok } from './replies';

/** @internal */
export const bootstrap = oc.input(v.object({ botId: v.optional(Id) })).output(AppBootstrapSchema);

/**
 * One limit, 1 to 60 characters, for naming spaces, published templates and organizations. Replies
 * declare names as plain strings, so a stored name that is longer does not make a list or rename
 * reply fail.
 */
const Name = trimmedText(1, 60);

/**
 * A space can be made from a template or with an idempotency key, but not with both. The rule
 * follows the object schema in the pipe because it compares two fields: a name with either field
 * passes, as does a name alone.
 */
const CreateSpaceInput = v.pipe(
  v.object({
    name: Name,
    templateId: v.optional(Id),
    idempotencyKey: v.optional(SpaceCreationKeySchema),
  }),
  rules(({ templateId, idempotencyKey }, refuse) => {
    // Both tests compare with undefined, so mere presence counts. The error is attached to
    // idempotencyKey, the field that a caller has to drop to keep the template.
    if (templateId !== undefined && idempotencyKey !== undefined)
      refuse('A space made from a template takes no idempotency key', 'idempotencyKey');
  }),
);
/**
 * Reply of create and createWithTeam; it includes the leader's id, so a client needs no second
 * request to find that bot. Spreading the entries copies the fields of a space, but would not
 * carry over checks that were piped onto its schema.
 */
const CreatedSpace = v.object({ ...SpaceSchema.entries, leaderBotId: Id });

/**
 * Reply of publishTemplate, and the base of the listed form below, so a field added here appears
 * in both.
 */
const SpaceTemplate = v.object({
  id: Id,
  name: v.string(),
  role: v.string(),
  botCount: integer,
});
/**
 * Adds the bots and the origin to the published fields. sourceSpaceId may be null or absent, so a
 * client must not rely on it to find a space.
 */
const ListedSpaceTemplate = v.object({
  ...SpaceTemplate.entries,
  bots: v.array(v.object({ name: v.string(), role: v.string(), isLeader: v.boolean() })),
  /** The space from which the template was created. */
  sourceSpaceId: v.nullish(Id),
});

/** @internal */
export const spaces = {
  list: oc.output(SpaceNavigationSchema),
  create: oc.input(CreateSpaceInput).output(CreatedSpace),
  createWithTeam: oc.input(CreateSpaceWithTeamInputSchema).output(CreatedSpace),
  presets: oc.output(v.array(EnvironmentPresetSchema)),
  listTemplates: oc.output(v.array(ListedSpaceTemplate)),
  publishTemplate: oc
    .input(v.object({ spaceId: Id, name: Name, role: trimmedText(1, 160) }))
    .output(SpaceTemplate),
  unpublishTemplate: oc.input(idInput).output(ok),
  rename: oc
    .input(v.object({ spaceId: Id, name: Name }))
    .output(v.object({ id: Id, name: v.string() })),
  setResponseStyle: oc
    .input(v.object({ spaceId: Id, responseStyle: ResponseStyleSchema }))
    .output(v.object({ id: Id, responseStyle: ResponseStyleSchema })),
  /** Returns the space that is selected afterwards. */
  remove: oc
    .input(v.object({ spaceId: Id }))
    .output(v.object({ ok: v.literal(true), activeSpaceId: Id })),
};

/** Organizations of the signed-in user. */
export const OrganizationListSchema = v.object({
  activeOrganizationId: Id,
  organizations: v.array(
    v.object({
      id: Id,
      name: v.string(),
      defaultSpaceId: Id,
      spaceIds: v.array(Id),
      /** Whether the user can rename and delete the organization. */
      canManage: v.boolean(),
      canManageSeats: v.optional(v.boolean()),
      canViewDashboard: v.optional(v.boolean()),
    }),
  ),
});
/**
 * Derived from the schema, so the two cannot drift apart. canManageSeats and canViewDashboard may
 * be undefined here, unlike canManage, and code that reads them must allow for that.
 */
export type OrganizationList = v.InferInput<typeof OrganizationListSchema>;

/** Members and model usage of an organization. */
export const OrganizationDashboardSchema = v.object({
  members: v.array(
    v.object({
      id: Id,
      name: v.string(),
      email: v.string(),
      role: v.picklist(['owner', 'admin', 'member']),
      joinedAt: utcDateTime,
    }),
  ),
  /** `memberCursor` of the next page, or null on the last page. */
  nextMemberCursor: v.nullable(Id),
  usage: v.object({
    since: utcDateTime,
    modelCalls: wholeNumber(0),
    totalTokens: v.nullable(wholeNumber(0)),
    modelCostUsd: v.nullable(numberFrom(0)),
  }),
});
/**
 * totalTokens and modelCostUsd can be null while modelCalls is a number, so check them before
 * adding or formatting. nextMemberCursor goes back as memberCursor for the next page; its null on
 * the last page is not valid input there, so paging has to stop.
 */
export type OrganizationDashboard = v.InferInput<typeof OrganizationDashboardSchema>;

/**
 * For seats and remove, which need just the organization. The other procedures that take an
 * organizationId list it beside their own fields.
 */
const organizationInput = v.object({ organizationId: Id });

/** @internal */
export const organizations = {
  list: oc.output(OrganizationListSchema),
  dashboard: oc
    .input(v.object({ organizationId: Id, memberCursor: v.optional(Id) }))
    .output(OrganizationDashboardSchema),
  seats: oc
    .input(organizationInput)
    .output(
      v.array(v.object({ id: Id, email: v.string(), status: v.picklist(['pending', 'accepted']) })),
    ),
  inviteSeat: oc
    .input(
      v.object({
        organizationId: Id,
        email: v.pipe(text(0, 254), EmailAddress),
        botIds: listOf(Id, 0, 12),
      }),
    )
    .output(v.object({ code: v.string() })),
  /** Returns the space to open. */
  acceptSeat: oc
    .input(
      v.object({
        code: v.pipe(v.string(), v.trim(), v.regex(INVITATION_CODE, 'Expected an invitation code')),
      }),
    )
    .output(v.object({ spaceId: Id })),
  revokeSeat: oc.input(v.object({ organizationId: Id, invitationId: Id })).output(ok),
  create: oc
    .input(v.object({ name: Name }))
    .output(v.object({ id: Id, name: v.string(), defaultSpaceId: Id })),
  rename: oc
    .input(v.object({ organizationId: Id, name: Name }))
    .output(v.object({ id: Id, name: v.string() })),
  /** Returns the space that is selected afterwards. */
  remove: oc.input(organizationInput).output(v.object({ ok: v.literal(true), activeSpaceId: Id })),
};

/** Groups of settings that a space overrides. @internal */
export const spaceSettings = {
  overrides: oc.output(v.array(SpaceSettingSchema)),
  setOverride: oc
    .input(v.object({ setting: SpaceSettingSchema, enabled: v.boolean() }))
    .output(v.array(SpaceSettingSchema)),
};

/** Settings of bots in a single external conversation. @internal */
export const externalConversations = {
  updatePolicy: oc
    .input(UpdateExternalConversationPolicyInput)
    .output(ExternalConversationPolicySchema),
};

/** The task board of a space. @internal */
export const boards = {
  list: oc.output(v.array(BoardSchema)),
  get: oc.output(BoardSchema),
  rename: oc.input(RenameBoardInput).output(BoardSchema),
  subscribe: oc.output(eventIterator(BoardEventSchema)),
};

/** @internal */
export const tickets = {
  list: oc.input(ListTicketsInput).output(ListTicketsOutput),
  get: oc.input(GetTicketInput).output(TicketSchema),
  create: oc.input(CreateTicketInput).output(TicketSchema),
  update: oc.input(UpdateTicketInput).output(TicketSchema),
  move: oc.input(MoveTicketInput).output(TicketSchema),
  comment: oc.input(CommentTicketInput).output(TicketCommentSchema),
  comments: oc.input(v.object({ ticketId: Id })).output(v.array(TicketCommentSchema)),
};
