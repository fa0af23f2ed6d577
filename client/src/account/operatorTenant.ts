/*
 * Formats a tenant's seats, hours, activity and model usage as the texts of one row. The cost
 * becomes the row's value, while the usage and token counts form a detail of one or two lines.
 * Translation and relative time are passed in by the caller.
 */
import type { t as translate } from '@wemblix/i18n';
import type { OperatorConsumption, OperatorTenant } from '@wemblix/schema/server';

import { formatDollars } from '../text';

const UNITS = [
  [1_000_000_000, 'B'],
  [1_000_000, 'M'],
  [1000, 'K'],
] as const;

/** 1500 becomes "1.5K". */
export function compactCount(count: number): string {
  // Units run from large to small, so the first match is the largest that fits: 1,250,000 gives
  // 12.5, rounded to 13, hence "1.3M". Below 1000 none matches and the count is only rounded.
  const [size, unit] = UNITS.find(([least]) => count >= least) ?? [];
  return size ? `${Math.round((10 * count) / size) / 10}${unit}` : String(Math.round(count));
}

/** The cost of model calls, with "+" if some calls are unpriced. Undefined if no price is known. */
export function consumptionCost(
  { costUsd, unpricedCalls }: Pick<OperatorConsumption, 'costUsd' | 'unpricedCalls'>,
  locale: string,
): string | undefined {
  if (costUsd === null) return undefined;
  return formatDollars(costUsd, locale) + (unpricedCalls > 0 ? '+' : '');
}

interface TenantWording {
  t: typeof translate;
  locale: string;
  relativeTime: (time: string) => string;
}

export function tenantRow(
  tenant: OperatorTenant,
  { t, locale, relativeTime }: TenantWording,
): { value: string | undefined; detail: string } {
  const { seatsUsed, seatsAllowed, hours, lastActivityAt, month } = tenant;
  // Without a limit only the used seats appear; a limit of 0 still counts as one, as in "3/0".
  const seats = seatsAllowed == null ? seatsUsed : `${seatsUsed}/${seatsAllowed}`;
  const usage = [
    t('{seats} seats', { seats }),
    `${Math.round(100 * hours) / 100} h`,
    lastActivityAt && t('Last activity {time}', { time: relativeTime(lastActivityAt) }),
  ];
  // False without calls, so the filter below drops it and no empty second line remains.
  const tokens =
    month.calls > 0 &&
    t('{input} in, {output} out, {cache} cache', {
      input: compactCount(month.inputTokens),
      output: compactCount(month.outputTokens),
      cache: compactCount(month.cacheTokens),
    });
  return {
    value: consumptionCost(month, locale),
    detail: [usage.filter(Boolean).join(' · '), tokens].filter(Boolean).join('\n'),
  };
}
