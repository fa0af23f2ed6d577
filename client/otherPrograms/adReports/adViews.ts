/*
 * Computes what a view of an ad report shows: a summary of the selection, the rows one level below
 * it, and a trend over time. Each starts with `adPath`, which turns the selected ids into records,
 * and then resolves the period per account, since "today" depends on the time zone. The days of
 * the matching records in that period are added up, and the KPIs are derived from the sums, never
 * from other KPIs. Throughout, null totals mean that daily data is lacking, while zeros mean that
 * nothing happened. The report itself is only read.
 */
import {
  AD_CAMPAIGN_TYPES,
  type Ad,
  type AdAccount,
  type AdBudget,
  type AdCampaign,
  type AdCampaignType,
  type AdDay,
  type AdGroup,
  type AdReport,
  type AdReportRange,
  type AdStatus,
  type AdTrackingState,
  adRangeWithin,
} from '@wemblix/schema/business';
import {
  type AdBucket,
  type AdDateFilter,
  type AdGranularity,
  adBucketStart,
  adBuckets,
  resolveAdDateRange,
  spanOf,
} from './adDays';
import {
  type AdKpi,
  type AdKpiValues,
  type AdTotals,
  addAdTotals,
  adKpis,
  countAdDay,
  emptyAdTotals,
  MONEY_KPIS,
  sumAdDays,
} from './adFigures';

/** The selected record, by its id and the ids of its parents. Empty for all accounts. */
export interface AdSelection {
  /**
   * Each id counts only if those above it match: a `campaignId` without its `accountId` selects
   * all accounts.
   */
  accountId?: string | undefined;
  campaignId?: string | undefined;
  adGroupId?: string | undefined;
  adId?: string | undefined;
}

export interface AdViewOptions {
  filter: AdDateFilter;
  /** The current time. Presets are resolved in each account's own time zone. */
  now?: Date | undefined;
  /**
   * Filters the campaigns of an account. It has no effect once a campaign or something below it is
   * selected.
   */
  type?: AdCampaignType | undefined;
  /** Only used if no account is selected. */
  currency?: string | undefined;
}

export type AdLevel = 'all' | 'account' | 'campaign' | 'adGroup' | 'ad';

export interface AdPath {
  level: AdLevel;
  account?: AdAccount;
  campaign?: AdCampaign;
  adGroup?: AdGroup;
  ad?: Ad;
}

/** Ignores ids that don't exist or don't belong to the previous record. */
export function adPath(report: AdReport, selection: AdSelection): AdPath {
  const account = report.accounts.find(({ id }) => id === selection.accountId);
  if (!account) return { level: 'all' };
  const campaign = report.campaigns.find(
    ({ id, accountId }) => id === selection.campaignId && accountId === account.id,
  );
  if (!campaign) return { level: 'account', account };
  const adGroup = report.adGroups.find(
    ({ id, campaignId }) => id === selection.adGroupId && campaignId === campaign.id,
  );
  if (!adGroup) return { level: 'campaign', account, campaign };
  const ad = report.ads.find(
    ({ id, adGroupId }) => id === selection.adId && adGroupId === adGroup.id,
  );
  if (!ad) return { level: 'adGroup', account, campaign, adGroup };
  return { level: 'ad', account, campaign, adGroup, ad };
}

/**
 * Accounts can get different days for one preset: at 23:30 UTC on 31 March 2024, "today" is 1
 * April in Madrid but still 31 March in New York. Without `now`, the current time is used.
 */
const accountRange = ({ timeZone }: AdAccount, { filter, now }: AdViewOptions) =>
  resolveAdDateRange(filter, timeZone, now);

const accountsOf = (report: AdReport, { account }: AdPath, { currency }: AdViewOptions) =>
  account ? [account] : report.accounts.filter((each) => !currency || each.currency === currency);

const campaignsOf = (report: AdReport, account: AdAccount, { type }: AdViewOptions) =>
  report.campaigns.filter(
    (campaign) => campaign.accountId === account.id && (!type || campaign.type === type),
  );

type WithDays = { days?: AdDay[] | undefined };

/** The records whose days count for an account: the selected one, or all of its campaigns. */
const countedIn = (
  report: AdReport,
  account: AdAccount,
  { campaign, adGroup, ad }: AdPath,
  options: AdViewOptions,
): WithDays[] => {
  // The deepest record wins. Its parents must not be added, since their days would be counted on
  // top of its own.
  const selected = ad ?? adGroup ?? campaign;
  return selected ? [selected] : campaignsOf(report, account, options);
};

/** Null if no record has daily data. An account without campaigns has zero totals. */
function entityTotals(records: readonly WithDays[], period: AdReportRange): AdTotals | null {
  if (!records.length) return emptyAdTotals();
  return sumTotals(records.map(({ days }) => sumAdDays(days, period)));
}

/**
 * Null is skipped, not treated as zero: null, A and B give A + B, and only nulls give null. An
 * empty list also gives null, as when no account has the chosen currency.
 */
const sumTotals = (all: readonly (AdTotals | null)[]) =>
  all.reduce((sum, totals) => (sum && totals ? addAdTotals(sum, totals) : (totals ?? sum)), null);

export interface AdSummary {
  level: AdLevel;
  /** May mix currencies. The KPIs for amounts are null then. */
  totals: AdTotals | null;
  kpis: AdKpiValues;
  /**
   * Null if there are several currencies or no accounts.
   */
  currency: string | null;
  /**
   * The period of the first account, or null without accounts. With a preset, accounts in other
   * time zones may have a slightly different one.
   */
  range: AdReportRange | null;
  /**
   * Whether the report's range contains the period of every account. Also true if there are no
   * accounts.
   */
  covered: boolean;
  goals: string[];
  tracking: AdTrackingState;
  accountIds: string[];
}

export function summarizeAds(
  report: AdReport,
  selection: AdSelection,
  options: AdViewOptions,
): AdSummary {
  const path = adPath(report, selection);
  const accounts = accountsOf(report, path, options);
  const periods = accounts.map((account) => accountRange(account, options));
  // `periods` runs parallel to `accounts`, so the index pairs each account with its own period.
  // Filtering or sorting only one of them would mix them up.
  const pathTotals = (account: AdAccount, index: number) =>
    entityTotals(countedIn(report, account, path, options), periods[index]!);
  const totals = sumTotals(accounts.map(pathTotals));
  const kpis = adKpis(totals, report.meta.missing);
  const currencies = adCurrencies({ accounts });
  // The sum of 13 euros and 33 dollars stays in `totals.cost` as 46, but must not appear as an
  // amount. `adKpis` returns a new object, so it can be changed here.
  if (currencies.length > 1) for (const key of MONEY_KPIS) kpis[key] = null;
  return {
    level: path.level,
    totals,
    kpis,
    currency: currencies.length === 1 ? currencies[0]! : null,
    range: periods[0] ?? null,
    covered: periods.every((period) => adRangeWithin(period, report.meta.range)),
    goals: [...new Set(accounts.flatMap(({ tracking }) => tracking.goals.map(({ name }) => name)))],
    tracking: worstAdTracking(accounts.map(({ tracking }) => tracking.status)),
    accountIds: accounts.map(({ id }) => id),
  };
}

export interface AdRow {
  kind: Exclude<AdLevel, 'all'>;
  id: string;
  name: string;
  currency: string;
  tracking?: AdTrackingState;
  type?: AdCampaignType;
  status?: AdStatus;
  budget?: AdBudget;
  /**
   * How many records are one level below. For an account, only campaigns of the chosen type count.
   */
  children: number;
  totals: AdTotals | null;
  kpis: AdKpiValues;
}

export function adRows(report: AdReport, selection: AdSelection, options: AdViewOptions): AdRow[] {
  const { level, account, campaign, adGroup } = adPath(report, selection);
  // A row belongs to one account, which supplies the time zone and currency. Amounts are therefore
  // never mixed, and no KPI needs to be cleared as in the summary.
  const figures = (owner: AdAccount, records: readonly WithDays[]) => {
    const totals = entityTotals(records, accountRange(owner, options));
    return { currency: owner.currency, totals, kpis: adKpis(totals, report.meta.missing) };
  };
  // Spreading undefined adds nothing, so a record without a status gives a row without that key.
  const statusOf = ({ status }: { status?: AdStatus | undefined }) => status && { status };

  if (!account)
    return report.accounts.map((each) => {
      const campaigns = campaignsOf(report, each, options);
      return {
        kind: 'account',
        id: each.id,
        name: each.name,
        tracking: each.tracking.status,
        children: campaigns.length,
        ...figures(each, campaigns),
      };
    });
  if (!campaign) {
    // Counted once for the whole report, so that the ad groups aren't searched again for each
    // campaign.
    const groups = countBy(report.adGroups, ({ campaignId }) => campaignId);
    return campaignsOf(report, account, options).map((each) => ({
      kind: 'campaign',
      id: each.id,
      name: each.name,
      type: each.type,
      ...statusOf(each),
      ...(each.budget && { budget: each.budget }),
      children: groups.get(each.id) ?? 0,
      ...figures(account, [each]),
    }));
  }
  if (!adGroup) {
    const ads = countBy(report.ads, ({ adGroupId }) => adGroupId);
    return report.adGroups
      .filter(({ campaignId }) => campaignId === campaign.id)
      .map((each) => ({
        kind: 'adGroup',
        id: each.id,
        name: each.name,
        ...statusOf(each),
        children: ads.get(each.id) ?? 0,
        ...figures(account, [each]),
      }));
  }
  // A selected ad has its ad group set as well, so without this line its siblings would be listed
  // as its children.
  if (level === 'ad') return [];
  return report.ads
    .filter(({ adGroupId }) => adGroupId === adGroup.id)
    .map((each) => ({
      kind: 'ad',
      id: each.id,
      name: each.name,
      ...statusOf(each),
      children: 0,
      ...figures(account, [each]),
    }));
}

function countBy<T>(items: readonly T[], keyOf: (item: T) => string) {
  const counts = new Map<string, number>();
  for (const item of items) counts.set(keyOf(item), (counts.get(keyOf(item)) ?? 0) + 1);
  return counts;
}

/** Returns a new array. Rows without a value are last in both directions. */
export function sortAdRows(
  rows: readonly AdRow[],
  key: 'name' | AdKpi,
  direction: 'asc' | 'desc',
): AdRow[] {
  const sign = direction === 'asc' ? 1 : -1;
  const byName = (a: AdRow, b: AdRow) => a.name.localeCompare(b.name);
  if (key === 'name') return [...rows].sort((a, b) => sign * byName(a, b));
  return [...rows].sort((a, b) => {
    const [one, other] = [a.kpis[key], b.kpis[key]];
    // The direction isn't applied here, which keeps nulls last: a null in `a` alone gives 1 - 0 =
    // 1 and moves it back. Two nulls give 0 and fall through to the name.
    if (one === null || other === null)
      return Number(one === null) - Number(other === null) || byName(a, b);
    return sign * (one - other) || byName(a, b);
  });
}

export interface AdTrendBucket extends AdBucket {
  totals: AdTotals;
}

/** The totals per day, week or month, including empty ones. */
export function adTrend(
  report: AdReport,
  selection: AdSelection,
  options: AdViewOptions & { granularity: AdGranularity },
): AdTrendBucket[] {
  const path = adPath(report, selection);
  const accounts = accountsOf(report, path, options);
  const periods = accounts.map((account) => accountRange(account, options));
  // `spanOf` needs at least one period to have a first and last day.
  if (!periods.length) return [];

  const { granularity } = options;
  // Spans the periods of all accounts, so that a day of any account finds its bucket.
  const buckets = adBuckets(spanOf(periods), granularity).map((bucket) => ({
    ...bucket,
    totals: emptyAdTotals(),
  }));
  // Holds the same totals objects as the buckets, so adding to them here fills the returned list.
  // Copying them would leave it at zero.
  const byStart = new Map(buckets.map(({ start, totals }) => [start, totals]));
  // Cached by date, since a report can contain 100,000 days with many equal dates.
  const byDate = new Map<string, AdTotals>();
  const bucketOf = (date: string) => {
    // A bucket is found for every date that gets here, since only dates within an account's period
    // do.
    const totals = byStart.get(adBucketStart(date, granularity))!;
    byDate.set(date, totals);
    return totals;
  };

  accounts.forEach((account, index) => {
    // Filters by the account's own period, not by the wider span. Records without daily data add
    // nothing, so a trend shows zeros where the summary has null.
    const { from, to } = periods[index]!;
    for (const { days = [] } of countedIn(report, account, path, options))
      for (const day of days)
        if (day.date >= from && day.date <= to)
          countAdDay(byDate.get(day.date) ?? bucketOf(day.date), day);
  });
  return buckets;
}

/**
 * The first state in this order that occurs wins: "active" and "unknown" give "unknown". An empty
 * list does too.
 */
export const worstAdTracking = (states: readonly AdTrackingState[]): AdTrackingState =>
  (['inactive', 'unknown', 'active'] as const).find((state) => states.includes(state)) ?? 'unknown';

export const adCurrencies = ({ accounts }: Pick<AdReport, 'accounts'>): string[] => [
  ...new Set(accounts.map(({ currency }) => currency)),
];

/**
 * In the order of `AD_CAMPAIGN_TYPES`, whatever the order of the campaigns.
 */
export const adCampaignTypes = ({ campaigns }: Pick<AdReport, 'campaigns'>): AdCampaignType[] =>
  AD_CAMPAIGN_TYPES.filter((type) => campaigns.some((campaign) => campaign.type === type));
