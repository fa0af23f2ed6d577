/*
 * Checks periods, KPIs, views and writes of ad reports, mostly against one small report for
 * January 2024. That report is built once and shared by the tests, so a test must not change it.
 * Its three accounts cover distinct cases: one with a campaign that has no daily data, one in
 * another currency, and one without campaigns. Expected sums follow from the days listed there, so
 * a new campaign or day changes the numbers in several tests.
 */
import { type AdDay, type AdReport, parseAdReport } from '@wemblix/schema/business';
import { adBuckets, resolveAdDateRange } from './adDays';
import { adKpis, emptyAdTotals } from './adFigures';
import { adPath, adRows, adTrend, sortAdRows, summarizeAds } from './adViews';
import { adReportFromInput, isAdReportArtifactName, mergeAdReport } from './reportWrites';

const JANUARY = { from: '2024-01-01', to: '2024-01-31' };

/**
 * The cost equals the day of the month, so a sum shows which days were counted: days 1, 2 and 10
 * cost 13. Clicks are 10 per day and count the days.
 */
const daysOf = (...dates: number[]): AdDay[] =>
  dates.map((day) => ({
    date: `2024-01-${`${day}`.padStart(2, '0')}`,
    impressions: 100,
    clicks: 10,
    cost: day,
  }));

/**
 * A change replaces a whole top-level field, since the spread is shallow: passing `campaigns`
 * drops all three campaigns below.
 */
function aReport(changes: object = {}): AdReport {
  const result = parseAdReport({
    accounts: [
      {
        id: 'eu',
        name: 'Europe',
        currency: 'EUR',
        timeZone: 'Europe/Madrid',
        tracking: { status: 'active', goals: [{ name: 'Sale' }] },
      },
      { id: 'us', name: 'America', currency: 'USD', timeZone: 'America/New_York' },
      { id: 'new', name: 'New', currency: 'EUR', timeZone: 'UTC' },
    ],
    campaigns: [
      { id: 'brand', accountId: 'eu', name: 'Brand', type: 'search', days: daysOf(1, 2, 10) },
      { id: 'clips', accountId: 'eu', name: 'Clips', type: 'video' },
      { id: 'shop', accountId: 'us', name: 'Shop', type: 'shopping', days: daysOf(2, 31) },
    ],
    adGroups: [{ id: 'names', campaignId: 'brand', name: 'Names', days: daysOf(1) }],
    ads: [{ id: 'one', adGroupId: 'names', name: 'One', status: 'paused' }],
    meta: { source: 'test', range: JANUARY, refreshedAt: '2024-02-01T06:00:00Z' },
    ...changes,
  });
  // Throws at once, so that an invalid fixture fails with the parser's message and not in a later
  // assertion.
  if (!result.ok) throw new Error(result.error);
  return result.report;
}
const report = aReport();
const january = { filter: JANUARY };

// In the first row it is already 01:30 on 1 April in Madrid, so the month has just begun. The
// unknown zone in the second falls back to UTC and stays on 31 March. The rows for 1 March cross
// the leap day: seven days back is 23 February.
test.each([
  ['2024-03-31T23:30:00Z', 'Europe/Madrid', 'thisMonth', '2024-04-01', '2024-04-01'],
  ['2024-03-31T23:30:00Z', 'Nowhere/Else', 'today', '2024-03-31', '2024-03-31'],
  ['2024-03-01T12:00:00Z', 'UTC', 'last7', '2024-02-23', '2024-02-29'],
  ['2024-03-01T12:00:00Z', 'UTC', 'last30', '2024-01-31', '2024-02-29'],
  ['2024-03-01T12:00:00Z', 'UTC', 'yesterday', '2024-02-29', '2024-02-29'],
] as const)('at %s in %s, "%s" is %s to %s', (now, timeZone, preset, from, to) => {
  expect(resolveAdDateRange({ preset }, timeZone, new Date(now))).toEqual({ from, to });
});

test('swaps the ends of a reversed period', () => {
  expect(resolveAdDateRange({ from: '2024-05-10', to: '2024-05-01' })).toEqual({
    from: '2024-05-01',
    to: '2024-05-10',
  });
});

// Each string holds the start of the calendar unit, then the first and last day within the period.
// 1 January 2024 is a Monday, so the week of Wednesday the 3rd starts on 01-01 but counts from
// 01-03.
test.each([
  [
    'week',
    '2024-01-03',
    '2024-01-20',
    ['01-01 01-03 01-07', '01-08 01-08 01-14', '01-15 01-15 01-20'],
  ],
  [
    'month',
    '2024-01-15',
    '2024-03-10',
    ['01-01 01-15 01-31', '02-01 02-01 02-29', '03-01 03-01 03-10'],
  ],
  ['day', '2024-02-28', '2024-02-29', ['02-28 02-28 02-28', '02-29 02-29 02-29']],
] as const)('splits a period by %s', (granularity, from, to, expected) => {
  const shown = adBuckets({ from, to }, granularity).map((bucket) =>
    [bucket.start, bucket.from, bucket.to].map((day) => day.slice(5)).join(' '),
  );
  expect(shown).toEqual(expected);
});

test('a KPI is null if its divisor is zero or a metric is missing', () => {
  const totals = { ...emptyAdTotals(), clicks: 4, cost: 10, conversions: 1 };
  // 10 / 4 clicks is 2.5, while the two KPIs divided by impressions have a divisor of 0.
  expect(adKpis(totals)).toMatchObject({ spend: 10, cpc: 2.5, ctr: null, cpm: null });
  // Only KPIs that use the cost become null; 1 conversion / 4 clicks still gives 0.25.
  expect(adKpis(totals, ['cost'])).toMatchObject({
    spend: null,
    cpc: null,
    costPerConversion: null,
    clicks: 4,
    conversionRate: 0.25,
  });
  // 10 / 500 impressions is 0.02, times 1,000 is 20.
  expect(adKpis({ ...totals, impressions: 500 }).cpm).toBe(20);
});

test('resolves a selection up to the last matching record', () => {
  const level = (selection: object) => adPath(report, selection).level;
  // The campaign exists but belongs to the other account, so the search stops there and never
  // looks at the ad group.
  expect(level({ accountId: 'eu', campaignId: 'shop', adGroupId: 'names' })).toBe('account');
  expect(level({ campaignId: 'brand' })).toBe('all');
  expect(level({ accountId: 'eu', campaignId: 'brand', adGroupId: 'names', adId: 'one' })).toBe(
    'ad',
  );
});

test('sums up all accounts, but not amounts in several currencies', () => {
  const all = summarizeAds(report, {}, january);
  // One account has active tracking and the others gave none, so the combined state is the worse
  // "unknown".
  expect(all).toMatchObject({
    level: 'all',
    currency: null,
    covered: true,
    goals: ['Sale'],
    tracking: 'unknown',
    accountIds: ['eu', 'us', 'new'],
  });
  // The campaigns with days cost 13 and 33. Their five days have 50 clicks and 500 impressions,
  // hence the rate of 0.1. The campaign without daily data doesn't turn the sum into null.
  expect(all.totals).toMatchObject({ cost: 46, clicks: 50 });
  expect(all.kpis).toMatchObject({ spend: null, cpc: null, clicks: 50, ctr: 0.1 });

  const euros = summarizeAds(report, {}, { ...january, currency: 'EUR' });
  expect(euros).toMatchObject({ currency: 'EUR', accountIds: ['eu', 'new'] });
  expect(euros.kpis.spend).toBe(13);
  // Only day 10 lies in this period. It isn't covered, because it ends a day after the report's
  // range.
  const later = { filter: { from: '2024-01-10', to: '2024-02-01' } };
  expect(summarizeAds(report, { accountId: 'eu' }, later)).toMatchObject({
    covered: false,
    totals: { cost: 10 },
  });
});

test('totals are null without daily data, and zero without campaigns', () => {
  const totals = (selection: object, options: object = {}) =>
    summarizeAds(report, selection, { ...january, ...options }).totals;
  expect(totals({ accountId: 'new' })).toEqual(emptyAdTotals());
  expect(totals({ accountId: 'eu', campaignId: 'clips' })).toBeNull();
  // The type leaves only the campaign without daily data, so the total is unknown rather than
  // zero.
  expect(totals({ accountId: 'eu' }, { type: 'video' })).toBeNull();
});

test('returns the rows of the next level', () => {
  // The currency has no effect on rows: the accounts in euros are listed too.
  const options = { ...january, currency: 'USD' };
  expect(adRows(report, {}, options)).toMatchObject([
    { kind: 'account', id: 'eu', children: 2, tracking: 'active', kpis: { spend: 13 } },
    { kind: 'account', id: 'us', children: 1, currency: 'USD', kpis: { spend: 33 } },
    { kind: 'account', id: 'new', children: 0, kpis: { spend: 0, cpc: null } },
  ]);
  expect(adRows(report, { accountId: 'eu' }, january)).toMatchObject([
    { kind: 'campaign', id: 'brand', type: 'search', children: 1, totals: { cost: 13 } },
    { kind: 'campaign', id: 'clips', children: 0, totals: null },
  ]);
  const brand = { accountId: 'eu', campaignId: 'brand' };
  expect(adRows(report, brand, january)).toMatchObject([
    { kind: 'adGroup', id: 'names', children: 1, totals: { cost: 1 } },
  ]);
  const names = { ...brand, adGroupId: 'names' };
  expect(adRows(report, names, january)).toMatchObject([
    { kind: 'ad', id: 'one', status: 'paused', children: 0, currency: 'EUR' },
  ]);
  expect(adRows(report, { ...names, adId: 'one' }, january)).toEqual([]);
});

test('sorts rows without a value last, and equal rows by name', () => {
  const [first] = adRows(report, {}, january);
  // Two rows share the value 1 to show that ties are in order of name in both directions, and "d"
  // has no value, so it ends both lists.
  const rows = Object.entries({ d: null, c: 1, a: 1, b: 2 }).map(([name, cpc]) => ({
    ...first!,
    name,
    kpis: { ...first!.kpis, cpc },
  }));
  const order = (...by: ['name' | 'cpc', 'asc' | 'desc']) =>
    sortAdRows(rows, ...by)
      .map(({ name }) => name)
      .join('');
  expect([order('cpc', 'asc'), order('cpc', 'desc')]).toEqual(['acbd', 'bacd']);
  expect(order('name', 'desc')).toBe('dcba');
});

test('a trend contains every bucket, with the days of all accounts', () => {
  const trend = adTrend(report, {}, { ...january, granularity: 'week' });
  // The weeks start on 1, 8, 15, 22 and 29 January. The first adds 1 and 2 from one account and 2
  // from the other; the two without days stay in the list with zeros.
  expect(trend.map(({ totals }) => totals.cost)).toEqual([5, 10, 0, 0, 31]);
  expect(trend[4]).toMatchObject({ start: '2024-01-29', from: '2024-01-29', to: '2024-01-31' });
  expect(adTrend(report, {}, { ...january, currency: 'JPY', granularity: 'day' })).toEqual([]);
});

test('accepts amounts in micros and numeric strings', () => {
  // The 7 stands for an entry that isn't a record. It must pass through unchanged and keep its
  // place, so the errors below name campaign 1.
  const write = (day: object, budget?: object) =>
    adReportFromInput({ campaigns: [7, { budget, days: [day] }], accounts: [] });
  expect(write({ costMicros: ' 1500000 ', clicks: '12' }, { amountMicros: 2500000.5 })).toEqual({
    ok: true,
    value: {
      accounts: [],
      campaigns: [7, { budget: { amount: 2.500001 }, days: [{ cost: 1.5, clicks: 12 }] }],
    },
  });
  // Exponents aren't converted. The string moves to `cost` as it is, for the validation to judge.
  expect(write({ costMicros: '1e6' })).toMatchObject({
    value: { campaigns: [7, { days: [{ cost: '1e6' }] }] },
  });
  // Null counts as given, so it conflicts with the other field too.
  expect(write({ cost: 1, costMicros: null })).toEqual({
    ok: false,
    error: 'campaigns.1.days.0: give cost or costMicros, not both',
  });
  expect(write({}, { amount: null, amountMicros: 1 })).toMatchObject({
    error: 'campaigns.1.budget: give amount or amountMicros, not both',
  });
});

const aWrite = (from: string, to: string, changes: object) =>
  aReport({
    accounts: [{ id: 'eu', name: 'Spain', currency: 'EUR', timeZone: 'UTC' }],
    campaigns: [],
    adGroups: [],
    ads: [],
    meta: { source: 'later', range: { from, to }, refreshedAt: '2024-02-06T06:00:00Z' },
    ...changes,
  });

test('a write replaces the days of its range and keeps everything else', () => {
  // The write covers 2 January to 5 February. Of the stored days 1, 2 and 10, only day 1 is
  // outside it, so with the written day 3 the campaign ends up with days 1 and 3.
  const brand = { id: 'brand', accountId: 'eu', name: 'Brand!', type: 'search', days: daysOf(3) };
  const merged = mergeAdReport(
    report,
    aWrite('2024-01-02', '2024-02-05', { campaigns: [brand, { ...brand, id: 'more' }] }),
  );
  if (!merged.ok) throw new Error(merged.error);
  const { accounts, campaigns, adGroups, meta } = merged.report;
  expect(meta).toMatchObject({ source: 'later', range: { from: '2024-01-01', to: '2024-02-05' } });
  // Known campaigns keep their position, and the new one comes last.
  expect(campaigns.map(({ id }) => id)).toEqual(['brand', 'clips', 'shop', 'more']);
  expect(campaigns[0]).toMatchObject({ name: 'Brand!', days: daysOf(1, 3) });
  // This campaign has days in the written range but isn't in the write, so it keeps them.
  expect(campaigns[2]).toEqual(report.campaigns[2]);
  expect(adGroups).toEqual(report.adGroups);
  // The write doesn't contain the account's goals.
  expect(accounts[0]).toMatchObject({ name: 'Spain', tracking: report.accounts[0]!.tracking });
});

test('rejects a write that would leave a gap', () => {
  // The stored days end on 31 January. A write from 1 February adjoins them; one from 2 February
  // would leave out the 1st.
  const merge = (from: string) => mergeAdReport(report, aWrite(from, '2024-02-05', {}));
  expect(merge('2024-02-01')).toMatchObject({ ok: true });
  expect(merge('2024-02-02')).toEqual({
    ok: false,
    error:
      'The days of this write (2024-02-02 to 2024-02-05) do not touch the days the report holds (2024-01-01 to 2024-01-31), and the days between would read as days without activity. Write the whole report to replace it, or cover the days between.',
  });
});

test('recognizes a report by its file suffix', () => {
  const names = ['campaigns.ads-report.json', 'Q3.ADS-REPORT.JSON', '.ads-report.json', 'a.json'];
  expect(names.map(isAdReportArtifactName)).toEqual([true, true, false, false]);
});
