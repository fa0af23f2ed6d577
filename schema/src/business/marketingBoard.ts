/*
 * Describes a marketing board that combines ads, posts, production, businesses and media for a
 * period of days. The input sets the length of the period, and the result contains the board or
 * just says that it isn't available. The list of stages is the single source for the stage schema
 * and its type.
 */
import * as v from 'valibot';
import { Id, number, wholeNumber } from '../shared/fields';

export const MARKETING_BOARD_MIN_DAYS = 7;
export const MARKETING_BOARD_MAX_DAYS = 90;
/**
 * Has to lie between the minimum and the maximum, because Valibot runs a default through the same
 * check as a given value.
 */
export const MARKETING_BOARD_DEFAULT_DAYS = 30;

/**
 * Spread into the ad figures per business and into `pulse`, so a business is identified by the
 * same fields in both.
 */
const businessFields = {
  businessId: v.string(),
  name: v.string(),
  logoUrl: v.nullable(v.string()),
};

/** Stages of marketing content, from raw material to paid promotion. */
export const MARKETING_BOARD_STAGES = [
  'raw',
  'editing',
  'review',
  'approved',
  'published',
  'promotion',
] as const;

/**
 * `as const` on the list keeps the exact names, so a stage added there is accepted here and
 * appears in the type.
 */
export const MarketingBoardStageKeySchema = v.picklist(MARKETING_BOARD_STAGES);
export type MarketingBoardStageKey = v.InferInput<typeof MarketingBoardStageKeySchema>;

export const MarketingBoardMediaKindSchema = v.picklist(['video', 'image', 'other']);
export type MarketingBoardMediaKind = v.InferInput<typeof MarketingBoardMediaKindSchema>;

/** Requests the data of a number of days. */
export const MarketingBoardInputSchema = v.object({
  botId: Id,
  days: v.optional(
    wholeNumber(MARKETING_BOARD_MIN_DAYS, MARKETING_BOARD_MAX_DAYS),
    MARKETING_BOARD_DEFAULT_DAYS,
  ),
});
/**
 * `days` may be left out and is 30 after parsing; 6 is refused.
 */
export type MarketingBoardInput = v.InferInput<typeof MarketingBoardInputSchema>;

/** Overview of all businesses in a workspace. */
export const MarketingBoardSchema = v.object({
  window: v.object({ from: v.string(), to: v.string(), days: number }),
  currency: v.string(),
  ads: v.nullable(
    v.object({
      spend: number,
      previousSpend: v.nullable(number),
      spendDeltaPct: v.nullable(number),
      clicks: number,
      impressions: number,
      conversions: v.nullable(number),
      daily: v.array(
        v.object({ date: v.string(), spend: number, clicks: number, impressions: number }),
      ),
      activeCampaigns: number,
      totalCampaigns: number,
      activeAds: number,
      accountsToReconnect: number,
      byBusiness: v.array(
        v.object({
          ...businessFields,
          sources: v.array(v.string()),
          spend: number,
          activeCampaigns: number,
        }),
      ),
      partial: v.boolean(),
    }),
  ),
  posts: v.object({
    scheduled: number,
    published: number,
    failed: number,
    cadence: v.array(v.object({ date: v.string(), published: number, scheduled: number })),
    upcoming: v.array(
      v.object({
        id: v.string(),
        businessId: v.string(),
        businessName: v.string(),
        text: v.string(),
        scheduledAt: v.string(),
        networks: v.array(v.string()),
      }),
    ),
  }),
  production: v.object({
    stages: v.array(v.object({ key: MarketingBoardStageKeySchema, count: number })),
    inProgress: number,
    inReview: number,
    promotionPending: number,
    overdue: number,
  }),
  businesses: v.object({
    active: number,
    accounts: v.object({ connected: number, toReconnect: number, total: number }),
    pulse: v.array(
      v.object({
        ...businessFields,
        accountsConnected: number,
        accountsTotal: number,
        toReconnect: number,
        adSources: v.array(v.string()),
        scheduledPosts: number,
        activeCards: number,
      }),
    ),
  }),
  media: v.object({
    usedBytes: number,
    byKind: v.array(
      v.object({ kind: MarketingBoardMediaKindSchema, count: number, bytes: number }),
    ),
    topBusinesses: v.array(v.object({ businessId: v.string(), name: v.string(), bytes: number })),
  }),
});
/**
 * `ads` as a whole may be null, and within it `previousSpend`, `spendDeltaPct` and `conversions`
 * may be too. Null differs from 0 and needs its own display. `stages` isn't required to contain
 * every stage or to follow their order, so look entries up by `key`, not by position.
 */
export type MarketingBoard = v.InferInput<typeof MarketingBoardSchema>;

/** The board is only available for some bots. */
export const MarketingBoardResultSchema = v.variant('available', [
  v.object({ available: v.literal(true), board: MarketingBoardSchema }),
  v.object({ available: v.literal(false) }),
]);
/**
 * Check `available` before reading `board`: TypeScript knows the field only in the true case. A
 * board sent along with false is dropped by parsing, since `v.object` leaves out unknown fields.
 */
export type MarketingBoardResult = v.InferInput<typeof MarketingBoardResultSchema>;
