/*
 * Defines the data for running Google Ads campaigns of businesses: access, connecting an account,
 * choosing campaigns, reading figures and making changes. A connection starts with a sign-in
 * address whose `requestId` leads to the account list; from then on a `connectionId` ties the
 * scope, the dashboard and the inputs together. Groups of plain fields are spread into several
 * schemas, so a change to one group reaches each of them. Changes of a campaign form a union that
 * is told apart by `operation`.
 */
import * as v from 'valibot';
import { Id, listOf, number, trimmedText } from '../shared/fields';
import { AdAddress } from './adAddress';

export const AdsWorkspacePlatformSchema = v.picklist(['google', 'meta']);
export type AdsWorkspacePlatform = v.InferInput<typeof AdsWorkspacePlatformSchema>;

/**
 * Adds 'director' to the two platforms. The members in `team` use the platform list instead, so a
 * director can't appear there.
 */
export const AdsWorkspaceRoleSchema = v.picklist(['google', 'meta', 'director']);
export type AdsWorkspaceRole = v.InferInput<typeof AdsWorkspaceRoleSchema>;

/**
 * The numbers of days are strings: '7' is valid, the number 7 is not.
 */
export const AdsGoogleDatePresetSchema = v.picklist(['today', '7', '14', '30']);
export type AdsGoogleDatePreset = v.InferInput<typeof AdsGoogleDatePresetSchema>;

export const AdsGoogleBiddingGoalSchema = v.picklist(['maximize_clicks', 'maximize_conversions']);
export type AdsGoogleBiddingGoal = v.InferInput<typeof AdsGoogleBiddingGoalSchema>;

export const AdsGoogleMatchTypeSchema = v.picklist(['EXACT', 'PHRASE', 'BROAD']);
export type AdsGoogleMatchType = v.InferInput<typeof AdsGoogleMatchTypeSchema>;

/** Permissions of a bot in the workspace, and its other members. */
export const AdsWorkspaceAccessSchema = v.object({
  role: v.nullable(AdsWorkspaceRoleSchema),
  board: v.boolean(),
  platforms: v.array(AdsWorkspacePlatformSchema),
  team: v.array(v.object({ botId: Id, role: AdsWorkspacePlatformSchema })),
});
export type AdsWorkspaceAccess = v.InferInput<typeof AdsWorkspaceAccessSchema>;

/** Connection of a business to a Google Ads account. */
export const AdsBusinessGoogleStatusSchema = v.object({
  connected: v.boolean(),
  connectionId: v.string(),
  customerId: v.string(),
  managerId: v.nullable(v.string()),
  accountName: v.string(),
  currency: v.string(),
  timeZone: v.string(),
  scopeConfigured: v.boolean(),
  scopeRevision: v.string(),
  canAssign: v.boolean(),
});
export type AdsBusinessGoogleStatus = v.InferInput<typeof AdsBusinessGoogleStatusSchema>;

/**
 * `googleAds` is null for a business without a connection status, so check it before reading the
 * account.
 */
export const AdsWorkspaceBusinessSchema = v.object({
  id: v.string(),
  name: v.string(),
  industry: v.array(v.string()),
  location: v.nullable(v.string()),
  logoUrl: v.nullable(v.string()),
  googleAds: v.nullable(AdsBusinessGoogleStatusSchema),
});
export type AdsWorkspaceBusiness = v.InferInput<typeof AdsWorkspaceBusinessSchema>;

export const AdsWorkspaceOverviewSchema = v.object({
  connected: v.boolean(),
  configured: v.boolean(),
  ostrelMarketingUrl: v.string(),
  businesses: v.array(AdsWorkspaceBusinessSchema),
  reason: v.optional(v.string()),
});
export type AdsWorkspaceOverview = v.InferInput<typeof AdsWorkspaceOverviewSchema>;

/**
 * At least one industry is required. `products` and `audience` may be missing or empty, and
 * parsing keeps that difference because they have no default.
 */
export const AdsCreateBusinessInputSchema = v.object({
  botId: Id,
  name: trimmedText(2, 80),
  industry: listOf(trimmedText(1, 60), 1, 12),
  location: v.optional(trimmedText(0, 120)),
  products: v.optional(listOf(trimmedText(1, 80), 0, 20)),
  audience: v.optional(listOf(trimmedText(1, 80), 0, 20)),
  timezone: v.optional(trimmedText(0, 80)),
});
export type AdsCreateBusinessInput = v.InferInput<typeof AdsCreateBusinessInputSchema>;

/** Sign-in page of Google. `requestId` is then used to list the available accounts. */
export const AdsGoogleConnectUrlSchema = v.object({
  url: v.string(),
  requestId: v.string(),
  expiresAt: v.string(),
});
export type AdsGoogleConnectUrl = v.InferInput<typeof AdsGoogleConnectUrlSchema>;

export const AdsGoogleAccountOptionSchema = v.object({
  customerId: v.string(),
  managerId: v.nullable(v.string()),
  accountName: v.string(),
  currency: v.string(),
  timeZone: v.string(),
});
export type AdsGoogleAccountOption = v.InferInput<typeof AdsGoogleAccountOptionSchema>;

/**
 * `accounts` is required even while `pending` is true. Read `pending` first, since an empty list
 * alone doesn't tell whether the answer is still to come.
 */
export const AdsGoogleAccountsPollSchema = v.object({
  pending: v.boolean(),
  accounts: v.array(AdsGoogleAccountOptionSchema),
});
export type AdsGoogleAccountsPoll = v.InferInput<typeof AdsGoogleAccountsPollSchema>;

export const AdsGoogleScopeCampaignSchema = v.object({
  id: v.string(),
  name: v.string(),
  status: v.string(),
  advertisingChannelType: v.string(),
  biddingStrategyType: v.optional(v.string()),
});
export type AdsGoogleScopeCampaign = v.InferInput<typeof AdsGoogleScopeCampaignSchema>;

/** Campaigns of the account that belong to the business. */
export const AdsGoogleScopeSchema = v.object({
  connectionId: v.string(),
  revision: v.string(),
  assigned: v.array(v.string()),
  campaigns: v.array(AdsGoogleScopeCampaignSchema),
});
/**
 * `assigned` contains strings that aren't checked against the ids in `campaigns`, so an entry may
 * have no match in that list.
 */
export type AdsGoogleScope = v.InferInput<typeof AdsGoogleScopeSchema>;

/**
 * Plain fields instead of a schema, so that they can be spread beside others or wrapped as
 * `totals`. A missing `conversionValue` becomes 0 and can't be told from a real 0 after parsing;
 * the other figures are required. A new required field here must be supplied for days, campaigns
 * and totals alike.
 */
const metricFields = {
  cost: number,
  impressions: number,
  clicks: number,
  conversions: number,
  conversionValue: v.optional(number, 0),
};

export const AdsGoogleMetricDaySchema = v.object({
  date: v.string(),
  ...metricFields,
});
export type AdsGoogleMetricDay = v.InferInput<typeof AdsGoogleMetricDaySchema>;

/**
 * The figures stand directly on the campaign, with the same fields again for each entry of `days`.
 * A missing `days` becomes an empty list.
 */
export const AdsGoogleCampaignSchema = v.object({
  id: v.string(),
  name: v.string(),
  status: v.string(),
  advertisingChannelType: v.string(),
  biddingStrategyType: v.optional(v.string()),
  ...metricFields,
  budget: v.optional(v.string()),
  days: v.optional(v.array(AdsGoogleMetricDaySchema), []),
});
export type AdsGoogleCampaign = v.InferInput<typeof AdsGoogleCampaignSchema>;

export const AdsGoogleConversionGoalSchema = v.object({
  id: v.string(),
  name: v.string(),
  category: v.string(),
  type: v.string(),
  status: v.string(),
  recentConversions: number,
});
export type AdsGoogleConversionGoal = v.InferInput<typeof AdsGoogleConversionGoalSchema>;

/**
 * The presets are taken from AdsGoogleDatePresetSchema, so a new one is accepted here without a
 * change. 'custom' exists only in this result and isn't valid as an AdsGoogleDatePreset. Missing
 * goals become an empty list and a missing tracking status becomes 'unknown'.
 */
export const AdsGoogleDashboardSchema = v.object({
  connectionId: v.string(),
  customerId: v.string(),
  managerId: v.nullable(v.string()),
  accountName: v.string(),
  currency: v.string(),
  timeZone: v.string(),
  range: v.object({ from: v.string(), to: v.string() }),
  preset: v.picklist([...AdsGoogleDatePresetSchema.options, 'custom']),
  totals: v.object(metricFields),
  trend: v.array(AdsGoogleMetricDaySchema),
  campaigns: v.array(AdsGoogleCampaignSchema),
  conversionGoals: v.optional(v.array(AdsGoogleConversionGoalSchema), []),
  trackingStatus: v.optional(v.picklist(['active', 'inactive', 'unknown']), 'unknown'),
});
export type AdsGoogleDashboard = v.InferInput<typeof AdsGoogleDashboardSchema>;

export const AdsGoogleCountrySchema = v.object({
  countryCode: v.string(),
  name: v.string(),
});
export type AdsGoogleCountry = v.InferInput<typeof AdsGoogleCountrySchema>;

/**
 * Ad groups, keywords and ads are flat lists; `adGroupId` links the last two to their group. The
 * resource names of keywords and ads are what an 'update_details' change takes to remove or
 * replace them. `matchType` accepts any string here, while the inputs take one of three values.
 */
export const AdsGoogleCampaignDetailSchema = v.object({
  id: v.string(),
  resourceName: v.string(),
  name: v.string(),
  status: v.string(),
  advertisingChannelType: v.string(),
  biddingStrategyType: v.nullable(v.string()),
  budget: v.nullable(v.string()),
  editableBudget: v.boolean(),
  connectionId: v.string(),
  currency: v.string(),
  locations: v.array(
    v.object({
      geoTargetConstant: v.string(),
      countryCode: v.optional(v.string()),
      name: v.optional(v.string()),
    }),
  ),
  adGroups: v.array(
    v.object({ id: v.string(), resourceName: v.string(), name: v.string(), status: v.string() }),
  ),
  keywords: v.array(
    v.object({
      id: v.string(),
      resourceName: v.string(),
      adGroupId: v.string(),
      text: v.string(),
      matchType: v.string(),
      status: v.string(),
    }),
  ),
  ads: v.array(
    v.object({
      id: v.string(),
      resourceName: v.string(),
      adGroupId: v.string(),
      status: v.string(),
      finalUrls: v.array(v.string()),
      headlines: v.array(v.string()),
      descriptions: v.array(v.string()),
    }),
  ),
});
export type AdsGoogleCampaignDetail = v.InferInput<typeof AdsGoogleCampaignDetailSchema>;

/**
 * Part of the input for a new campaign and, through `changeOf`, of every change.
 */
const connectionFields = {
  botId: Id,
  businessId: trimmedText(1, 200),
  connectionId: trimmedText(1, 200),
};
const Name = trimmedText(1, 128);
/** A decimal string in the account's currency. */
const Budget = trimmedText(1, 32);
const Keyword = trimmedText(1, 80);
const ResourceName = trimmedText(1, 240);
/**
 * Used for a new campaign and for `replaceAd`. A replacement is therefore a complete ad with at
 * least 3 headlines, 2 descriptions and an address, not just the texts that differ.
 */
const textAdFields = {
  headlines: listOf(trimmedText(1, 30), 3, 15),
  descriptions: listOf(trimmedText(1, 90), 2, 4),
  finalUrl: AdAddress,
};

/** A campaign with one ad group, its keywords and one text ad. Political ads are not supported. */
export const AdsCreateCampaignInputSchema = v.object({
  ...connectionFields,
  name: Name,
  groupName: Name,
  budget: Budget,
  country: v.pipe(
    v.string(),
    v.trim(),
    v.regex(/^[A-Z]{2}$/, 'Expected a two-letter country code'),
  ),
  political: v.literal('no'),
  biddingGoal: v.optional(AdsGoogleBiddingGoalSchema),
  keywords: listOf(Keyword, 1, 20),
  match: AdsGoogleMatchTypeSchema,
  ...textAdFields,
});
/**
 * `country` is trimmed but not converted to capitals: ' ES ' becomes 'ES', while 'es' is refused.
 * `match` applies to the whole keyword list, whereas keywords added later each have their own
 * match type. `biddingGoal` has no default, so the receiver must handle its absence.
 */
export type AdsCreateCampaignInput = v.InferInput<typeof AdsCreateCampaignInputSchema>;

/** @internal */
export const GoogleCampaignId = v.pipe(
  v.string(),
  v.trim(),
  v.regex(/^[1-9]\d{0,18}$/, 'Expected the id of a campaign'),
);

/**
 * Returns plain fields so that each operation can add its own. `O` keeps the exact operation name,
 * which lets TypeScript narrow the union. The campaign id stays a string because its up to 19
 * digits can exceed what a JavaScript number holds exactly; '0' and '012' are refused.
 */
const changeOf = <const O extends string>(operation: O) => ({
  ...connectionFields,
  campaignId: GoogleCampaignId,
  operation: v.literal(operation),
});
/**
 * Accepts nothing but true. Where it is optional, it may be left out, but false is still refused.
 */
const confirmed = v.literal(true);

/** Operations that spend money or can't be undone require `confirmed`. */
export const AdsUpdateCampaignInputSchema = v.variant('operation', [
  v.object(changeOf('pause')),
  v.object({ ...changeOf('enable'), confirmed }),
  v.object({ ...changeOf('budget'), budget: Budget, confirmed }),
  v.object({ ...changeOf('rename'), name: Name }),
  v.object({ ...changeOf('remove'), confirmed }),
  v.object({
    ...changeOf('update_details'),
    name: v.optional(Name),
    budget: v.optional(Budget),
    confirmed: v.optional(confirmed),
    adGroupId: v.optional(trimmedText(1, 64)),
    addKeywords: v.optional(
      listOf(v.object({ text: Keyword, matchType: AdsGoogleMatchTypeSchema }), 0, 20),
    ),
    removeKeywordResourceNames: v.optional(listOf(ResourceName, 0, 50)),
    replaceAd: v.optional(
      v.object({ oldAdResourceName: v.optional(ResourceName), ...textAdFields }),
    ),
  }),
]);
/**
 * `operation` selects the schema, so an unknown one such as 'clone' is refused. In
 * 'update_details' each detail is optional: `{ budget: '5' }` beside the common fields is valid
 * without `confirmed`, and so are the common fields alone.
 */
export type AdsUpdateCampaignInput = v.InferInput<typeof AdsUpdateCampaignInputSchema>;
