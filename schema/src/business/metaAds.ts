/*
 * Describes the data shown about Meta advertising: account connections, the scope chosen for a
 * business, campaigns with their ad sets and ads, and the reports on them. The small item and
 * metric schemas are combined into larger results such as the scope setup and the dashboard, so a
 * change to one shows up in each result that holds it. Fields in snake_case follow the naming of
 * Meta's Marketing API, while the others are in camelCase, and both can occur side by side in one
 * result. Most statuses and dates are plain strings, so parsing confirms the shape and not the
 * meaning.
 */
import * as v from 'valibot';
import { number } from '../shared/fields';

/**
 * The presets are relative, so the same value covers other dates on another day. 'today' and
 * 'this_month' include a period that is still running, and their figures can change between two
 * calls.
 */
export const MetaDatePresetSchema = v.picklist([
  'today',
  'yesterday',
  'last_7d',
  'last_14d',
  'last_30d',
  'last_90d',
  'this_month',
  'last_month',
]);
export type MetaDatePreset = v.InferInput<typeof MetaDatePresetSchema>;

/**
 * Only these two can be chosen as a filter. The platform in MetaPlatformSplitSchema is an open
 * string, so a row of the split may name one that this list rejects.
 */
export const MetaPlatformFilterSchema = v.picklist(['facebook', 'instagram']);
export type MetaPlatformFilter = v.InferInput<typeof MetaPlatformFilterSchema>;

/** Connection of a business to an ad account, a page and an Instagram account. */
export const MetaBusinessConnectionSchema = v.object({
  status: v.picklist(['connected', 'disconnected', 'expired']),
  fbUserName: v.nullable(v.string()),
  hasAdAccount: v.boolean(),
  adAccountId: v.nullable(v.string()),
  adAccountName: v.nullable(v.string()),
  adAccountCurrency: v.nullable(v.string()),
  pageId: v.nullable(v.string()),
  pageName: v.nullable(v.string()),
  instagramId: v.nullable(v.string()),
  instagramUsername: v.nullable(v.string()),
  configured: v.boolean(),
  campaignCount: v.nullable(number),
  selectedPixelId: v.nullable(v.string()),
  hasPixel: v.boolean(),
});
/**
 * hasAdAccount and hasPixel are separate from the ids, and the schema does not compare them. Code
 * that needs an id must check the id for null. A campaignCount of null is likewise not the same as
 * 0.
 */
export type MetaBusinessConnection = v.InferInput<typeof MetaBusinessConnectionSchema>;

/**
 * A business without a connection can appear in two ways: metaAds is null, or it is an object
 * whose status is 'disconnected' or 'expired'. Readers have to handle both.
 */
export const MetaWorkspaceBusinessSchema = v.object({
  id: v.string(),
  name: v.string(),
  industry: v.array(v.string()),
  location: v.nullable(v.string()),
  logoUrl: v.nullable(v.string()),
  metaAds: v.nullable(MetaBusinessConnectionSchema),
});
export type MetaWorkspaceBusiness = v.InferInput<typeof MetaWorkspaceBusinessSchema>;

/**
 * connected and configured here concern the workspace. Each business has its own configured flag
 * and status inside metaAds, which may differ from these.
 */
export const MetaWorkspaceOverviewSchema = v.object({
  connected: v.boolean(),
  configured: v.boolean(),
  ostrelMarketingUrl: v.string(),
  businesses: v.array(MetaWorkspaceBusinessSchema),
  reason: v.optional(v.string()),
});
export type MetaWorkspaceOverview = v.InferInput<typeof MetaWorkspaceOverviewSchema>;

export const MetaAdAccountItemSchema = v.object({
  id: v.string(),
  name: v.string(),
  currency: v.string(),
});
export type MetaAdAccountItem = v.InferInput<typeof MetaAdAccountItemSchema>;

/** A page with its linked Instagram account. */
export const MetaPageItemSchema = v.object({
  id: v.string(),
  name: v.string(),
  igId: v.nullable(v.string()),
  igUsername: v.nullable(v.string()),
});
export type MetaPageItem = v.InferInput<typeof MetaPageItemSchema>;

/**
 * last_fired_time may be missing but not null, so a producer has to leave the key out when it has
 * no time to give.
 */
export const MetaPixelItemSchema = v.object({
  id: v.string(),
  name: v.string(),
  last_fired_time: v.optional(v.string()),
});
export type MetaPixelItem = v.InferInput<typeof MetaPixelItemSchema>;

/** Another business that uses the same ad account. */
export const MetaScopeSharedBusinessSchema = v.object({
  businessId: v.string(),
  businessName: v.string(),
  campaignIds: v.array(v.string()),
  pixelId: v.nullable(v.string()),
});
export type MetaScopeSharedBusiness = v.InferInput<typeof MetaScopeSharedBusinessSchema>;

/**
 * For selectedCampaignIds, null and an empty list are both accepted and remain distinct. Replacing
 * one with the other, for example with a fallback to [], loses that difference.
 */
export const MetaScopeInfoSchema = v.object({
  fbUserName: v.nullable(v.string()),
  adAccountId: v.nullable(v.string()),
  adAccountName: v.nullable(v.string()),
  adAccountCurrency: v.nullable(v.string()),
  pageId: v.nullable(v.string()),
  pageName: v.nullable(v.string()),
  instagramId: v.nullable(v.string()),
  instagramUsername: v.nullable(v.string()),
  selectedCampaignIds: v.nullable(v.array(v.string())),
  selectedPixelId: v.nullable(v.string()),
  configured: v.boolean(),
  sharedWith: v.array(MetaScopeSharedBusinessSchema),
});
export type MetaScopeInfo = v.InferInput<typeof MetaScopeInfoSchema>;

/**
 * Budgets and caps are strings and need converting before any sum: '1000' + '500' gives '1000500',
 * not 1500. In Meta's API, status is the campaign's own setting, while effective_status also
 * reflects other conditions, so a campaign can be switched on and still not deliver.
 */
export const MetaCampaignSchema = v.object({
  id: v.string(),
  name: v.string(),
  status: v.string(),
  effective_status: v.string(),
  objective: v.string(),
  daily_budget: v.optional(v.string()),
  lifetime_budget: v.optional(v.string()),
  bid_strategy: v.optional(v.string()),
  spend_cap: v.optional(v.string()),
  buying_type: v.optional(v.string()),
  start_time: v.optional(v.string()),
  stop_time: v.optional(v.string()),
  special_ad_categories: v.optional(v.array(v.string())),
});
export type MetaCampaign = v.InferInput<typeof MetaCampaignSchema>;

/**
 * The selected campaigns and pixel appear both here and inside scope. Since scope may be null, the
 * outer fields are the ones that can be read without a check on it.
 */
export const MetaScopeSetupSchema = v.object({
  connected: v.boolean(),
  status: v.string(),
  scope: v.nullable(MetaScopeInfoSchema),
  adAccounts: v.array(MetaAdAccountItemSchema),
  pages: v.array(MetaPageItemSchema),
  allCampaigns: v.array(MetaCampaignSchema),
  selectedCampaignIds: v.nullable(v.array(v.string())),
  pixels: v.array(MetaPixelItemSchema),
  selectedPixelId: v.nullable(v.string()),
  resolvedAdAccountId: v.nullable(v.string()),
});
export type MetaScopeSetup = v.InferInput<typeof MetaScopeSetupSchema>;

/**
 * Ratios arrive ready-made beside the counts, and nothing checks that they agree. They can't be
 * averaged over rows: 10 clicks in 100 impressions and 10 in 900 make 20 in 1000, which is 2%,
 * while the mean of 10% and 1.1% is about 5.6%.
 */
export const MetaTotalsSchema = v.object({
  spend: number,
  impressions: number,
  reach: number,
  clicks: number,
  ctr: number,
  cpc: number,
  cpm: number,
  conversions: number,
});
export type MetaTotals = v.InferInput<typeof MetaTotalsSchema>;

/**
 * Has no reach. Reach counts distinct people, and someone seen on two days would be counted twice,
 * so the reach in the totals can't be rebuilt by adding up days.
 */
export const MetaDailyPointSchema = v.object({
  date: v.string(),
  spend: number,
  clicks: number,
  impressions: number,
  conversions: number,
});
export type MetaDailyPoint = v.InferInput<typeof MetaDailyPointSchema>;

export const MetaCampaignBreakdownSchema = v.object({
  campaignId: v.string(),
  campaignName: v.string(),
  spend: number,
  impressions: number,
  clicks: number,
  ctr: number,
  conversions: number,
});
export type MetaCampaignBreakdown = v.InferInput<typeof MetaCampaignBreakdownSchema>;

export const MetaPlatformSplitSchema = v.object({
  platform: v.string(),
  spend: number,
  impressions: number,
  clicks: number,
  reach: number,
  conversions: number,
});
export type MetaPlatformSplit = v.InferInput<typeof MetaPlatformSplitSchema>;

/**
 * Both ends are unchecked strings: neither the date format nor the order of since and until is
 * verified here.
 */
const Window = v.object({ since: v.string(), until: v.string() });

/** Totals of the previous period. */
export const MetaCompareSchema = v.object({
  prev: MetaTotalsSchema,
  windows: v.object({ current: Window, previous: Window }),
});
/**
 * Carries the earlier totals but no differences, so the reader computes them. Spend of 250 after
 * 200 is a rise of 25%; an earlier value of 0 allows no percentage and needs its own case.
 */
export type MetaCompare = v.InferInput<typeof MetaCompareSchema>;

/**
 * One currency applies to all amounts in the result. breakdown and campaigns are separate lists,
 * joined by campaignId and id, and an entry in one need not have a partner in the other. compare
 * is null when there is no comparison.
 */
export const MetaDashboardSchema = v.object({
  totals: MetaTotalsSchema,
  daily: v.array(MetaDailyPointSchema),
  breakdown: v.array(MetaCampaignBreakdownSchema),
  platformSplit: v.array(MetaPlatformSplitSchema),
  currency: v.string(),
  compare: v.nullable(MetaCompareSchema),
  campaigns: v.array(MetaCampaignSchema),
});
export type MetaDashboard = v.InferInput<typeof MetaDashboardSchema>;

/**
 * code and importance may be null or missing, so compare with == null, which covers both.
 */
export const MetaRecommendationSchema = v.object({
  campaignId: v.string(),
  campaignName: v.string(),
  code: v.nullish(number),
  title: v.string(),
  message: v.string(),
  importance: v.nullish(v.string()),
});
export type MetaRecommendation = v.InferInput<typeof MetaRecommendationSchema>;

export const MetaAnomalySchema = v.object({
  kind: v.picklist(['spend_spike', 'spend_drop', 'ctr_drop', 'delivery_stop']),
  severity: v.picklist(['warning', 'critical']),
  date: v.string(),
  message: v.string(),
});
export type MetaAnomaly = v.InferInput<typeof MetaAnomalySchema>;

/**
 * Two empty lists alone don't show whether there was anything to examine. noCampaigns and
 * daysWithData supply that context for the message to the user.
 */
export const MetaOptimizationSchema = v.object({
  recommendations: v.array(MetaRecommendationSchema),
  anomalies: v.array(MetaAnomalySchema),
  currency: v.string(),
  noCampaigns: v.boolean(),
  daysWithData: number,
});
export type MetaOptimization = v.InferInput<typeof MetaOptimizationSchema>;

/** Summary for the user: positive results (bien), warnings and recommendations. */
export const MetaAnalysisSchema = v.object({
  resumen: v.string(),
  bien: v.array(v.string()),
  alertas: v.array(v.string()),
  acciones: v.array(
    v.object({
      titulo: v.string(),
      detalle: v.string(),
      prioridad: v.picklist(['alta', 'media', 'baja']),
    }),
  ),
});
/**
 * The Spanish keys and priority values are part of the data format. Renaming them makes existing
 * data fail to parse, so translate them only for display.
 */
export type MetaAnalysis = v.InferInput<typeof MetaAnalysisSchema>;

export const MetaPixelEventSchema = v.object({
  event: v.string(),
  count: number,
});
export type MetaPixelEvent = v.InferInput<typeof MetaPixelEventSchema>;

export const MetaPixelReportSchema = v.object({
  pixels: v.array(MetaPixelItemSchema),
  selectedPixelId: v.nullable(v.string()),
  activePixelId: v.nullable(v.string()),
  events: v.array(MetaPixelEventSchema),
  total: number,
});
export type MetaPixelReport = v.InferInput<typeof MetaPixelReportSchema>;

/**
 * The size is a range whose ends can each be missing. A display needs a case for one end alone and
 * for none.
 */
export const MetaAudienceSchema = v.object({
  id: v.string(),
  name: v.string(),
  subtype: v.optional(v.string()),
  approximate_count_lower_bound: v.optional(number),
  approximate_count_upper_bound: v.optional(number),
  delivery_status: v.optional(
    v.object({ code: v.optional(number), description: v.optional(v.string()) }),
  ),
});
export type MetaAudience = v.InferInput<typeof MetaAudienceSchema>;

/**
 * Values in targeting are unknown: any object with string keys passes, and its contents must be
 * narrowed before use. This differs from MetaTargetingSchema, the fixed set of fields that changes
 * are sent with.
 */
export const MetaAdSetSchema = v.object({
  id: v.string(),
  name: v.string(),
  status: v.string(),
  effective_status: v.optional(v.string()),
  daily_budget: v.optional(v.string()),
  lifetime_budget: v.optional(v.string()),
  bid_strategy: v.optional(v.string()),
  bid_amount: v.optional(v.string()),
  optimization_goal: v.optional(v.string()),
  start_time: v.optional(v.string()),
  end_time: v.optional(v.string()),
  targeting: v.optional(v.record(v.string(), v.unknown())),
});
export type MetaAdSet = v.InferInput<typeof MetaAdSetSchema>;

/**
 * creative can be missing, and so can every field in it. Reading an image needs a check at both
 * levels.
 */
export const MetaAdSchema = v.object({
  id: v.string(),
  name: v.string(),
  status: v.string(),
  effective_status: v.optional(v.string()),
  creative: v.optional(
    v.object({
      id: v.optional(v.string()),
      thumbnail_url: v.optional(v.string()),
      image_url: v.optional(v.string()),
      title: v.optional(v.string()),
      body: v.optional(v.string()),
    }),
  ),
});
export type MetaAd = v.InferInput<typeof MetaAdSchema>;

/**
 * The text fields can't be null or missing, unlike those of the creative in MetaAdSchema. cards is
 * required for every kind, so an ad that is no carousel still needs a list, which may be empty.
 */
export const MetaAdDetailSchema = v.object({
  name: v.string(),
  message: v.string(),
  link: v.string(),
  headline: v.string(),
  description: v.string(),
  ctaType: v.string(),
  cards: v.array(
    v.object({
      link: v.string(),
      name: v.string(),
      description: v.string(),
      pictureUrl: v.string(),
    }),
  ),
  kind: v.picklist(['image', 'video', 'carousel', 'other']),
  canEditCreative: v.boolean(),
});
export type MetaAdDetail = v.InferInput<typeof MetaAdDetailSchema>;

/** An image for ads. `key` is its path in the file storage. */
export const MetaAdMediaItemSchema = v.object({
  id: v.string(),
  r2Key: v.string(),
  name: v.nullable(v.string()),
  thumbUrl: v.nullish(v.string()),
});
export type MetaAdMediaItem = v.InferInput<typeof MetaAdMediaItemSchema>;

/**
 * As with audiences, either end of the size range can be missing. The id and name are the two
 * fields that the interests in MetaTargetingSchema take.
 */
export const MetaInterestSchema = v.object({
  id: v.string(),
  name: v.string(),
  audience_size_lower_bound: v.optional(number),
  audience_size_upper_bound: v.optional(number),
  topic: v.optional(v.string()),
});
export type MetaInterest = v.InferInput<typeof MetaInterestSchema>;
