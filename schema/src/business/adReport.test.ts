/*
 * Checks how advertising reports are parsed, from single days up to whole files. Small valid
 * records are defined once, and each case replaces the parts that it wants to break. Errors are
 * compared as complete texts, so the order of the issues is tested along with their wording.
 */
import {
  AD_REPORT_LIMITS,
  isAdDay,
  parseAdReport,
  parseAdReportJson,
  parseAdReportPart,
} from './adReport';

/**
 * The range covers exactly the 800 days allowed: 366 in 2024, 365 in 2025 and 69 up to 2026-03-10,
 * both ends included. One more day is refused below.
 */
const meta = {
  source: 'test',
  range: { from: '2024-01-01', to: '2026-03-10' },
  refreshedAt: '2024-02-01T06:00:00Z',
};
const account = { id: 'c1', name: 'Shop', currency: 'EUR', timeZone: 'Europe/Madrid' };
/**
 * Has the same id as the account on purpose: ids must be unique within a list, not across lists.
 */
const campaign = { id: 'c1', accountId: 'c1', name: 'Brand', type: 'search' };
const day = (date: string) => ({ date, clicks: 1 });

/**
 * Gives 'none' for a valid value, so that accepted and refused cases can be compared in the same
 * way.
 */
const errorOf = (value: unknown, parse = parseAdReport) => {
  const result = parse(value);
  return result.ok ? 'none' : result.error;
};

test('days must exist and be between 2000 and 2100', () => {
  const days = ['2024-02-29', '2000-01-01', '2100-12-31'];
  const others = ['2023-02-29', '2024-13-01', '2024-1-05', '1999-12-31', '2101-01-01'];
  expect([...days, ...others].filter(isAdDay)).toEqual(days);
});

test('parsing a report applies defaults and trims ids', () => {
  const result = parseAdReport({
    accounts: [{ ...account, id: ' c1 ' }],
    campaigns: [{ ...campaign, budget: { amount: 5 } }],
    meta,
  });
  // `goals` is filled in although the whole `tracking` object was absent. `days` has no default
  // and stays absent.
  expect(result).toEqual({
    ok: true,
    report: {
      version: 1,
      accounts: [{ ...account, tracking: { status: 'unknown', goals: [] } }],
      campaigns: [{ ...campaign, budget: { amount: 5, period: 'day' } }],
      adGroups: [],
      ads: [],
      meta: { ...meta, missing: [] },
    },
  });
});

test.each<[string, object]>([
  ['none', {}],
  [
    'meta.range: must cover at most 800 days',
    { meta: { ...meta, range: { from: '2024-01-01', to: '2026-03-11' } } },
  ],
  [
    'meta.range: from must not be after to',
    { meta: { ...meta, range: { from: '2024-01-02', to: '2024-01-01' } } },
  ],
  ['meta.missing: lists a figure twice', { meta: { ...meta, missing: ['cost', 'cost'] } }],
  [
    'accounts.1.id: "c1" is used twice; accounts.2.id: "c1" is used twice',
    { accounts: [account, account, account] },
  ],
  [
    'campaigns.0.accountId: "c2" is not an account of this report',
    { campaigns: [{ ...campaign, accountId: 'c2' }] },
  ],
  [
    'adGroups.0.campaignId: "x" is not a campaign of this report; ads.0.adGroupId: "y" is not an ad group of this report',
    {
      adGroups: [{ id: 'g', campaignId: 'x', name: 'G' }],
      ads: [{ id: 'a', adGroupId: 'y', name: 'A' }],
    },
  ],
  [
    'campaigns.0.days.0.date: 2023-12-31 is outside the range of the report (2024-01-01 to 2026-03-10); campaigns.0.days.1.date: 2023-12-31 appears twice for "c1"; campaigns.0.days.1.date: 2023-12-31 is outside the range of the report (2024-01-01 to 2026-03-10)',
    { campaigns: [{ ...campaign, days: ['2023-12-31', '2023-12-31'].map(day) }] },
  ],
  // An exceeded limit doesn't disable the other rules; a wrong type does.
  [
    'accounts.0.name: Expected a length of 1 to 200; campaigns.0.accountId: "c2" is not an account of this report',
    {
      accounts: [{ ...account, name: 'a'.repeat(201) }],
      campaigns: [{ ...campaign, accountId: 'c2' }],
    },
  ],
  [
    'campaigns.0.days.0.clicks: Expected a whole number',
    { campaigns: [{ ...campaign, accountId: 'c2', days: [{ date: '2024-01-01', clicks: 2.5 }] }] },
  ],
  ['theme: Unknown key; size: Unknown key', { theme: 'dark', size: 1 }],
])('%s', (error, changes) => {
  // `changes` comes last, so its keys replace the valid ones as a whole.
  const value = { accounts: [account], meta, ...changes };
  expect(errorOf(value)).toBe(error);
});

test('a partial report is accepted', () => {
  // The campaign refers to an account that isn't in the value, which a complete report would
  // refuse.
  expect(errorOf({ campaigns: [campaign], meta }, parseAdReportPart)).toBe('none');
});

test('an error lists only the first issues', () => {
  // Without accounts, each of the seven campaigns has an invalid reference, which is more than the
  // five issues listed.
  const campaigns = Array.from({ length: 7 }, (_, index) => ({ ...campaign, id: `c${index}` }));
  expect(errorOf({ campaigns, meta }).split('; ')).toHaveLength(AD_REPORT_LIMITS.issues);
});

test('a report is limited to 100,000 days', () => {
  // `Date.UTC` carries extra days into the next months, so the last of the 800 dates is
  // 2026-03-10, still inside the range.
  const days = Array.from({ length: 800 }, (_, index) =>
    day(new Date(Date.UTC(2024, 0, 1 + index)).toISOString().slice(0, 10)),
  );
  // 125 campaigns with 800 days each make exactly 100,000 rows.
  const campaigns = Array.from({ length: 125 }, (_, index) => ({
    ...campaign,
    id: `c${index}`,
    days,
  }));
  const report = { accounts: [account], campaigns, meta };
  expect(errorOf(report)).toBe('none');
  // `report` holds this same array, so the added campaign and its single row become part of it.
  campaigns.push({ ...campaign, id: 'more', days: days.slice(0, 1) });
  expect(errorOf(report)).toBe('report: holds 100001 daily rows; the most is 100000');
});

test('a file is limited in size', () => {
  const bytes = (text: string) => new TextEncoder().encode(text);
  // The text starts with a byte order mark, which must not make the JSON invalid.
  expect(parseAdReportJson(bytes(`\ufeff${JSON.stringify({ meta })}`)).ok).toBe(true);
  expect(parseAdReportJson(bytes('{"meta"'))).toHaveProperty(
    'error',
    'The report is not valid JSON.',
  );
  // These bytes aren't valid JSON either, so the message shows that the size is checked first.
  expect(parseAdReportJson(new Uint8Array(AD_REPORT_LIMITS.bytes + 1))).toHaveProperty(
    'error',
    'The report is larger than the limit.',
  );
});
