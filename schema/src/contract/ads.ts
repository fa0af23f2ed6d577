/*
 * Declares the procedures for ad statistics and for managing campaigns on Google and Meta. Most
 * Meta procedures share one flat object with the Google ones and are told apart by the `meta`
 * prefix. Inputs are assembled from the field groups below, so a business is addressed in the same
 * way throughout. Connecting Google takes several calls: `startGoogleConnect`, then
 * `pollGoogleAccounts` and `selectGoogleAccount`, which both carry a `requestId`. Reading Meta ads
 * narrows step by step: ad sets need a campaign id, ads need the campaign and the ad set, and the
 * detail needs only the ad id.
 */
import { oc } from '@orpc/contract';
import * as v from 'valibot';
import { AdReportWorkspaceSchema } from '../business/adReport';
import {
  AdsCreateBusinessInputSchema,
  AdsCreateCampaignInputSchema,
  AdsGoogleAccountsPollSchema,
  AdsGoogleCampaignDetailSchema,
  AdsGoogleConnectUrlSchema,
  AdsGoogleCountrySchema,
  AdsGoogleDashboardSchema,
  AdsGoogleDatePresetSchema,
  AdsGoogleScopeSchema,
  AdsUpdateCampaignInputSchema,
  AdsWorkspaceAccessSchema,
  AdsWorkspaceBusinessSchema,
  AdsWorkspaceOverviewSchema,
  GoogleCampaignId,
} from '../business/googleAds';
import { MarketingBoardInputSchema, MarketingBoardResultSchema } from '../business/marketingBoard';
import {
  MetaAdDetailSchema,
  MetaAdMediaItemSchema,
  MetaAdSchema,
  MetaAdSetSchema,
  MetaAnalysisSchema,
  MetaAudienceSchema,
  MetaDashboardSchema,
  MetaDatePresetSchema,
  MetaInterestSchema,
  MetaOptimizationSchema,
  MetaPixelReportSchema,
  MetaPlatformFilterSchema,
  MetaScopeSetupSchema,
  MetaWorkspaceOverviewSchema,
} from '../business/metaAds';
import {
  MetaCreateCampaignInputSchema,
  MetaMutateAdInputSchema,
  MetaMutateAdSetInputSchema,
  MetaMutateAudienceInputSchema,
  MetaMutateCampaignInputSchema,
  MetaSaveScopeInputSchema,
} from '../business/metaAdsChanges';
import { Id, listOf, text, trimmedText } from '../shared/fields';
import { botInput } from './replies';

/**
 * A plain group of fields, not a schema, so that it can be spread into larger `v.object` calls. A
 * business is addressed by both ids, never by `businessId` alone. A field added here becomes part
 * of `businessInput` and of each input that spreads the group, but not of the imported input
 * schemas such as `AdsCreateCampaignInputSchema`, which have to be changed separately.
 */
const businessFields = { botId: Id, businessId: trimmedText(1, 200) };
/**
 * For procedures that need nothing but the business. Since `v.object` drops unknown keys instead
 * of refusing them, a surplus field gives no error: { botId, businessId, preset } sent to
 * `metaGetOptimization` is parsed to the two ids. A procedure that needs a further field must
 * declare its own object.
 */
const businessInput = v.object(businessFields);
/**
 * Serves for campaigns, ad sets and ads alike, so the schema cannot tell these kinds apart: an ad
 * set id passed as `campaignId` gets through validation and has to be caught by the handler or by
 * the platform. The pixel fields do not use it, because they have their own bounds and one of them
 * accepts null.
 */
const MetaId = trimmedText(1, 64);
/**
 * Trimming comes before the pattern, so ' 1234567890 ' is accepted and handed on as '1234567890'.
 * Nothing removes hyphens: '123-456-7890', the way Google displays such a number, is refused, and
 * callers have to strip them first. The anchors matter too, since without them a longer number
 * that contains ten digits would match. `managerId` follows the same format but may be left out.
 */
const GoogleAccountId = v.pipe(
  v.string(),
  v.trim(),
  v.regex(/^\d{10}$/, 'Expected the ten digits of an account'),
);
/** Validates only the format. The ad platforms validate the date itself. */
const DateText = v.pipe(
  v.string(),
  v.trim(),
  v.regex(/^\d{4}-\d\d-\d\d$/, 'Expected a date like 2024-02-29'),
);

/**
 * Spread into the inputs of the dashboard, the analysis and the pixel report of Meta. The three
 * fields are checked independently of each other: an empty period, a preset together with dates,
 * or `since` without `until` all pass, so the handler decides which one counts. The Google
 * dashboard does not use this group; it has its own presets and calls its dates `from` and `to`.
 */
const metaPeriod = {
  preset: v.optional(MetaDatePresetSchema),
  since: v.optional(DateText),
  until: v.optional(DateText),
};

/**
 * The literal leaves no room for a failed disconnect: a reply with `connected: true` does not
 * match the schema, so a failure has to reach the caller as an error. Shared by the Google and the
 * Meta disconnect, which differ in their input, as Google also needs the `connectionId`.
 */
const disconnected = v.object({ connected: v.literal(false) });
// A change that the ad platform rejects is a successful call with `ok: false` and a message.
const outcome = v.object({ ok: v.boolean(), message: v.string() });
/**
 * Like `outcome`, with the id of the object concerned. The id is optional because a rejected
 * change may have none: { ok: false, message: 'Rejected' } is valid, whereas `id: null` is not.
 * Callers must check for the id even if `ok` is true, as the schema does not tie the two together.
 * `createCampaign` and `metaMutateAd` declare their own objects since they name the id
 * `campaignId` and `adId`.
 */
const creation = v.object({ ok: v.boolean(), id: v.optional(v.string()), message: v.string() });

/** Statistics of advertising accounts. @internal */
export const adReport = {
  get: oc.input(botInput).output(v.nullable(AdReportWorkspaceSchema)),
};

/** Businesses and their campaigns on Google and Meta. @internal */
export const adsWorkspace = {
  access: oc.input(botInput).output(AdsWorkspaceAccessSchema),
  marketingBoard: oc.input(MarketingBoardInputSchema).output(MarketingBoardResultSchema),
  overview: oc.input(botInput).output(AdsWorkspaceOverviewSchema),
  createBusiness: oc.input(AdsCreateBusinessInputSchema).output(AdsWorkspaceBusinessSchema),
  startGoogleConnect: oc.input(businessInput).output(AdsGoogleConnectUrlSchema),
  pollGoogleAccounts: oc
    .input(v.object({ ...businessFields, requestId: trimmedText(1, 128) }))
    .output(AdsGoogleAccountsPollSchema),
  selectGoogleAccount: oc
    .input(
      v.object({
        ...businessFields,
        requestId: trimmedText(1, 128),
        customerId: GoogleAccountId,
        managerId: v.optional(GoogleAccountId),
      }),
    )
    .output(outcome),
  disconnectGoogleAccount: oc
    .input(v.object({ ...businessFields, connectionId: trimmedText(1, 200) }))
    .output(disconnected),
  getScope: oc.input(businessInput).output(AdsGoogleScopeSchema),
  saveScope: oc
    .input(
      v.object({
        ...businessFields,
        connectionId: trimmedText(1, 200),
        revision: text(0, 64),
        campaignIds: listOf(GoogleCampaignId, 0, 10_000),
      }),
    )
    .output(outcome),
  getDashboard: oc
    .input(
      v.object({
        ...businessFields,
        preset: v.optional(AdsGoogleDatePresetSchema),
        from: v.optional(DateText),
        to: v.optional(DateText),
      }),
    )
    .output(AdsGoogleDashboardSchema),
  getCountries: oc
    .input(businessInput)
    .output(v.object({ countries: v.array(AdsGoogleCountrySchema) })),
  getCampaignDetail: oc
    .input(v.object({ ...businessFields, campaignId: GoogleCampaignId }))
    .output(AdsGoogleCampaignDetailSchema),
  createCampaign: oc
    .input(AdsCreateCampaignInputSchema)
    .output(v.object({ ok: v.boolean(), campaignId: v.optional(v.string()), message: v.string() })),
  updateCampaign: oc.input(AdsUpdateCampaignInputSchema).output(outcome),
  metaOverview: oc.input(botInput).output(MetaWorkspaceOverviewSchema),
  metaStartConnect: oc.input(businessInput).output(v.object({ url: v.string() })),
  metaDisconnect: oc.input(businessInput).output(disconnected),
  metaGetScopeSetup: oc
    .input(v.object({ ...businessFields, adAccountId: v.optional(trimmedText(0, 200)) }))
    .output(MetaScopeSetupSchema),
  metaSaveScope: oc
    .input(MetaSaveScopeInputSchema)
    .output(v.object({ ok: v.boolean(), configured: v.literal(true) })),
  metaGetDashboard: oc
    .input(
      v.object({
        ...businessFields,
        ...metaPeriod,
        campaignIds: v.optional(listOf(MetaId, 0, 200)),
        platform: v.optional(MetaPlatformFilterSchema),
      }),
    )
    .output(MetaDashboardSchema),
  metaGetOptimization: oc.input(businessInput).output(MetaOptimizationSchema),
  metaAnalyze: oc
    .input(
      v.object({
        ...businessFields,
        ...metaPeriod,
      }),
    )
    .output(v.object({ analysis: MetaAnalysisSchema })),
  metaGetPixelReport: oc
    .input(
      v.object({
        ...businessFields,
        pixelId: v.optional(trimmedText(0, 64)),
        ...metaPeriod,
      }),
    )
    .output(MetaPixelReportSchema),
  metaSetSelectedPixel: oc
    .input(v.object({ ...businessFields, pixelId: v.nullable(v.string()) }))
    .output(v.object({ ok: v.boolean() })),
  metaListAudiences: oc
    .input(businessInput)
    .output(v.object({ audiences: v.array(MetaAudienceSchema) })),
  metaMutateAudience: oc.input(MetaMutateAudienceInputSchema).output(creation),
  metaListAdSets: oc
    .input(v.object({ ...businessFields, campaignId: MetaId }))
    .output(v.object({ adsets: v.array(MetaAdSetSchema), currency: v.string() })),
  metaListAds: oc
    .input(v.object({ ...businessFields, campaignId: MetaId, adsetId: MetaId }))
    .output(v.object({ ads: v.array(MetaAdSchema) })),
  metaGetAdDetail: oc
    .input(v.object({ ...businessFields, adId: MetaId }))
    .output(MetaAdDetailSchema),
  metaListAdMedia: oc
    .input(businessInput)
    .output(v.object({ images: v.array(MetaAdMediaItemSchema) })),
  metaSearchInterests: oc
    .input(v.object({ ...businessFields, q: trimmedText(1, 120) }))
    .output(v.object({ interests: v.array(MetaInterestSchema) })),
  metaCreateCampaign: oc.input(MetaCreateCampaignInputSchema).output(creation),
  metaMutateCampaign: oc.input(MetaMutateCampaignInputSchema).output(outcome),
  metaMutateAdSet: oc.input(MetaMutateAdSetInputSchema).output(creation),
  metaMutateAd: oc
    .input(MetaMutateAdInputSchema)
    .output(v.object({ ok: v.boolean(), adId: v.optional(v.string()), message: v.string() })),
};
