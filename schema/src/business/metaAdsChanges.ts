/*
 * Checks the requests that change Meta advertising: saving the scope of a business, and creating,
 * editing, pausing, enabling or deleting campaigns, ad sets, ads and audiences. Each kind of
 * object has one variant schema, in which the operation field selects the fields that apply. The
 * shared business fields and the change helper give every branch the same base, and the confirmed
 * literal marks the operations that need explicit consent. The schemas only check a request;
 * carrying it out is up to the code that parses it.
 */
import * as v from 'valibot';
import { Id, listOf, text, trimmedText, wholeNumber } from '../shared/fields';
import { AdAddress } from './adAddress';

/**
 * A plain object of field schemas, not a schema itself, so it can be spread into v.object. Every
 * input below includes it, which makes a field added here required everywhere at once unless it is
 * optional.
 */
const businessFields = { botId: Id, businessId: trimmedText(1, 200) };
/** Id of a campaign, ad set, ad, audience or pixel. */
const MetaId = trimmedText(1, 64);
const Name = trimmedText(1, 200);
const Objective = trimmedText(1, 80);
/** In minor units of the account's currency, such as cents. */
const Amount = wholeNumber(1);
/**
 * States how budgetMinor is meant when something is created. Updates have no such field and name
 * the amount directly, as dailyBudgetMinor or lifetimeBudgetMinor. In a currency with cents, 1250
 * stands for 12.50.
 */
const BudgetType = v.picklist(['daily', 'lifetime']);

/**
 * These upper-case values are states and differ from the operations 'pause' and 'enable' used in
 * the requests below.
 */
export const MetaAdStatusSchema = v.picklist(['ACTIVE', 'PAUSED']);
export type MetaAdStatus = v.InferInput<typeof MetaAdStatusSchema>;

export const MetaBidStrategySchema = v.picklist([
  'LOWEST_COST_WITHOUT_CAP',
  'LOWEST_COST_WITH_BID_CAP',
  'COST_CAP',
]);
export type MetaBidStrategy = v.InferInput<typeof MetaBidStrategySchema>;

/** Target audience of an ad set or ad. */
export const MetaTargetingSchema = v.object({
  countries: v.optional(v.array(text(2, 2))),
  ageMin: v.optional(wholeNumber(13, 65)),
  ageMax: v.optional(wholeNumber(13, 65)),
  genders: v.optional(v.array(v.picklist([1, 2]))),
  publisherPlatforms: v.optional(v.array(v.string())),
  facebookPositions: v.optional(v.array(v.string())),
  instagramPositions: v.optional(v.array(v.string())),
  audienceNetworkPositions: v.optional(v.array(v.string())),
  messengerPositions: v.optional(v.array(v.string())),
  devicePlatforms: v.optional(v.array(v.string())),
  customAudiences: v.optional(v.array(MetaId)),
  excludedCustomAudiences: v.optional(v.array(MetaId)),
  interests: v.optional(v.array(v.object({ id: v.string(), name: v.string() }))),
});
/**
 * The two ages are independent, so an audience can have only a lower or only an upper limit.
 * Genders are the numbers 1 and 2; the strings '1' and '2' fail. A country has exactly two
 * characters.
 */
export type MetaTargeting = v.InferInput<typeof MetaTargetingSchema>;

/** Parts of the ad account that belong to the business. */
export const MetaSaveScopeInputSchema = v.object({
  ...businessFields,
  adAccountId: trimmedText(1, 200),
  pageId: v.nullable(v.string()),
  igPageId: v.nullable(v.string()),
  pixelId: v.nullable(v.string()),
  campaignIds: listOf(MetaId, 0, 500),
});
/**
 * pageId, igPageId and pixelId must be sent even when there is none, as null, so a save always
 * states the full choice. campaignIds is required too, but may be empty, and holds at most 500
 * ids.
 */
export type MetaSaveScopeInput = v.InferInput<typeof MetaSaveScopeInputSchema>;

export const MetaCreateCampaignInputSchema = v.object({
  ...businessFields,
  name: Name,
  objective: Objective,
  specialAdCategories: v.optional(v.array(v.string())),
  specialAdCategoryCountry: v.optional(v.array(v.string())),
  buyingType: v.optional(v.string()),
  bidStrategy: v.optional(v.string()),
  budgetType: v.optional(BudgetType),
  budgetMinor: v.optional(Amount),
  spendCapMinor: v.optional(Amount),
});
export type MetaCreateCampaignInput = v.InferInput<typeof MetaCreateCampaignInputSchema>;

/**
 * Builds the fields common to each branch of a variant. The type parameter keeps the exact word,
 * such as 'pause', instead of widening it to string; without that, checking operation in
 * TypeScript would not narrow a request to its branch.
 */
const change = <const O extends string>(operation: O) => ({
  ...businessFields,
  operation: v.literal(operation),
});
/** Required for operations that spend money or can't be undone. */
const confirmed = v.literal(true);

/**
 * v.variant reads operation first and then applies only the matching branch; an unknown operation
 * fails. Pausing needs no confirmation, but { operation: 'enable' } with confirmed missing or
 * false is rejected. In 'update' the flag is optional and may be false, so the handler must decide
 * when it matters. The spend cap may be 0 here, while creation starts at 1.
 */
export const MetaMutateCampaignInputSchema = v.variant('operation', [
  v.object({ ...change('pause'), campaignId: MetaId }),
  v.object({ ...change('enable'), campaignId: MetaId, confirmed }),
  v.object({
    ...change('update'),
    campaignId: MetaId,
    name: v.optional(Name),
    dailyBudgetMinor: v.optional(Amount),
    lifetimeBudgetMinor: v.optional(Amount),
    bidStrategy: v.optional(v.string()),
    spendCapMinor: v.optional(wholeNumber(0)),
    confirmed: v.optional(v.boolean()),
  }),
  v.object({ ...change('delete'), campaignId: MetaId, confirmed }),
]);
export type MetaMutateCampaignInput = v.InferInput<typeof MetaMutateCampaignInputSchema>;

/**
 * endTime is optional but not nullable, so null can't ask for its removal; clearEndTime is the
 * separate flag for that. Creation names the parent campaign, and the other operations name the ad
 * set.
 */
export const MetaMutateAdSetInputSchema = v.variant('operation', [
  v.object({
    ...change('create'),
    campaignId: MetaId,
    objective: Objective,
    name: Name,
    targeting: MetaTargetingSchema,
    budgetType: v.optional(BudgetType),
    budgetMinor: v.optional(Amount),
    startTime: v.optional(v.string()),
    endTime: v.optional(v.string()),
    bidStrategy: v.optional(MetaBidStrategySchema),
    bidAmountMinor: v.optional(Amount),
  }),
  v.object({
    ...change('update'),
    adsetId: MetaId,
    name: v.optional(Name),
    dailyBudgetMinor: v.optional(Amount),
    lifetimeBudgetMinor: v.optional(Amount),
    targeting: v.optional(MetaTargetingSchema),
    startTime: v.optional(v.string()),
    endTime: v.optional(v.string()),
    clearEndTime: v.optional(v.boolean()),
    bidStrategy: v.optional(MetaBidStrategySchema),
    bidAmountMinor: v.optional(Amount),
  }),
  v.object({ ...change('pause'), adsetId: MetaId }),
  v.object({ ...change('enable'), adsetId: MetaId, confirmed }),
  v.object({ ...change('delete'), adsetId: MetaId, confirmed }),
]);
export type MetaMutateAdSetInput = v.InferInput<typeof MetaMutateAdSetInputSchema>;

/**
 * Creation accepts a dailyBudgetMinor of 0, unlike budgets built on Amount, and an adsetId that is
 * empty or missing. An update must always include the name, even if it stays the same, while the
 * other contents of the ad are optional.
 */
export const MetaMutateAdInputSchema = v.variant('operation', [
  v.object({
    ...change('create'),
    campaignId: MetaId,
    objective: Objective,
    name: Name,
    message: trimmedText(1, 2000),
    link: AdAddress,
    mediaId: trimmedText(1, 200),
    dailyBudgetMinor: wholeNumber(0),
    targeting: MetaTargetingSchema,
    headline: v.optional(trimmedText(0, 200)),
    description: v.optional(trimmedText(0, 500)),
    ctaType: v.optional(v.string()),
    adsetId: v.optional(trimmedText(0, 64)),
  }),
  v.object({
    ...change('update'),
    adId: MetaId,
    name: Name,
    message: v.optional(text(0, 2000)),
    link: v.optional(text(0, 2048)),
    headline: v.optional(text(0, 200)),
    description: v.optional(text(0, 500)),
    mediaId: v.optional(text(0, 200)),
    ctaType: v.optional(v.string()),
    cards: v.optional(
      v.array(v.object({ link: v.string(), name: v.string(), description: v.string() })),
    ),
  }),
  v.object({ ...change('pause'), adId: MetaId }),
  v.object({ ...change('enable'), adId: MetaId, confirmed }),
  v.object({ ...change('delete'), adId: MetaId, confirmed }),
]);
export type MetaMutateAdInput = v.InferInput<typeof MetaMutateAdInputSchema>;

/**
 * Audiences can only be created or deleted here; there is no branch for editing one. retentionDays
 * runs from 1 to 180, and deletion needs confirmed set to true.
 */
export const MetaMutateAudienceInputSchema = v.variant('operation', [
  v.object({
    ...change('create'),
    name: Name,
    pixelId: MetaId,
    retentionDays: wholeNumber(1, 180),
  }),
  v.object({ ...change('delete'), audienceId: MetaId, confirmed }),
]);
export type MetaMutateAudienceInput = v.InferInput<typeof MetaMutateAudienceInputSchema>;
