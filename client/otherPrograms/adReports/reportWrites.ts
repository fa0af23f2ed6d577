/*
 * Prepares ad reports written by bots and merges them into a stored one. `adReportFromInput` works
 * on raw input that may have any shape, so it converts what it recognizes and passes on the rest
 * for validation. `mergeAdReport` takes two reports that are already parsed and matches their
 * records by id. Both return a result with `ok` instead of throwing, and leave their arguments
 * unchanged.
 */
import {
  AD_METRICS,
  type AdAccount,
  type AdDay,
  type AdReport,
  type AdReportRange,
  type AdReportResult,
} from '@wemblix/schema/business';
import { type Fields, isRecord } from '../../src/state/fields';
import { addAdDays, spanOf } from './adDays';

export const AD_REPORT_ARTIFACT_SUFFIX = '.ads-report.json';
/** The default file name of a bot's report. */
export const AD_REPORT_ARTIFACT_NAME = `campaigns${AD_REPORT_ARTIFACT_SUFFIX}`;

/**
 * The length check rejects a name that is only the suffix. Case doesn't matter.
 */
export const isAdReportArtifactName = (name: string) =>
  name.length > AD_REPORT_ARTIFACT_SUFFIX.length &&
  name.toLowerCase().endsWith(AD_REPORT_ARTIFACT_SUFFIX);

/** Ad platforms report amounts in micros. */
export const microsToUnits = (micros: number) => Math.round(micros) / 1_000_000;

/** Converts numeric strings, which bots often write. Other values are left to the validation. */
const plainNumber = (value: unknown) =>
  typeof value === 'string' && /^\d+(?:\.\d+)?$/.test(value.trim()) ? Number(value) : value;

/**
 * Entries that aren't records stay in the list, so the positions in error messages match the
 * input.
 */
const eachRecord = (list: unknown[], change: (record: Fields, index: number) => Fields) =>
  list.map((entry, index) => (isRecord(entry) ? change(entry, index) : entry));

/** Converts amounts in micros to units. Validates only that no amount is given in both. */
export function adReportFromInput(
  input: unknown,
): { ok: true; value: unknown } | { ok: false; error: string } {
  if (!isRecord(input)) return { ok: true, value: input };
  const errors: string[] = [];

  const adAmount = (record: Fields, unit: string, place: string) => {
    const micros = `${unit}Micros`;
    // Takes the field in micros out of the record, since only the one in units is kept.
    const { [micros]: given, ...rest } = record;
    if (given !== undefined && rest[unit] !== undefined)
      errors.push(`${place}: give ${unit} or ${micros}, not both`);
    const value = plainNumber(given);
    // " 1500000 " becomes 1.5. A value that isn't a plain number, such as "1e6" or null, moves to
    // the unit field unchanged.
    const amount = typeof value === 'number' ? microsToUnits(value) : value;
    const fields = given === undefined ? rest : { ...rest, [unit]: amount };
    return Object.fromEntries(Object.entries(fields).filter(([, field]) => field !== undefined));
  };
  const dayInUnits = (day: Fields, place: string) => {
    const figures = AD_METRICS.filter((metric) => metric in day);
    const numbers = Object.fromEntries(figures.map((metric) => [metric, plainNumber(day[metric])]));
    return adAmount({ ...day, ...numbers }, 'cost', place);
  };

  // Records are copied at each level before a field is set, so the caller's input keeps its
  // micros.
  const value = { ...input };
  for (const list of ['campaigns', 'adGroups', 'ads']) {
    const entries = value[list];
    if (!Array.isArray(entries)) continue;
    value[list] = eachRecord(entries, (entry, index) => {
      const place = `${list}.${index}`;
      const copy = { ...entry };
      if (list === 'campaigns' && isRecord(copy.budget))
        copy.budget = adAmount(copy.budget, 'amount', `${place}.budget`);
      if (Array.isArray(copy.days))
        copy.days = eachRecord(copy.days, (day, at) => dayInUnits(day, `${place}.days.${at}`));
      return copy;
    });
  }
  // All conflicts are collected, but only the first is reported.
  const [error] = errors;
  return error === undefined ? { ok: true, value } : { ok: false, error };
}

/** Fails if there would be a gap between the date ranges of the stored report and the new one. */
export function mergeAdReport(held: AdReport | null | undefined, write: AdReport): AdReportResult {
  if (!held) return { ok: true, report: write };
  const before = held.meta.range;
  const range = write.meta.range;
  // The extra day lets ranges adjoin: after 31 January, a write may start on 1 February at the
  // latest. The second condition checks the same for a write that lies before the stored days.
  if (range.from > addAdDays(before.to, 1) || before.from > addAdDays(range.to, 1))
    return {
      ok: false,
      error: `The days of this write (${range.from} to ${range.to}) do not touch the days the report holds (${before.from} to ${before.to}), and the days between would read as days without activity. Write the whole report to replace it, or cover the days between.`,
    };

  const mergeDays = <T extends WithDays>(old: T, entry: T): T => {
    // Written fields win, and fields absent from the write keep their stored value. The days are
    // set last, or the written ones would replace the stored days outside the range as well.
    const days = mergedDays(old.days, entry.days, range);
    return { ...old, ...entry, ...(days && { days }) };
  };
  // Records that the write doesn't mention stay, with all their days, even those in its range. The
  // check above ensures that the combined range has no days that neither report covers.
  const report: AdReport = {
    version: held.version,
    accounts: upsert(held.accounts, write.accounts, mergeAccount),
    campaigns: upsert(held.campaigns, write.campaigns, mergeDays),
    adGroups: upsert(held.adGroups, write.adGroups, mergeDays),
    ads: upsert(held.ads, write.ads, mergeDays),
    meta: { ...write.meta, range: spanOf([before, range]) },
  };
  return { ok: true, report };
}

function upsert<T extends { id: string }>(
  held: readonly T[],
  written: readonly T[],
  merge: (old: T, entry: T) => T,
): T[] {
  // A map keeps the position of a key that is set again, so updated records stay in place and new
  // ones are appended. If an id is written twice, the second entry is merged into the result of
  // the first.
  const entries = new Map(held.map((entry) => [entry.id, entry]));
  for (const entry of written) {
    const old = entries.get(entry.id);
    entries.set(entry.id, old ? merge(old, entry) : entry);
  }
  return [...entries.values()];
}

/** Without tracking data, the new status is "unknown", which must not replace the stored one. */
const mergeAccount = (old: AdAccount, { tracking, ...entry }: AdAccount): AdAccount => ({
  ...entry,
  tracking: tracking.status === 'unknown' && !tracking.goals.length ? old.tracking : tracking,
});

type WithDays = { days?: AdDay[] | undefined };

/** Replaces all days in the range of the write, including those that it doesn't contain. */
function mergedDays(
  held: AdDay[] | undefined,
  written: AdDay[] | undefined,
  { from, to }: AdReportRange,
) {
  // No list means that the write says nothing about days, so the stored ones stay. An empty list
  // instead removes all stored days in the range.
  if (!written) return held;
  const outside = held?.filter(({ date }) => date < from || date > to) ?? [];
  return [...outside, ...written].sort((a, b) => (a.date < b.date ? -1 : Number(a.date > b.date)));
}
