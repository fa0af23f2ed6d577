// The operator console. Here, an organization is called a tenant, and a space an environment.
import * as v from 'valibot';
import { Id, integer, number, text, trimmedText, wholeNumber } from '../shared/fields';

/** Null if the price is unknown. */
const cost = v.nullable(number);
/**
 * Position in a paged list. The first page is requested by leaving it out; an empty string is
 * below the minimum length of 1, and null is refused as well.
 */
const cursor = v.optional(text(1, 400));

/**
 * Used for the tickets, for moving them, for the filter of their list and for the ticket linked to
 * an incident, so a new status is accepted in all of these at once.
 */
export const OperatorSupportStatusSchema = v.picklist(['new', 'doing', 'waiting', 'done']);
export type OperatorSupportStatus = v.InferInput<typeof OperatorSupportStatusSchema>;
export const OperatorSupportSourceSchema = v.picklist(['agent', 'report', 'operator']);
export type OperatorSupportSource = v.InferInput<typeof OperatorSupportSourceSchema>;
export const OperatorBotKindSchema = v.picklist(['leader', 'direct', 'template']);
export type OperatorBotKind = v.InferInput<typeof OperatorBotKindSchema>;
/**
 * These names are not those of the security log, which writes "egress.refused" and
 * "auth.sign_in.failed" where this list has "egress_refused" and "sign_in_failed". A value must be
 * translated before it is used in the other place.
 */
export const OperatorReportKindSchema = v.picklist([
  'bug',
  'feedback',
  'sign_in_failed',
  'sign_up_failed',
  'egress_refused',
  'rate_limit',
]);
export type OperatorReportKind = v.InferInput<typeof OperatorReportKindSchema>;

// Tenants

/** Model costs of a tenant. With unpriced calls, the cost is a lower bound. */
export const OperatorConsumptionSchema = v.object({
  calls: integer,
  inputTokens: number,
  outputTokens: number,
  cacheTokens: number,
  costUsd: cost,
  unpricedCalls: integer,
});
export type OperatorConsumption = v.InferInput<typeof OperatorConsumptionSchema>;

/**
 * The totals of a tenant and the figures of one model have the same fields, so the rule for
 * unpriced calls holds here too: a cost with unpricedCalls above 0 is a minimum.
 */
export const OperatorModelUsageSchema = v.object({
  ...OperatorConsumptionSchema.entries,
  provider: v.string(),
  model: v.string(),
});
export type OperatorModelUsage = v.InferInput<typeof OperatorModelUsageSchema>;

/**
 * Usage and month each have a model cost of their own, and either can be null for an unknown
 * price, which is not the same as a cost of 0.
 */
export const OperatorTenantSchema = v.object({
  id: Id,
  name: v.string(),
  createdAt: v.string(),
  staffCount: integer,
  environmentCount: integer,
  /** Hours of computer use. */
  hours: number,
  usage: v.object({ modelCalls: number, totalTokens: number, modelCostUsd: cost }),
  seatsUsed: integer,
  /** Null or absent if the number is unlimited. */
  seatsAllowed: v.nullish(integer),
  month: OperatorConsumptionSchema,
  lastActivityAt: v.nullable(v.string()),
});
export type OperatorTenant = v.InferInput<typeof OperatorTenantSchema>;

/**
 * The two optional counts may be missing from a valid entry. Missing means that the number wasn't
 * supplied, so it should not be read as 0.
 */
export const OperatorStaffSchema = v.object({
  id: Id,
  name: v.string(),
  email: v.string(),
  role: v.picklist(['owner', 'admin', 'member']),
  joinedAt: v.string(),
  environmentCount: v.optional(integer),
  directBotCount: v.optional(integer),
});
export type OperatorStaff = v.InferInput<typeof OperatorStaffSchema>;

export const OperatorEnvironmentBotSchema = v.object({
  id: Id,
  name: v.string(),
  role: v.string(),
  kind: OperatorBotKindSchema,
  ownerEmail: v.nullable(v.string()),
});
export type OperatorEnvironmentBot = v.InferInput<typeof OperatorEnvironmentBotSchema>;

/**
 * Only agentCount is certain to be there. The counts by kind and the list of bots are optional, so
 * a reader can't rely on bots to find the number of bots.
 */
export const OperatorEnvironmentSchema = v.object({
  id: Id,
  name: v.string(),
  staffCount: integer,
  /** Number of bots. */
  agentCount: integer,
  directBotCount: v.optional(integer),
  templateBotCount: v.optional(integer),
  bots: v.optional(v.array(OperatorEnvironmentBotSchema)),
});
export type OperatorEnvironment = v.InferInput<typeof OperatorEnvironmentSchema>;

/** Details of a tenant. Truncated lists are incomplete. */
export const OperatorTenantDetailSchema = v.object({
  ...OperatorTenantSchema.entries,
  staff: v.array(OperatorStaffSchema),
  staffTruncated: v.boolean(),
  environments: v.array(OperatorEnvironmentSchema),
  environmentsTruncated: v.boolean(),
  /** Invitations that are not accepted yet. */
  pendingSeats: integer,
  models: v.array(OperatorModelUsageSchema),
  modelsTruncated: v.boolean(),
});
export type OperatorTenantDetail = v.InferInput<typeof OperatorTenantDetailSchema>;

/**
 * To list tenants without a search, leave the field out, as an empty search is too short to pass.
 */
export const OperatorTenantsInputSchema = v.object({
  search: v.optional(trimmedText(1, 100)),
  cursor,
});
export type OperatorTenantsInput = v.InferInput<typeof OperatorTenantsInputSchema>;

/**
 * The pages of this console share one protocol: pass nextCursor back as cursor with the same
 * filters until it is null.
 */
export const OperatorTenantPageSchema = v.object({
  tenants: v.array(OperatorTenantSchema),
  nextCursor: v.nullable(v.string()),
});
export type OperatorTenantPage = v.InferInput<typeof OperatorTenantPageSchema>;

// Support tickets

export const OperatorSupportSchema = v.object({
  id: v.string(),
  organizationId: Id,
  organizationName: v.string(),
  source: OperatorSupportSourceSchema,
  status: OperatorSupportStatusSchema,
  title: v.string(),
  summary: v.string(),
  createdAt: v.string(),
});
export type OperatorSupport = v.InferInput<typeof OperatorSupportSchema>;

/**
 * The status is required, so one request covers tickets of a single status, and a view of all four
 * needs four lists.
 */
export const OperatorSupportsInputSchema = v.object({
  status: OperatorSupportStatusSchema,
  cursor,
});
export type OperatorSupportsInput = v.InferInput<typeof OperatorSupportsInputSchema>;

export const OperatorSupportPageSchema = v.object({
  supports: v.array(OperatorSupportSchema),
  nextCursor: v.nullable(v.string()),
});
export type OperatorSupportPage = v.InferInput<typeof OperatorSupportPageSchema>;

/**
 * Source and status are not part of the input. If a client sends them, v.object drops them, so
 * they have to be set by the code that creates the ticket.
 */
export const OpenOperatorSupportSchema = v.object({
  organizationId: Id,
  title: trimmedText(1, 120),
  summary: trimmedText(1, 2000),
});
export type OpenOperatorSupport = v.InferInput<typeof OpenOperatorSupportSchema>;

/**
 * The status may be any of the four; which moves are allowed from the current one isn't decided by
 * this schema. If verifiedAction is given, it must have 12 to 360 characters, but its absence is
 * no error.
 */
export const MoveOperatorSupportSchema = v.object({
  verifiedAction: v.optional(trimmedText(12, 360)),
  id: trimmedText(1, 80),
  status: OperatorSupportStatusSchema,
});
export type MoveOperatorSupport = v.InferInput<typeof MoveOperatorSupportSchema>;

// Overview

/** Ids are unique only within one kind of report. */
export const OperatorReportSchema = v.object({
  id: v.string(),
  organizationName: v.nullable(v.string()),
  environmentName: v.nullable(v.string()),
  kind: OperatorReportKindSchema,
  summary: v.string(),
  createdAt: v.string(),
});
export type OperatorReport = v.InferInput<typeof OperatorReportSchema>;

/** A preconfigured environment for a certain type of business. */
export const PreparedEnvironmentSchema = v.object({
  id: v.string(),
  name: v.string(),
  summary: v.string(),
  ready: v.boolean(),
});
export type PreparedEnvironment = v.InferInput<typeof PreparedEnvironmentSchema>;

/**
 * Fixed entries in the shape that the overview lists under prepared. An entry with ready set to
 * false can be listed before its contents exist.
 */
export const PREPARED_ENVIRONMENTS: readonly PreparedEnvironment[] = [
  {
    id: 'licitaciones',
    name: 'Licitaciones',
    summary:
      'Public-works bidding. The wemblets and their papers are added when the operator supplies them.',
    ready: false,
  },
];

/**
 * Adding up the hours of the tenants gives less than the total computer use whenever
 * unattributedHours is above 0, so a grand total needs both. Reports may lack an organization or
 * environment name, and need kind and id together as a key.
 */
export const OperatorOverviewSchema = v.object({
  since: v.string(),
  /** Computer use of deleted environments, which is not part of any tenant's hours. */
  unattributedHours: number,
  reports: v.array(OperatorReportSchema),
  prepared: v.array(PreparedEnvironmentSchema),
});
export type OperatorOverview = v.InferInput<typeof OperatorOverviewSchema>;

// Incidents

export const OperatorIncidentSchema = v.object({
  id: v.string(),
  kind: v.picklist(['run_error', 'bug_report']),
  organizationId: Id,
  organizationName: v.string(),
  spaceId: Id,
  environmentName: v.string(),
  botId: v.nullable(Id),
  botName: v.nullable(v.string()),
  botKind: v.nullable(OperatorBotKindSchema),
  summary: v.string(),
  createdAt: v.string(),
  /** The support ticket that was created for the incident. */
  supportId: v.nullable(v.string()),
  supportStatus: v.nullable(OperatorSupportStatusSchema),
});
/**
 * A bug report or run error without a known bot has null in the bot fields. Likewise, supportId
 * and supportStatus are null as long as no ticket belongs to the incident.
 */
export type OperatorIncident = v.InferInput<typeof OperatorIncidentSchema>;

/** An AI-generated analysis of an incident. */
export const OrvessaAnalysisSchema = v.object({
  incidentId: v.string(),
  supportId: v.string(),
  severity: v.picklist(['low', 'medium', 'high', 'critical']),
  category: v.picklist(['platform_code', 'template_training', 'provider_or_user']),
  affectsAllTenants: v.boolean(),
  diagnosis: v.string(),
  proposedFix: v.string(),
  requiresOwnerApproval: v.boolean(),
  modelUsed: v.string(),
});
export type OrvessaAnalysis = v.InferInput<typeof OrvessaAnalysisSchema>;

// Usage by period

export const OperatorUsagePeriodSchema = v.picklist(['7d', '30d', '90d', 'month']);
export type OperatorUsagePeriod = v.InferInput<typeof OperatorUsagePeriodSchema>;
/**
 * Must be one of the periods above, since v.optional takes it as the default of that schema.
 */
export const DEFAULT_OPERATOR_USAGE_PERIOD = '30d';
/**
 * Shared by both usage inputs, so a request without a period covers the same span in the summary
 * and in the log.
 */
const period = v.optional(OperatorUsagePeriodSchema, DEFAULT_OPERATOR_USAGE_PERIOD);

export const OperatorUsageKindSchema = v.picklist(['model', 'voice', 'media', 'computer', 'other']);
export type OperatorUsageKind = v.InferInput<typeof OperatorUsageKindSchema>;

/** Returns the usage of all tenants if no organization is given. */
export const OperatorUsageInputSchema = v.object({ organizationId: v.optional(Id), period });
/**
 * Callers may pass an empty object: the period is then filled in as "30d" during parsing, and the
 * missing organization selects all tenants.
 */
export type OperatorUsageInput = v.InferInput<typeof OperatorUsageInputSchema>;

/**
 * Differs from OperatorModelUsage in two ways: cached tokens are split into reads and writes
 * instead of one cacheTokens figure, and the model may be null, so it can't serve as a key on its
 * own.
 */
export const OperatorUsageModelSchema = v.object({
  provider: v.string(),
  model: v.nullable(v.string()),
  calls: integer,
  inputTokens: number,
  outputTokens: number,
  cacheReadTokens: number,
  cacheWriteTokens: number,
  costUsd: cost,
  unpricedCalls: integer,
});
export type OperatorUsageModel = v.InferInput<typeof OperatorUsageModelSchema>;

export const OperatorUsageKindTotalSchema = v.object({
  kind: OperatorUsageKindSchema,
  costUsd: cost,
});
export type OperatorUsageKindTotal = v.InferInput<typeof OperatorUsageKindTotalSchema>;

/**
 * Period, from and to tell which span the figures cover, including when the period was filled in
 * by default. If modelsTruncated is set, the listed models don't add up to the full model usage;
 * the totals by kind are a separate list.
 */
export const OperatorUsageSchema = v.object({
  period: OperatorUsagePeriodSchema,
  from: v.string(),
  to: v.string(),
  models: v.array(OperatorUsageModelSchema),
  modelsTruncated: v.boolean(),
  kinds: v.array(OperatorUsageKindTotalSchema),
});
export type OperatorUsage = v.InferInput<typeof OperatorUsageSchema>;

/**
 * Upper limit for the page size below. Larger requests are rejected rather than cut to 500, so
 * callers should use this constant.
 */
export const OPERATOR_USAGE_LOG_MAX_PAGE = 500;

/**
 * Unlike the summary, the log needs an organization. An input with nothing else parses to the
 * period "30d" and a limit of 50, starting at the first page.
 */
export const OperatorUsageLogInputSchema = v.object({
  organizationId: Id,
  period,
  cursor,
  limit: v.optional(wholeNumber(1, OPERATOR_USAGE_LOG_MAX_PAGE), 50),
});
export type OperatorUsageLogInput = v.InferInput<typeof OperatorUsageLogInputSchema>;

/**
 * One entry of the log, of any usage kind. Token counts are null where an entry has none, as a
 * kind such as "computer" need not have tokens, and a null cost means an unknown price. Sums must
 * handle both nulls.
 */
export const OperatorUsageLogRowSchema = v.object({
  id: v.string(),
  at: v.string(),
  kind: OperatorUsageKindSchema,
  operation: v.nullable(v.string()),
  environmentName: v.nullable(v.string()),
  agentName: v.nullable(v.string()),
  provider: v.nullable(v.string()),
  model: v.nullable(v.string()),
  inputTokens: v.nullable(integer),
  outputTokens: v.nullable(integer),
  cacheReadTokens: v.nullable(integer),
  cacheWriteTokens: v.nullable(integer),
  costUsd: cost,
});
export type OperatorUsageLogRow = v.InferInput<typeof OperatorUsageLogRowSchema>;

/**
 * The page holds no totals, so adding up its rows covers this page and not the whole period.
 */
export const OperatorUsageLogPageSchema = v.object({
  rows: v.array(OperatorUsageLogRowSchema),
  nextCursor: v.nullable(v.string()),
});
export type OperatorUsageLogPage = v.InferInput<typeof OperatorUsageLogPageSchema>;
