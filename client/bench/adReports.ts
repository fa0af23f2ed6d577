/*
 * Measures how much slower the three ad queries of a view are than one plain loop over the same
 * data. A synthetic report is built once and shared by the queries and the loop, so both sides
 * read identical days. The result is a ratio rather than a time, which makes it less dependent on
 * the machine.
 */
import type { AdReport } from '@wemblix/schema/business';
import {
  type AdViewOptions,
  addAdDays,
  adRows,
  adTrend,
  summarizeAds,
} from '../otherPrograms/adReports';
import { leastTime } from '../src/testing/leastTime';

// Compares the three queries of a view with a single pass over the days of the largest report.

const FIRST_DAY = '2024-01-01';
/**
 * 200 campaigns of 500 days make the 100,000 days in the benchmark's name.
 */
const CAMPAIGNS = 200;
const DAYS = 500;
/**
 * Both ends are included, so the last day is 499 days after the first. The period covers exactly
 * the generated dates.
 */
const period = { from: FIRST_DAY, to: addAdDays(FIRST_DAY, DAYS - 1) };

function largestReport(): AdReport {
  const report = {
    version: 1,
    accounts: [
      {
        id: 'shop',
        name: 'Shop',
        currency: 'EUR',
        timeZone: 'UTC',
        tracking: { status: 'active', goals: [] },
      },
    ],
    campaigns: Array.from({ length: CAMPAIGNS }, (_, number) => ({
      id: `campaign-${number}`,
      accountId: 'shop',
      name: `Campaign ${number}`,
      type: 'search',
      days: Array.from({ length: DAYS }, (_, day) => ({
        date: addAdDays(FIRST_DAY, day),
        impressions: 100 + day,
        clicks: 10,
        cost: 2.5,
        conversions: 1,
        conversionValue: 19.9,
        visits: 9,
      })),
    })),
    adGroups: [],
    ads: [],
    meta: { source: 'bench', range: period, refreshedAt: '2025-06-01T00:00:00Z', missing: [] },
  };
  // Parse it like a file: engines represent parsed strings differently.
  return JSON.parse(JSON.stringify(report));
}

/**
 * The baseline: it filters by date and adds up six numbers, counting a missing one as 0. ISO dates
 * sort like text, so comparing strings is enough.
 */
function onePass({ campaigns }: AdReport) {
  const sum = { impressions: 0, clicks: 0, cost: 0, conversions: 0, conversionValue: 0, visits: 0 };
  for (const { days = [] } of campaigns)
    for (const day of days) {
      if (day.date < period.from || day.date > period.to) continue;
      sum.impressions += day.impressions ?? 0;
      sum.clicks += day.clicks ?? 0;
      sum.cost += day.cost ?? 0;
      sum.conversions += day.conversions ?? 0;
      sum.conversionValue += day.conversionValue ?? 0;
      sum.visits += day.visits ?? 0;
    }
  return sum;
}

const ATTEMPTS = 200;

export default function adReports() {
  const report = largestReport();
  const options: AdViewOptions = { filter: period };
  const view = [
    () => summarizeAds(report, {}, options),
    () => adRows(report, { accountId: 'shop' }, options),
    () => adTrend(report, {}, { ...options, granularity: 'week' }),
  ];
  // The times of the three queries are added before dividing: 2, 1.5 and 1 ms against a pass of 1
  // ms would give 4.5.
  const pass = leastTime(ATTEMPTS, () => onePass(report));
  return [
    {
      name: 'totals, rows and trend of 100,000 days of ads vs. a single pass',
      ratio: view.reduce((sum, query) => sum + leastTime(ATTEMPTS, query), 0) / pass,
      goal: 6,
    },
  ];
}
