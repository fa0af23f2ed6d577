/*
 * Shows usage as settings rows: one with the totals and one group with a row per model. Both
 * accept an undefined summary and share the helpers that format counts and costs for the interface
 * language.
 */
import { platformMediaLabel } from '@wemblix/client/models';
import { formatDollars } from '@wemblix/client/text';
import { dateLocaleForUi, type UiLocale } from '@wemblix/i18n';
import type { UsageSummary } from '@wemblix/schema/account';

import { useI18n } from '../appearance/language';
import { SettingsGroup, SettingsRow } from '../ui/settingsRows';

type Amount = number | null | undefined;
/**
 * The loose comparison catches both null and undefined but not 0, so an unknown count shows a dash
 * and a real zero shows "0".
 */
const count = (amount: Amount, locale: UiLocale) =>
  amount == null ? '—' : new Intl.NumberFormat(dateLocaleForUi(locale)).format(amount);
/**
 * An unknown cost gives undefined rather than a dash, which leaves the row without a value.
 */
const cost = (amount: Amount, locale: UiLocale) =>
  amount == null ? undefined : formatDollars(amount, dateLocaleForUi(locale));

export function UsageRow({ usage }: { usage: UsageSummary | undefined }) {
  const { t, locale } = useI18n();
  return (
    <SettingsRow
      title={t('Usage')}
      detail={
        usage &&
        t('{runs} runs, {tokens} tokens', {
          runs: count(usage.runs, locale),
          tokens: count(usage.totalTokens, locale),
        })
      }
      value={cost(usage?.costUsd, locale)}
    />
  );
}

/**
 * Without a summary or without `models`, the group has no rows.
 */
export function ModelUsageGroup({ usage }: { usage: UsageSummary | undefined }) {
  const { t, locale } = useI18n();
  return (
    <SettingsGroup>
      {usage?.models?.map(({ provider, model, modelCalls, totalTokens, costUsd }) => {
        // A model without a platform label shows its raw name as the title, and its provider moves
        // into the detail so that equal names can be told apart. The key joins both for the same
        // reason.
        const label = platformMediaLabel(provider, model);
        const used = t('{calls} calls, {tokens} tokens', {
          calls: count(modelCalls, locale),
          tokens: count(totalTokens, locale),
        });
        return (
          <SettingsRow
            key={`${provider}/${model}`}
            title={label ?? model}
            detail={label ? used : `${provider}, ${used}`}
            value={cost(costUsd, locale)}
          />
        );
      })}
    </SettingsGroup>
  );
}
