import { platformMediaLabel } from '@wemblix/client/models';
import { formatDollars } from '@wemblix/client/text';
import { dateLocaleForUi } from '@wemblix/i18n';
import type { UsageSummary } from '@wemblix/schema/account';

import { useI18n } from '../appearance/language';
import { SettingsGroup, SettingsRow } from '../ui/settingsRows';

const count = (amount: number | null | undefined) =>
  amount == null ? '—' : new Intl.NumberFormat(dateLocaleForUi()).format(amount);
const cost = (amount: number | null | undefined) =>
  amount == null ? undefined : formatDollars(amount);

/** What the account's models have used so far. */
export function UsageRow({ usage }: { usage: UsageSummary | undefined }) {
  const { t } = useI18n();
  return (
    <SettingsRow
      title={t('Usage')}
      detail={
        usage &&
        t('{runs} runs, {tokens} tokens', {
          runs: count(usage.runs),
          tokens: count(usage.totalTokens),
        })
      }
      value={cost(usage?.costUsd)}
    />
  );
}

/** The same for each model by itself. */
export function ModelUsageGroup({ usage }: { usage: UsageSummary | undefined }) {
  const { t } = useI18n();
  return (
    <SettingsGroup>
      {usage?.models?.map(({ provider, model, modelCalls, totalTokens, costUsd }) => {
        const label = platformMediaLabel(provider, model);
        const used = t('{calls} calls, {tokens} tokens', {
          calls: count(modelCalls),
          tokens: count(totalTokens),
        });
        return (
          <SettingsRow
            key={`${provider}/${model}`}
            title={label ?? model}
            detail={label ? used : `${provider}, ${used}`}
            value={cost(costUsd)}
          />
        );
      })}
    </SettingsGroup>
  );
}
