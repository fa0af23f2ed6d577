import type { AdDay, AdMetric, AdReportRange } from '@wemblix/schema/business';

export type AdTotals = Record<AdMetric, number>;

export const emptyAdTotals = (): AdTotals => ({
  impressions: 0,
  clicks: 0,
  cost: 0,
  conversions: 0,
  conversionValue: 0,
  visits: 0,
});

/** Adds a day's metrics in place. Unrolled, since a report can contain 100,000 days. */
export function countAdDay(totals: AdTotals, day: AdDay) {
  totals.impressions += day.impressions ?? 0;
  totals.clicks += day.clicks ?? 0;
  totals.cost += day.cost ?? 0;
  totals.conversions += day.conversions ?? 0;
  totals.conversionValue += day.conversionValue ?? 0;
  totals.visits += day.visits ?? 0;
}

export const addAdTotals = (one: AdTotals, other: AdTotals): AdTotals => ({
  impressions: one.impressions + other.impressions,
  clicks: one.clicks + other.clicks,
  cost: one.cost + other.cost,
  conversions: one.conversions + other.conversions,
  conversionValue: one.conversionValue + other.conversionValue,
  visits: one.visits + other.visits,
});

/** The totals of a period, or null if the source reports no daily data. */
export function sumAdDays(
  days: readonly AdDay[] | undefined,
  { from, to }: AdReportRange,
): AdTotals | null {
  if (!days) return null;
  const totals = emptyAdTotals();
  for (const day of days) if (day.date >= from && day.date <= to) countAdDay(totals, day);
  return totals;
}

export const AD_KPI_KEYS = [
  'spend',
  'impressions',
  'clicks',
  'ctr',
  'cpc',
  'cpm',
  'visits',
  'conversions',
  'costPerConversion',
  'conversionRate',
] as const;
export type AdKpi = (typeof AD_KPI_KEYS)[number];

/** Unrounded values. Rates are fractions (0.05 is 5%); null means unknown. */
export type AdKpiValues = Record<AdKpi, number | null>;

/** KPIs in the account's currency. */
export const MONEY_KPIS: readonly AdKpi[] = ['spend', 'cpc', 'cpm', 'costPerConversion'];

/** A metric, optionally divided by another. */
const FORMULAS: Record<AdKpi, [AdMetric, AdMetric?]> = {
  spend: ['cost'],
  impressions: ['impressions'],
  clicks: ['clicks'],
  ctr: ['clicks', 'impressions'],
  cpc: ['cost', 'clicks'],
  cpm: ['cost', 'impressions'],
  visits: ['visits'],
  conversions: ['conversions'],
  costPerConversion: ['cost', 'conversions'],
  conversionRate: ['conversions', 'clicks'],
};

/** `missing` lists the metrics that the source doesn't report. KPIs that need them are null. */
export function adKpis(totals: AdTotals | null, missing: readonly AdMetric[] = []): AdKpiValues {
  const value = (key: AdKpi) => {
    const [figure, divisor] = FORMULAS[key];
    if (!totals || missing.includes(figure) || (divisor && missing.includes(divisor))) return null;
    if (!divisor) return totals[figure];
    if (totals[divisor] <= 0) return null;
    const quotient = totals[figure] / totals[divisor];
    return key === 'cpm' ? quotient * 1000 : quotient;
  };
  return Object.fromEntries(AD_KPI_KEYS.map((key) => [key, value(key)])) as AdKpiValues;
}
