/*
 * Defines the format of an advertising report and turns unknown values or file bytes into a valid
 * report or one error text. The schemas check each record by itself and fill in defaults; a second
 * step then checks what needs the whole report, such as unique ids, references, dates and the
 * total number of rows. A partial report skips that second step, so it must be checked as a
 * complete one after merging. Failures of validation are returned as results and not thrown.
 */
import * as v from 'valibot';
import {
  Id,
  IsoDate,
  isDay,
  issueTexts,
  listOf,
  numberFrom,
  rules,
  text,
  trimmedText,
  wholeNumber,
} from '../shared/fields';
import { isValidTimeZone } from '../shared/timeZones';

// Daily statistics of advertising accounts, stored in one file by a bot. Campaigns, ad groups and
// ads have separate statistics as reported by the source, without aggregation.

export const AD_REPORT_VERSION = 1;

/**
 * The limits apply together: an entity may have 800 days, but the campaigns, ad groups and ads of
 * a report share 100,000. `bytes` is 6 MiB and applies to the encoded file, before it is parsed.
 */
export const AD_REPORT_LIMITS = {
  bytes: 6_291_456,
  accounts: 50,
  campaigns: 1000,
  adGroups: 5000,
  ads: 20_000,
  /** Number of daily records in the whole report. */
  days: 100_000,
  daysPerEntity: 800,
  rangeDays: 800,
  goals: 20,
  id: 120,
  name: 200,
  source: 80,
  /** Number of issues in an error message. */
  issues: 5,
} as const;

/**
 * The same names as the optional figures of `AdDaySchema`. Nothing in the types links the two, so
 * a new metric has to be added in both places.
 */
export const AD_METRICS = [
  'impressions',
  'clicks',
  'cost',
  'conversions',
  'conversionValue',
  'visits',
] as const;
export const AdMetricSchema = v.picklist(AD_METRICS);
export type AdMetric = v.InferInput<typeof AdMetricSchema>;

export const AD_CAMPAIGN_TYPES = [
  'search',
  'display',
  'video',
  'shopping',
  'performance',
  'other',
] as const;
export const AdCampaignTypeSchema = v.picklist(AD_CAMPAIGN_TYPES);
export type AdCampaignType = v.InferInput<typeof AdCampaignTypeSchema>;

export const AD_STATUSES = ['active', 'paused', 'ended', 'removed'] as const;
export const AdStatusSchema = v.picklist(AD_STATUSES);
export type AdStatus = v.InferInput<typeof AdStatusSchema>;

export const AD_TRACKING_STATES = ['active', 'inactive', 'unknown'] as const;
export const AdTrackingStateSchema = v.picklist(AD_TRACKING_STATES);
export type AdTrackingState = v.InferInput<typeof AdTrackingStateSchema>;

/** Is this an existing date, such as "2024-02-29", between 2000 and 2100? */
export const isAdDay = (day: string) => isDay(day) && day >= '2000' && day <= '2100-12-31';
export const isAdTimeZone = isValidTimeZone;

/** Like a strict object, but reports all unknown keys instead of the first. */
const closedObject = <Entries extends v.ObjectEntries>(entries: Entries) =>
  v.objectWithRest(entries, v.never()) as unknown as v.StrictObjectSchema<Entries, undefined>;

/**
 * Ids are trimmed in the records and in the references to them, so ' c1 ' and 'c1' match when
 * references are checked.
 */
const EntityId = trimmedText(1, AD_REPORT_LIMITS.id);
const Name = trimmedText(1, AD_REPORT_LIMITS.name);
/**
 * The fixed form YYYY-MM-DD makes the order of the texts the order of the dates. The comparisons
 * of ranges below rely on this.
 */
const Day = v.pipe(v.string(), v.check(isAdDay, 'must be a calendar day written YYYY-MM-DD'));
/**
 * Whole numbers, unlike `amount`: 2.5 conversions are valid, 2.5 clicks are not.
 */
const count = wholeNumber(0);
/** In units of the account's currency. */
const amount = numberFrom(0);

/** Missing values default to 0. */
export const AdDaySchema = closedObject({
  date: Day,
  impressions: v.optional(count),
  clicks: v.optional(count),
  cost: v.optional(amount),
  conversions: v.optional(amount),
  conversionValue: v.optional(amount),
  visits: v.optional(count),
});
export type AdDay = v.InferOutput<typeof AdDaySchema>;

export const AdGoalSchema = closedObject({
  name: Name,
  status: v.optional(AdTrackingStateSchema, 'unknown'),
});
export type AdGoal = v.InferOutput<typeof AdGoalSchema>;

/**
 * The default of `tracking` passes through the inner schema, so an account without it gets the
 * status 'unknown' and an empty list of goals.
 */
export const AdAccountSchema = closedObject({
  id: EntityId,
  name: Name,
  currency: v.pipe(v.string(), v.regex(/^[A-Z]{3}$/, 'must be a 3-letter currency code')),
  timeZone: v.pipe(text(0, 80), v.check(isAdTimeZone, 'must be a time zone name')),
  tracking: v.optional(
    closedObject({
      status: AdTrackingStateSchema,
      goals: v.optional(listOf(AdGoalSchema, 0, AD_REPORT_LIMITS.goals), []),
    }),
    { status: 'unknown' },
  ),
});
export type AdAccount = v.InferOutput<typeof AdAccountSchema>;

export const AdBudgetSchema = closedObject({
  amount,
  period: v.optional(v.picklist(['day', 'month', 'total']), 'day'),
});
export type AdBudget = v.InferOutput<typeof AdBudgetSchema>;

/**
 * Has no default, so an entity without daily statistics differs from one with an empty list. Code
 * that reads `days` must handle undefined.
 */
const days = v.optional(listOf(AdDaySchema, 0, AD_REPORT_LIMITS.daysPerEntity));

export const AdCampaignSchema = closedObject({
  id: EntityId,
  accountId: EntityId,
  name: Name,
  type: AdCampaignTypeSchema,
  status: v.optional(AdStatusSchema),
  budget: v.optional(AdBudgetSchema),
  days,
});
export type AdCampaign = v.InferOutput<typeof AdCampaignSchema>;

export const AdGroupSchema = closedObject({
  id: EntityId,
  campaignId: EntityId,
  name: Name,
  status: v.optional(AdStatusSchema),
  days,
});
export type AdGroup = v.InferOutput<typeof AdGroupSchema>;

export const AdSchema = closedObject({
  id: EntityId,
  adGroupId: EntityId,
  name: Name,
  status: v.optional(AdStatusSchema),
  days,
});
export type Ad = v.InferOutput<typeof AdSchema>;

/** Both days are inclusive. */
export const AdReportRangeSchema = closedObject({ from: Day, to: Day });
export type AdReportRange = v.InferOutput<typeof AdReportRangeSchema>;

/**
 * Checks each day of the range by itself. The order of the two days and the length of the range
 * are checked in `reportProblems`, so a partial report can still have them wrong.
 */
export const AdReportMetaSchema = closedObject({
  source: trimmedText(1, AD_REPORT_LIMITS.source),
  range: AdReportRangeSchema,
  refreshedAt: IsoDate,
  /** Metrics that the source doesn't provide: their values are unknown, not 0. */
  missing: v.optional(listOf(AdMetricSchema, 0, AD_METRICS.length), []),
});
export type AdReportMeta = v.InferOutput<typeof AdReportMetaSchema>;

/** A partial report. References to other records are not validated. */
export const AdReportPartSchema = closedObject({
  version: v.optional(v.literal(AD_REPORT_VERSION), AD_REPORT_VERSION),
  accounts: v.optional(listOf(AdAccountSchema, 0, AD_REPORT_LIMITS.accounts), []),
  campaigns: v.optional(listOf(AdCampaignSchema, 0, AD_REPORT_LIMITS.campaigns), []),
  adGroups: v.optional(listOf(AdGroupSchema, 0, AD_REPORT_LIMITS.adGroups), []),
  ads: v.optional(listOf(AdSchema, 0, AD_REPORT_LIMITS.ads), []),
  meta: AdReportMetaSchema,
});

const DAY_MS = 86_400_000;
/**
 * Dates without a time are parsed as UTC midnight, so no change of clocks distorts the division.
 * Both ends count: a range from a day to the same day spans 1, and 2024-01-01 to 2026-03-10 spans
 * 800.
 */
const spanDays = ({ from, to }: AdReportRange) => (Date.parse(to) - Date.parse(from)) / DAY_MS + 1;

type ReportPart = v.InferOutput<typeof AdReportPartSchema>;

/**
 * Collects problems instead of stopping at the first. The order of the checks matters, since
 * `parsed` lists only the first few issues.
 */
const reportProblems = rules<ReportPart>((report, refuse) => {
  const { range, missing } = report.meta;
  if (range.from > range.to) refuse('from must not be after to', 'meta', 'range');
  else if (spanDays(range) > AD_REPORT_LIMITS.rangeDays)
    refuse(`must cover at most ${AD_REPORT_LIMITS.rangeDays} days`, 'meta', 'range');
  if (new Set(missing).size < missing.length) refuse('lists a figure twice', 'meta', 'missing');

  // Returns the ids of a list for the checks of references and refuses each repetition. The first
  // use isn't reported: three accounts with the id "c1" give issues at index 1 and 2.
  const idsOf = (list: 'accounts' | 'campaigns' | 'adGroups' | 'ads') => {
    const ids = new Set<string>();
    report[list].forEach(({ id }, index) => {
      if (ids.has(id)) refuse(`"${id}" is used twice`, list, index, 'id');
      ids.add(id);
    });
    return ids;
  };
  const accounts = idsOf('accounts');
  const campaigns = idsOf('campaigns');
  const adGroups = idsOf('adGroups');
  // Nothing refers to an ad, so the set is not kept; the call is needed for its check of
  // duplicates.
  idsOf('ads');

  report.campaigns.forEach(({ accountId: id }, index) => {
    if (!accounts.has(id))
      refuse(`"${id}" is not an account of this report`, 'campaigns', index, 'accountId');
  });
  report.adGroups.forEach(({ campaignId: id }, index) => {
    if (!campaigns.has(id))
      refuse(`"${id}" is not a campaign of this report`, 'adGroups', index, 'campaignId');
  });
  report.ads.forEach(({ adGroupId: id }, index) => {
    if (!adGroups.has(id))
      refuse(`"${id}" is not an ad group of this report`, 'ads', index, 'adGroupId');
  });

  // Counts the rows of all three lists together, as the limit applies to the report and not to a
  // list.
  let rows = 0;
  for (const list of ['campaigns', 'adGroups', 'ads'] as const)
    report[list].forEach((entity, index) => {
      // A new set for each entity: two campaigns may have the same date, one campaign may not have
      // it twice.
      const dates = new Set<string>();
      entity.days?.forEach(({ date }, day) => {
        rows++;
        const refuseDate = (problem: string) =>
          refuse(`${date} ${problem}`, list, index, 'days', day, 'date');
        // Doesn't skip the rest, so a repeated date outside the range gives two issues. Repeated
        // rows also count towards the total.
        if (dates.has(date)) refuseDate(`appears twice for "${entity.id}"`);
        dates.add(date);
        if (date < range.from || date > range.to)
          refuseDate(`is outside the range of the report (${range.from} to ${range.to})`);
      });
    });
  // Passes no path, because the problem belongs to no single record. The error text then begins
  // with "report".
  if (rows > AD_REPORT_LIMITS.days)
    refuse(`holds ${rows} daily rows; the most is ${AD_REPORT_LIMITS.days}`);
});

/** A complete report with valid references between its records. */
export const AdReportSchema = v.pipe(AdReportPartSchema, reportProblems);
export type AdReport = v.InferOutput<typeof AdReportSchema>;

/** A stored report. `version` is incremented by every save. */
export const AdReportWorkspaceSchema = v.object({
  report: AdReportSchema,
  version: wholeNumber(1),
  updatedAt: v.string(),
  artifactId: Id,
  projectName: v.string(),
});
export type AdReportWorkspace = v.InferInput<typeof AdReportWorkspaceSchema>;

/**
 * Equal ranges count as within. It compares texts and expects both ranges to have `from` before or
 * equal to `to`.
 */
export const adRangeWithin = (inner: AdReportRange, outer: AdReportRange) =>
  inner.from >= outer.from && inner.to <= outer.to;

export type AdReportResult = { ok: true; report: AdReport } | { ok: false; error: string };

/**
 * Shared by both parsers. On success it returns the output of the schema, with trimmed texts and
 * defaults, and not the given value. On failure it joins at most five issues into one line, so
 * fixing those can reveal others.
 */
function parsed(schema: typeof AdReportSchema | typeof AdReportPartSchema, value: unknown) {
  const { success, output, issues } = v.safeParse(schema, value);
  if (success) return { ok: true, report: output } as const;
  const problems = issues.slice(0, AD_REPORT_LIMITS.issues);
  return { ok: false, error: issueTexts(problems, 'report').join('; ') } as const;
}

export const parseAdReport = (value: unknown): AdReportResult => parsed(AdReportSchema, value);

/** Validates a partial report. References are checked after merging it. */
export const parseAdReportPart = (value: unknown): AdReportResult =>
  parsed(AdReportPartSchema, value);

/** Parses the file of a report. */
export function parseAdReportJson(bytes: Uint8Array): AdReportResult {
  // Comes first, so that a file that is too large is neither decoded nor parsed.
  if (bytes.byteLength > AD_REPORT_LIMITS.bytes)
    return { ok: false, error: 'The report is larger than the limit.' };
  let value: unknown;
  try {
    // `TextDecoder` removes a leading byte order mark, which `JSON.parse` would refuse. Invalid
    // UTF-8 doesn't throw here but becomes replacement characters.
    value = JSON.parse(new TextDecoder().decode(bytes));
  } catch {
    return { ok: false, error: 'The report is not valid JSON.' };
  }
  // Stays outside the `try`, so the message about invalid JSON is limited to failures of reading
  // the text.
  return parseAdReport(value);
}
